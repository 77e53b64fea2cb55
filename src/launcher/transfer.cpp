/*
 * Keeps one set of claimed paths for the whole process, in which Take waits until its path is free
 * and the destructor gives it back.
 */
#include "launcher/transfer.h"

#include <condition_variable>
#include <set>

namespace TarnGame {

namespace {

struct Claims {
    std::mutex mutex;
    std::condition_variable_any released;
    std::set<std::string> paths;
};

Claims& TheClaims() {
    static auto* claims = new Claims;  // threads may outlive all statics
    return *claims;
}

}  // namespace

bool FileClaim::Take(const std::string& path, const std::stop_token& stop) {
    Claims& claims = TheClaims();
    std::unique_lock lock(claims.mutex);
    const bool isFree = claims.released.wait(lock, stop, [&] { return !claims.paths.contains(path); });
    // A stop may arrive although the path is free; then nothing is claimed.
    if (!isFree || stop.stop_requested()) return false;
    claims.paths.insert(path);
    path_ = path;
    return true;
}

FileClaim::~FileClaim() {
    // A claim that got no path must not release somebody else's.
    if (path_.empty()) return;
    Claims& claims = TheClaims();
    const std::lock_guard lock(claims.mutex);
    claims.paths.erase(path_);
    // Wakes all, as the waiters may want different paths and one alone might be the wrong one.
    claims.released.notify_all();
}

}  // namespace TarnGame
