/*
 * Works off a queue of downloads in one coroutine, while GameManager passes requests to it and
 * keeps the set of files that have arrived.
 */
#include "facade/framework_managers.h"

#include "engine/base/console.h"
#include "facade/manager_names.h"
#include "resources/loaders/z_http_downloader.h"

namespace Velder {

void ThreadManager::AddDownload(std::string url, std::string file, std::function<void(bool isThere)> done) {
    downloads_.push_back({std::move(url), std::move(file), std::move(done)});
    // An idle routine is started anew; a running one picks the entry up itself, so no two files
    // are fetched at once.
    if (!work_.IsRunning()) StartRoutine(work_, Work());
}

engine::Routine ThreadManager::Work() {
    constexpr int patienceSeconds = 10;
    while (!downloads_.empty()) {
        // Taken off the queue before the wait, during which more entries may be added.
        const Download download = std::move(downloads_.front());
        downloads_.pop_front();
        const bool isThere = co_await Corvel::FetchFile(download.url, download.file, 0, "", patienceSeconds);
        download.done(isThere);
    }
}

void GameManager::BeginDownload(const std::string& url, const std::string& file) {
    Velder::ThreadManager* threads = ThreadManager();
    if (!threads) {
        engine::LogError("{0} can't be fetched: there is no {1}", url, ManagerName::Thread);
        return;
    }
    // A repeated request forgets the earlier arrival, so IsDownOK is false until this fetch
    // succeeds.
    downloadFiles.erase(file);
    // The callback can come after this manager is gone, so self is tested before downloadFiles is
    // touched.
    threads->AddDownload(url, file, [this, file, self = engine::Ref(this)](bool isThere) {
        if (self && isThere) downloadFiles.insert(file);
    });
}

}  // namespace Velder
