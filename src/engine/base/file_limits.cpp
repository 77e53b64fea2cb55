#include "engine/base/file_limits.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <mutex>
#include <optional>
#include <shared_mutex>

#include "engine/base/worker.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

// Empty when a step leads back out of a folder that isn't there: whoever makes the missing ones would make that, too.
fs::path WholePath(const std::string& path) {
    const fs::path absolute = fs::absolute(path);
    fs::path reached;
    for (const fs::path& step : absolute) {
        if (step == ".." && !fs::is_directory(reached)) return {};
        reached /= step;
    }
    return fs::weakly_canonical(absolute);
}

fs::path WithoutLastSlash(const fs::path& path) {
    return path.has_filename() ? path : path.parent_path();
}

bool HasStepBack(const fs::path& path) {
    return std::find(path.begin(), path.end(), "..") != path.end();
}

// Scripts run on the main thread and may move a folder just while the system takes a step back out of it, which then ends
// elsewhere than here.
bool MayEndElsewhere(const std::string& path) {
    return !IsMainThread() && HasStepBack(path);
}

// Empty, too, when it can't be followed, or when the system would read only what stands before a zero.
fs::path FollowLinks(const std::string& path) {
    if (path.empty() || path.find('\0') != path.npos || MayEndElsewhere(path)) return {};
    try {
        return WithoutLastSlash(WholePath(path));
    } catch (const fs::filesystem_error&) {
        return {};
    }
}

// As it is named, with its links; empty when only following them would tell where it leads.
fs::path KeepLinks(const std::string& path) {
    if (path.empty() || path.find('\0') != path.npos || HasStepBack(path)) return {};
    std::error_code noFolder;  // the working folder may have gone
    return WithoutLastSlash(fs::absolute(path, noFolder).lexically_normal());
}

bool HoldsPath(const fs::path& folder, const fs::path& path) {
    return !folder.empty() && std::ranges::mismatch(folder, path).in1 == folder.end();
}

struct FileLimits {
    std::vector<fs::path> writable, readable;
    std::vector<fs::path> named;  // the readable ones with their links, which no script can have made
};
std::shared_mutex limitsMutex;
std::optional<FileLimits> fileLimits;

bool MayReach(const std::string& path, bool writes) {
    const std::shared_lock lock(limitsMutex);
    if (!fileLimits) return true;
    const auto hold = [](const std::vector<fs::path>& places, const fs::path& whole) {
        return std::ranges::any_of(places, [&](const fs::path& place) { return HoldsPath(place, whole); });
    };
    const fs::path whole = FollowLinks(path);
    if (hold(fileLimits->writable, whole)) return true;
    if (!writes && (hold(fileLimits->readable, whole) || hold(fileLimits->named, KeepLinks(path))))
        return true;
    errno = EACCES;
    return false;
}

std::vector<fs::path> All(const std::vector<std::string>& paths, fs::path (*read)(const std::string&)) {
    std::vector<fs::path> all;
    for (const std::string& path : paths) all.push_back(read(path));
    return all;
}

}  // namespace

void LimitFiles(const std::vector<std::string>& writable, const std::vector<std::string>& readable) {
    const std::unique_lock lock(limitsMutex);
    fileLimits = {All(writable, FollowLinks), All(readable, FollowLinks), All(readable, KeepLinks)};
}

void LiftFileLimits() {
    const std::unique_lock lock(limitsMutex);
    fileLimits.reset();
}

void AllowReading(const std::string& path) {
    const std::unique_lock lock(limitsMutex);
    if (fileLimits) fileLimits->readable.push_back(FollowLinks(path));
}

bool MayRead(const std::string& path) {
    return MayReach(path, false);
}

bool MayWrite(const std::string& path) {
    return MayReach(path, true);
}

bool LiesIn(const std::string& path, const std::string& folder) {
    return HoldsPath(FollowLinks(folder), FollowLinks(path));
}

}  // namespace engine
