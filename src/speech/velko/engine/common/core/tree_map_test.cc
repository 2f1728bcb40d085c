#include "speech/velko/engine/common/core/tree_map.h"

#include <gmock/gmock.h>

#include <csignal>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::KilledBySignal;

// {a: 1, m: {x: 2, n: {y: true}}}
TreeMap Example() {
  TreeMap tree;
  tree.set("a", 1);
  tree.add("m")->set("x", 2);
  tree.add("m")->add("n")->set("y", true);
  return tree;
}

TEST(TreeMap, ValuesHaveTheTypeTheyAreMadeFrom) {
  TreeMap tree;
  int object = 0;
  const char* const text = "text";
  tree.set("int", 5);
  tree.set("long", int64_t{1} << 40);
  tree.set("float", 0.5f);
  tree.set("text", text);
  tree.set("bool", false);
  tree.set("pointer", &object);
  tree.set("ints", std::vector<int>{1, 2});
  tree.set("floats", std::vector<float>{1, 2});
  tree.set("texts", std::vector<std::string>{"a"});
  tree.set("vals", std::vector<Val>{Val(1), Val("a")});
  tree.set("tree", Example());
  EXPECT_EQ(tree["int"].ival(), 5);
  EXPECT_EQ(tree["int"].fval(), 5.0f);
  EXPECT_EQ(tree["long"].ival(), int64_t{1} << 40);
  EXPECT_EQ(tree["float"].fval(), 0.5f);
  EXPECT_EQ(tree["text"].sval(), "text");
  EXPECT_EQ(tree["bool"].type(), Val::kBool);
  EXPECT_EQ(tree["pointer"].pointer(), &object);
  EXPECT_THAT(tree["ints"].ivval(), ElementsAre(1, 2));
  EXPECT_THAT(tree["floats"].fvval(), ElementsAre(1, 2));
  EXPECT_THAT(tree["texts"].svval(), ElementsAre("a"));
  EXPECT_EQ(tree["vals"].Vvval()[1].sval(), "a");
  EXPECT_EQ(tree["tree"]["m"]["x"].ival(), 2);

  CapturedLog log;
  EXPECT_EQ(tree["text"].ival(), 0);
  EXPECT_EQ(tree["int"].sval(), "");
  EXPECT_TRUE(tree["int"].tmval().entries().empty());
  EXPECT_EQ(log.records().size(), 3u);
  EXPECT_THAT(log.records()[0].text, HasSubstr("expected: \"text\""));
}

TEST(TreeMap, KeysAndPaths) {
  TreeMap tree = Example();
  tree.set("f", false);
  tree.set("t", true);
  EXPECT_TRUE(tree.TreeMapContains("a"));
  EXPECT_FALSE(tree.TreeMapContains("x"));
  for (const char* path : {"a", "m", "m.x", "m.n.y"}) EXPECT_TRUE(tree.dot_contains(path)) << path;
  for (const char* path : {"", "b", "a.x", "b.x", "m.a", "m.x.y", "m..x", "m.", ".m"}) {
    EXPECT_FALSE(tree.dot_contains(path)) << path;
  }
  for (const char* path : {"t", "m.n.y"}) EXPECT_TRUE(tree.flag(path)) << path;
  for (const char* path : {"f", "a", "m", "m.x", "none", "a.t"}) EXPECT_FALSE(tree.flag(path));
  EXPECT_EQ(tree.ival("a", 7), 1);
  EXPECT_EQ(tree.ival("b", 7), 7);
  EXPECT_EQ(tree.fval("a", 0.5f), 1.0f);
  EXPECT_EQ(tree.fval("b", 0.5f), 0.5f);
  tree.set("s", "text");
  EXPECT_EQ(tree.sval("s", "none"), "text");
  EXPECT_EQ(tree.sval("b", "none"), "none");
  EXPECT_EQ(tree.dot_val("m.x")->ival(), 2);

  TreeMap* const m = tree.add("m");
  EXPECT_EQ(tree.add("m"), m);
  EXPECT_TRUE(m->TreeMapContains("x"));
  tree.add("a")->set("z", 3);  // a tree instead of the number
  EXPECT_EQ(tree.dot_val("a.z")->ival(), 3);
  tree.erase("a");
  tree.erase("a");
  EXPECT_FALSE(tree.TreeMapContains("a"));

  tree.set("d.k", 1);
  CapturedLog log;
  EXPECT_FALSE(tree.TreeMapContains("d.k"));
  EXPECT_THAT(log.text(), HasSubstr("Dots are not supported in contains ('d.k')!"));
  const char* const missing[][2] = {{"none", "none"}, {"m.z", "z"}, {"m.n.x", "x"}};
  for (const auto& [path, key] : missing) {
    EXPECT_EQ(tree.dot_val(path), nullptr) << path;
    EXPECT_THAT(log.text(), HasSubstr(std::string("Feature '") + key + "' not defined\n"));
  }
}

TEST(TreeMapDeathTest, MissingValuesAreFatal) {
  const TreeMap tree = Example();
  EXPECT_EXIT(tree["b"], KilledBySignal(SIGABRT), "");
  const char* const paths[][2] = {{"b.x", "b"}, {"m.n.z.y", "z"}};
  for (const auto& [path, missing] : paths) {
    const auto die = [&, path = path] {
      Logger::SetCallback([](LogLevel, const char*, const char* text) { fputs(text, stderr); });
      tree.dot_val(path);
    };
    EXPECT_EXIT(
        die(), KilledBySignal(SIGABRT),
        std::string("Feature '") + missing + "' not defined.*'" + missing + "' not defined!");
  }
}

TEST(TreeMap, CopiesAreIndependent) {
  TreeMap tree = Example(), copy;
  ASSERT_TRUE(copy.DeepCopy(tree));
  EXPECT_TRUE(copy.Compare(tree));
  const Val val = tree["m"];
  std::vector<Val> list(2, val);
  tree.add("m")->set("x", 7);
  EXPECT_EQ(copy["m"]["x"].ival(), 2);
  EXPECT_EQ(val["x"].ival(), 2);
  EXPECT_EQ(list[1]["x"].ival(), 2);
  list[0] = list[0]["n"];  // a part of the value that it replaces
  EXPECT_TRUE(list[0]["y"].bval());

  CapturedLog log;
  EXPECT_FALSE(copy.DeepCopy(tree));
  EXPECT_THAT(log.text(), HasSubstr("Cannot use deepcopy to append"));
  EXPECT_EQ(copy["m"]["x"].ival(), 2);
}

TEST(TreeMap, ViewsShareTheEntries) {
  TreeMap tree = Example();
  const TreeMap copy(tree);
  TreeMap view = tree.View();
  tree.set("b", 1);
  view.set("c", 2);
  EXPECT_FALSE(copy.TreeMapContains("b"));
  EXPECT_EQ(view["b"].ival(), 1);
  EXPECT_EQ(tree["c"].ival(), 2);

  CapturedLog log;
  view.TreeMapClear();
  EXPECT_FALSE(view.Merge(Example()));
  EXPECT_THAT(log.text(), HasSubstr("Attempted to clear an unowned feature"));
  EXPECT_THAT(log.text(), HasSubstr("Cannot merge into unowned features"));
  EXPECT_EQ(tree.entries().size(), 4u);

  tree.TreeMapClear();
  EXPECT_TRUE(view.entries().empty());
  ASSERT_TRUE(view.DeepCopy(Example()));
  EXPECT_TRUE(tree.entries().empty());
  view.TreeMapClear();
  EXPECT_TRUE(view.entries().empty());
}

TEST(TreeMap, ValuesStayWhereTheyAre) {
  TreeMap tree = Example();
  TreeMap* const m = tree.add("m");
  for (int i = 0; i < 100; ++i) tree.set(std::string(i, i % 2 == 0 ? 'a' : 'z'), i);
  tree.erase("a");
  m->set("x", 7);
  EXPECT_EQ(tree["m"]["x"].ival(), 7);
  EXPECT_EQ(tree[std::string(98, 'a')].ival(), 98);
}

TEST(TreeMap, MergesTreesAndReplacesTheRest) {
  const char* const cases[][3] = {
      {"a 5 ; m.y 3 ; b 7 ;", "a 1 ; m.x 2 ;", "a 1 ; b 7 ; m.x 2 ; m.y 3 ; "},
      {"b 7 ;", "m.n.x 2 ;", "b 7 ; m.n.x 2 ; "},
      {"m { 1.5 2.5 } ;", "m { 3.5 } ;", "m { 3.500000 } ; "},
      {"m 1 ;", "m.x 2 ;", "m.x 2 ; "},
      {"m.x 2 ;", "m 1 ;", "m 1 ; "},
      {"m.x 2 ;", "m () ;", "m.x 2 ; "},
  };
  for (const auto& [target, source, merged] : cases) {
    TreeMap tree, other;
    ASSERT_TRUE(TreeMap::StringToTreeMap(target, &tree));
    ASSERT_TRUE(TreeMap::StringToTreeMap(source, &other));
    EXPECT_TRUE(tree.Merge(other));
    EXPECT_EQ(tree.ToString(), merged);
  }
}

TEST(TreeMap, CopiesAMissingValue) {
  const TreeMap source = Example();
  TreeMap target;
  target.set("a", 5);
  for (const char* key : {"a", "m", "none"}) TreeMapCopyIfAbsent(source, key, &target);
  EXPECT_EQ(target["a"].ival(), 5);
  EXPECT_EQ(target["m"]["x"].ival(), 2);
  EXPECT_EQ(target.entries().size(), 2u);
}

TEST(TreeMap, ModelNames) {
  TreeMap tree;
  TreeMap::ModelNameToTreeMap("voice=en;;rate=x=y;solo", &tree);
  EXPECT_EQ(tree.ToString(), "rate \"x=y\" ; solo \"\" ; voice \"en\" ; ");
}

}  // namespace
}  // namespace speech::velko
