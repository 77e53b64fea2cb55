#include "engine/base/file.h"

#include <atomic>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

#include "engine/base/bytes.h"
#include "engine/base/console.h"
#include "engine/base/file_limits.h"
#include "engine/base/package.h"
#include "engine/base/text.h"
#include "engine/base/written_over.h"

namespace engine {

namespace {

bool TakePrefix(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

bool WriteAll(int file, std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes = bytes.subspan(static_cast<size_t>(written));
    }
    return true;
}

int OpenToRead(const std::string& path) {
    return MayRead(path) ? open(path.c_str(), O_RDONLY | O_CLOEXEC) : -1;
}

constexpr off_t largestText = off_t{1} << 30;  // a file may claim any size without taking room on the disk

// The file may have grown or shrunk since somebody took its size.
bool ReadAll(int file, off_t expected, std::string& text) {
    if (expected > largestText) {
        errno = EFBIG;
        return false;
    }
    constexpr size_t step = 65536;
    text.resize(static_cast<size_t>(expected) + 1);  // one more finds the end
    for (size_t length = 0;;) {
        const ssize_t count = read(file, text.data() + length, text.size() - length);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) {
            text.resize(length);
            return count == 0;
        }
        length += static_cast<size_t>(count);
        if (length == text.size()) text.resize(length + step);
    }
}

}  // namespace

std::shared_ptr<const FileView> FileView::Open(std::string_view path, std::string& error) {
    std::shared_ptr<FileView> view(new FileView);
    const bool ok = TakePrefix(path, "jar:")
                        ? view->ReadFromPackage(path, error)
                        : (TakePrefix(path, "file://"), view->Map(std::string(path), error));
    return ok ? view : nullptr;
}

FileView::~FileView() {
    if (isMapped_) munmap(const_cast<uint8_t*>(bytes_.data()), bytes_.size());
}

bool FileView::Map(const std::string& path, std::string& error) {
    const int file = OpenToRead(path);
    struct stat info {};
    if (file < 0 || fstat(file, &info) != 0) {
        error = std::strerror(errno);
    } else if (!S_ISREG(info.st_mode)) {
        error = "it is no file";
    } else if (info.st_size == 0) {
        close(file);
        return true;
    } else {
        const auto size = static_cast<size_t>(info.st_size);
        if (const void* memory = MapFile(file, size)) {
            isMapped_ = true;
            bytes_ = {static_cast<const uint8_t*>(memory), size};
        } else if (std::string text; errno == 0 && ReadAll(file, info.st_size, text)) {
            own_.assign(text.begin(), text.end());
            bytes_ = own_;
        } else {
            error = std::strerror(errno);
        }
    }
    if (file >= 0) close(file);
    return isMapped_ || !own_.empty();
}

bool FileView::ReadFromPackage(std::string_view address, std::string& error) {
    TakePrefix(address, "file://");
    const size_t mark = address.find('!');
    if (mark == std::string_view::npos) {
        error = "the address names no file of the package";
        return false;
    }
    const std::string package(address.substr(0, mark));
    if (!MayRead(package)) {
        error = std::strerror(errno);
        return false;
    }
    std::string_view name = address.substr(mark + 1);
    TakePrefix(name, "/");
    if (const Package* index = Package::Open(package)) {
        if (const auto stored = index->FindStored(name)) {
            bytes_ = *stored;
            return true;
        }
    }
    zip_t* archive = zip_open(package.c_str(), ZIP_RDONLY, nullptr);
    if (!archive) {
        error = "the package can't be opened";
        return false;
    }
    zip_stat_t info;
    const std::string entry(name);
    zip_file_t* file = nullptr;
    if (zip_stat(archive, entry.c_str(), 0, &info) == 0 && (info.valid & ZIP_STAT_SIZE)) {
        file = zip_fopen(archive, entry.c_str(), 0);
    }
    bool ok = false;
    if (file) {
        // The size stands in the package, so memory is taken only as the bytes really come.
        uint8_t block[65536];
        zip_int64_t count = 0;
        while ((count = zip_fread(file, block, sizeof block)) > 0)
            own_.insert(own_.end(), block, block + count);
        ok = count == 0 && own_.size() == info.size;
        zip_fclose(file);
    }
    if (!ok) error = file ? "its entry in the package is damaged" : "the package doesn't hold it";
    zip_discard(archive);
    bytes_ = own_;
    return ok;
}

std::optional<std::string> ReadFile(std::string_view path) {
    if (path.starts_with("jar:")) {
        std::string error;
        const std::shared_ptr<const FileView> file = FileView::Open(path, error);
        return file ? std::optional<std::string>(file->Text()) : std::nullopt;
    }
    // Not through a view: whoever cuts the file meanwhile would take the memory away from under the reader.
    TakePrefix(path, "file://");
    const int file = OpenToRead(std::string(path));
    struct stat info {};
    if (file < 0) return std::nullopt;
    std::string text;
    const bool isRead = fstat(file, &info) == 0 && S_ISREG(info.st_mode) && ReadAll(file, info.st_size, text);
    close(file);
    return isRead ? std::optional(std::move(text)) : std::nullopt;
}

bool ReplaceFile(std::string_view path, std::span<const uint8_t> bytes) {
    std::string error;
    if (ReplaceFile(path, bytes, error)) return true;
    LogError("{0} can't be written: {1}", path, error);
    return false;
}

bool ReplaceFile(std::string_view path, std::string_view text) {
    return ReplaceFile(path, AsBytes(text));
}

bool ReplaceFile(std::string_view path, std::span<const uint8_t> bytes, std::string& error) {
    static std::atomic<int> number = 0;
    const std::string target(path);
    if (!MayWrite(target)) {
        error = std::strerror(errno);
        return false;
    }
    const std::string fresh = Format("{0}.{1}-{2}.tmp", target, getpid(), ++number);
    std::error_code ignored;
    const std::filesystem::path folder = std::filesystem::path(target).parent_path();
    if (!folder.empty()) std::filesystem::create_directories(folder, ignored);
    const int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    // The bytes must be on the disk before the name points to them.
    bool ok = file >= 0 && WriteAll(file, bytes) && fsync(file) == 0;
    if (!ok) error = std::strerror(errno);
    if (file >= 0) close(file);
    if (ok && rename(fresh.c_str(), target.c_str()) == 0) return true;
    if (ok) error = std::strerror(errno);
    if (file >= 0) unlink(fresh.c_str());
    return false;
}

std::optional<std::string> JoinInside(std::string_view folder, std::string_view name) {
    std::string path(name);
    std::replace(path.begin(), path.end(), '\\', '/');
    const bool namesDrive = path.size() > 1 && path[1] == ':';
    if (path.empty() || path[0] == '/' || namesDrive || path.find('\0') != path.npos) return std::nullopt;
    for (const std::string_view part : Split(path, '/')) {
        if (part == "..") return std::nullopt;
    }
    std::string joined(folder);
    if (!joined.empty() && joined.back() != '/') joined += '/';
    return joined + path;
}

}  // namespace engine
