// An image consists of 4-byte little-endian numbers and, padded to multiples of 4, bytes:
//
//   20110701, the seed
//   for each section: its size, the 8 bytes of its name, its data
//   0

#include "japanese_tokenizer/dictionary/dictionary_file_codec.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <ostream>

#include "japanese_tokenizer/base/hash.h"
#include "speech/portable/compat/logging.h"

namespace tovu::dictionary {
namespace {

constexpr uint32_t kMagic = 20110701;
constexpr size_t kNameSize = 8;

class LinearCongruentialGenerator {
 public:
  explicit LinearCongruentialGenerator(uint32_t seed) : state_(seed) {}
  uint32_t Below(uint32_t bound) {
    state_ = (state_ * 1103515245 + 12345) % 2147483647;
    return state_ % bound;
  }

 private:
  uint32_t state_;
};

size_t Padding(size_t size) { return -size % 4; }

void Write(uint32_t number, std::ostream* output) {
  output->write(reinterpret_cast<const char*>(&number), sizeof(number));
}

bool Read(StringPiece* rest, uint32_t* number) {
  if (rest->size() < sizeof(*number)) return false;
  memcpy(number, rest->data(), sizeof(*number));
  rest->remove_prefix(sizeof(*number));
  return true;
}

}  // namespace

bool RandomizedDictionaryFileCodec::WriteSections(
    const std::vector<DictionaryFileSection>& sections, std::ostream* output) const {
  for (const DictionaryFileSection& section : sections) {
    SOFT_CHECK(!section.data.empty() && section.name.size() == kNameSize);
  }
  LinearCongruentialGenerator random(seed_);
  std::vector<size_t> order(sections.size());
  std::iota(order.begin(), order.end(), 0);
  for (size_t i = 1; i < order.size(); ++i) {
    std::swap(order[i], order[random.Below(static_cast<uint32_t>(i) + 1)]);
  }

  Write(kMagic, output);
  Write(seed_, output);
  for (const size_t i : order) {
    const StringPiece data = sections[i].data;
    Write(static_cast<uint32_t>(data.size()), output);
    *output << sections[i].name << data;
    for (size_t n = Padding(data.size()); n > 0; --n) {
      output->put(static_cast<char>(random.Below(255)));
    }
  }
  Write(0, output);
  return true;
}

bool RandomizedDictionaryFileCodec::ReadSections(StringPiece image,
                                                 std::vector<DictionaryFileSection>* sections) {
  uint32_t magic, size;
  if (!Read(&image, &magic) || magic != kMagic || !Read(&image, &seed_)) {
    LOG(ERROR) << "Not a dictionary image.";
    return false;
  }
  while (Read(&image, &size)) {
    if (size == 0) return true;
    const size_t record_size = kNameSize + size + Padding(size);
    if (image.size() < record_size) break;
    sections->push_back({image.substr(kNameSize, size), image.substr(0, kNameSize).ToString()});
    image.remove_prefix(record_size);
  }
  LOG(ERROR) << "The dictionary image is cut short.";
  return false;
}

std::string RandomizedDictionaryFileCodec::GetSectionName(const std::string& name) const {
  const uint64_t fingerprint = Hash::FingerprintWithSeed(name, seed_);
  return std::string(reinterpret_cast<const char*>(&fingerprint), kNameSize);
}

}  // namespace tovu::dictionary
