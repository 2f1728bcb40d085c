// What the files of all lexicons have in common.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_FILE_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_FILE_H_

#include <string>

#include "speech/tts/engine/file_resource.h"
#include "speech/tts/public/lexicon.pb.h"

namespace speech::tts::internal {

// Reads how a file starts. Reading goes on behind that, or at the start of a text lexicon, which
// has no format. False, with the cause logged, for other files.
bool ReadLexiconHeader(FileResource* file, std::string* format);
bool WriteLexiconHeader(const std::string& format, FileResource* file);

// Replaces the message by a text lexicon. False, with the cause logged and the message as it was,
// if that fails.
bool ReadTextLexicon(FileResource* file, LexiconProto* lexicon);

// Logs the failure unless a step has succeeded, and returns whether it has.
bool Check(bool success, const char* failure);

}  // namespace speech::tts::internal

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_FILE_H_
