#include "engine/web/file_download.h"

#include <fstream>

#include "engine/base/folder.h"
#include "engine/base/format.h"

namespace engine {

std::string Download(HttpClient& client, const FileDownload& download) {
    constexpr int partOfFile = 206;
    uint64_t start = download.continues ? FileSize(download.path).value_or(0) : 0;
    uint64_t length = start;
    std::ofstream file(download.path, std::ios::binary | (start > 0 ? std::ios::app : std::ios::trunc));
    const std::string failure = Format("{0} can't be written", download.path);
    if (!file) return failure;

    bool hasBegun = false;
    const auto receive = [&](const HttpClient::Answer& answer, std::span<const uint8_t> block) {
        if (!std::exchange(hasBegun, true) && start > 0 && answer.status != partOfFile) {
            file.close();  // the server sends all of it
            file.open(download.path, std::ios::binary | std::ios::trunc);
            start = length = 0;
        }
        file.write(reinterpret_cast<const char*>(block.data()), static_cast<std::streamsize>(block.size()));
        length += block.size();
        const auto whole = answer.length ? std::optional(start + *answer.length) : std::nullopt;
        return file && (!download.onStep || download.onStep(length, whole));
    };
    const HttpClient::Answer answer = client.Get({.address = download.address,
                                                  .from = start,
                                                  .timeoutSeconds = download.timeoutSeconds,
                                                  .stop = download.stop},
                                                 receive);
    file.flush();
    if (download.deletesBroken && (!file || answer.isBroken)) DeletePath(download.path);
    return file ? answer.error : failure;
}

}  // namespace engine
