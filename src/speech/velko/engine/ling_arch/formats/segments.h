// The lines of utterances in text files, which consist of segments: the name of a stream with the
// features of one of its items.
//
//   / WORDID name "hello" ;  / SYLLABLE stress "1" ;  / PHONEME name "h" ;

#ifndef SPEECH_VELKO_ENGINE_LING_ARCH_FORMATS_SEGMENTS_H_
#define SPEECH_VELKO_ENGINE_LING_ARCH_FORMATS_SEGMENTS_H_

#include <string>

#include "speech/velko/engine/common/core/tree_map.h"

namespace speech::velko {

bool HasSegment(const std::string& name, const std::string& line);

// Adds the features of a segment. Logs and returns false for one that is missing or can't be read.
bool ParseStreamInfo(const std::string& name, const std::string& line, TreeMap* features);

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_LING_ARCH_FORMATS_SEGMENTS_H_
