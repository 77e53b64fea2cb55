#pragma once
// What components that move files for the scripts have in common: a thread does the work, the component looks in
// once a frame and reports to a script function.

#include <mutex>
#include <stop_token>
#include <string>
#include <string_view>

#include "engine/reflect/json.h"

namespace TarnGame {

// A file or folder that one transfer at a time writes to. Any thread.
class FileClaim {
  public:
    FileClaim() = default;
    ~FileClaim();
    FileClaim(const FileClaim&) = delete;
    // Waits until nobody else has it. False when it was asked to stop before.
    bool Take(const std::string& path, const std::stop_token& stop);

  private:
    std::string path_;
};

// Shared by the thread and the component, and gone when both are done with it.
template <class Progress>
class Transfer {
  public:
    Progress Get() const {
        const std::lock_guard lock(mutex_);
        return progress_;
    }
    template <class Change>
    void Set(Change change) {
        const std::lock_guard lock(mutex_);
        change(progress_);
    }

    FileClaim claim;

  private:
    mutable std::mutex mutex_;
    Progress progress_;
};

// The text that a script function gets: the state, then the progress.
template <class Progress>
std::string ReportText(std::string_view state, Progress progress) {
    progress.errorMessage.clear();  // stays in the log
    return "{\"state\":\"" + std::string(state) + "\"," + engine::ToJson(progress).substr(1);
}

}  // namespace TarnGame
