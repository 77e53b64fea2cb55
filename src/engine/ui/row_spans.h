#pragma once
// Where the rows of a long list begin and end. Only the rows up to the last one whose size was set by itself are
// stored; those behind it are all of one size and cost nothing. The running sums are brought up to date only as far as
// somebody asks, and a place is found by bisection.

#include <algorithm>
#include <vector>

namespace engine {

class RowSpans {
  public:
    int Count() const { return count_; }
    // Rows that stay keep their sizes, new ones get this one.
    void SetCount(int count, float size) {
        const int next = std::max(count, 0);
        if (size != sizeOfRest_ || Stored() > next) Store(std::min(count_, next));
        sizeOfRest_ = size;
        count_ = next;
    }
    void SetSize(int row, float size) {
        if (row < 0 || row >= count_ || Size(row) == size) return;
        if (row >= Stored()) Store(row + 1);
        sizes_[Index(row)] = size;
        known_ = std::min(known_, row);
    }
    float Size(int row) const { return row < Stored() ? sizes_[Index(row)] : sizeOfRest_; }
    float Begin(int row) const { return row <= 0 ? 0 : End(row - 1); }
    float End(int row) const {  // also beyond the last row
        if (count_ == 0 || row < 0) return 0;
        row = std::min(row, count_ - 1);
        const int lastStored = std::min(row, Stored() - 1);
        for (; known_ <= lastStored; ++known_)
            ends_[Index(known_)] = (known_ > 0 ? ends_[Index(known_ - 1)] : 0) + sizes_[Index(known_)];
        const float end = lastStored < 0 ? 0 : ends_[Index(lastStored)];
        return end + static_cast<float>(row - lastStored) * sizeOfRest_;
    }
    float Total() const { return End(count_ - 1); }
    // The row at that distance from the begin; the nearest one when there is none. 0 without rows.
    int At(float distance) const {
        const float storedEnd = Stored() == 0 ? 0 : End(Stored() - 1);
        if (distance < storedEnd)
            return static_cast<int>(std::upper_bound(ends_.begin(), ends_.end(), distance) - ends_.begin());
        const double further = sizeOfRest_ > 0 ? (distance - storedEnd) / sizeOfRest_ : count_;
        return std::max(0, static_cast<int>(std::min(Stored() + further, count_ - 1.0)));
    }

  private:
    static size_t Index(int row) { return static_cast<size_t>(row); }
    int Stored() const { return static_cast<int>(sizes_.size()); }
    void Store(int count) {
        sizes_.resize(Index(count), sizeOfRest_);
        ends_.resize(sizes_.size());
        known_ = std::min(known_, count);
    }

    int count_ = 0;
    float sizeOfRest_ = 0;
    std::vector<float> sizes_;
    mutable std::vector<float> ends_;
    mutable int known_ = 0;  // how many of them hold
};

}  // namespace engine
