// For tests: text trees with random questions, and labels to ask them about.

#ifndef SPEECH_VELKO_ENGINE_HMM_TESTING_RANDOM_TREES_H_
#define SPEECH_VELKO_ENGINE_HMM_TESTING_RANDOM_TREES_H_

#include <random>
#include <string>

#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko::hmm {

class RandomTrees {
 public:
  std::string Label() { return Text(random_() % 30); }

  // A stream's text: questions, the same for all streams, and for each state a tree that has the
  // densities 1 to num_pdfs.
  std::string Stream(int num_states, int num_pdfs) {
    std::string text = questions_;
    for (int state = 0; state < num_states; ++state) {
      last_node_ = last_pdf_ = 0;
      text += "{*}[" + string_utils::ToString(state + 2) + "] ";
      text += num_pdfs == 1 ? "s_1\n" : "{\n" + Node(0, num_pdfs) + "}\n";
    }
    return text;
  }

 private:
  static constexpr int kNumQuestions = 40;

  std::string Text(int size) {
    std::string text(size, ' ');
    for (char& c : text) c = "abc-+"[random_() % 5];
    return text;
  }

  std::string Questions() {
    std::string text;
    for (int i = 0; i < kNumQuestions; ++i) {
      text += "QS q" + string_utils::ToString(i) + " {";
      for (int n = random_() % 4; n > 0; --n) text += " *" + Text(1 + random_() % 3) + "*";
      text += " }\n";
    }
    return text;
  }

  // The lines of a node and all below it.
  std::string Node(int number, int num_pdfs) {
    const int num_yes = 1 + random_() % (num_pdfs - 1);
    std::string line = string_utils::ToString(number) + " q" +
                       string_utils::ToString(static_cast<int>(random_() % kNumQuestions));
    std::string below;
    for (const int num_branch : {num_pdfs - num_yes, num_yes}) {
      if (num_branch == 1) {
        line += " s_" + string_utils::ToString(++last_pdf_);
      } else {
        const int child = --last_node_;
        line += " " + string_utils::ToString(child);
        below += Node(child, num_branch);
      }
    }
    return line + "\n" + below;
  }

  std::mt19937 random_{1};
  const std::string questions_ = Questions();
  int last_node_ = 0, last_pdf_ = 0;
};

}  // namespace speech::velko::hmm

#endif  // SPEECH_VELKO_ENGINE_HMM_TESTING_RANDOM_TREES_H_
