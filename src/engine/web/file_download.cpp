/*
 * Downloads a file to its path, going on from what is there, and checks it before giving it its
 * final name. Download decides where to start, Fetch appends the blocks as they come, and Compare
 * checks length and digest afterwards. Only a file that passed is moved to the target, so a
 * half-finished one doesn't appear there.
 */
#include "engine/web/file_download.h"

#include <fstream>

#include "engine/base/crypto.h"
#include "engine/base/file_limits.h"
#include "engine/base/folder.h"
#include "engine/base/format.h"

namespace engine {

namespace {

constexpr int partOfFile = 206, noSuchFile = 404, noSuchPart = 416;

struct Fetched {
    HttpClient::Answer answer;
    bool isWritten;
    bool hasOtherLength = false;  // than was expected, as the server has it
};

// `start` is both the length of what is kept on disk and the offset asked of the server; 0 begins
// a new file.
Fetched Fetch(HttpClient& client, const FileDownload& download, uint64_t start) {
    if (!MayWrite(download.path)) return {{}, false};
    if (start == 0) DeletePath(download.path);  // somebody may look at the old one
    std::ofstream file(download.path, std::ios::binary | std::ios::app);
    if (!file) return {{}, false};
    uint64_t length = start;
    bool hasBegun = false, hasOtherLength = false;
    const auto receive = [&](const HttpClient::Answer& answer, std::span<const uint8_t> block) {
        // Only the first block decides this. Anything but 206 means that the body begins at byte
        // 0, and appending it would put the file's beginning behind the old bytes.
        if (!std::exchange(hasBegun, true) && start > 0 && answer.status != partOfFile) {
            file.close();  // the server sends all of it
            DeletePath(download.path);
            file.open(download.path, std::ios::binary | std::ios::app);
            start = length = 0;
        }
        length += block.size();
        // The answer counts only its own body: with 300 bytes kept and 700 to come, the whole is
        // 1000.
        const auto whole = answer.length ? std::optional(start + *answer.length) : std::nullopt;
        // If the server doesn't tell its length, only too many bytes are noticed here; too few are
        // left to Compare.
        hasOtherLength = download.length && (whole ? *whole != *download.length : length > *download.length);
        if (hasOtherLength) return false;
        file.write(reinterpret_cast<const char*>(block.data()), static_cast<std::streamsize>(block.size()));
        // False ends the request, whether the disk failed or onStep wants no more.
        return file && (!download.onStep || download.onStep(length, whole));
    };
    const HttpClient::Answer answer = client.Get({.address = download.address,
                                                  .from = start,
                                                  .timeoutSeconds = download.timeoutSeconds,
                                                  .stop = download.stop},
                                                 receive);
    // Buffered bytes may fail only now, for example on a full disk, so this must precede good().
    file.flush();
    return {answer, file.good(), hasOtherLength};
}

// Whether the file at `path` is the one that was meant.
DownloadResult Compare(const FileDownload& download) {
    const uint64_t length = FileSize(download.path).value_or(0);
    if (download.length && length != *download.length) {
        // The file stays here, as a later try can go on behind one that is too short; with a wrong
        // digest, going on would keep the wrong bytes.
        return {Format("{0} bytes came in place of {1}", length, *download.length)};
    }
    if (download.md5.empty() || Md5HexOfFile(download.path) == download.md5) return {};
    DeletePath(download.path);
    return {.error = "its bytes aren't those that were expected", .isWrongFile = true};
}

}  // namespace

DownloadResult Download(HttpClient& client, const FileDownload& download) {
    const std::optional<uint64_t> present = download.continues ? FileSize(download.path) : std::nullopt;
    const bool isTooLong = present && download.length && *present > *download.length;
    const bool isWhole = present && download.length && *present == *download.length;
    // With 1000 bytes expected, 1000 with the right digest need no request, 400 go on from 400,
    // and 1200 start again from 0. If a whole file fails the check, it is fetched anew.
    if (!isWhole || !Compare(download).error.empty()) {
        Fetched fetched = Fetch(client, download, isTooLong || isWhole ? 0 : present.value_or(0));
        // What was there isn't the begin of this file, or is all of it.
        if (fetched.answer.status == noSuchPart) fetched = Fetch(client, download, 0);
        const bool isBroken = !fetched.isWritten || fetched.answer.isBroken;
        if (fetched.hasOtherLength || (isBroken && download.deletesBroken)) DeletePath(download.path);
        // Asked before the answer's error, since a failed write also ends the request and the disk
        // is then the real reason.
        if (!fetched.isWritten) return {Format("{0} can't be written", download.path), true};
        // Likewise, the request was ended by Fetch itself here, so the wrong length is told rather
        // than an error that came of it.
        if (fetched.hasOtherLength) {
            return {.error = Format("the server's isn't {0} bytes long", *download.length),
                    .isWrongFile = true};
        }
        if (!fetched.answer.error.empty()) {
            return {.error = fetched.answer.error,
                    .isWrongFile = fetched.answer.status == noSuchFile,
                    .status = fetched.answer.status};
        }
        if (DownloadResult result = Compare(download); !result.error.empty()) return result;
    }
    // Without a target, the checked file stays where it grew.
    if (download.target.empty() || MoveFileTo(download.path, download.target)) return {};
    return {Format("{0} can't be written", download.target), true};
}

}  // namespace engine
