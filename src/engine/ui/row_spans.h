#pragma once
// Where the rows of a long list begin and end. Sizes may change one by one; the running sums are brought up
// to date only as far as somebody asks, and a place is found by bisection.

#include <algorithm>
#include <vector>

namespace engine {

class RowSpans {
  public:
    int Count() const { return static_cast<int>(sizes_.size()); }
    // Rows that stay keep their sizes.
    void SetCount(int count, float size) {
        sizes_.resize(static_cast<size_t>(std::max(count, 0)), size);
        ends_.resize(sizes_.size());
        known_ = std::min(known_, Count());
    }
    void SetSize(int row, float size) {
        if (row < 0 || row >= Count() || sizes_[Index(row)] == size) return;
        sizes_[Index(row)] = size;
        known_ = std::min(known_, row);
    }
    float Size(int row) const { return sizes_[Index(row)]; }
    float Begin(int row) const { return row <= 0 ? 0 : End(row - 1); }
    float End(int row) const {  // also beyond the last row
        if (Count() == 0 || row < 0) return 0;
        row = std::min(row, Count() - 1);
        for (; known_ <= row; ++known_) ends_[Index(known_)] = Begin(known_) + sizes_[Index(known_)];
        return ends_[Index(row)];
    }
    float Total() const { return End(Count() - 1); }
    // The row at that distance from the begin; the nearest one when there is none. 0 without rows.
    int At(float distance) const {
        Total();
        const auto found = std::upper_bound(ends_.begin(), ends_.end(), distance);
        return std::max(0, std::min(static_cast<int>(found - ends_.begin()), Count() - 1));
    }

  private:
    static size_t Index(int row) { return static_cast<size_t>(row); }

    std::vector<float> sizes_;
    mutable std::vector<float> ends_;
    mutable int known_ = 0;  // how many of them hold
};

}  // namespace engine
