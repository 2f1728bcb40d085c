package com.quorin.speech.tts.engine;

import static java.nio.charset.StandardCharsets.UTF_8;

import com.quorin.speech.tts.TtsMarkup.Say;
import com.quorin.speech.tts.TtsMarkup.Sentence;
import java.io.ByteArrayOutputStream;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Paths;
import speech.tts.SessionParamsOuterClass.SessionParams;

/** The program recorded_voices_test compares what a host hears with what the engine says. */
final class RecordedVoicesTest {
  /** Writes the samples of a text into a file: FOLDER VOICE TEXT OUTPUT. */
  public static void main(String[] args) throws IOException {
    Files.write(Paths.get(args[3]), speak(args[0], args[1], args[2]));
  }

  private static byte[] speak(String folder, String voice, String text) throws IOException {
    String definition = new String(Files.readAllBytes(Paths.get(folder, voice + ".txt")), UTF_8);
    Sentence sentence = Sentence.newBuilder().addSay(Say.newBuilder().setText(text)).build();
    SessionParams session = SessionParams.newBuilder().setBufferedMode(true).build();
    ByteArrayOutputStream audio = new ByteArrayOutputStream();
    try (TtsController controller = new TtsController(definition, folder, null)) {
      controller.speak(
          sentence,
          session,
          event -> {
            byte[] samples = event.getAudio().getSamples().toByteArray();
            audio.write(samples, 0, samples.length);
          });
    }
    return audio.toByteArray();
  }

  private RecordedVoicesTest() {}
}
