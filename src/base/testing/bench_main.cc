// Runs the benchmarks of a program and sets each against its group's baseline.
//
// A benchmark is named "group/subject", its group's yardstick "group/baseline":
//
//   BENCHMARK(ParseFloat)->Name("parse_float/engine");
//   BENCHMARK(CLibraryParseFloat)->Name("parse_float/baseline");
//
// Every benchmark runs five times, in random order; the fastest run counts, since
// whatever else the machine does can only slow a run down.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <map>
#include <string>
#include <vector>

#include "platform/android_log.h"

namespace {

class RatioReporter : public benchmark::ConsoleReporter {
 public:
  void ReportRuns(const std::vector<Run>& runs) override {
    ConsoleReporter::ReportRuns(runs);
    for (const Run& run : runs) {
      if (run.error_occurred || run.run_type != Run::RT_Iteration) continue;
      const double time = run.real_accumulated_time / static_cast<double>(run.iterations);
      const auto [entry, is_new] = fastest_.emplace(run.run_name.function_name, time);
      if (!is_new) entry->second = std::min(entry->second, time);
    }
  }

  void Finalize() override {
    for (const auto& [name, time] : fastest_) {
      const auto baseline = fastest_.find(name.substr(0, name.find('/')) + "/baseline");
      if (baseline == fastest_.end() || baseline->first == name) continue;
      printf("%-50s %8.2f times the baseline\n", name.c_str(), time / baseline->second);
    }
  }

 private:
  std::map<std::string, double> fastest_;  // seconds per iteration
};

}  // namespace

int main(int argc, char** argv) {
  std::vector<char*> args(argv, argv + argc);
  // Before the caller's own flags, which therefore win.
  char repetitions[] = "--benchmark_repetitions=5";
  char interleaving[] = "--benchmark_enable_random_interleaving=true";
  char min_time[] = "--benchmark_min_time=0.1";
  args.insert(args.begin() + 1, {repetitions, interleaving, min_time});
  int count = static_cast<int>(args.size());
  benchmark::Initialize(&count, args.data());
  if (benchmark::ReportUnrecognizedArguments(count, args.data())) return 1;
  // A warning would come back with each of thousands of rounds.
  platform::SetAndroidLogSink([](int, const char*, const char* text) {
    if (strncmp(text, "INFO: ", 6) != 0 && strncmp(text, "WARNING: ", 9) != 0) {
      fprintf(stderr, "%s\n", text);
    }
  });
  RatioReporter reporter;
  benchmark::RunSpecifiedBenchmarks(&reporter);
  return 0;
}
