/*
 * Writes the log of message sizes as text and manages the totals by id. Entries come out from the
 * oldest to the newest, with their time split into calendar fields.
 */
#include "net/size_logger.h"

#include <chrono>

#include "engine/base/format.h"

namespace TarnGame {

std::string SizeLog::Tick() const {
    using namespace std::chrono;
    // 10,000 ticks of 100 ns make a millisecond: 25,000 ticks give 2, and the rest is cut off.
    const sys_time<milliseconds> time(milliseconds(tick / 10000));
    const auto day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    return engine::Format("{0}-{1}-{2} {3}:{4}:{5}:{6}", int(date.year()), unsigned(date.month()),
                          unsigned(date.day()), clock.hours().count(), clock.minutes().count(),
                          clock.seconds().count(), clock.subseconds().count());
}

void SizeLogQueue::Write(std::string& text) const {
    for (size_t i = 0; i < entries_.size(); ++i) {
        // oldest_ stays 0 until the queue is full. With 10,000 entries and oldest_ at 3, i = 9,998
        // reads entry 1.
        const SizeLog& entry = entries_[(oldest_ + i) % entries_.size()];
        text += engine::Format("{0}\t{1}\t{2}\n", entry.msgId, entry.size, entry.Tick());
    }
}

SizeLog& SizeLogger::Total(bool isRecv, int id, int64_t now) {
    // An unordered_map doesn't move its elements when it grows, so LogSize can keep the address.
    return (isRecv ? sizeLogMapRecv : sizeLogMapSend).try_emplace(id, id, now).first->second;
}

void SizeLogger::Clear() {
    sizeLogMapSend.clear();
    sizeLogMapRecv.clear();
    // They point into the maps just emptied.
    lastSend_ = lastRecv_ = nullptr;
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
