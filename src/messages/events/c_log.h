#pragma once
// The message framework's log file, "GameRun.txt" in the persistent data folder, in UTF-16. Each run begins
// it anew.

#include <fstream>
#include <mutex>

#include "messages/events/event_center.h"

class CLog : public tLog {
  public:
    CLog();
    void Log(const std::string& info) override;    // any thread
    static void sendLog(const std::string& info);  // to the log collector, if there is one

  private:
    std::mutex lock_;
    std::ofstream mLogWriter;
};
