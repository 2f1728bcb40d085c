#include "nlp/fst/operations.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <numeric>
#include <random>
#include <sstream>
#include <thread>

#include "base/testing/captured_log.h"
#include "base/testing/expect_openfst_errors.h"
#include "base/testing/temp_folder.h"
#include "speech/tts/engine/memory_file_resource.h"
#include "speech/tts/engine/resource_stream_buffer.h"
#include "speech/tts/engine/simple_file_resource.h"

namespace {

using fst::StdArc;
using fst::StdVectorFst;
using nlp_fst::TextPath;
using speech::tts::FileResource;

// Turns labels from 1 to 5 into ten times themselves, at a cost of their value.
StdVectorFst Tenfold() {
  StdVectorFst fst;
  fst.SetStart(fst.AddState());
  for (int label = 1; label <= 5; ++label) fst.AddArc(0, StdArc(label, 10 * label, label, 0));
  fst.SetFinal(0, 0);
  return fst;
}

// Accepts 1 4, 2 2 and, in a dead end, 3.
StdVectorFst Choice() {
  StdVectorFst fst;
  for (int state = 0; state < 5; ++state) fst.AddState();
  fst.SetStart(0);
  for (const int label : {1, 2, 3}) fst.AddArc(0, StdArc(label, label, 0, label));
  fst.AddArc(1, StdArc(4, 4, 0, 4));
  fst.AddArc(2, StdArc(2, 2, 0, 4));
  fst.SetFinal(4, 0);
  return fst;
}

// What every type can store: 1 3 and 2 3 become 1 4 and 2 4.
StdVectorFst Unweighted() {
  StdVectorFst fst;
  for (int state = 0; state < 4; ++state) fst.AddState();
  fst.SetStart(0);
  fst.SetFinal(3, 0);
  for (const int label : {1, 2}) fst.AddArc(0, StdArc(label, label, 0, label));
  for (const int state : {1, 2}) fst.AddArc(state, StdArc(3, 4, 0, 3));
  fst.Properties(fst::kFstProperties, true);
  return fst;
}

const char* const kTypes[] = {
    "vector",
    "const",
    "compact_unweighted",
    "compact_low_order_1124",
    "compact_low_order_label_densifying_1124_shrunk_array",
    "compact_low_order_label_densifying_1124_shrunk_array_ilabel_lookahead",
};

void ExpectPath(const TextPath& path, const std::vector<int>& expected_labels,
                float expected_weight) {
  std::vector<int> labels;
  float weight = 0;
  for (const TextPath::Arc& arc : path.arcs) {
    labels.push_back(arc.olabel);
    weight += arc.cost;
  }
  EXPECT_EQ(labels, expected_labels);
  EXPECT_EQ(weight, expected_weight);
}

TEST(Operations, ComposeAndShortestPath) {
  StdVectorFst composed;
  TextPath path;
  ASSERT_TRUE(nlp_fst::Compose(Choice(), Tenfold(), &composed));
  EXPECT_EQ(composed.NumStates(), 4);
  ASSERT_TRUE(nlp_fst::ShortestPath(composed, &path));
  ExpectPath(path, {20, 20}, 4);

  EXPECT_FALSE(nlp_fst::ShortestPath(StdVectorFst(), &path));
  EXPECT_TRUE(path.arcs.empty());
}

// Of paths that cost the same, too, whatever is known of the transducer.
TEST(Operations, ShortestPathIsThatOfOpenFst) {
  std::mt19937 random(1);
  for (int i = 0; i < 5000; ++i) {
    StdVectorFst fst;
    const int num_states = 1 + random() % 12, max_cost = random() % 3;
    const bool has_loops = random() % 8 == 0;
    std::vector<int> states(num_states);
    std::iota(states.begin(), states.end(), 0);
    if (random() % 4 > 0) std::shuffle(states.begin(), states.end(), random);
    const auto cost = [&] { return static_cast<float>(random() % (max_cost + 1)); };
    fst.AddStates(num_states);
    fst.SetStart(states[0]);
    for (int arcs = random() % (4 * num_states); arcs > 0; --arcs) {
      int from = random() % num_states, to = random() % num_states;
      if (!has_loops && from >= to) std::swap(from, to);
      if (from == to && !has_loops) continue;
      fst.AddArc(states[from], StdArc(arcs, arcs, cost(), states[to]));
    }
    for (int state = 0; state < num_states; state += 1 + random() % 4) fst.SetFinal(state, cost());
    if (random() % 2 == 0) fst.Properties(fst::kFstProperties, true);
    if (random() % 2 == 0) fst.SetProperties(0, fst::kTrinaryProperties);

    StdVectorFst expected;
    fst::ShortestPath(fst, &expected);
    TextPath path;
    ASSERT_EQ(nlp_fst::ShortestPath(fst, &path), expected.NumStates() > 0);
    if (expected.NumStates() == 0) continue;
    fst::TopSort(&expected);
    ASSERT_TRUE(fst::Equal(path.ToFst(), expected)) << i;
  }
}

TEST(Operations, ShortestPathThroughTransducers) {
  const StdVectorFst choice = Choice(), tenfold = Tenfold();
  StdVectorFst not_twenty;
  TextPath path;
  ASSERT_TRUE(nlp_fst::ShortestPathThrough({&choice, &tenfold}, &path));
  ExpectPath(path, {20, 20}, 4);

  not_twenty.SetStart(not_twenty.AddState());
  not_twenty.SetFinal(0, 0);
  for (const int label : {10, 30, 40}) not_twenty.AddArc(0, StdArc(label, label, 0, 0));
  ASSERT_TRUE(nlp_fst::ShortestPathThrough({&choice, &tenfold, &not_twenty}, &path));
  ExpectPath(path, {10, 40}, 5);

  EXPECT_FALSE(nlp_fst::ShortestPathThrough({&choice, &tenfold, &choice}, &path));
}

// Words of a and b (1 and 2) with an a two places before the end, found by guessing the place.
TEST(Operations, MinimizesAcceptors) {
  StdVectorFst guessing, smallest;
  for (int state = 0; state < 5; ++state) guessing.AddState();
  guessing.SetStart(0);
  guessing.SetFinal(4, 0);
  guessing.AddArc(1, StdArc(1, 1, 0, 2));
  guessing.AddArc(2, StdArc(0, 0, 0, 3));
  guessing.AddArc(0, StdArc(0, 0, 0, 1));
  for (const int label : {2, 1}) {
    guessing.AddArc(0, StdArc(label, label, 0, 0));
    guessing.AddArc(3, StdArc(label, label, 0, 4));
  }
  ASSERT_TRUE(nlp_fst::Minimize(guessing, &smallest));
  EXPECT_EQ(smallest.NumStates(), 4);  // which of the last two were a
  const uint64_t wanted = fst::kIDeterministic | fst::kNoEpsilons | fst::kILabelSorted;
  EXPECT_EQ(smallest.Properties(wanted, true), wanted);
}

TEST(Operations, ErrorsLeaveNoResult) {
  StdVectorFst unsorted = Tenfold(), result = Tenfold();
  unsorted.AddArc(0, StdArc(1, 1, 0, 0));
  EXPECT_FALSE(nlp_fst::Compose(unsorted, unsorted, &result));
  EXPECT_EQ(result.NumStates(), 0);
}

// Grammars that look ahead on the output side stay compact, and unpack their arcs into a cache.
TEST(Operations, ThreadsComposeOneCompactTransducer) {
  const std::unique_ptr<fst::StdFst> compact(
      fst::Convert(Tenfold(), "compact_low_order_label_densifying_1124_shrunk_array"));
  StdVectorFst expected;
  ASSERT_TRUE(nlp_fst::Compose(Choice(), *compact, &expected));
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      for (int repetition = 0; repetition < 50; ++repetition) {
        StdVectorFst composed;
        EXPECT_TRUE(nlp_fst::Compose(Choice(), *compact, &composed));
        EXPECT_TRUE(fst::Equal(composed, expected));
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
}

TEST(Operations, ReadFstFromFileResources) {
  const TempFolder folder;
  const std::string name = folder.Path("fst");
  for (const char* type : kTypes) {
    const std::unique_ptr<fst::StdFst> written(fst::Convert(Unweighted(), type));
    {
      const auto file = speech::tts::SimpleFileResource::Open(name, FileResource::kWrite);
      speech::tts::ResourceStreamBuffer buffer(file.get());
      std::ostream stream(&buffer);
      fst::FstWriteOptions options;
      options.align = true;
      ASSERT_TRUE(written->Write(stream, options));
    }
    const std::unique_ptr<FileResource> files[] = {
        speech::tts::SimpleFileResource::Open(name, FileResource::kRead),
        speech::tts::MmapFileResource::Open(name)};
    for (const auto& file : files) {
      speech::tts::ResourceStreamBuffer buffer(file.get());
      std::istream stream(&buffer);
      const auto read = nlp_fst::ReadFst(stream, name);
      ASSERT_NE(read, nullptr) << type;
      EXPECT_TRUE(fst::Equal(*read, *written)) << type;
    }
  }
}

TEST(Operations, ReadFstRefusesBadFiles) {
  const ExpectOpenFstErrors expected;
  std::ostringstream unknown_type, too_many_states, too_few_states, arc_to_nowhere, with_error;
  fst::FstHeader header;
  header.SetArcType("standard");
  header.SetFstType("unknown");
  header.Write(unknown_type, "test");
  header.SetFstType("vector");
  header.SetVersion(2);
  header.SetNumStates(int64_t{1} << 62);
  header.Write(too_many_states, "test");
  header.SetFstType("compact_unweighted");
  header.SetNumStates(-1);
  header.Write(too_few_states, "test");
  StdVectorFst nowhere = Tenfold();
  nowhere.AddArc(0, StdArc(1, 1, 0, 1));
  nowhere.Write(arc_to_nowhere, fst::FstWriteOptions());
  StdVectorFst broken = Tenfold();
  broken.SetProperties(fst::kError, fst::kError);
  broken.Write(with_error, fst::FstWriteOptions());
  for (const std::string& bytes : {std::string(), unknown_type.str(), too_many_states.str(),
                                   too_few_states.str(), arc_to_nowhere.str(), with_error.str()}) {
    const CapturedLog log;
    std::istringstream stream(bytes);
    EXPECT_EQ(nlp_fst::ReadFst(stream, "test"), nullptr);
    EXPECT_NE(log.text().find("ERROR: Cannot read the transducer test\n"), std::string::npos);
  }
}

// Each byte of a file, changed in each of its bits: what is read can be used.
TEST(Operations, ReadFstSurvivesDamage) {
  const ExpectOpenFstErrors expected;
  const CapturedLog log;
  const StdVectorFst unweighted = Unweighted();
  for (const char* type : kTypes) {
    std::ostringstream written;
    const std::unique_ptr<fst::StdFst> converted(fst::Convert(unweighted, type));
    converted->Write(written, fst::FstWriteOptions());
    int num_read = 0;
    for (size_t bit = 0; bit < 8 * written.str().size(); ++bit) {
      std::string damaged = written.str();
      damaged[bit / 8] ^= 1 << bit % 8;
      std::istringstream stream(damaged);
      const auto read = nlp_fst::ReadFst(stream, "test");
      if (read == nullptr) continue;
      ++num_read;
      StdVectorFst composed;
      TextPath path;
      nlp_fst::Compose(unweighted, *read, &composed);
      nlp_fst::ShortestPath(composed, &path);
      nlp_fst::ShortestPath(*read, &path);
    }
    EXPECT_GT(num_read, 0) << type;
  }
}

// State 1 has a loop, and so have 0 and 1 together. Nothing but what the loops read and earn
// differs.
TEST(Operations, ReadFstRefusesLoopsThatReadNothingAndEarn) {
  const struct {
    int label;          // what the arc from 1 to 0 reads
    float there, back;  // the costs of 0 to 1 and 1 to 0
    float loop;         // that of 1 to itself
    bool is_fine;
  } kCases[] = {
      {0, -2, 2, 0, true},
      {0, 1e6, -1e6, 0, true},
      {0, 2, -2.5, 0, false},
      {0, 1e6, -1000001, 0, false},
      {1, 2, -2.5, 0, true},
      {1, -3, 0, 0, true},
      {1, 0, 0, -1, false},
      {1, 0, 0, -0.0f, true},
      {1, 0, 0, std::numeric_limits<float>::quiet_NaN(), false},
  };
  for (const auto& c : kCases) {
    StdVectorFst fst;
    fst.AddStates(2);
    fst.SetStart(0);
    fst.SetFinal(1, 0);
    fst.AddArc(0, StdArc(0, 1, c.there, 1));
    fst.AddArc(1, StdArc(c.label, 2, c.back, 0));
    fst.AddArc(1, StdArc(0, 3, c.loop, 1));
    std::stringstream stream;
    fst.Write(stream, fst::FstWriteOptions());
    const CapturedLog log;
    EXPECT_EQ(nlp_fst::ReadFst(stream, "test") != nullptr, c.is_fine)
        << c.there << " " << c.back << " " << c.loop;
  }
}

// Following the arcs of a row again and again, until nothing changes, would take minutes.
TEST(Operations, ReadFstLooksForLoopsInLongRows) {
  constexpr int kNumStates = 100000;
  StdVectorFst row;
  row.AddStates(kNumStates);
  row.SetStart(kNumStates - 1);
  row.SetFinal(0, 0);
  for (int state = 1; state < kNumStates; ++state) row.AddArc(state, StdArc(0, 1, -1, state - 1));
  StdVectorFst even = row, earning = row;
  even.AddArc(0, StdArc(0, 1, kNumStates - 1, kNumStates - 1));
  earning.AddArc(0, StdArc(0, 1, kNumStates - 2, kNumStates - 1));
  for (const StdVectorFst* fst : {&row, &even, &earning}) {
    std::stringstream stream;
    fst->Write(stream, fst::FstWriteOptions());
    const CapturedLog log;
    EXPECT_EQ(nlp_fst::ReadFst(stream, "test") != nullptr, fst != &earning);
  }
}

// A symbol table whose name has 2 GB, as OpenFst would believe.
TEST(Operations, ReadFstStopsAtTheEndOfTheFile) {
  const ExpectOpenFstErrors expected;
  std::stringstream stream;
  fst::FstHeader header;
  header.SetArcType("standard");
  header.SetFstType("vector");
  header.SetVersion(2);
  header.SetFlags(fst::FstHeader::HAS_ISYMBOLS);
  header.Write(stream, "test");
  fst::WriteType(stream, int32_t{2125658996});  // a symbol table begins
  fst::WriteType(stream, int32_t{0x7fffffff});
  const CapturedLog log;
  EXPECT_EQ(nlp_fst::ReadFst(stream, "test"), nullptr);
  EXPECT_NE(log.text().find("ERROR: ReadFst: "), std::string::npos);
}

}  // namespace
