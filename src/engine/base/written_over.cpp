/*
 * Keeps files that are written in place apart from files that are mapped. PrepareToWriteOver gives
 * a file a new inode and notes it; MapFile refuses the noted ones. Both hold the same mutex
 * throughout, so no file is mapped between its replacement and its entry in the set.
 */
#include "engine/base/written_over.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <mutex>
#include <set>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/bytes.h"
#include "engine/base/file.h"
#include "engine/base/file_limits.h"

namespace engine {

namespace {

// By device and number. The mutex also keeps a file from being mapped while it comes in.
std::mutex writtenOverMutex;
std::set<std::pair<dev_t, ino_t>> writtenOver;

}  // namespace

bool PrepareToWriteOver(const std::string& path, bool keeps) {
    if (!MayWrite(path)) return false;
    const std::lock_guard lock(writtenOverMutex);
    struct stat info {};
    if (stat(path.c_str(), &info) == 0) {
        // Devices and pipes have no content to replace, and a file already noted has its own
        // inode.
        if (!S_ISREG(info.st_mode) || writtenOver.contains({info.st_dev, info.st_ino})) return true;
        std::error_code ignored;
        // Follows links, so that the file behind a link is replaced and not the link.
        const std::string whole = std::filesystem::canonical(path, ignored).string();
        const std::optional<std::string> text = keeps ? ReadFile(whole) : "";
        std::string error;
        if (!text || !ReplaceFile(whole, AsBytes(*text), error)) return false;
    } else {
        const int file = keeps ? -1 : open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
        if (file < 0) return false;
        close(file);
    }
    // Asked again, since the replaced or newly created file has another inode than `info` holds.
    if (stat(path.c_str(), &info) != 0) return false;
    writtenOver.emplace(info.st_dev, info.st_ino);
    return true;
}

const void* MapFile(int file, size_t size) {
    const std::lock_guard lock(writtenOverMutex);
    struct stat info {};
    if (fstat(file, &info) != 0) return nullptr;
    errno = 0;
    if (writtenOver.contains({info.st_dev, info.st_ino})) return nullptr;
    void* memory = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    return memory == MAP_FAILED ? nullptr : memory;
}

}  // namespace engine
