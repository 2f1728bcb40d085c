// ItemLinks: the links of items in streams, under the names that those of `speech.tts.Links` have.

#ifndef SPEECH_VELKO2_ARCH_ITEM_LINKS_H_
#define SPEECH_VELKO2_ARCH_ITEM_LINKS_H_

namespace speech::velko {

// `Item` is const for reading.
template <typename Item>
class ItemLinks {
 public:
  explicit ItemLinks(Item* item) : item_(item) {}

  bool has_parent() const { return item_->has_parent(); }
  bool has_first_child() const { return item_->has_first_daughter(); }
  bool has_last_child() const { return item_->has_last_daughter(); }
  int parent() const { return static_cast<int>(item_->parent()); }
  int first_child() const { return static_cast<int>(item_->first_daughter()); }
  int last_child() const { return static_cast<int>(item_->last_daughter()); }

  void set_parent(int i) { item_->set_parent(i); }
  void set_first_child(int i) { item_->set_first_daughter(i); }
  void set_last_child(int i) { item_->set_last_daughter(i); }
  void set_own_index(int) {}  // Items don't store it.
  void clear_parent() { item_->clear_parent(); }
  void clear_first_child() { item_->clear_first_daughter(); }
  void clear_last_child() { item_->clear_last_daughter(); }

 private:
  Item* item_;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO2_ARCH_ITEM_LINKS_H_
