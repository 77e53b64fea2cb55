#pragma once
// Where an interface lies in the objects of a class. It is looked for once for each class, since asking the
// compiler's own tables takes thirty times as long, and listeners are asked for in every frame.

#include <cstddef>
#include <cstdint>
#include <typeinfo>
#include <vector>

namespace engine::detail {

class InterfacePlaces {
  public:
    static constexpr std::ptrdiff_t nowhere = PTRDIFF_MIN;

    template <class Find>
    std::ptrdiff_t Of(const std::type_info& type, Find&& find) {
        for (size_t at = Hash(type); entries_[at].type; at = (at + 1) % entries_.size()) {
            if (entries_[at].type == &type) return entries_[at].place;
        }
        const std::ptrdiff_t place = find();
        Add({&type, place});
        return place;
    }

  private:
    struct Entry {
        const std::type_info* type = nullptr;
        std::ptrdiff_t place = nowhere;
    };

    size_t Hash(const std::type_info& type) const {
        return reinterpret_cast<uintptr_t>(&type) / alignof(std::max_align_t) % entries_.size();
    }
    void Add(Entry entry) {
        if (++count_ * 2 > entries_.size()) {
            std::vector<Entry> old(entries_.size() * 2);
            old.swap(entries_);
            for (const Entry& known : old) {
                if (known.type) Put(known);
            }
        }
        Put(entry);
    }
    void Put(Entry entry) {
        size_t at = Hash(*entry.type);
        while (entries_[at].type) at = (at + 1) % entries_.size();
        entries_[at] = entry;
    }

    std::vector<Entry> entries_ = std::vector<Entry>(64);
    size_t count_ = 0;
};

}  // namespace engine::detail
