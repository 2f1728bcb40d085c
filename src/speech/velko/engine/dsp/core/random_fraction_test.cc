#include "speech/velko/engine/dsp/core/random_fraction.h"

#include <gmock/gmock.h>

namespace speech::velko {
namespace {

using testing::AllOf;
using testing::Each;
using testing::Gt;
using testing::Lt;

TEST(RandomFraction, BeginsAnywhereAfterAnySeed) {
  int thirds[3] = {};
  for (uint32_t seed = 1; seed <= 3000; ++seed)
    ++thirds[static_cast<int>(3 * RandomFraction(seed)())];
  EXPECT_THAT(thirds, Each(AllOf(Gt(900), Lt(1100))));
}

}  // namespace
}  // namespace speech::velko
