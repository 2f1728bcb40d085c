// The small phonology that tests and benchmarks share.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_PHONOLOGY_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_PHONOLOGY_H_

#include <string>

#include "speech/tts/engine/phonology/base/phonology_defs.pb.h"

namespace speech::tts {

// The definitions of testdata/phonology.txt. `more`, in text format, adds to its lists and
// replaces its single values.
PhonologyDefinitions TestPhonology(const std::string& more = "");

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_PHONOLOGY_H_
