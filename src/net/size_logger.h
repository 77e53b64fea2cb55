#pragma once
// How many bytes each message to and from the game server took: totals by message id, and the latest messages
// one by one. Main thread only.

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace TarnGame {

struct SizeLog {
    explicit SizeLog(int id);
    void Add(int moreCount, int moreSize) { count += moreCount, size += moreSize; }
    void Assign(int newCount, int newSize);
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
    void Add(const SizeLog& entry);
    void Write(std::string& text) const;

  private:
    static constexpr size_t most = 10000;
    std::vector<SizeLog> entries_;
    size_t oldest_ = 0;
};

class SizeLogger {
  public:
    void LogSize(bool isRecv, int id, int count, int size);
    void Clear();  // only the totals
    void Write(std::string& text) const;

    std::unordered_map<int, SizeLog> sizeLogMapSend, sizeLogMapRecv;
    SizeLogQueue logQueueRecv, logQueueSend;
};

}  // namespace TarnGame
