#include "speech/tts/engine/textnorm/testing/grammar_rules.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <memory>

#include "base/strings/numbers.h"

namespace {

// Each function compiles a part of the rule from one state on, and returns the state that
// it ends in.
class RuleCompiler {
 public:
  explicit RuleCompiler(const std::string& rule) : next_(rule.c_str()) {
    fst_.SetStart(fst_.AddState());
    fst_.SetFinal(Alternatives(0), 0);
    if (*next_ != '\0') Fail();
  }
  const fst::StdVectorFst& fst() const { return fst_; }

 private:
  int AddArc(int from, int ilabel, int olabel, float cost, int to) {
    fst_.AddArc(from, fst::StdArc(ilabel, olabel, cost, to));
    return to;
  }
  int AddArc(int from, int ilabel, int olabel, float cost = 0) {
    return AddArc(from, ilabel, olabel, cost, fst_.AddState());
  }

  int Alternatives(int state) {
    const int end = fst_.AddState();
    do AddArc(Sequence(state), 0, 0, 0, end);
    while (Consume('|'));
    return end;
  }

  int Sequence(int state) {
    while (SkipSpaces(), *next_ != '\0' && *next_ != '|' && *next_ != ')') state = Item(state);
    return state;
  }

  int Item(int state) {
    const int start = AddArc(state, 0, 0);
    const int end = Atom(start);
    const int after = AddArc(end, 0, 0);
    const bool repeat = *next_ == '*' || *next_ == '+';
    if (repeat) AddArc(end, 0, 0, 0, start);
    if (*next_ == '*' || *next_ == '?') AddArc(start, 0, 0, 0, after);
    if (repeat || *next_ == '?') ++next_;
    return after;
  }

  int Atom(int state) {
    if (Consume('(')) {
      const int end = Alternatives(state);
      if (!Consume(')')) Fail();
      return end;
    }
    if (Consume('\'')) {
      const std::string input = Until('\'');
      const std::string output = Consume(':') && Consume('\'') ? Until('\'') : input;
      for (size_t i = 0; i < std::max(input.size(), output.size()); ++i) {
        state = AddArc(state, i < input.size() ? static_cast<uint8_t>(input[i]) : 0,
                       i < output.size() ? static_cast<uint8_t>(output[i]) : 0);
      }
      return state;
    }
    if (Consume('[')) {
      const std::string set = Until(']');
      const int end = fst_.AddState();
      for (size_t i = 0; i < set.size(); ++i) {
        const int first = static_cast<uint8_t>(set[i]);
        if (i + 2 < set.size() && set[i + 1] == '-') i += 2;
        for (int c = first; c <= static_cast<uint8_t>(set[i]); ++c) AddArc(state, c, c, 0, end);
      }
      return end;
    }
    if (Consume('{')) {
      const std::string labels = Until('}');
      const size_t colon = labels.find(':');
      return AddArc(state, ParseLeadingInt32Value(labels.c_str(), 0),
                    ParseLeadingInt32Value(labels.c_str() + (colon + 1), 0));
    }
    if (Consume('<')) return AddArc(state, 0, 0, ParseLeadingDoubleValue(Until('>').c_str(), 0));
    Fail();
  }

  void SkipSpaces() {
    while (*next_ == ' ' || *next_ == '\n') ++next_;
  }
  bool Consume(char c) {
    SkipSpaces();
    if (*next_ != c) return false;
    ++next_;
    return true;
  }
  std::string Until(char end) {
    std::string text;
    while (*next_ != end) {
      if (*next_ == '\0') Fail();
      text += *next_++;
    }
    ++next_;
    return text;
  }
  [[noreturn]] void Fail() {
    fprintf(stderr, "Bad rule at: %s\n", next_);
    abort();
  }

  const char* next_;
  fst::StdVectorFst fst_;
};

}  // namespace

fst::StdVectorFst CompileRule(const std::string& rule) { return RuleCompiler(rule).fst(); }

void WriteArchive(const std::string& path, const std::map<std::string, std::string>& rules,
                  const std::string& type) {
  const std::unique_ptr<fst::FarWriter<fst::StdArc>> writer(
      fst::FarWriter<fst::StdArc>::Create(path, fst::FarType::STTABLE));
  for (const auto& [name, rule] : rules) {
    const std::unique_ptr<fst::StdFst> fst(fst::Convert(CompileRule(rule), type));
    writer->Add(name, *fst);
  }
}
