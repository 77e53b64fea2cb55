#pragma once
// Brings one file over HTTP onto the disk. For threads that wait for it.

#include <functional>
#include <stop_token>
#include <string>

#include "engine/web/http.h"

namespace engine {

struct FileDownload {
    std::string address;
    std::string path;            // its folder must be there
    bool continues = true;       // goes on behind what an earlier try has left there, if the server agrees
    bool deletesBroken = false;  // what a failure of the connection or the disk has left
    int timeoutSeconds = 10;
    std::stop_token stop = {};
    // After each block: how long the file is now, and how long it will be, if that is known. False ends it.
    std::function<bool(uint64_t length, std::optional<uint64_t> whole)> onStep = {};
};

// Empty when the whole file is there, else the reason. What has arrived stays.
std::string Download(HttpClient& client, const FileDownload& download);

}  // namespace engine
