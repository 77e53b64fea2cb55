#pragma once
// A map that keeps the order of insertion, which many results show. Setting a present key keeps its place.
// Look-ups are hashed; removing is linear, since the order closes up. A map of a few entries is searched in
// order instead and, filled again after Clear, takes no memory.

#include <cstddef>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

namespace detail {
struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class K>
using MapHash = std::conditional_t<std::is_same_v<K, std::string>, TextHash, std::hash<K>>;
}  // namespace detail

// Hash map with look-up by std::string_view where the key is a std::string.
template <class K, class V>
using HashMap = std::unordered_map<K, V, detail::MapHash<K>, std::equal_to<>>;

template <class K, class V>
class OrderedMap {
  public:
    using Entry = std::pair<const K, V>;
    using iterator = typename std::vector<std::pair<K, V>>::iterator;
    using const_iterator = typename std::vector<std::pair<K, V>>::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<std::pair<K, V>> entries) {
        for (const auto& [key, value] : entries) Set(key, value);
    }

    V& operator[](const K& key) {
        if (V* present = Find(key)) return *present;
        return Append(key, V());
    }
    void Set(const K& key, V value) { (*this)[key] = std::move(value); }

    // False, and nothing changes, when the key is present.
    bool Add(const K& key, V value) {
        if (Contains(key)) return false;
        Append(key, std::move(value));
        return true;
    }

    template <class Key>
    V* Find(const Key& key) {
        const size_t at = PositionOf(key);
        return at == entries_.size() ? nullptr : &entries_[at].second;
    }
    template <class Key>
    const V* Find(const Key& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class Key>
    bool Contains(const Key& key) const {
        return PositionOf(key) != entries_.size();
    }

    template <class Key>
    bool Remove(const Key& key) {
        const size_t at = PositionOf(key);
        if (at == entries_.size()) return false;
        if (!index_.empty()) {
            index_.erase(entries_[at].first);
            for (auto& [other, position] : index_) position -= position > at;
        }
        entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(at));
        return true;
    }
    void Clear() {
        entries_.clear();
        index_.clear();
    }

    size_t Size() const { return entries_.size(); }
    bool IsEmpty() const { return entries_.empty(); }
    // The pairs in order; their keys must not be changed.
    iterator begin() { return entries_.begin(); }
    iterator end() { return entries_.end(); }
    const_iterator begin() const { return entries_.begin(); }
    const_iterator end() const { return entries_.end(); }

  private:
    static constexpr size_t fewEntries = 8;

    // The number of entries when there is none.
    template <class Key>
    size_t PositionOf(const Key& key) const {
        if (index_.empty()) {
            size_t at = 0;
            while (at < entries_.size() && !(entries_[at].first == key)) ++at;
            return at;
        }
        const auto found = index_.find(key);
        return found == index_.end() ? entries_.size() : found->second;
    }

    V& Append(const K& key, V value) {
        V& added = entries_.emplace_back(key, std::move(value)).second;
        if (!index_.empty()) {
            index_.emplace(key, entries_.size() - 1);
        } else if (entries_.size() > fewEntries) {
            for (size_t at = 0; at < entries_.size(); ++at) index_.emplace(entries_[at].first, at);
        }
        return added;
    }

    std::vector<std::pair<K, V>> entries_;
    HashMap<K, size_t> index_;  // empty while there are only a few
};

}  // namespace engine
