#include "japanese_tokenizer/dictionary/system_dictionary_codec_interface.h"

#include "speech/portable/compat/logging.h"

namespace tovu::dictionary {

size_t SystemDictionaryCodecInterface::GetEncodedKeyLength(StringPiece key) const {
  std::string code;
  EncodeKey(key, &code);
  return code.size();
}

size_t SystemDictionaryCodecInterface::GetDecodedKeyLength(StringPiece code) const {
  std::string key;
  DecodeKey(code, &key);
  return key.size();
}

void SystemDictionaryCodecInterface::EncodeTokens(const std::vector<TokenInfo>& tokens,
                                                  std::string* output) const {
  output->clear();
  for (size_t i = 0; i < tokens.size(); ++i) {
    CHECK(i > 0 || (tokens[i].pos_kind != TokenInfo::kSamePosAsPrevious &&
                    tokens[i].value.kind != StoredValue::kSameAsPrevious));
    EncodeToken(tokens[i], i + 1 == tokens.size(), output);
  }
  CHECK(output->empty() || static_cast<uint8_t>(output->front()) != GetTokensTerminationFlag());
}

void SystemDictionaryCodecInterface::DecodeTokens(const char* bytes,
                                                  std::vector<TokenInfo>* tokens) const {
  for (bool has_next = true; has_next;) {
    int read_bytes;
    has_next = DecodeToken(bytes, &tokens->emplace_back(), &read_bytes);
    bytes += read_bytes;
  }
}

}  // namespace tovu::dictionary
