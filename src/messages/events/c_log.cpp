/*
 * Writes time-stamped lines as UTF-16 to a file if LogToFile is set, and offers a separate way
 * over UDP that doesn't need the file. The constructor replaces the last run's file and writes the
 * byte order mark, so Log only has to append; a failure to open is told over UDP.
 */
#include "messages/events/c_log.h"

#include <chrono>

#include "core/common_param.h"
#include "core/log.h"
#include "engine/base/clock.h"
#include "engine/base/folder.h"
#include "engine/base/text.h"
#include "messages/game_common.h"
#include "messages/udp_net.h"

CLog::CLog() {
    constexpr char byteOrderMark[] = "\xff\xfe";
    if (!CommonParam::LogToFile) return;
    const std::string path = GameCommon::MakeGamePathFileName("GameRun.txt");
    engine::DeletePath(path);
    // Binary, as a translated line end would put a single byte between the 16-bit units.
    mLogWriter.open(path, std::ios::binary | std::ios::trunc);
    mLogWriter.write(byteOrderMark, 2);
    if (!mLogWriter) {
        sendLog("Error :" + path + " can't be written");
        return;
    }
    Log(path);
    engine::LogWarning("LOG file>{0}", path);
    if (CommonParam::RunOnWindow && !(engine::DeletePath("TableLog") && engine::MakeFolder("TableLog")))
        sendLog("Error :The folder TableLog can't be made anew");
}

void CLog::Log(const std::string& info) {
    using namespace std::chrono;
    if (!CommonParam::LogToFile) return;
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count() % 1000;
    const std::u16string line =
        engine::ToUtf16(engine::Format("[{0}:{1}] {2}\n", engine::LocalDateText("HH:mm:ss"), now, info));
    const std::lock_guard lock(lock_);
    // Low byte first, as the mark says: 'A' becomes 41 00. The lock spans the whole line so that
    // threads don't mix theirs.
    for (const char16_t unit : line)
        mLogWriter.put(static_cast<char>(unit)).put(static_cast<char>(unit >> 8));
    mLogWriter.flush();
}

void CLog::sendLog(const std::string& info) {
    // One sender per thread, so threads share none and take no lock.
    thread_local UDPLog sender;
    sender.SendLog(info);
}
