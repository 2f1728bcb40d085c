#include "speech/velko/libs/io/isac_kit.h"

namespace speech::velko {

std::unique_ptr<IsacEncoder> CreateIsacEncoder(int) { return nullptr; }
std::unique_ptr<IsacDecoder> CreateIsacDecoder() { return nullptr; }

}  // namespace speech::velko
