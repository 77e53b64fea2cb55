/*
 * Downloads a file on a thread of its own, while a routine on a scene object watches it frame by
 * frame. Load makes the object and starts StartDownload; Run fetches into a temporary name and
 * moves the file to its target at the end. The two sides meet in Shared: the thread reports sizes
 * and its end, and the owner's isFinished or isError tells it to stop. Callers poll IsFinished,
 * then IsError, and end with Dispose, as FetchFile does.
 */
#include "resources/loaders/z_http_downloader.h"

#include <atomic>
#include <climits>
#include <cmath>
#include <ctime>
#include <mutex>
#include <set>

#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/left_thread.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/web/file_download.h"

namespace Corvel {

namespace {

// The name of a temporary file, which belongs to one download until its thread has ended.
class TemporaryName {
  public:
    explicit TemporaryName(const std::string& target) : name_(target + ".download") {
        const std::lock_guard lock(mutex);
        // For a.zip the names tried are a.zip.download, a.zip.2.download, a.zip.3.download, until
        // one isn't taken in this process.
        for (int number = 2; !taken.insert(name_).second; ++number) {
            name_ = engine::Format("{0}.{1}.download", target, number);
        }
    }
    ~TemporaryName() {
        const std::lock_guard lock(mutex);
        taken.erase(name_);
    }
    TemporaryName(const TemporaryName&) = delete;
    const std::string& Text() const { return name_; }

  private:
    static inline std::mutex mutex;
    static inline std::set<std::string> taken;
    std::string name_;
};

}  // namespace

// Lives until both sides are done with it.
struct ZHttpDownloader::Shared {
    std::atomic<bool> isFinished = false, isError = false;  // for the owner; the thread ends on them
    // INT_MAX stands for a size not known yet, which also keeps the progress division away from
    // zero.
    std::atomic<int> totalSize = INT_MAX, downloadSize = 0;
    std::atomic<bool> hasThreadBegun = false, hasThreadEnded = false, hasThreadFailed = false;

    bool IsOver() const { return isFinished || isError; }

    // Runs on the download thread and touches nothing of the component, which may be destroyed
    // meanwhile. An expected length of 0 or less isn't passed on.
    void Run(const std::string& url, const std::string& path, const std::string& temporary, bool continues,
             const ExpectedFile& expected, const std::stop_token& stop) {
        engine::HttpClient client;
        std::string error =
            engine::Download(
                client,
                {.address = url,
                 .path = temporary,
                 .continues = continues,
                 .length = expected.length > 0 ? std::optional<uint64_t>(expected.length) : std::nullopt,
                 .md5 = expected.md5,
                 .stop = stop,
                 .onStep =
                     [this](uint64_t length, std::optional<uint64_t> whole) {
                         if (IsOver()) return false;
                         // A whole of 3000000000 bytes is stored as 2147483647, the most an int
                         // holds.
                         if (whole) totalSize = static_cast<int>(std::min<uint64_t>(*whole, INT_MAX));
                         downloadSize = static_cast<int>(std::min<uint64_t>(length, INT_MAX));
                         // From the first step on, the routine's timeout no longer applies.
                         hasThreadBegun = true;
                         return true;
                     }})
                .error;
        // Asked again after the download, as the owner may have given up since the last step; even
        // a complete file then isn't moved to its target.
        if (IsOver()) {
            error = hasThreadBegun
                        ? "When Reading Web stream but Downloder Finished!"
                        : engine::Format("Get Response ok, but is finished , maybe timeout! : {0}", url);
        }
        if (error.empty()) {
            engine::FlushFolder(path.substr(0, path.rfind('/')));  // before it gets its name
            if (!engine::MoveFileTo(temporary, path)) error = engine::Format("{0} can't be written", path);
        }
        if (!error.empty()) {
            engine::LogError("下载过程中出现错误:{0}", error);
            engine::DeletePath(temporary);
            hasThreadFailed = true;
        }
        // Set last, because the routine reads hasThreadFailed as soon as it sees this.
        hasThreadEnded = true;
    }
};

// The object outlives scene changes, so the caller has to Dispose of the downloader when done.
ZHttpDownloader* ZHttpDownloader::Load(const std::string& fullUrl, const std::string& saveFullPath,
                                       bool useContinue, bool useCache, int expireDays, int timeout,
                                       const ExpectedFile& expected) {
    engine::SceneObject* object = engine::SceneObject::Create("HttpDownloader+" + fullUrl);
    object->SurviveSceneChanges();
    auto* downloader = object->AddComponent<ZHttpDownloader>();
    downloader->Init(fullUrl, saveFullPath, useContinue, useCache, expireDays, timeout, expected);
    return downloader;
}

void ZHttpDownloader::Init(const std::string& fullUrl, const std::string& saveFullPath, bool useContinue,
                           bool useCache, int expireDays, int timeout, const ExpectedFile& expected) {
    url_ = fullUrl;
    expected_ = expected;
    saveFullPath_ = saveFullPath;
    useContinue_ = useContinue;
    useCache_ = useCache;
    expireDays_ = expireDays;
    timeout_ = static_cast<float>(timeout);
    shared_ = std::make_shared<Shared>();
    StartRoutine(StartDownload());
}

bool ZHttpDownloader::HasFreshTarget() const {
    constexpr double day = 24 * 60 * 60;
    const auto changed = useCache_ ? engine::FileChangeTime(saveFullPath_) : std::nullopt;
    if (!changed) return false;
    const std::time_t time = *changed;
    std::tm parts{};
    char text[32] = "";
    if (gmtime_r(&time, &parts)) std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts);
    engine::Log("缓存文件: {0}, 最后修改时间: {1}", saveFullPath_, text);
    // A target from the future is from before the clock was set back.
    if (std::abs(static_cast<double>(std::time(nullptr) - time)) / day >= expireDays_) return false;
    engine::Log("缓存文件未过期 {0}", saveFullPath_);
    return true;
}

engine::Routine ZHttpDownloader::StartDownload() {
    if (HasFreshTarget()) {
        shared_->isFinished = shared_->hasThreadEnded = true;
        co_return;
    }
    if (const size_t slash = saveFullPath_.rfind('/'); slash != std::string::npos) {
        engine::MakeFolder(saveFullPath_.substr(0, slash));
    }
    // The thread's lambda shares it, so the name stays taken even if this routine is destroyed
    // first.
    const auto temporary = std::make_shared<const TemporaryName>(saveFullPath_);
    temporary_ = temporary->Text();
    // It captures copies, not this, as the thread may outlive the component.
    const auto run = [shared = shared_, url = url_, path = saveFullPath_, temporary, continues = useContinue_,
                      expected = expected_](std::stop_token stop) {
        shared->Run(url, path, temporary->Text(), continues, expected, stop);
    };
    thread_ = engine::Thread("download", run);

    float timeCounter = 0;
    while (!shared_->hasThreadEnded) {
        timeCounter += engine::Time::Delta();
        // With a timeout of 10, more than 10 seconds of frame time without a first step fail the
        // download, but a slow transfer goes on.
        if (timeCounter > timeout_ && !shared_->hasThreadBegun) {
            engine::LogError("[ZHttpDownloader]下载线程超时！: {0}", url_);
            shared_->hasThreadFailed = true;
            break;
        }
        // 50 of 200 bytes give 0.25; while the size is unknown, 5000000 bytes give about 0.002.
        progress_ = static_cast<float>(shared_->downloadSize) / static_cast<float>(shared_->totalSize);
        co_await engine::NextFrame{};
    }
    if (shared_->hasThreadFailed) {
        engine::LogError("Download WWW Error: {0}", url_);
        // Set before isFinished, so that whoever sees the end sees the error too.
        shared_->isError = true;
    }
    shared_->isFinished = true;
}

bool ZHttpDownloader::IsFinished() const {
    return shared_ && shared_->IsOver();
}

bool ZHttpDownloader::IsError() const {
    return shared_ && shared_->isError;
}

int ZHttpDownloader::TotalSize() const {
    return shared_ ? shared_->totalSize.load() : INT_MAX;
}

// Throws when the download is unfinished or failed, or when the file can't be read.
std::string ZHttpDownloader::GetDatas() const {
    const auto bytes = IsFinished() && !IsError() ? engine::ReadFile(saveFullPath_) : std::nullopt;
    if (!bytes) throw std::runtime_error("GetDatas: Error");
    return *bytes;
}

void ZHttpDownloader::OnFinish() {
    if (shared_) shared_->isFinished = true;
}

void ZHttpDownloader::Dispose() {
    Owner()->Destroy();
}

// The strings come by value: the routine needs its own copies across the wait, where references
// might dangle.
engine::RoutineOf<bool> FetchFile(std::string address, std::string path, int64_t length, std::string md5,
                                  int timeout) {
    const ExpectedFile expected{length, md5};
    const engine::Ref downloader = ZHttpDownloader::Load(address, path, false, false, 0, timeout, expected);
    // If the object is destroyed meanwhile, the null downloader ends the wait and the result is
    // false.
    co_await engine::WaitUntil([&] { return !downloader || downloader->IsFinished(); });
    const bool isThere = downloader && !downloader->IsError();
    if (downloader) downloader->Dispose();
    co_return isThere;
}

std::string ZHttpDownloader::GetFullSavePath(const std::string& relativePath) {
    return engine::Application::PersistentDataPath() + "/" + relativePath;
}

void ZHttpDownloader::Destroyed() {
    if (!shared_) return;
    if (!shared_->isFinished) {
        // Either flag makes IsOver true, so the thread gives up at its next step.
        shared_->isFinished = shared_->isError = true;
        engine::LogError("[HttpDownloader]Not finish but destroy: {0}", url_);
    }
    // Shared goes along with the thread, which may still write to it.
    engine::LeaveThread(std::move(thread_), std::exchange(shared_, nullptr));
}

}  // namespace Corvel
