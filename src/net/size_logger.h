#pragma once
// How many bytes each message to and from the game server took: totals by message id, and the latest messages
// one by one. Main thread only.

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/clock.h"

namespace TarnGame {

struct SizeLog {
    explicit SizeLog(int id, int64_t now = engine::UtcTicks()) : msgId(id), tick(now) {}
    void Add(int moreCount, int moreSize) { count += moreCount, size += moreSize; }
    void Assign(int newCount, int newSize, int64_t now = engine::UtcTicks()) {
        count = newCount, size = newSize, tick = now;
    }
    std::string Tick() const;  // "2026-1-2 3:4:5:6", with milliseconds

    int32_t msgId;
    int32_t count = 0;
    int32_t size = 0;
    int64_t tick;  // UTC, of 100 ns
};

// The latest entries; the oldest gives way when there are too many.
class SizeLogQueue {
  public:
    SizeLogQueue() { entries_.reserve(most); }
    void Add(const SizeLog& entry) {
        if (entries_.size() < most) {
            entries_.push_back(entry);
        } else {
            entries_[oldest_] = entry;
            if (++oldest_ == most) oldest_ = 0;
        }
    }
    void Write(std::string& text) const;

  private:
    static constexpr size_t most = 10000;
    std::vector<SizeLog> entries_;
    size_t oldest_ = 0;
};

class SizeLogger {
  public:
    void LogSize(bool isRecv, int id, int count, int size, int64_t now = engine::UtcTicks()) {
        // Messages of one kind come in bursts, so the last total is likely the next one, too.
        SizeLog*& total = isRecv ? lastRecv_ : lastSend_;
        if (!total || total->msgId != id) total = &Total(isRecv, id, now);
        total->Add(count, size);
        SizeLog entry(id, now);
        entry.Add(count, size);
        (isRecv ? logQueueRecv : logQueueSend).Add(entry);
    }
    void Clear();  // only the totals
    void Write(std::string& text) const;

    std::unordered_map<int, SizeLog> sizeLogMapSend, sizeLogMapRecv;
    SizeLogQueue logQueueRecv, logQueueSend;

  private:
    SizeLog& Total(bool isRecv, int id, int64_t now);

    SizeLog *lastSend_ = nullptr, *lastRecv_ = nullptr;
};

}  // namespace TarnGame
