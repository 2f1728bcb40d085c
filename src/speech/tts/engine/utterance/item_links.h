// Where the links of an utterance's items lead, for both of its forms.
//
// Items are numbered as in their lists. A missing link leads to item -1 or to an empty range, and
// what doesn't exist reads as an empty item, so that any way through an utterance ends safely.

#ifndef SPEECH_TTS_ENGINE_UTTERANCE_ITEM_LINKS_H_
#define SPEECH_TTS_ENGINE_UTTERANCE_ITEM_LINKS_H_

#include <google/protobuf/repeated_field.h>

#include <algorithm>

#include "speech/velko2/arch/item_links.h"

namespace speech::tts {

// The items from `begin` to `end`, without `end`.
struct Range {
  int begin = 0, end = 0;

  int size() const { return end - begin; }
  int NumBefore(int i) const { return std::max(0, i - begin); }
  int NumAfter(int i) const { return std::max(0, end - 1 - i); }
};

// Item i of a list; an empty one if there is none.
template <typename Item>
const Item& At(const google::protobuf::RepeatedPtrField<Item>& items, int i) {
  return 0 <= i && i < items.size() ? items.Get(i) : Item::default_instance();
}

// The items of one form have a message with links, those of the other have them among their own
// fields. Either way the result is used like a `Links` message.
template <typename Item>
auto LinksOf(const Item& item) -> decltype(item.links()) {
  return item.links();
}
template <typename Item>
auto LinksOf(const Item& item) -> decltype(item.first_daughter(), velko::ItemLinks(&item)) {
  return velko::ItemLinks(&item);
}
template <typename Item>
auto MutableLinksOf(Item* item) -> decltype(*item->mutable_links()) {
  return *item->mutable_links();
}
template <typename Item>
auto MutableLinksOf(Item* item) -> decltype(item->first_daughter(), velko::ItemLinks(item)) {
  return velko::ItemLinks(item);
}

template <typename Item>
int ParentOf(const Item& item) {
  return LinksOf(item).has_parent() ? LinksOf(item).parent() : -1;
}
template <typename Item>
Range ChildrenOf(const Item& item) {
  const auto& links = LinksOf(item);
  if (!links.has_first_child() || !links.has_last_child()) return {};
  return {links.first_child(), links.last_child() + 1};
}

// The word that a unit to synthesise belongs to.
template <typename Structure, typename Specification>
int WordOf(const Structure& structure, const Specification& unit) {
  const int syllable = ParentOf(At(structure.phonemes(), ParentOf(unit)));
  const int word = ParentOf(At(structure.syllables(), syllable));
  return word < structure.words_size() ? word : -1;
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_UTTERANCE_ITEM_LINKS_H_
