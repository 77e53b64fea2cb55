#pragma once
// Brings one file over HTTP onto the disk, whole and as expected. For threads that wait for it.

#include <functional>
#include <optional>
#include <stop_token>
#include <string>

#include "engine/web/http.h"

namespace engine {

struct FileDownload {
    std::string address;
    std::string path;            // where it grows; its folder must be there
    std::string target = {};     // the name that it gets in the end; without one it keeps its own
    bool continues = true;       // goes on behind what an earlier try has left there, if the server agrees
    bool deletesBroken = false;  // what a failure of the connection or the disk has left
    // A file with another length or digest isn't the one that was meant, and goes. Empty: any will do.
    std::optional<uint64_t> length = {};
    std::string md5 = {};
    int timeoutSeconds = 10;
    std::stop_token stop = {};
    // After each block: how long the file is now, and how long it will be, if that is known. False ends it.
    std::function<bool(uint64_t length, std::optional<uint64_t> whole)> onStep = {};
};

struct DownloadResult {
    std::string error;         // empty when the file is there
    bool isDiskFault = false;  // there is no room for it, or no right to write it
    bool isWrongFile = false;  // the server has another one than was meant, or none
    int status = 0;            // of an answer that was refused
};

// After a failure, what has arrived stays, so that the next try can go on with it.
DownloadResult Download(HttpClient& client, const FileDownload& download);

}  // namespace engine
