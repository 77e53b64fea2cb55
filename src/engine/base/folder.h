#pragma once
// Files and folders as a whole: finding, copying, moving and deleting them. Paths are UTF-8 and use "/". What
// can't be done gives false and one log line. Any thread. The bytes inside a file: file.h.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace engine {

bool FileExists(const std::string& path);
bool FolderExists(const std::string& path);
bool IsFolderWritable(const std::string& path);  // false for a missing one
std::optional<uint64_t> FileSize(const std::string& path);
std::optional<int64_t> FileChangeTime(const std::string& path);  // in seconds since 1970, UTC

// These make missing folders on the way to the target. The target is whole at every moment, and a present one
// is replaced, also when it is read-only. The source of a copy may be any address that FileView takes.
bool CopyFileTo(const std::string& source, const std::string& target);
bool MoveFileTo(const std::string& source, const std::string& target);
bool MakeFolder(const std::string& path);

// A file, or a folder with all that is in it. True when nothing is there afterwards.
bool DeletePath(const std::string& path);

// Has the system write all that it still holds of the folder's files to the disk, so that it outlives a power
// cut.
void FlushFolder(const std::string& path);

// The paths of all files below a folder: first its own, then those of each folder in it, by name.
std::vector<std::string> ListFiles(const std::string& folder);

// Keeps a second copy of the client off the same data folder. It holds until it is destroyed or the process
// ends, however that happens.
class FolderLock {
  public:
    FolderLock() = default;
    FolderLock(FolderLock&& other) noexcept : file_(std::exchange(other.file_, -1)) {}
    FolderLock& operator=(FolderLock&& other) noexcept {
        std::swap(file_, other.file_);
        return *this;
    }
    ~FolderLock();

    // Makes the folder when it is missing. False with the reason when it is taken or can't be written to.
    bool Take(const std::string& folder, std::string& error);

  private:
    int file_ = -1;
};

}  // namespace engine
