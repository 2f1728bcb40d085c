// For tests and makers of voices: the file of an HMM voice for 16000 samples and 200 frames per
// second.

#ifndef SPEECH_VELKO_ENGINE_HMM_TESTING_HMM_VOICE_TEXT_H_
#define SPEECH_VELKO_ENGINE_HMM_TESTING_HMM_VOICE_TEXT_H_

#include <string>

namespace speech::velko::hmm {

// The trees are one section for each stream, the pools binary. Densities of spectrum and pitch have
// their changes and the changes of these, too; mixed excitation hasn't.
inline std::string HmmVoiceText(const std::string& trees, const std::string& pools,
                                bool has_me = false) {
  const std::string windows = "1 1\n3 -0.5 0 0.5\n3 1 -2 1\n";
  return std::string("TERVO-LANIQUE2\r\n<DOVIN-HMM-VOICE>\n<DSP>\n<VOICE-TYPE>\n") +
         (has_me ? "5" : "0") +
         "\n</VOICE-TYPE>\n<SAMPLE-RATE>\n16000\n</SAMPLE-RATE>\n<FRAME-PERIOD>\n80\n"
         "</FRAME-PERIOD>\n<FREQ-WARPING>\n0.420\n</FREQ-WARPING>\n<MGC-GAMMA-STAGE>\n0\n"
         "</MGC-GAMMA-STAGE>\n</DSP>\n<TREES>\n" +
         trees + "</TREES>\n<MODELS>\n" + pools + "</MODELS>\n<WINDOW-COEFFS>\n<mcp>\n" + windows +
         "</mcp>\n" + (has_me ? "<me>\n1 1\n</me>\n" : "") + "<lf0>\n" + windows +
         "</lf0>\n</WINDOW-COEFFS>\n</DOVIN-HMM-VOICE>\n";
}

}  // namespace speech::velko::hmm

#endif  // SPEECH_VELKO_ENGINE_HMM_TESTING_HMM_VOICE_TEXT_H_
