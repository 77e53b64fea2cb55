#pragma once
// The application's package, a zip archive whose index is read once and kept. What is stored in it
// uncompressed is read in place, from memory that the system fills on demand. Any thread.

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/file.h"
#include "engine/base/ordered_map.h"

namespace engine {

class Package {
  public:
    // None when the file is no archive, or one of more than 4 GB. It stays for good. A package that was
    // replaced is read anew.
    static const Package* Open(const std::string& path);

    // None when it is missing or compressed.
    std::optional<std::span<const uint8_t>> FindStored(std::string_view name) const;

  private:
    bool ReadIndex();

    struct Entry {
        uint64_t header, size;
    };
    std::shared_ptr<const FileView> file_;
    HashMap<std::string, Entry> stored_;
};

}  // namespace engine
