#pragma once
// File operations that a write-protected target doesn't stop. Paths are UTF-8. Any thread.

#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/text_encoding.h"

namespace TarnGame {

using FileAttributes = std::filesystem::perms;
constexpr FileAttributes normalAttributes = FileAttributes::owner_read | FileAttributes::owner_write |
                                            FileAttributes::group_read | FileAttributes::others_read;

// Writes UTF-8 text into a file of another encoding.
class StreamWriter {
  public:
    StreamWriter(const std::string& path, bool append, const engine::TextEncoding& encoding);
    explicit operator bool() const { return static_cast<bool>(file_); }
    StreamWriter& Write(std::string_view text);
    void Flush() { file_.flush(); }

  private:
    std::ofstream file_;
    engine::TextEncoding encoding_;
};

struct VoskFileUtil {
    static void ChangeFileAttributes(const std::string& filePath, FileAttributes attributes);
    static bool ForceCopy(const std::string& sourceFileName, const std::string& destFileName, bool overwrite);
    static bool ForceCopyTo(const std::filesystem::directory_entry& fileInfo, const std::string& destPath,
                            bool overWrite);
    static bool ForceDelete(const std::string& filePath);  // never a folder
    static std::fstream ForceCreateFileStream(const std::string& path, std::ios::openmode mode);
    static StreamWriter ForceCreateStreamWriter(const std::string& path, bool append,
                                                const engine::TextEncoding& encoding);
};

struct VoskDirectoryUtil {
    // Adds the paths of all files below the folder: its own first, then those of each folder in it.
    static void GetFileNameInDir(const std::string& dirPath, std::vector<std::string>& list);
    static void ChangeDirMode(const std::string& dirPath, FileAttributes attributes);
    static bool ForceDelete(const std::string& path, bool recursive);  // false for one that isn't empty, else
};

}  // namespace TarnGame
