#pragma once
// Keeps the log of each run in a file of its own, "Log/<start time>.txt" in the persistent data folder: every
// message of the console with who logged it and, at the end, the exception that nobody caught. A thread
// writes; each message is whole in the file before the next one begins.

#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>

#include "engine/base/console.h"
#include "engine/base/worker.h"
#include "engine/scene/component.h"

class YellowLog : public engine::Component {
    TARN_TYPE(YellowLog, engine::Component, "YellowLog")
  public:
    void Created() override;
    void Destroyed() override;

  private:
    void HandleMessage(const engine::LogMessage& message);
    void HandleException(std::string_view text);
    void Enqueue(const engine::LogMessage& message, std::string_view scriptTrace = {});
    void Write(const std::stop_token& stop);

    std::string path;
    bool luaOk = false;  // the script host has come to this scene object
    int subscription_ = 0, nestedSubscription_ = 0;

    std::mutex lock_;  // guards all below
    std::condition_variable_any changed_;
    std::deque<std::string> mWriteTxt;
    bool isWriting_ = false;  // an entry has left the queue but isn't in the file yet
    bool hasFailed_ = false;
    engine::Thread writeThread;
};
