#include "net/size_logger.h"

#include <chrono>

#include "engine/base/clock.h"
#include "engine/base/format.h"

namespace TarnGame {

SizeLog::SizeLog(int id) : msgId(id), tick(engine::UtcTicks()) {}

void SizeLog::Assign(int newCount, int newSize) {
    count = newCount;
    size = newSize;
    tick = engine::UtcTicks();
}

std::string SizeLog::Tick() const {
    using namespace std::chrono;
    const sys_time<milliseconds> time(milliseconds(tick / 10000));
    const auto day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    return engine::Format("{0}-{1}-{2} {3}:{4}:{5}:{6}", int(date.year()), unsigned(date.month()),
                          unsigned(date.day()), clock.hours().count(), clock.minutes().count(),
                          clock.seconds().count(), clock.subseconds().count());
}

void SizeLogQueue::Add(const SizeLog& entry) {
    if (entries_.size() < most) {
        entries_.push_back(entry);
    } else {
        entries_[oldest_] = entry;
        oldest_ = (oldest_ + 1) % most;
    }
}

void SizeLogQueue::Write(std::string& text) const {
    for (size_t i = 0; i < entries_.size(); ++i) {
        const SizeLog& entry = entries_[(oldest_ + i) % entries_.size()];
        text += engine::Format("{0}\t{1}\t{2}\n", entry.msgId, entry.size, entry.Tick());
    }
}

void SizeLogger::LogSize(bool isRecv, int id, int count, int size) {
    auto& totals = isRecv ? sizeLogMapRecv : sizeLogMapSend;
    totals.try_emplace(id, id).first->second.Add(count, size);
    SizeLog entry(id);
    entry.Add(count, size);
    (isRecv ? logQueueRecv : logQueueSend).Add(entry);
}

void SizeLogger::Clear() {
    sizeLogMapSend.clear();
    sizeLogMapRecv.clear();
}

void SizeLogger::Write(std::string& text) const {
    text += "begin recv\n\n";
    logQueueRecv.Write(text);
    text += "end recv\n\n\n\n";
    text += "begin send\n\n";
    logQueueSend.Write(text);
    text += "end send\n\n";
}

}  // namespace TarnGame
