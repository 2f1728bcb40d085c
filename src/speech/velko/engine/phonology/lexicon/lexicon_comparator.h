// LexiconComparator: whether two lexicons hold the same words.

#ifndef SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_COMPARATOR_H_
#define SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_COMPARATOR_H_

#include "speech/velko/engine/phonology/lexicon/lexicon.h"

namespace speech::velko {

struct LexiconComparator {
  // Compares identifiers, the first pronunciation of each word, and which words a spelling has.
  // Logs the first difference. Two compiled lexicons count as equal, with a warning: they can't
  // list what they hold.
  static bool Equal(const Lexicon& lexicon, const Lexicon& other);
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_COMPARATOR_H_
