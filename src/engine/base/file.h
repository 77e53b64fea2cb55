#pragma once
// Reading and replacing files. Paths are UTF-8 and use "/".

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The bytes of a whole file, read in place from memory that the system fills on demand. Besides paths it
// takes "file://..." addresses and files inside the application's package:
// "jar:file:///x/base.apk!assets/a.txt". A file that may change while somebody reads it must be replaced
// (ReplaceFile), not written over.
class FileView {
  public:
    // None with the reason ("is a folder") when it can't be read. May be called on any thread.
    static std::shared_ptr<const FileView> Open(std::string_view path, std::string& error);
    ~FileView();
    FileView(const FileView&) = delete;

    std::span<const uint8_t> Bytes() const { return bytes_; }
    std::string_view Text() const { return {reinterpret_cast<const char*>(bytes_.data()), bytes_.size()}; }

  private:
    FileView() = default;
    bool Map(const std::string& path, std::string& error);
    bool ReadFromPackage(std::string_view address, std::string& error);

    std::span<const uint8_t> bytes_;
    std::vector<uint8_t> own_;  // holds the bytes unless they are mapped
    bool isMapped_ = false;
};

// The file's text, or none when it can't be read; nothing is logged.
std::optional<std::string> ReadFile(std::string_view path);

// Writes beside the file, then takes its place, so that a reader, a full disk or a killed program never
// leaves or sees half of it. Missing folders are made. False, with a log line, when it can't be done.
bool ReplaceFile(std::string_view path, std::span<const uint8_t> bytes);
bool ReplaceFile(std::string_view path, std::string_view text);
// The same for callers with a message of their own.
bool ReplaceFile(std::string_view path, std::span<const uint8_t> bytes, std::string& error);

// Folder and name joined with one "/", for names that come from outside: none when the name is empty,
// absolute or leads out of the folder. A backslash separates folders, too.
std::optional<std::string> JoinInside(std::string_view folder, std::string_view name);

}  // namespace engine
