#include "speech/tts/engine/utterance/linguistic_structure_helper.h"

#include <algorithm>
#include <type_traits>

#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts {
namespace {

template <typename Item>
using Items = google::protobuf::RepeatedPtrField<Item>;

template <typename Item>
bool Contains(const Items<Item>& items, int first, int count) {
  return first >= 0 && count >= 0 && first <= items.size() - count;
}

// Where children of item i begin, or would: behind those of the items before it.
template <typename Item>
int EndOfChildrenBefore(const Items<Item>& items, int i) {
  while (--i >= 0) {
    const Links& links = items.Get(i).links();
    if (NumChildren(links) > 0) return links.last_child() + 1;
  }
  return 0;
}

template <typename Item>
void SetOwnIndexes(Items<Item>* items, int start) {
  for (int i = start; i < items->size(); ++i) items->Mutable(i)->mutable_links()->set_own_index(i);
}

template <typename Item>
Item* Append(Items<Item>* items) {
  items->Add();
  SetOwnIndexes(items, items->size() - 1);
  return items->Mutable(items->size() - 1);
}

template <typename Item>
Item* Insert(Items<Item>* items, int position) {
  if (position < 0 || position > items->size()) return nullptr;
  items->Add();
  for (int i = items->size() - 1; i > position; --i) items->SwapElements(i, i - 1);
  SetOwnIndexes(items, position);
  return items->Mutable(position);
}

template <typename Item>
void Delete(Items<Item>* items, int first, int count) {
  items->DeleteSubrange(first, count);
  SetOwnIndexes(items, first);
}

// Half a range, which only a mistake elsewhere can leave, is removed.
bool HasChildren(Links* links, const char* operation) {
  if (links->has_first_child() != links->has_last_child()) {
    LOG(ERROR) << "Missing child in " << operation;
    links->clear_first_child();
    links->clear_last_child();
  }
  return links->has_first_child();
}

// The children of the items from `start` on move up by one.
template <typename Item>
void RenumberChildrenOnAdd(Items<Item>* items, int start) {
  for (int i = start; i < items->size(); ++i) {
    Links* links = items->Mutable(i)->mutable_links();
    if (!HasChildren(links, "RenumberChildrenOnAdd")) continue;
    links->set_first_child(links->first_child() + 1);
    links->set_last_child(links->last_child() + 1);
  }
}

// The item at `parent` gets one more child.
template <typename Item>
void AddChild(Items<Item>* items, int parent) {
  Links* links = items->Mutable(parent)->mutable_links();
  if (HasChildren(links, "RenumberChildrenOnAdd")) links->set_last_child(links->last_child() + 1);
  RenumberChildrenOnAdd(items, parent + 1);
}

// `count` children from `first` on are gone.
template <typename Item>
void RenumberChildrenOnRemove(Items<Item>* items, int first, int count) {
  const auto moved = [=](int child) { return child - std::clamp(child - first, 0, count); };
  for (Item& item : *items) {
    Links* links = item.mutable_links();
    if (!HasChildren(links, "RenumberChildrenOnRemove")) continue;
    const int begin = moved(links->first_child());
    const int end = moved(links->last_child() + 1);
    if (begin < end) {
      links->set_first_child(begin);
      links->set_last_child(end - 1);
    } else {
      links->clear_first_child();
      links->clear_last_child();
    }
  }
}

template <typename Item>
void RenumberParentsOnAdd(Items<Item>* items, int new_parent) {
  for (Item& item : *items) {
    const int parent = item.links().parent();
    if (item.links().has_parent() && parent >= new_parent) {
      item.mutable_links()->set_parent(parent + 1);
    }
  }
}

// `count` parents from `first` on are gone.
template <typename Item>
void RenumberParentsOnRemove(Items<Item>* items, int first, int count) {
  for (Item& item : *items) {
    const int parent = item.links().parent();
    if (!item.links().has_parent() || parent < first) continue;
    if (parent < first + count) {
      item.mutable_links()->clear_parent();
    } else {
      item.mutable_links()->set_parent(parent - count);
    }
  }
}

// Removes the children first, by `remove_children`: if that fails, nothing has changed.
template <typename Item, typename Child, typename RemoveChildren>
bool RemoveWithChildren(Items<Item>* items, int first, int count, Items<Child>* children,
                        RemoveChildren remove_children) {
  if (!Contains(*items, first, count)) return false;
  int first_child = 0;
  int num_children = 0;
  for (int i = first; i < first + count; ++i) {
    const Links& links = items->Get(i).links();
    if (num_children == 0) first_child = links.first_child();
    num_children += NumChildren(links);
  }
  if (!remove_children(first_child, num_children)) return false;
  Delete(items, first, count);
  RenumberChildrenOnRemove(items, first_child, num_children);
  RenumberParentsOnRemove(children, first, count);
  return true;
}

// "0 1 2 "
std::string ChildrenToString(const Links& links) {
  std::string text;
  for (int i = links.first_child(); i <= links.last_child(); ++i) StrAppend(&text, i, " ");
  return text;
}

template <typename Item>
std::string LinksToString(const Items<Item>& items) {
  std::string text;
  for (int i = 0; i < items.size(); ++i) {
    const Links& links = items.Get(i).links();
    StrAppend(&text, i, "(", links.own_index(), "):[", links.parent(), ":", links.first_child(),
              ",", links.last_child(), "] ");
  }
  return text;
}

// Logs the finding and returns false.
template <typename... Text>
bool Corrupt(const Text&... text) {
  LOG(ERROR) << "Corrupt utterance: " << StrCat(text...);
  return false;
}

// Whether item i is the parent of its children.
template <typename Child>
bool CheckChildren(const char* kind, int i, const Links& links, const char* child_kind,
                   const Items<Child>& children) {
  for (int c = links.first_child(); c <= links.last_child(); ++c) {
    if (c < 0 || c >= children.size()) {
      return Corrupt(kind, " ", i, " has child outside range of ", child_kind);
    }
    const Links& child = children.Get(c).links();
    if (!child.has_parent()) {
      return Corrupt(child_kind, " ", c, " is a child but its parent is not set");
    }
    if (child.parent() != i) {
      return Corrupt(child_kind, " ", c, " is not the child of its parent (", kind, " ", i, ")");
    }
  }
  return true;
}

// Whether the links between two levels are right.
template <typename Item, typename Child>
bool CheckLevel(const char* kind, const Items<Item>& items, const char* child_kind,
                const Items<Child>& children) {
  if (items.empty() || children.empty()) return true;
  int previous_last = -1;
  for (int i = 0; i < items.size(); ++i) {
    const Links& links = items.Get(i).links();
    if (!links.has_own_index()) return Corrupt(kind, " ", i, " own index is missing.");
    if (links.own_index() != i) {
      return Corrupt(kind, " ", i, " own index is ", links.own_index(), ".");
    }
    if (links.has_first_child() && links.has_last_child()) {
      if (!CheckChildren(kind, i, links, child_kind, children)) return false;
      if (links.first_child() != previous_last + 1) {
        return Corrupt(kind, " ", i,
                       " has first_child that is not adjacent to its predecessor's last_child.");
      }
      previous_last = links.last_child();
    } else if (links.has_first_child()) {
      Corrupt(kind, " ", i, " has first_child but not last_child.");
    } else if (links.has_last_child()) {
      Corrupt(kind, " ", i, " has last_child but not first_child.");
    } else if (!std::is_same_v<Item, Token>) {
      LOG(WARNING) << "Incomplete utterance: " << kind << " " << i << " has no children.";
    }
  }
  const int first = items.Get(0).links().first_child();
  if (first != 0)
    return Corrupt("Initial ", kind, " has first child of ", first, " should have 0.");
  const Links& last = items.Get(items.size() - 1).links();
  if (last.has_last_child() && last.last_child() != children.size() - 1) {
    return Corrupt("Final ", kind, " has last child of ", last.last_child(), "; should have ",
                   children.size() - 1, ".");
  }
  return true;
}

}  // namespace

bool LinguisticStructureHelper::Empty() const {
  return structure_->tokens().empty() && structure_->words().empty() &&
         structure_->syllables().empty() && structure_->phonemes().empty();
}

Token* LinguisticStructureHelper::AppendTokenWithoutLinks() {
  return Append(mutable_structure_->mutable_tokens());
}

Word* LinguisticStructureHelper::AppendWordWithoutLinks() {
  return Append(mutable_structure_->mutable_words());
}

Syllable* LinguisticStructureHelper::AppendSyllableWithoutLinks() {
  return Append(mutable_structure_->mutable_syllables());
}

Phoneme* LinguisticStructureHelper::AppendPhonemeWithoutLinks() {
  return Append(mutable_structure_->mutable_phonemes());
}

Token* LinguisticStructureHelper::InsertToken(int i) {
  Token* token = Insert(mutable_structure_->mutable_tokens(), i);
  if (token != nullptr) RenumberParentsOnAdd(mutable_structure_->mutable_words(), i);
  return token;
}

Word* LinguisticStructureHelper::InsertWord(int i, int parent) {
  Word* word = Insert(mutable_structure_->mutable_words(), i);
  if (word != nullptr) word->mutable_links()->set_parent(parent);
  return word;
}

Syllable* LinguisticStructureHelper::InsertSyllable(int i, int first_phoneme, int parent) {
  if (i < 0 || i > structure_->syllables_size() || InsertPhoneme(first_phoneme, i) == nullptr) {
    return nullptr;
  }
  Syllable* syllable = Insert(mutable_structure_->mutable_syllables(), i);
  Links* links = syllable->mutable_links();
  links->set_parent(parent);
  links->set_first_child(first_phoneme);
  links->set_last_child(first_phoneme);
  return syllable;
}

Phoneme* LinguisticStructureHelper::InsertPhoneme(int i, int parent) {
  Phoneme* phoneme = Insert(mutable_structure_->mutable_phonemes(), i);
  if (phoneme != nullptr) phoneme->mutable_links()->set_parent(parent);
  return phoneme;
}

Word* LinguisticStructureHelper::AddWord(int i, int token) {
  AddChild(mutable_structure_->mutable_tokens(), token);
  RenumberParentsOnAdd(mutable_structure_->mutable_syllables(), i);
  return InsertWord(i, token);
}

Syllable* LinguisticStructureHelper::AddSyllable(int i, int word) {
  AddChild(mutable_structure_->mutable_words(), word);
  RenumberChildrenOnAdd(mutable_structure_->mutable_syllables(), i);
  RenumberParentsOnAdd(mutable_structure_->mutable_phonemes(), i);
  return InsertSyllable(i, EndOfChildrenBefore(structure_->syllables(), i), word);
}

Phoneme* LinguisticStructureHelper::AddPhoneme(int i, int syllable) {
  AddChild(mutable_structure_->mutable_syllables(), syllable);
  return InsertPhoneme(i, syllable);
}

Word* LinguisticStructureHelper::InsertWordBefore(int i) {
  return AddWord(i, structure_->words(i).links().parent());
}

Word* LinguisticStructureHelper::InsertWordAfter(int i) {
  return AddWord(i + 1, structure_->words(i).links().parent());
}

Syllable* LinguisticStructureHelper::InsertSyllableBefore(int i) {
  return AddSyllable(i, structure_->syllables(i).links().parent());
}

Syllable* LinguisticStructureHelper::InsertSyllableAfter(int i) {
  return AddSyllable(i + 1, structure_->syllables(i).links().parent());
}

Phoneme* LinguisticStructureHelper::InsertPhonemeBefore(int i) {
  return AddPhoneme(i, structure_->phonemes(i).links().parent());
}

Phoneme* LinguisticStructureHelper::InsertPhonemeAfter(int i) {
  return AddPhoneme(i + 1, structure_->phonemes(i).links().parent());
}

Word* LinguisticStructureHelper::InsertFirstWord(int token) {
  if (NumChildren(structure_->tokens(token).links()) > 0) {
    LOG(ERROR) << "Parent token at " << token << " in token stream has children. Use "
               << "InsertWordAfter or InsertWordBefore instead of InsertFirstWord to add a new "
               << "word to the word stream.";
    return nullptr;
  }
  const int i = EndOfChildrenBefore(structure_->tokens(), token);
  Word* word = AddWord(i, token);
  Links* links = mutable_structure_->mutable_tokens(token)->mutable_links();
  links->set_first_child(i);
  links->set_last_child(i);
  return word;
}

Syllable* LinguisticStructureHelper::InsertFirstSyllable(int word) {
  if (NumChildren(structure_->words(word).links()) > 0) {
    LOG(ERROR) << "Parent word at " << word << " in word stream has children. Use "
               << "InsertSyllableAfter or InsertSyllableBefore instead of InsertFirstSyllable to "
               << "add a new syllable to the syllable stream.";
    return nullptr;
  }
  if (word > 0 && NumChildren(structure_->words(word - 1).links()) == 0) {
    LOG(ERROR) << "Previous word at index " << word - 1 << " has no last syllable set.";
    return nullptr;
  }
  const int i = EndOfChildrenBefore(structure_->words(), word);
  Syllable* syllable = AddSyllable(i, word);
  Links* links = mutable_structure_->mutable_words(word)->mutable_links();
  links->set_first_child(i);
  links->set_last_child(i);
  return syllable;
}

bool LinguisticStructureHelper::RemoveWords(int first, int count) {
  return RemoveWithChildren(mutable_structure_->mutable_words(), first, count,
                            mutable_structure_->mutable_syllables(),
                            [this](int first, int count) { return RemoveSyllables(first, count); });
}

bool LinguisticStructureHelper::RemoveSyllables(int first, int count) {
  return RemoveWithChildren(mutable_structure_->mutable_syllables(), first, count,
                            mutable_structure_->mutable_phonemes(),
                            [this](int first, int count) { return RemovePhonemes(first, count); });
}

bool LinguisticStructureHelper::RemovePhonemes(int first, int count) {
  if (!Contains(structure_->phonemes(), first, count)) return false;
  Delete(mutable_structure_->mutable_phonemes(), first, count);
  return true;
}

bool LinguisticStructureHelper::RemoveToken(int i) {
  return RemoveWithChildren(mutable_structure_->mutable_tokens(), i, 1,
                            mutable_structure_->mutable_words(),
                            [this](int first, int count) { return RemoveWords(first, count); });
}

bool LinguisticStructureHelper::RemoveWord(int i) {
  if (!RemoveWords(i, 1)) return false;
  RenumberChildrenOnRemove(mutable_structure_->mutable_tokens(), i, 1);
  return true;
}

bool LinguisticStructureHelper::RemoveSyllable(int i) {
  if (!Contains(structure_->syllables(), i, 1)) return false;
  if (NumChildren(Parent(structure_->syllables(i)).links()) < 2) return false;
  if (!RemoveSyllables(i, 1)) return false;
  RenumberChildrenOnRemove(mutable_structure_->mutable_words(), i, 1);
  return true;
}

bool LinguisticStructureHelper::RemovePhoneme(int i) {
  if (!RemovePhonemes(i, 1)) return false;
  RenumberChildrenOnRemove(mutable_structure_->mutable_syllables(), i, 1);
  return true;
}

std::string LinguisticStructureHelper::TokensToString() const {
  std::string text;
  for (const Token& token : structure_->tokens()) {
    StrAppend(&text, token.name(), "[", ChildrenToString(token.links()), "] ");
  }
  return text;
}

std::string LinguisticStructureHelper::WordsToString() const {
  std::string text;
  for (const Word& word : structure_->words()) {
    StrAppend(&text, word.id(), "[", ChildrenToString(word.links()), "] ");
  }
  return text;
}

std::string LinguisticStructureHelper::SyllablesToString() const {
  std::string text;
  for (const Syllable& syllable : structure_->syllables()) {
    StrAppend(&text, "[", ChildrenToString(syllable.links()), "] ");
  }
  return text;
}

std::string LinguisticStructureHelper::PhonemesToString() const {
  std::string text;
  for (const Phoneme& phoneme : structure_->phonemes()) StrAppend(&text, phoneme.name(), " ");
  return text;
}

bool LinguisticStructureHelper::CheckIntegrity() const {
  const LinguisticStructure& all = *structure_;
  if (CheckLevel("token", all.tokens(), "word", all.words()) &&
      CheckLevel("word", all.words(), "syllable", all.syllables()) &&
      CheckLevel("syllable", all.syllables(), "phoneme", all.phonemes())) {
    return true;
  }
  LOG(ERROR) << "Broken utterance";
  LOG(ERROR) << "Tokens " << LinksToString(all.tokens());
  LOG(ERROR) << "Words " << LinksToString(all.words());
  LOG(ERROR) << "Syllables " << LinksToString(all.syllables());
  LOG(ERROR) << "Phonemes " << LinksToString(all.phonemes());
  return false;
}

}  // namespace speech::tts
