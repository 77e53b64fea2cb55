#pragma once
// The container of a bundle: packed assets with their paths and kinds, read in place. A header with the count
// of entries and the file's size, the entries sorted by the hash of their lower-case paths, their names, then
// the assets, each at an offset divisible by 16 and compressed with LZ4 where that pays. Checksums find an
// altered byte: that of the index when the file is opened, that of an asset when it is read.

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/file.h"

namespace engine {

struct BundleEntry {  // as it stands in the file
    uint64_t pathHash;
    uint64_t offset;
    uint64_t storedSize;
    uint64_t size;  // the same as storedSize for an asset that isn't compressed
    uint64_t checksum;
    uint32_t path, kind;  // where their texts begin among the names
    uint16_t pathSize, kindSize;
    uint32_t unused;
};

class BundleFile {
  public:
    // None with the reason when the file is missing, cut or altered.
    static std::shared_ptr<const BundleFile> Open(std::string_view path, std::string& error);
    static std::shared_ptr<const BundleFile> FromMemory(std::vector<uint8_t> bytes, std::string& error);

    std::span<const BundleEntry> Entries() const { return entries_; }
    std::string_view PathOf(const BundleEntry& entry) const {
        return names_.substr(entry.path, entry.pathSize);
    }
    std::string_view KindOf(const BundleEntry& entry) const {
        return names_.substr(entry.kind, entry.kindSize);
    }
    const BundleEntry* Find(std::string_view path) const;  // case is ignored

    // Its bytes, and who keeps them: the file itself or memory of their own. False when they are altered. May
    // be called on any thread.
    bool Read(const BundleEntry& entry, std::span<const uint8_t>& bytes,
              std::shared_ptr<const void>& memory) const;

  private:
    bool Check(std::string& error);

    std::shared_ptr<const FileView> file_;
    std::vector<uint8_t> own_;
    std::span<const uint8_t> bytes_;
    std::span<const BundleEntry> entries_;
    std::string_view names_;
    std::weak_ptr<const BundleFile> self_;
};

struct BundleContent {
    std::string path;
    std::string kind;
    std::vector<uint8_t> bytes;
};

// The bytes of a bundle with these assets, the same for the same assets in any order.
std::vector<uint8_t> WriteBundle(std::vector<BundleContent> contents);

}  // namespace engine
