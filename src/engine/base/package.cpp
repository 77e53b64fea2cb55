/*
 * Finds the uncompressed files of a zip archive and gives them out as views of the archive's own
 * bytes. Open keeps a table of packages by path and file state, and fills a new one through
 * ReadIndex, which walks the central directory. FindStored then looks a name up and goes by the
 * local header to where the data begin. Once the index is read, look-ups change nothing and take
 * no lock.
 */
#include "engine/base/package.h"

#include <map>
#include <mutex>
#include <sys/stat.h>
#include <tuple>

#include "engine/base/bytes.h"

namespace engine {

namespace {

// The records of a zip archive, by their first four bytes, and where their fields stand.
constexpr uint32_t endMark = 0x06054b50, entryMark = 0x02014b50, headerMark = 0x04034b50;
constexpr size_t endSize = 22, entrySize = 46, headerSize = 30, longestComment = 65535;

template <class T>
T Get(std::span<const uint8_t> bytes, size_t place) {
    return GetLittle<T>(bytes.data() + place);
}

}  // namespace

const Package* Package::Open(const std::string& path) {
    using Identity = std::tuple<ino_t, off_t, time_t, long>;
    static std::mutex mutex;
    static auto* packages = new std::map<std::pair<std::string, Identity>, std::unique_ptr<const Package>>;

    struct stat info {};
    if (stat(path.c_str(), &info) != 0) return nullptr;
    const Identity identity{info.st_ino, info.st_size, info.st_mtim.tv_sec, info.st_mtim.tv_nsec};
    const std::lock_guard lock(mutex);
    // The null put in here stays when reading fails, so a bad file isn't read again until it
    // changes.
    const auto [known, isNew] = packages->try_emplace({path, identity});
    if (!isNew) return known->second.get();
    auto package = std::make_unique<Package>();
    std::string error;
    package->file_ = FileView::Open(path, error);
    if (package->file_ && package->ReadIndex()) known->second = std::move(package);
    return known->second.get();
}

bool Package::ReadIndex() {
    const std::span<const uint8_t> bytes = file_->Bytes();
    if (bytes.size() < endSize) return false;
    size_t end = bytes.size() - endSize;
    // A comment may follow the end record, so the search runs backwards over its greatest length.
    // In a file of 100 bytes it tries places 78 down to 0.
    const size_t lowest = end - std::min(end, longestComment);
    while (Get<uint32_t>(bytes, end) != endMark) {
        if (end-- == lowest) return false;
    }
    size_t at = Get<uint32_t>(bytes, end + 16);
    for (int left = Get<uint16_t>(bytes, end + 10); left > 0; --left) {
        // The order matters: end - at is unsigned and would wrap if at lay beyond end.
        if (at > end || end - at < entrySize || Get<uint32_t>(bytes, at) != entryMark) return false;
        const bool isStored = Get<uint16_t>(bytes, at + 10) == 0 && (Get<uint16_t>(bytes, at + 8) & 1) == 0;
        const size_t nameSize = Get<uint16_t>(bytes, at + 28);
        const size_t size =
            entrySize + nameSize + Get<uint16_t>(bytes, at + 30) + Get<uint16_t>(bytes, at + 32);
        if (end - at < size) return false;
        const std::string_view name = AsText(bytes.subspan(at + entrySize, nameSize));
        if (isStored) {
            const Entry entry{Get<uint32_t>(bytes, at + 42), Get<uint32_t>(bytes, at + 24)};
            stored_.insert_or_assign(std::string(name), entry);
        }
        at += size;
    }
    return true;
}

std::optional<std::span<const uint8_t>> Package::FindStored(std::string_view name) const {
    const auto found = stored_.find(name);
    const std::span<const uint8_t> bytes = file_->Bytes();
    if (found == stored_.end() || bytes.size() < headerSize) return std::nullopt;
    const auto [header, size] = found->second;
    if (header > bytes.size() - headerSize || Get<uint32_t>(bytes, header) != headerMark) return std::nullopt;
    // The extra field here may differ in length from the one in the index, so only this header
    // tells where the data begin.
    const size_t begin =
        header + headerSize + Get<uint16_t>(bytes, header + 26) + Get<uint16_t>(bytes, header + 28);
    if (begin > bytes.size() || size > bytes.size() - begin) return std::nullopt;
    return bytes.subspan(begin, size);
}

}  // namespace engine
