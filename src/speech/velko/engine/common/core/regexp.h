// Regexp: a compiled regular expression in RE2's syntax.

#ifndef SPEECH_VELKO_ENGINE_COMMON_CORE_REGEXP_H_
#define SPEECH_VELKO_ENGINE_COMMON_CORE_REGEXP_H_

#include <memory>
#include <string>
#include <vector>

namespace re2 {
class RE2;
}  // namespace re2

namespace speech::velko {

// One occurrence of an expression. Positions count bytes from the start of the text.
struct RegMatch {
  int start, end, length;
  std::string match;
  // The capturing groups. One that took no part is empty, and lies at -1.
  int nsubexp;
  std::vector<std::string> group_texts;
  std::vector<int> group_starts, group_ends;
};

// Patterns and texts are UTF-8; of several matches at one place the longest counts. Without
// a compiled expression nothing matches. Once compiled, threads can share it.
class Regexp {
 public:
  Regexp();
  ~Regexp();

  // False, with the reason logged, for a faulty pattern; then nothing is compiled.
  bool Compile(const std::string& pattern);
  void Clear();

  bool ok() const { return expression_ != nullptr; }
  int nsubexp() const;  // the number of capturing groups, or -1

  bool CheckMatch(const std::string& text) const;  // somewhere in the text
  bool CheckFullMatch(const std::string& text) const;
  static bool CheckMatch(const std::string& text, const std::string& pattern);

  // Replaces `matches` with all occurrences that don't overlap, and returns their number.
  // Without a compiled expression it leaves `matches` alone.
  int GetAllMatches(const std::string& text, std::vector<RegMatch>* matches) const;

 private:
  std::unique_ptr<re2::RE2> expression_;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_COMMON_CORE_REGEXP_H_
