/*
 * Reads the system's wall clock and writes dates as text. The two public date functions differ
 * only in how they split the seconds into a calendar date, local or UTC; DateText then fills in
 * the form for both.
 */
#include "engine/base/clock.h"

#include <ctime>

#include "engine/base/format.h"

namespace engine {

namespace {

std::string DateText(std::string_view form, const std::tm& date) {
    // Months count from 0 and years from 1900 in std::tm. For hh, hour 0 gives 11 % 12 + 1 = 12,
    // and hour 13 gives 24 % 12 + 1 = 1.
    const std::pair<std::string_view, int> parts[] = {
        {"yyyy", date.tm_year + 1900},
        {"MM", date.tm_mon + 1},
        {"dd", date.tm_mday},
        {"HH", date.tm_hour},
        {"hh", (date.tm_hour + 11) % 12 + 1},
        {"mm", date.tm_min},
        {"ss", date.tm_sec},
    };
    std::string text;
    while (!form.empty()) {
        const auto part = std::find_if(std::begin(parts), std::end(parts),
                                       [form](const auto& p) { return form.starts_with(p.first); });
        if (part == std::end(parts)) {
            text += form[0];
            form.remove_prefix(1);
        } else {
            // Padded with zeros to the length of the part, so March under "MM" becomes "03".
            text += Format(part->first.size() == 4 ? "{0:0000}" : "{0:00}", part->second);
            form.remove_prefix(part->first.size());
        }
    }
    return text;
}

}  // namespace

int64_t UtcTicks() {
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10000000>>;
    return std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int64_t UtcSeconds() {
    return std::time(nullptr);
}

std::string LocalDateText(std::string_view form, int64_t utcSeconds) {
    const std::time_t time = utcSeconds;
    std::tm date{};
    // The _r form fills our own `date`; plain localtime shares one buffer between threads.
    localtime_r(&time, &date);
    return DateText(form, date);
}

std::string UtcDateText(std::string_view form, int64_t utcSeconds) {
    const std::time_t time = utcSeconds;
    std::tm date{};
    gmtime_r(&time, &date);
    return DateText(form, date);
}

}  // namespace engine
