// Makes the English voice that people hear, from recorded prompts:
//
//   make_prompt_voice ENGLISH_VOICE RECORDINGS DICTIONARY OUTPUT TEXT...
//
// The folder ENGLISH_VOICE has the first stages of the pipeline and their data. The folder OUTPUT
// gets all that the voice needs, also the texts, which are its settings and the table of phonemes.

#include <cstdio>
#include <filesystem>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/file.h"
#include "speech/tts/engine/phonology/lexicon/binary_lexicon.h"
#include "speech/tts/engine/simple_file_resource.h"
#include "speech/tts/engine/voice/prompts/dictionary.h"
#include "speech/tts/engine/voice/prompts/duration_voice.h"
#include "speech/tts/engine/voice/prompts/fitting_units.h"
#include "speech/tts/engine/voice/prompts/label_prompt.h"
#include "speech/tts/engine/voice/prompts/loudness.h"
#include "speech/tts/engine/voice/prompts/substitutes.h"
#include "speech/tts/engine/voice/recorded_units.h"
#include "speech/tts/engine/voice/recorded_voice_files.h"
#include "speech/tts/engine/voice/require.h"

namespace speech::tts {
namespace {

std::string ReadText(const std::string& path) {
  std::string text;
  Require(file::ReadFileToString(path, &text), path.c_str());
  return text;
}

LabelledRecordings Label(const TreeMapConfigResource& voice, const Syllabify& phonology,
                         const std::vector<Prompt>& prompts, const std::string& folder) {
  std::vector<std::vector<int16_t>> samples;
  for (const Prompt& prompt : prompts) {
    samples.push_back(DecodeG722(ReadText(folder + "/" + prompt.name + ".g722")));
  }
  EvenOutLoudness(prompts, &samples);
  LabelledRecordings recordings;
  for (size_t i = 0; i < prompts.size(); ++i) {
    Require(LabelPrompt(voice, phonology, prompts[i], std::move(samples[i]),
                        &recordings.emplace_back()),
            prompts[i].name.c_str());
  }
  return recordings;
}

std::set<std::string> PairsOf(const std::vector<velko::RecordedUnit<float>>& units) {
  std::set<std::string> pairs;
  for (const auto& unit : units) pairs.insert(unit.base_type);
  return pairs;
}

void WriteLexicon(const Syllabify& phonology, const std::string& words,
                  const std::string& dictionary, const std::set<std::string>& pairs,
                  const std::string& path) {
  FlexibleLexicon lexicon;
  const auto source = SimpleFileResource::Open(words, FileResource::kRead);
  const auto target = SimpleFileResource::Open(path, FileResource::kWrite);
  Require(source != nullptr && target != nullptr && lexicon.Load(source.get()), words.c_str());
  AddWords(ReadText(dictionary), phonology, pairs, &lexicon);
  BinaryLexicon compiled(phonology);
  Require(compiled.Compile(lexicon) && compiled.Save(target.get()) && target->flush(),
          path.c_str());
}

void MakeVoice(const std::string& english_voice, const std::string& recordings_folder,
               const std::string& dictionary, const std::string& output,
               const std::vector<std::string>& texts) {
  using Options = std::filesystem::copy_options;
  std::filesystem::copy(english_voice, output, Options::overwrite_existing | Options::recursive);
  for (const std::string& text : texts) {
    std::filesystem::copy(text, output, Options::overwrite_existing);
  }
  WritePipeline(english_voice, {output + "/resources.txt", output + "/streams.txt"},
                output + "/pipeline.txt");
  Syllabify phonology;
  Require(phonology.Setup(ReadText(english_voice + "/phonology.txt")), "phonology");
  TreeMapConfigResource voice;
  LoadConfiguration({output + "/phones.txt", output + "/units.txt"}, &voice);

  std::vector<Prompt> prompts;
  Require(ReadPrompts(ReadText(output + "/phonemes.txt"), &prompts), "prompts");
  LabelledRecordings recordings = Label(voice, phonology, prompts, recordings_folder);
  WriteStore(recordings, output + "/units.caf");
  WriteFile(DurationVoiceFile(voice, &recordings), output + "/durations.hmm");

  const velko::LinguisticAttributes& attributes = voice.linguistic_attributes;
  std::vector<velko::RecordedUnit<float>> units =
      FittingUnits(prompts, RecordedUnits(attributes, recordings));
  EvenOutHalves(&units);
  WriteLexicon(phonology, english_voice + "/lexicon.txt", dictionary, PairsOf(units),
               output + "/lexicon.bin");
  AddSubstitutes(attributes, voice.config.dot_val("phone_defs.all")->svval(), &units);
  WriteUnits(units, output + "/units.bin");
}

}  // namespace
}  // namespace speech::tts

int main(int argc, char** argv) {
  if (argc < 6) {
    fprintf(stderr,
            "Usage: make_prompt_voice ENGLISH_VOICE RECORDINGS DICTIONARY OUTPUT TEXT...\n");
    return 2;
  }
  speech::tts::MakeVoice(argv[1], argv[2], argv[3], argv[4], {argv + 5, argv + argc});
}
