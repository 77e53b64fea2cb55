#include "launcher/download_pass.h"

#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/folder.h"
#include "engine/web/file_download.h"
#include "launcher/launcher_update.h"

namespace TarnGame::Launcher {

DownloadPass::DownloadPass(std::string address, UpdateFolder folder, std::vector<DownFileData> files,
                           float waitSeconds)
    : address_(std::move(address)), folder_(std::move(folder)), files_(std::move(files)) {
    data_->nstate = LauncherUpdate::UPDATE_STATE_START_DOWNLOAD;
    thread_ = engine::Thread("update", [=, this](const std::stop_token& stop) {
        if (engine::SleepUnlessStopped(stop, waitSeconds)) Run(stop);
    });
}

void DownloadPass::Run(const std::stop_token& stop) const {
    engine::Log("热更文件数量:{0}", files_.size());
    for (const DownFileData& file : files_) {
        ++data_->nFileIndex;
        const int fault = Fetch(file, stop);
        if (fault == 0) continue;
        data_->errorCode = LauncherUpdate::UPDATE_ERROR_CODE_LIST[fault];
        data_->nstate = LauncherUpdate::UPDATE_STATE_DOWNLOAD_NETERROR;
        return;
    }
    data_->nstate = LauncherUpdate::UPDATE_STATE_MD5_DOWNLOADED;
    engine::FlushFolder(folder_.Path());  // before anything gets its name
    data_->nstate = LauncherUpdate::UPDATE_STATE_FINISH_DOWNLOAD;
}

int DownloadPass::Fetch(const DownFileData& file, const std::stop_token& stop) const {
    const std::string path = folder_.PathOf(file.url), temporary = UpdateFolder::TemporaryPath(path);
    const auto size = static_cast<uint64_t>(file.size);
    // An earlier pass may have installed it before a later file failed.
    if (engine::FileSize(path) == size && engine::Md5HexOfFile(path) == file.md5) return 0;
    folder_.MakeWayFor(file.url);
    engine::MakeFolder(path.substr(0, path.rfind('/')));
    data_->allLength = file.size;
    data_->nowLength = static_cast<int>(std::min(engine::FileSize(temporary).value_or(0), size));
    data_->fpercent = 0;

    const engine::FileDownload download{
        .address = address_ + engine::EscapePath(file.url),
        .path = temporary,
        .deletesBroken = true,
        .length = size,
        .md5 = file.md5,
        .stop = stop,
        .onStep = [&](uint64_t length, std::optional<uint64_t>) {
            data_->fpercent =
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
        engine::LogError("size err -> abUrl;{0}{1} {2}", address_, file.url, result.error);
    }
    if (result.isWrongFile) return wrongFileFault;
    return result.isDiskFault ? diskFault : networkFault;
}

}  // namespace TarnGame::Launcher
