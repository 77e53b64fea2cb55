#include "engine/base/folder.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/file_limits.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

bool Report(const std::error_code& error, const char* what, const std::string& path) {
    if (!error) return true;
    LogError("{0} can't be {1}: {2}", path, what, error.message());
    return false;
}

bool MayChange(const std::string& path, const char* what) {
    return MayWrite(path) || Report({errno, std::generic_category()}, what, path);
}

void AddFiles(const fs::path& folder, std::vector<std::string>& files) {
    std::vector<fs::path> own, folders;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        const bool isFolder = entry->is_directory(error) && !entry->is_symlink(error);
        (isFolder ? folders : own).push_back(entry->path());
    }
    std::sort(own.begin(), own.end());
    std::sort(folders.begin(), folders.end());
    for (const fs::path& file : own) files.push_back(file.string());
    for (const fs::path& inner : folders) AddFiles(inner, files);
}

}  // namespace

bool FileExists(const std::string& path) {
    std::error_code error;
    return fs::is_regular_file(path, error);
}

bool FolderExists(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

bool IsFolderWritable(const std::string& path) {
    return FolderExists(path) && access(path.c_str(), W_OK | X_OK) == 0;
}

std::optional<uint64_t> FileSize(const std::string& path) {
    std::error_code error;
    const uint64_t size = fs::file_size(path, error);
    if (error) return std::nullopt;
    return size;
}

std::optional<int64_t> FileChangeTime(const std::string& path) {
    struct stat info {};
    if (stat(path.c_str(), &info) != 0) return std::nullopt;
    return info.st_mtime;
}

bool CopyFileTo(const std::string& source, const std::string& target) {
    std::string error;
    const std::shared_ptr<const FileView> file = FileView::Open(source, error);
    if (!file) {
        LogError("{0} can't be copied: {1}", source, error);
        return false;
    }
    return ReplaceFile(target, file->Bytes());
}

bool MoveFileTo(const std::string& source, const std::string& target) {
    if (!MayChange(source, "moved") || !MayChange(target, "written")) return false;
    std::error_code error;
    const fs::path folder = fs::path(target).parent_path();
    if (!folder.empty()) fs::create_directories(folder, error);
    fs::rename(source, target, error);
    return Report(error, "moved", source);
}

void FlushFolder(const std::string& path) {
    const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return;
    syncfs(folder);
    close(folder);
}

bool MakeFolder(const std::string& path) {
    if (!MayChange(path, "made")) return false;
    std::error_code error;
    fs::create_directories(path, error);
    return Report(error, "made", path);
}

bool DeletePath(const std::string& path) {
    if (!MayChange(path, "deleted")) return false;
    std::error_code error;
    fs::remove_all(path, error);
    return Report(error, "deleted", path);
}

std::vector<std::string> ListFiles(const std::string& folder) {
    std::vector<std::string> files;
    if (MayRead(folder)) AddFiles(folder, files);
    return files;
}

FolderLock::~FolderLock() {
    if (file_ >= 0) close(file_);
}

bool FolderLock::Take(const std::string& folder, std::string& error) {
    std::error_code ignored;
    fs::create_directories(folder, ignored);
    const std::string path = folder + "/.lock";
    if (fs::is_directory(path, ignored)) fs::remove_all(path, ignored);  // scripts write here, too
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (file >= 0 && flock(file, LOCK_EX | LOCK_NB) == 0) {
        file_ = file;
        return true;
    }
    error = errno == EWOULDBLOCK ? "another copy of the game uses it" : std::strerror(errno);
    if (file >= 0) close(file);
    return false;
}

}  // namespace engine
