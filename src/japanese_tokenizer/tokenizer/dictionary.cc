#include "japanese_tokenizer/tokenizer/dictionary.h"

#include <cstring>
#include <utility>

#include "base/strings/strcat.h"
#include "japanese_tokenizer/base/util.h"
#include "speech/portable/compat/logging.h"

namespace tovu::tokenizer {

using dictionary::StoredValue;
using dictionary::SystemDictionaryCodecInterface;
using dictionary::TokenInfo;
using storage::louds::LoudsTrie;

namespace {

// An entry of the table of frequent pairs: lid in the high half, rid in the low one.
uint32_t FrequentPos(StringPiece table, size_t index) {
  uint32_t ids;
  memcpy(&ids, table.data() + index * sizeof(ids), sizeof(ids));
  return ids;
}

}  // namespace

bool Dictionary::Init(std::unique_ptr<SystemDictionaryCodecInterface> codec, StringPiece image,
                      size_t num_pos) {
  codec_ = std::move(codec);
  if (!file_.OpenFromImage(image)) return false;
  frequent_pos_ = file_.GetSection(codec_->GetSectionNameForPos());
  const bool is_sound =
      !frequent_pos_.empty() && key_trie_.Open(file_.GetSection(codec_->GetSectionNameForKey())) &&
      value_trie_.Open(file_.GetSection(codec_->GetSectionNameForValue())) &&
      tokens_.Open(file_.GetSection(codec_->GetSectionNameForTokens())) && TokensAreSound(num_pos);
  if (!is_sound) LOG(ERROR) << "The dictionary is damaged.";
  return is_sound;
}

bool Dictionary::TokensAreSound(size_t num_pos) const {
  const size_t num_frequent = frequent_pos_.size() / sizeof(uint32_t);
  for (size_t i = 0; i < num_frequent; ++i) {
    const uint32_t ids = FrequentPos(frequent_pos_, i);
    if (ids >> 16 >= num_pos || (ids & 0xffff) >= num_pos) return false;
  }
  // Takes a token off the front of a list.
  const auto take_token = [&](StringPiece* list, bool* has_next) {
    char bytes[SystemDictionaryCodecInterface::kMaxTokenSize] = {};
    list->copy(bytes, sizeof(bytes));
    TokenInfo token;
    int size;
    *has_next = codec_->DecodeToken(bytes, &token, &size);
    if (static_cast<size_t>(size) > list->size()) return false;
    list->remove_prefix(size);
    return token.lid < num_pos && token.rid < num_pos &&
           token.frequent_pos_index < static_cast<int>(num_frequent) &&
           token.value.index < static_cast<int>(value_trie_.num_keys());
  };
  return key_trie_.num_keys() <= tokens_.size() &&
         tokens_.AllOf(key_trie_.num_keys(), [&](StringPiece list) {
           for (bool has_next = true; has_next;) {
             if (!take_token(&list, &has_next)) return false;
           }
           return list.empty();
         });
}

void Dictionary::LookupPrefix(StringPiece text, Callback* callback) const {
  LoudsTrie::Node node = LoudsTrie::kRoot;
  std::string code;
  for (size_t end = 0; end < text.size();) {
    size_t length;
    Util::UTF8ToUCS4(text.begin() + end, text.end(), &length);
    code.clear();
    codec_->EncodeKey(text.substr(end, length), &code);
    end += length;
    if (length == 0 || !key_trie_.Traverse(code, &node)) return;
    if (key_trie_.IsTerminal(node) &&
        Report(text.substr(0, end), key_trie_.KeyId(node), callback) == Callback::kStop) {
      return;
    }
  }
}

void Dictionary::LookupExact(StringPiece key, Callback* callback) const {
  std::string code;
  codec_->EncodeKey(key, &code);
  const int key_id = key_trie_.ExactSearch(code);
  if (key_id >= 0) Report(key, key_id, callback);
}

Dictionary::Callback::Result Dictionary::Report(StringPiece key, int key_id,
                                                Callback* callback) const {
  Callback::Result result = callback->ReportKey(key);
  if (result != Callback::kContinue) return result;
  const char* bytes = tokens_.Get(key_id).data();
  TokenInfo previous;
  for (bool has_next = true; has_next && result == Callback::kContinue;) {
    TokenInfo token;
    int size;
    has_next = codec_->DecodeToken(bytes, &token, &size);
    bytes += size;
    if (token.pos_kind == TokenInfo::kFrequentPos) {
      const uint32_t ids = FrequentPos(frequent_pos_, token.frequent_pos_index);
      token.lid = ids >> 16;
      token.rid = ids & 0xffff;
    } else if (token.pos_kind == TokenInfo::kSamePosAsPrevious) {
      token.lid = previous.lid;
      token.rid = previous.rid;
    }
    if (token.value.kind == StoredValue::kSameAsPrevious) token.value = previous.value;
    result = callback->ReportToken(key, token);
    previous = token;
  }
  return result;
}

std::string Dictionary::GetValue(StringPiece key, const StoredValue& value) const {
  std::string text;
  if (value.kind == StoredValue::kKey) {
    text = key.ToString();
  } else if (value.kind == StoredValue::kKeyInKatakana) {
    Util::HiraganaToKatakana(key, &text);
  } else if (value.index >= 0) {
    codec_->DecodeValue(value_trie_.RestoreKeyString(value.index), &text);
  }
  if (value.accent >= 0) StrAppend(&text, "_", int{value.accent});
  return text;
}

}  // namespace tovu::tokenizer
