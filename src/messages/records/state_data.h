#pragma once
// A set of flags by number, as its bytes travel: flag i is bit i % 8 of byte i / 8. Also tests of flags in an
// int.

#include <algorithm>
#include <cstdint>
#include <vector>

class StateData {
  public:
    StateData() : mStateData(1) {}
    explicit StateData(int count) : mStateData(static_cast<size_t>(std::max(count, 0) + 7) / 8) {}

    // False, and nothing changes, beyond the last byte.
    bool Open(int index) { return Set(index, true); }
    bool Close(int index) { return Set(index, false); }
    bool Set(int index, bool bOpen) {
        if (!Holds(index)) return false;
        uint8_t& byte = mStateData[static_cast<size_t>(index) / 8];
        byte = static_cast<uint8_t>(bOpen ? byte | BitOf(index) : byte & ~BitOf(index));
        return true;
    }
    bool IsOpen(int index) const {
        return Holds(index) && (mStateData[static_cast<size_t>(index) / 8] & BitOf(index)) != 0;
    }
    bool HasOpen() const {
        return std::any_of(mStateData.begin(), mStateData.end(), [](uint8_t byte) { return byte != 0; });
    }
    void InitClear() { std::fill(mStateData.begin(), mStateData.end(), uint8_t(0)); }
    void InitOpen() { std::fill(mStateData.begin(), mStateData.end(), uint8_t(255)); }  // the spare bits too
    bool Compare(const StateData& other) const;  // equally long, with a flag that is open in both
    const std::vector<uint8_t>& Bytes() const { return mStateData; }

    static void SetState(int32_t& data, int32_t state, bool bSet) {
        data = bSet ? data | state : data & ~state;
    }
    static bool HasState(int32_t data, int32_t state) {
        return (data & state) > 0;
    }  // never for bit 31 alone

  private:
    bool Holds(int index) const { return index >= 0 && static_cast<size_t>(index) / 8 < mStateData.size(); }
    static int BitOf(int index) { return 1 << (index % 8); }

    std::vector<uint8_t> mStateData;
};

inline bool StateData::Compare(const StateData& other) const {
    if (mStateData.size() != other.mStateData.size()) return false;
    for (size_t i = 0; i < mStateData.size(); ++i) {
        if (mStateData[i] & other.mStateData[i]) return true;
    }
    return false;
}
