#pragma once

#include <functional>
#include <initializer_list>
#include <iterator>
#include <list>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <variant>

namespace velmora {

namespace ordered_detail {

// Text keys are looked up by any text, without making a std::string of it first.
struct TextHash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class K>
using Hash = std::conditional_t<std::is_same_v<K, std::string>, TextHash, std::hash<K>>;

}  // namespace ordered_detail

/// A map that is walked in the order in which its keys were added. An iterator stays valid when another entry goes.
template <class K, class V>
class OrderedMap {
  using Entries = std::list<std::pair<const K, V>>;

 public:
  using value_type = typename Entries::value_type;
  using iterator = typename Entries::iterator;
  using const_iterator = typename Entries::const_iterator;

  OrderedMap() = default;
  OrderedMap(std::initializer_list<value_type> entries) {
    for (const value_type& entry : entries) Add(entry.first, entry.second);
  }
  OrderedMap(const OrderedMap& other) {
    for (const value_type& entry : other) Add(entry.first, entry.second);
  }
  OrderedMap(OrderedMap&& other) noexcept { Swap(other); }
  OrderedMap& operator=(OrderedMap other) noexcept {
    Swap(other);
    return *this;
  }

  /// None when the key is absent.
  template <class Key>
  V* Find(const Key& key) {
    const auto found = places_.find(key);
    return found == places_.end() ? nullptr : &found->second->second;
  }
  template <class Key>
  const V* Find(const Key& key) const {
    return const_cast<OrderedMap*>(this)->Find(key);
  }
  template <class Key>
  bool Has(const Key& key) const {
    return places_.find(key) != places_.end();
  }
  /// False, and nothing changes, when the key is present.
  bool Add(K key, V value) {
    const auto [place, fresh] = places_.try_emplace(std::move(key));
    if (fresh) place->second = entries_.emplace(entries_.end(), place->first, std::move(value));
    return fresh;
  }
  V& operator[](const K& key) {
    if (V* present = Find(key)) return *present;
    Add(key, V());
    return entries_.back().second;
  }
  template <class Key>
  bool Remove(const Key& key) {
    const auto found = places_.find(key);
    if (found == places_.end()) return false;
    entries_.erase(found->second);
    places_.erase(found);
    return true;
  }
  iterator Remove(const_iterator at) {
    places_.erase(at->first);
    return entries_.erase(at);
  }
  void Clear() {
    places_.clear();
    entries_.clear();
  }

  size_t Size() const { return entries_.size(); }
  bool Empty() const { return entries_.empty(); }
  iterator begin() { return entries_.begin(); }
  iterator end() { return entries_.end(); }
  const_iterator begin() const { return entries_.begin(); }
  const_iterator end() const { return entries_.end(); }

 private:
  void Swap(OrderedMap& other) noexcept {  // list iterators go with their nodes
    entries_.swap(other.entries_);
    places_.swap(other.places_);
  }

  Entries entries_;
  std::unordered_map<K, iterator, ordered_detail::Hash<K>, std::equal_to<>> places_;
};

/// The same without values.
template <class T>
class OrderedSet {
 public:
  using value_type = T;
  OrderedSet() = default;
  OrderedSet(std::initializer_list<T> items) {
    for (const T& item : items) Add(item);
  }

  template <class Key>
  bool Has(const Key& item) const {
    return items_.Has(item);
  }
  bool Add(T item) { return items_.Add(std::move(item), {}); }
  template <class Key>
  bool Remove(const Key& item) {
    return items_.Remove(item);
  }
  void Clear() { items_.Clear(); }
  size_t Size() const { return items_.Size(); }
  bool Empty() const { return items_.Empty(); }

  class const_iterator {
   public:
    using iterator_category = std::bidirectional_iterator_tag;
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    using pointer = const T*;
    using reference = const T&;

    const_iterator() = default;
    const T& operator*() const { return at_->first; }
    const T* operator->() const { return &at_->first; }
    const_iterator& operator++() {
      ++at_;
      return *this;
    }
    const_iterator operator++(int) { return const_iterator(at_++); }
    const_iterator& operator--() {
      --at_;
      return *this;
    }
    const_iterator operator--(int) { return const_iterator(at_--); }
    friend bool operator==(const const_iterator&, const const_iterator&) = default;

   private:
    friend class OrderedSet;
    explicit const_iterator(typename OrderedMap<T, std::monostate>::const_iterator at) : at_(at) {}
    typename OrderedMap<T, std::monostate>::const_iterator at_;
  };
  const_iterator begin() const { return const_iterator(items_.begin()); }
  const_iterator end() const { return const_iterator(items_.end()); }
  const_iterator Remove(const_iterator at) { return const_iterator(items_.Remove(at.at_)); }

 private:
  OrderedMap<T, std::monostate> items_;
};

}  // namespace velmora
