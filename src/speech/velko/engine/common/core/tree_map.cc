#include "speech/velko/engine/common/core/tree_map.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko {

TreeMap::TreeMap() : entries_(std::make_shared<Entries>()) {}

TreeMap::TreeMap(const TreeMap& other) : entries_(std::make_shared<Entries>(other.entries())) {}

TreeMap TreeMap::View() const {
  TreeMap view;
  view.entries_ = entries_;
  view.is_view_ = true;
  return view;
}

const Val* TreeMap::Find(std::string_view key) const {
  const auto entry = entries_->find(key);
  return entry == entries_->end() ? nullptr : &entry->second;
}

const Val& TreeMap::operator[](std::string_view key) const {
  const Val* const val = Find(key);
  if (val == nullptr) LOG_FATAL("Feature '%s' not defined!", std::string(key).c_str());
  return *val;
}

bool TreeMap::TreeMapContains(std::string_view key) const {
  if (string_utils::contains(key, '.')) {
    LOG_ERROR("Dots are not supported in contains ('%s')!", std::string(key).c_str());
    return false;
  }
  return Find(key) != nullptr;
}

TreeMap::Step TreeMap::Walk(std::string_view path) const {
  for (const TreeMap* tree = this;;) {
    const size_t dot = path.find('.');
    const Step step = {tree->Find(path.substr(0, dot)), path.substr(0, dot)};
    if (step.val == nullptr || dot == path.npos) return step;
    path.remove_prefix(dot + 1);
    if (step.val->type() != Val::kTree) return {nullptr, path.substr(0, path.find('.'))};
    tree = &step.val->tmval();
  }
}

const Val* TreeMap::dot_val(std::string_view path) const {
  const Step step = Walk(path);
  if (step.val == nullptr) {
    const std::string key(step.key);
    LOG_ERROR("Feature '%s' not defined", key.c_str());
    if (string_utils::contains(path, '.')) LOG_FATAL("Feature '%s' not defined!", key.c_str());
  }
  return step.val;
}

bool TreeMap::flag(std::string_view path) const {
  const Val* const val = Walk(path).val;
  return val != nullptr && val->type() == Val::kBool && val->bval();
}

int64_t TreeMap::ival(std::string_view key, int64_t otherwise) const {
  const Val* const val = Find(key);
  return val == nullptr ? otherwise : val->ival();
}

float TreeMap::fval(std::string_view key, float otherwise) const {
  const Val* const val = Find(key);
  return val == nullptr ? otherwise : val->fval();
}

std::string TreeMap::sval(std::string_view key, std::string_view otherwise) const {
  const Val* const val = Find(key);
  return val == nullptr ? std::string(otherwise) : val->sval();
}

void TreeMap::set_val(std::string_view key, Val value) {
  entries_->insert_or_assign(std::string(key), std::move(value));
}

TreeMap* TreeMap::add(std::string_view key) {
  Val& val = (*entries_)[std::string(key)];
  if (val.type() != Val::kTree) val = Val(TreeMap());
  return std::get_if<TreeMap>(&val.payload_);
}

void TreeMap::erase(std::string_view key) {
  const auto entry = entries_->find(key);
  if (entry != entries_->end()) entries_->erase(entry);
}

void TreeMap::TreeMapClear() {
  if (is_view_) {
    LOG_ERROR("Attempted to clear an unowned feature");
    return;
  }
  entries_->clear();
}

bool TreeMap::DeepCopy(const TreeMap& other) {
  if (!entries_->empty()) {
    LOG_ERROR("Cannot use deepcopy to append");
    return false;
  }
  *this = TreeMap(other);
  return true;
}

bool TreeMap::Merge(const TreeMap& other) {
  if (is_view_) {
    LOG_ERROR("Cannot merge into unowned features");
    return false;
  }
  for (const auto& [key, val] : other.entries()) {
    if (val.type() == Val::kTree) {
      add(key)->Merge(val.tmval());
    } else {
      set_val(key, val);
    }
  }
  return true;
}

void TreeMap::ModelNameToTreeMap(const std::string& name, TreeMap* tree) {
  for (const std::string& pair : string_utils::SplitString(name, ';')) {
    tree->set(string_utils::before(pair, '='), string_utils::after(pair, '='));
  }
}

void TreeMapCopyIfAbsent(const TreeMap& source, std::string_view key, TreeMap* target) {
  if (source.TreeMapContains(key) && !target->TreeMapContains(key)) {
    target->set_val(key, source[key]);
  }
}

TreeMap* TreeMapMergeIfAbsent(const TreeMap& source, std::string_view key, TreeMap* target) {
  const Val *const defaults = source.Find(key), *const own = target->Find(key);
  if (defaults == nullptr && own == nullptr) return nullptr;
  TreeMap merged;
  if (defaults != nullptr) merged.DeepCopy(defaults->tmval());
  if (own != nullptr) merged.Merge(own->tmval());
  target->set(key, std::move(merged));
  return target->add(key);
}

void Val::LogWrongType() const {
  LOG_ERROR("A value does not have the type that is expected: %s", ToString().c_str());
}

}  // namespace speech::velko
