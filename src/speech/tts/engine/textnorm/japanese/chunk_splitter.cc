#include "speech/tts/engine/textnorm/japanese/chunk_splitter.h"

#include <string_view>

#include "speech/tts/engine/i18n/unicode_utils.h"

namespace speech::tts::japanese {

ChunkSplitter::ChunkSplitter(const std::set<std::string>& chunks)
    : trie_(MarisaTrie::BuildFromSymbols({chunks.begin(), chunks.end()})) {}

std::vector<std::string> ChunkSplitter::Split(const std::string& text) const {
  std::vector<std::string> chunks;
  for (int begin = 0; begin < static_cast<int>(text.size());) {
    std::string chunk;
    if (trie_ == nullptr || !trie_->LongestMatch(std::string_view(text).substr(begin), &chunk) ||
        chunk.empty()) {
      int end = begin;
      wchar_t c;
      UnicodeUtils::DecodeUtf8Char(text.c_str(), &end, &c);
      chunk = text.substr(begin, end - begin);
    }
    begin += static_cast<int>(chunk.size());
    chunks.push_back(std::move(chunk));
  }
  return chunks;
}

}  // namespace speech::tts::japanese
