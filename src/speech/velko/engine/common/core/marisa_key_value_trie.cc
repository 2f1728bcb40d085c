// The record of a key-value trie:
//
//   4 bytes       the size of the whole record
//   a dictionary  (see marisa_dictionary.cc)
//   a bit-packed array (see shrunk_array_storage.h) with a value for each key's id
//
// When a key was added several times, zeros follow the values.

#include "speech/velko/engine/common/core/marisa_key_value_trie.h"

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

void MarisaKeyValueTrie::AddEntry(const std::string& key, uint32_t value) {
  Add(key);
  added_values_.push_back(value);
}

void MarisaKeyValueTrie::Clear() { *this = MarisaKeyValueTrie(); }

bool MarisaKeyValueTrie::Build(CompressionType type) {
  if (added_values_.empty()) return true;
  if (!MarisaDictionary::Build(type)) return false;
  std::vector<uint32_t> values(added_values_.size());
  for (size_t i = 0; i < values.size(); ++i) {
    uint32_t id;
    if (!Lookup(added_keys()[i], &id)) {
      LOG_ERROR("Failed to find key \"%s\"", added_keys()[i].c_str());
      return false;
    }
    values[id] = added_values_[i];
  }
  values_.Write(values);
  return true;
}

bool MarisaKeyValueTrie::BuildFromMap(const std::map<std::string, uint32_t>& entries,
                                      CompressionType type) {
  for (const auto& [key, value] : entries) AddEntry(key, value);
  return Build(type);
}

bool MarisaKeyValueTrie::GetValue(std::string_view key, uint32_t* value) const {
  uint32_t id;
  if (!Lookup(key, &id)) return false;
  *value = static_cast<uint32_t>(values_.Get(id));
  return true;
}

bool MarisaKeyValueTrie::Equals(const MarisaKeyValueTrie& other) const {
  if (NumKeys() != other.NumKeys()) {
    LOG_INFO("Mismatching sizes (%u vs. %u)!", NumKeys(), other.NumKeys());
    return false;
  }
  std::vector<std::string> keys;
  std::vector<uint32_t> ids;
  PrefixSearch("", &keys, &ids);
  for (size_t i = 0; i < keys.size(); ++i) {
    uint32_t value;
    if (!other.GetValue(keys[i], &value) || value != values_.Get(ids[i])) {
      LOG_INFO("Values mismatch for key \"%s\"!", keys[i].c_str());
      return false;
    }
  }
  return true;
}

bool MarisaKeyValueTrie::CopyFrom(const MarisaKeyValueTrie& other, CompressionType type) {
  std::vector<std::string> keys;
  std::vector<uint32_t> ids;
  if (other.PrefixSearch("", &keys, &ids) == 0) return true;
  for (size_t i = 0; i < keys.size(); ++i) {
    AddEntry(keys[i], static_cast<uint32_t>(other.values_.Get(ids[i])));
  }
  return Build(type);
}

bool MarisaKeyValueTrie::Load(speech::tts::FileResource* file) {
  const int64_t start = file->Tell();
  const auto fail = [this](const char* cause) {
    LOG_ERROR("%s", cause);
    Clear();
    return false;
  };
  Clear();
  uint32_t total_size;
  if (file->SafeRead(&total_size, 1) != 1) return fail("Failed to read total container size");
  if (!MarisaDictionary::Load(file)) return fail("Failed to load trie!");
  if (!values_.Load(file, NumKeys())) return fail("Failed to read values");
  const int64_t size = file->Tell() - start;
  if (size != total_size) {
    LOG_ERROR("Corrupt trie structure: Expected %u bytes, got %lld!", total_size,
              static_cast<long long>(size));
    Clear();
    return false;
  }
  return true;
}

bool MarisaKeyValueTrie::Save(speech::tts::FileResource* file) const {
  const uint32_t size = total_size();
  if (file->write(&size, sizeof(size), 1) != 1) {
    LOG_ERROR("Failed to write total structure size");
    return false;
  }
  if (!MarisaDictionary::Save(file)) {
    LOG_ERROR("Failed to save trie!");
    return false;
  }
  if (!values_.Save(file)) {
    LOG_ERROR("Failed to write trie values");
    return false;
  }
  return true;
}

}  // namespace speech::velko
