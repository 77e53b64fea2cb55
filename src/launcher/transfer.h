#pragma once
// What components that move files for the scripts have in common: a thread does the work, the component looks in once a
// frame and reports to a script function.

#include <functional>
#include <mutex>
#include <stop_token>
#include <string>
#include <string_view>

#include "engine/base/left_thread.h"
#include "engine/reflect/json.h"
#include "engine/scene/scene_object.h"
#include "engine/script/handles.h"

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

// One that brings or unpacks a file. While its object is inactive it has no thread, so that others get at the file; it goes
// on once somebody looks in again.
template <class Progress>
class TransferComponent : public engine::Component {
  public:
    // Gets a JSON text; its "state" is "onProgress", and once "finish" or "error".
    engine::script::Function m_luaCallback;

    void Created() override { Owner()->SurviveSceneChanges(); }
    void Update() override {
        if (!work_) return;
        if (!transfer_) StartThread();
        Look(transfer_->Get());
    }
    void Disabled() override { LeaveThread(); }
    void Destroyed() override {
        LeaveThread();
        m_luaCallback = {};
    }

  protected:
    using Work = std::function<void(Transfer<Progress>& transfer, const std::stop_token& stop)>;

    // The next update has a thread do this, once nobody else writes to `path`. In place of what it does now.
    void Begin(std::string path, const Progress& first, Work work) {
        LeaveThread();
        path_ = std::move(path);
        first_ = first;
        work_ = std::move(work);
    }
    virtual void Look(const Progress& progress) = 0;  // once a frame until the end
    template <class Data>
    void Report(std::string_view state, const Data& data) {
        if (!m_luaCallback) return;
        const engine::script::Function callback = m_luaCallback;  // it may set another one
        CallGuarded([&] { callback.Call(ReportText(state, data)); });
    }
    // False when the script has destroyed the object, since it has been told.
    template <class Data>
    bool End(bool isDone, const Data& data) {
        LeaveThread();
        work_ = {};
        const engine::Ref self(this);
        Report(isDone ? "finish" : "error", data);
        return static_cast<bool>(self);
    }

  private:
    void StartThread() {
        transfer_ = std::make_shared<Transfer<Progress>>();
        transfer_->Set([this](Progress& progress) { progress = first_; });
        thread_ = engine::Thread(
            "transfer", [path = path_, work = work_, transfer = transfer_](const std::stop_token& stop) {
                if (transfer->claim.Take(path, stop)) work(*transfer, stop);
            });
    }
    void LeaveThread() {
        if (transfer_) engine::LeaveThread(std::move(thread_), std::exchange(transfer_, nullptr));
    }

    std::string path_;
    Progress first_;
    Work work_;                                     // empty when there is nothing to do
    std::shared_ptr<Transfer<Progress>> transfer_;  // with the thread
    engine::Thread thread_;
};

}  // namespace TarnGame
