#include "speech/velko/engine/common/core/decision_tree_base.h"

#include <gtest/gtest.h>

namespace speech::velko {
namespace {

struct Number : Predictee {
  explicit Number(int value) : value(value) {}
  const int value;
};

class IsAbove : public QuestionBase {
 public:
  explicit IsAbove(int limit) : limit_(limit) {}
  bool Satisfies(const Predictee& predictee) const override {
    return static_cast<const Number&>(predictee).value > limit_;
  }
  std::string GetName() const override { return "above " + std::to_string(limit_); }

 private:
  const int limit_;
};

class CountedNode : public DecisionTreeNodeBase {
 public:
  explicit CountedNode(int* count) : count_(count) { ++*count_; }
  ~CountedNode() override { --*count_; }

 private:
  int* const count_;
};

TEST(DecisionTree, AsksCountsAndCleansUp) {
  int count = 0;
  const IsAbove above_5(5);
  {
    DecisionTreeBase tree;
    EXPECT_EQ(tree.num_nodes() + tree.num_leafs(), 0);
    tree.set_root(std::make_unique<CountedNode>(&count));
    EXPECT_EQ(tree.num_leafs(), 1);
    DecisionTreeNodeBase* const root = tree.root();
    EXPECT_FALSE(root->Satisfies(Number(6)));
    EXPECT_EQ(root->GetName(), "");
    root->set_question(&above_5);
    EXPECT_TRUE(root->Satisfies(Number(6)));
    EXPECT_FALSE(root->Satisfies(Number(5)));
    EXPECT_EQ(root->GetName(), "above 5");

    root->set_yes_branch(std::make_unique<CountedNode>(&count));
    root->set_no_branch(std::make_unique<CountedNode>(&count));
    root->NoBranch()->set_yes_branch(std::make_unique<CountedNode>(&count));
    EXPECT_FALSE(root->NoBranch()->IsLeaf());
    EXPECT_EQ(tree.num_nodes(), 4);
    EXPECT_EQ(tree.num_leafs(), 2);
    EXPECT_EQ(count, 4);
  }
  EXPECT_EQ(count, 0);
}

}  // namespace
}  // namespace speech::velko
