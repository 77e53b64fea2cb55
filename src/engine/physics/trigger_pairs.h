#pragma once
// Finds out which triggers touch each other or a body, and tells their objects' listeners what has changed.

#include <cstdint>
#include <vector>

namespace engine {

class Collider;

class TriggerPairs {
  public:
    static TriggerPairs& Get();

    void Place(Collider& collider);   // it is new, or has changed in any way
    void Remove(Collider& collider);  // without a word to anybody
    void Step();

  private:
    // Boxes are compared along x first, so they lie side by side in that order.
    struct Box {
        float low[3], high[3];
        uint32_t place;
        bool isTrigger;
    };
    struct Entry {
        Collider* collider = nullptr;
        uint32_t serial = 0;  // another one each time that a collider comes
        Box box;
    };
    struct Key {  // the serials, the smaller one first
        uint32_t first, second;
        friend auto operator<=>(const Key&, const Key&) = default;
    };
    struct Pair {
        Key key;
        uint32_t first, second;  // places of the entries
        friend bool operator<(const Pair& a, const Pair& b) { return a.key < b.key; }
    };
    struct Notice {
        Pair pair;
        bool isEnter;
    };

    void Sort();
    void FindPairs();
    void Compare();
    void Tell(const Notice& notice);
    Collider* Find(uint32_t place, uint32_t serial) const;  // null once it was switched off

    std::vector<Entry> entries_;
    std::vector<uint32_t> freePlaces_, leftPlaces_;  // those left may still stand in the order
    std::vector<uint32_t> order_;
    std::vector<Box> sorted_;
    std::vector<Pair> touching_, touched_;  // now and in the step before
    std::vector<Notice> notices_;
    uint32_t lastSerial_ = 0;
    bool isChanged_ = false;
};

}  // namespace engine
