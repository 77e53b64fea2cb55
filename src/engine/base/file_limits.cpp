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

// Scripts run on the main thread and may move a folder just while the system takes a step back out of it, which then ends
// elsewhere than here.
bool MayEndElsewhere(const std::string& path) {
    const fs::path steps(path);
    return !IsMainThread() && std::find(steps.begin(), steps.end(), "..") != steps.end();
}

// Empty, too, when it can't be followed, or when the system would read only what stands before a zero.
fs::path FollowLinks(const std::string& path) {
    if (path.empty() || path.find('\0') != path.npos || MayEndElsewhere(path)) return {};
    try {
        const fs::path whole = WholePath(path);
        return whole.has_filename() ? whole : whole.parent_path();  // without a "/" at its end
    } catch (const fs::filesystem_error&) {
        return {};
    }
}

bool HoldsPath(const fs::path& folder, const fs::path& path) {
    return !folder.empty() && std::ranges::mismatch(folder, path).in1 == folder.end();
}

struct FileLimits {
    std::vector<fs::path> writable, readable;
};
std::shared_mutex limitsMutex;
std::optional<FileLimits> fileLimits;

bool MayReach(const std::string& path, bool writes) {
    const std::shared_lock lock(limitsMutex);
    if (!fileLimits) return true;
    const fs::path whole = FollowLinks(path);
    const auto allow = [&](const std::vector<fs::path>& places) {
        return std::ranges::any_of(places, [&](const fs::path& place) { return HoldsPath(place, whole); });
    };
    if (allow(fileLimits->writable) || (!writes && allow(fileLimits->readable))) return true;
    errno = EACCES;
    return false;
}

std::vector<fs::path> FollowAll(const std::vector<std::string>& paths) {
    std::vector<fs::path> whole;
    for (const std::string& path : paths) whole.push_back(FollowLinks(path));
    return whole;
}

}  // namespace

void LimitFiles(const std::vector<std::string>& writable, const std::vector<std::string>& readable) {
    const std::unique_lock lock(limitsMutex);
    fileLimits = {FollowAll(writable), FollowAll(readable)};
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
