#pragma once
// Finds out which triggers touch each other or a body, and tells their objects' listeners what has changed. Of two that
// meet one must be a body or a part of one, and one must have a listener: crowds of things that only wait for a
// visitor, and of visitors that nobody waits for, cost nothing.

#include <array>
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
        uint8_t kind;
    };
    static constexpr uint8_t isBody = 1, listens = 2, kinds = 4;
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
    void FindPairs(const std::vector<Box>& ones, const std::vector<Box>& others);
    void Meet(const Box& a, const std::vector<Box>& others, size_t begin);
    void Compare();
    void Tell(const Notice& notice);
    Collider* Find(uint32_t place, uint32_t serial) const;  // null once it was switched off

    std::vector<Entry> entries_;
    std::vector<uint32_t> freePlaces_, leftPlaces_;  // those left may still stand in the order
    std::vector<uint32_t> order_;
    std::array<std::vector<Box>, kinds> sorted_;
    std::vector<Pair> touching_, touched_;  // now and in the step before
    std::vector<Notice> notices_;
    uint32_t lastSerial_ = 0;
    bool isChanged_ = false;
};

}  // namespace engine
