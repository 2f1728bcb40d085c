#include "base/strings/split.h"

#include <algorithm>
#include <cstring>

#include "speech/portable/compat/logging.h"

using strings::SkipEmpty;
using strings::Split;
using strings::delimiter::AnyOf;

namespace strings::delimiter {

StringPiece Literal::Find(StringPiece text, size_t position) const {
  if (separator_.empty()) return text.substr(position + 1, 0);
  return text.substr(text.find(separator_, position), separator_.size());
}

StringPiece AnyOf::Find(StringPiece text, size_t position) const {
  if (empty_) return text.substr(position + 1, 0);
  const auto* const found = std::find_if(text.begin() + position, text.end(),
                                         [this](char c) { return separators_.Has(c); });
  return text.substr(found - text.begin(), 1);
}

FixedLength::FixedLength(int length) : length_(length) { CHECK_GT(length, 0); }

}  // namespace strings::delimiter

namespace {

template <typename Pointer>
void SplitInPlace(char* text, const char* delimiters, std::vector<Pointer>* result,
                  bool omit_empty_strings) {
  while (char* const piece = strsep(&text, delimiters)) {
    if (*piece != '\0' || !omit_empty_strings) result->push_back(piece);
  }
}

}  // namespace

void SplitStringUsing(const std::string& text, const char* delimiters,
                      std::vector<std::string>* result) {
  Split(text, AnyOf(delimiters), SkipEmpty()).AppendTo(result);
}

void SplitStringAllowEmpty(const std::string& text, const char* delimiters,
                           std::vector<std::string>* result) {
  Split(text, AnyOf(delimiters)).AppendTo(result);
}

void SplitStringIntoNPiecesAllowEmpty(const std::string& text, const char* delimiters, int pieces,
                                      std::vector<std::string>* result) {
  if (pieces == 0) return SplitStringAllowEmpty(text, delimiters, result);
  const int separators = std::max(pieces - 1, 0);
  Split(text, strings::delimiter::LimitImpl(AnyOf(delimiters), separators)).AppendTo(result);
}

void SplitStringPieceToVector(StringPiece text, const char* delimiters,
                              std::vector<StringPiece>* result, bool omit_empty_strings) {
  const auto wanted = [=](StringPiece piece) { return !omit_empty_strings || !piece.empty(); };
  Split(text, AnyOf(delimiters), wanted).AppendTo(result);
}

void SplitStringToSetUsing(const std::string& text, const char* delimiters,
                           std::set<std::string>* result) {
  Split(text, AnyOf(delimiters), SkipEmpty()).AppendTo(result);
}

void SplitStringToHashsetUsing(const std::string& text, const char* delimiters,
                               std::unordered_set<std::string>* result) {
  Split(text, AnyOf(delimiters), SkipEmpty()).AppendTo(result);
}

void SplitStringToHashmapUsing(const std::string& text, const char* delimiters,
                               std::unordered_map<std::string, std::string>* result) {
  const std::unordered_map<std::string, std::string> pairs =
      Split(text, AnyOf(delimiters), SkipEmpty());
  for (const auto& [key, value] : pairs) (*result)[key] = value;
}

bool SplitStringIntoKeyValues(const std::string& line, const std::string& key_value_delimiters,
                              const std::string& value_value_delimiters, std::string* key,
                              std::vector<std::string>* values) {
  key->clear();
  values->clear();
  const size_t key_end = line.find_first_of(key_value_delimiters);
  if (key_end == std::string::npos) {
    VLOG(1) << "cannot parse key from line: " << line;
    return false;
  }
  key->assign(line, 0, key_end);

  const size_t value_begin = line.find_first_not_of(key_value_delimiters, key_end);
  if (value_begin != std::string::npos) {
    const std::string rest = line.substr(value_begin);
    if (value_value_delimiters.empty()) {
      values->push_back(rest);
    } else {
      SplitStringUsing(rest, value_value_delimiters.c_str(), values);
    }
  }
  if (values->empty()) VLOG(1) << "cannot parse value from line: " << line;
  return !values->empty();
}

bool SplitStringIntoKeyValuePairs(const std::string& line, const std::string& key_value_delimiters,
                                  const std::string& key_value_pair_delimiters,
                                  std::vector<std::pair<std::string, std::string>>* kv_pairs) {
  kv_pairs->clear();
  std::vector<std::string> pairs;
  if (key_value_pair_delimiters.empty()) {
    pairs.push_back(line);
  } else {
    SplitStringUsing(line, key_value_pair_delimiters.c_str(), &pairs);
  }
  bool complete = true;
  for (const std::string& pair : pairs) {
    std::string key;
    std::vector<std::string> value;
    complete &= SplitStringIntoKeyValues(pair, key_value_delimiters, "", &key, &value);
    kv_pairs->emplace_back(key, value.empty() ? "" : value[0]);
  }
  return complete;
}

void SplitToVector(char* text, const char* delimiters, std::vector<char*>* result,
                   bool omit_empty_strings) {
  SplitInPlace(text, delimiters, result, omit_empty_strings);
}

void SplitToVector(char* text, const char* delimiters, std::vector<const char*>* result,
                   bool omit_empty_strings) {
  SplitInPlace(text, delimiters, result, omit_empty_strings);
}

std::string SplitOneStringToken(const char** cursor, const char* delimiters) {
  if (*cursor == nullptr) return "";
  const char* const begin = *cursor;
  const char* const end = strpbrk(begin, delimiters);
  *cursor = end == nullptr ? nullptr : end + 1;
  return end == nullptr ? begin : std::string(begin, end);
}
