#include "launcher/download_pass.h"

#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/folder.h"
#include "engine/base/left_thread.h"
#include "engine/web/file_download.h"
#include "launcher/download_states.h"
#include "launcher/transfer.h"

namespace TarnGame::Launcher {

// What the thread does.
struct DownloadPass::Job {
    const std::string address;
    const UpdateFolder folder;
    const std::vector<DownFileData> files;
    const std::shared_ptr<AsyncData> data;
    FileClaim claim = {};

    void Run(const std::stop_token& stop);
    int Fetch(const DownFileData& file, const std::stop_token& stop) const;  // 0, or a fault
};

DownloadPass::DownloadPass(std::string address, UpdateFolder folder, std::vector<DownFileData> files,
                           float waitSeconds)
    : job_(new Job{std::move(address), std::move(folder), std::move(files), data_}) {
    data_->nstate = DownloadStates::UPDATE_STATE_START_DOWNLOAD;
    thread_ = engine::Thread("update", [job = job_, waitSeconds](const std::stop_token& stop) {
        if (engine::SleepUnlessStopped(stop, waitSeconds)) job->Run(stop);
    });
}

DownloadPass::~DownloadPass() {
    engine::LeaveThread(std::move(thread_), std::exchange(job_, nullptr));
}

const std::vector<DownFileData>& DownloadPass::Files() const {
    return job_->files;
}

void DownloadPass::Job::Run(const std::stop_token& stop) {
    if (!claim.Take(folder.Path(), stop)) return;
    engine::Log("热更文件数量:{0}", files.size());
    for (const DownFileData& file : files) {
        data->fpercent = 0;
        ++data->nFileIndex;
        const int fault = Fetch(file, stop);
        if (fault == 0) continue;
        data->errorCode = fault;
        data->nstate = DownloadStates::UPDATE_STATE_DOWNLOAD_NETERROR;
        return;
    }
    data->nstate = DownloadStates::UPDATE_STATE_MD5_DOWNLOADED;
    engine::FlushFolder(folder.Path());  // before anything gets its name
    data->nstate = DownloadStates::UPDATE_STATE_FINISH_DOWNLOAD;
}

int DownloadPass::Job::Fetch(const DownFileData& file, const std::stop_token& stop) const {
    const std::string path = folder.PathOf(file.url), temporary = UpdateFolder::TemporaryPath(path);
    const auto size = static_cast<uint64_t>(file.size);
    // An earlier pass may have installed it before a later file failed.
    if (engine::FileSize(path) == size && engine::Md5HexOfFile(path) == file.md5) return 0;
    folder.MakeWayFor(file.url);
    engine::MakeFolder(path.substr(0, path.rfind('/')));
    data->allLength = file.size;
    data->nowLength = static_cast<int>(std::min(engine::FileSize(temporary).value_or(0), size));
    data->fpercent = 0;

    const engine::FileDownload download{
        .address = address + engine::EscapePath(file.url),
        .path = temporary,
        .deletesBroken = true,
        .length = size,
        .md5 = file.md5,
        .stop = stop,
        .onStep = [&](uint64_t length, std::optional<uint64_t>) {
            data->fpercent =
                static_cast<float>(static_cast<double>(length) / static_cast<double>(size) * 100);
            return true;
        }};
    constexpr int mostWrongFiles = 3;
    engine::HttpClient client;
    engine::DownloadResult result = engine::Download(client, download);
    for (int tries = 1; result.isWrongFile && tries < mostWrongFiles; ++tries) {
        result = engine::Download(client, download);
    }
    if (result.error.empty()) return 0;
    if (!stop.stop_requested()) {
        engine::LogError("size err -> abUrl;{0}{1} {2}", address, file.url, result.error);
    }
    if (result.isWrongFile) return DownloadStates::wrongFileFault;
    return result.isDiskFault ? DownloadStates::diskFault : DownloadStates::networkFault;
}

}  // namespace TarnGame::Launcher
