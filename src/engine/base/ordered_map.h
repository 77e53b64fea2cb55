#pragma once
// A map that keeps the order of insertion, which many results show. Setting a present key keeps its place.
// Finding, adding and removing take the same time at any size. A loop over the map may add and remove what it
// likes and meets each entry that is there once. A map of a few entries, filled again after Clear, takes no
// memory.

#include <algorithm>
#include <cstddef>
#include <cstdint>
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
    struct Slot {
        std::pair<K, V> entry;
        uint64_t serial : 63;  // grows from slot to slot
        uint64_t isTaken : 1;  // or its entry has been removed
    };

    // Goes by the serial of the entry it has met last, since slots close up now and then.
    template <class Map, class Entry>
    class Iterator {
      public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = std::pair<K, V>;
        using difference_type = std::ptrdiff_t;
        using pointer = Entry*;
        using reference = Entry&;

        Iterator() = default;
        Iterator(Map& map, size_t at) : map_(&map), at_(at) { Settle(); }

        Entry& operator*() const { return map_->slots_[at_].entry; }
        Entry* operator->() const { return &map_->slots_[at_].entry; }
        Iterator& operator++() {
            const auto& slots = map_->slots_;
            if (at_ < slots.size() && slots[at_].serial == serial_) {
                ++at_;
            } else {
                const auto next =
                    std::ranges::upper_bound(slots, serial_, {}, [](const Slot& s) { return s.serial; });
                at_ = static_cast<size_t>(next - slots.begin());
            }
            Settle();
            return *this;
        }
        Iterator operator++(int) {
            const Iterator before = *this;
            ++*this;
            return before;
        }
        friend bool operator==(const Iterator& a, const Iterator& b) {
            return a.IsOver() || b.IsOver() ? a.IsOver() == b.IsOver() : a.at_ == b.at_;
        }

      private:
        bool IsOver() const { return !map_ || at_ >= map_->slots_.size(); }
        void Settle() {
            while (!IsOver() && !map_->slots_[at_].isTaken) ++at_;
            if (!IsOver()) serial_ = map_->slots_[at_].serial;
        }

        Map* map_ = nullptr;
        size_t at_ = 0;
        uint64_t serial_ = 0;  // of the entry there
    };

  public:
    using iterator = Iterator<OrderedMap, std::pair<K, V>>;
    using const_iterator = Iterator<const OrderedMap, const std::pair<K, V>>;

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
        return at == slots_.size() ? nullptr : &slots_[at].entry.second;
    }
    template <class Key>
    const V* Find(const Key& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class Key>
    bool Contains(const Key& key) const {
        return PositionOf(key) != slots_.size();
    }

    template <class Key>
    bool Remove(const Key& key) {
        const size_t at = PositionOf(key);
        if (at == slots_.size()) return false;
        // Goes last, since that may call back here.
        [[maybe_unused]] const V removed = std::move(slots_[at].entry.second);
        if (index_.empty()) {
            slots_.erase(slots_.begin() + static_cast<std::ptrdiff_t>(at));
            return true;
        }
        index_.erase(slots_[at].entry.first);
        slots_[at].isTaken = false;
        if (at == first_) {
            while (first_ < slots_.size() && !slots_[first_].isTaken) ++first_;
        }
        if (slots_.size() > 2 * index_.size()) CloseUp();
        return true;
    }
    void Clear() {
        slots_.clear();
        index_.clear();
    }

    size_t Size() const { return index_.empty() ? slots_.size() : index_.size(); }
    bool IsEmpty() const { return slots_.empty(); }
    // The pairs in order; their keys must not be changed.
    iterator begin() { return {*this, First()}; }
    iterator end() { return {}; }
    const_iterator begin() const { return {*this, First()}; }
    const_iterator end() const { return {}; }

  private:
    static constexpr size_t fewEntries = 8;

    size_t First() const { return index_.empty() ? 0 : first_; }

    // The number of slots when there is none.
    template <class Key>
    size_t PositionOf(const Key& key) const {
        if (index_.empty()) {
            size_t at = 0;
            while (at < slots_.size() && !(slots_[at].entry.first == key)) ++at;
            return at;
        }
        const auto found = index_.find(key);
        return found == index_.end() ? slots_.size() : found->second;
    }

    V& Append(const K& key, V value) {
        slots_.push_back({{key, std::move(value)}, ++lastSerial_, true});
        if (!index_.empty()) {
            index_.emplace(key, slots_.size() - 1);
        } else if (slots_.size() > fewEntries) {
            first_ = 0;
            for (size_t at = 0; at < slots_.size(); ++at) index_.emplace(slots_[at].entry.first, at);
        }
        return slots_.back().entry.second;
    }

    // So rarely that it costs each removal the same.
    void CloseUp() {
        std::erase_if(slots_, [](const Slot& slot) { return !slot.isTaken; });
        first_ = 0;
        if (slots_.size() <= fewEntries) index_.clear();
        for (size_t at = 0; at < slots_.size() && !index_.empty(); ++at) {
            index_.find(slots_[at].entry.first)->second = at;
        }
    }

    std::vector<Slot> slots_;
    HashMap<K, size_t>
        index_;         // empty while there are only a few entries, which then have no gaps between them
    size_t first_ = 0;  // the first that is taken, while there is an index
    uint64_t lastSerial_ = 0;
};

}  // namespace engine
