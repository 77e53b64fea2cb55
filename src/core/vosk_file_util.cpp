/*
 * Writes, copies and deletes files whose permissions would forbid it, by first giving the target
 * normal permissions. Streams are opened, and permissions changed, only where engine::MayWrite
 * agrees. A refusal shows as a stream in the failed state; a permission change that is refused or
 * fails is passed over in silence.
 */
#include "core/vosk_file_util.h"

#include "engine/base/file_limits.h"
#include "engine/base/folder.h"

namespace TarnGame {

namespace fs = std::filesystem;

StreamWriter::StreamWriter(const std::string& path, bool append, const engine::TextEncoding& encoding)
    : encoding_(encoding) {
    if (engine::MayWrite(path)) {
        file_.open(path, std::ios::binary | (append ? std::ios::app : std::ios::trunc));
    } else {
        // Without this an unopened stream would still test as good, and the caller would take the
        // refusal for success.
        file_.setstate(std::ios::failbit);
    }
    // The encoding's mark goes out only at position 0, as after truncation.
    if (file_ && file_.tellp() == 0) file_ << encoding_.FileMark();
}

StreamWriter& StreamWriter::Write(std::string_view text) {
    file_ << encoding_.Encode(text);
    return *this;
}

void VoskFileUtil::ChangeFileAttributes(const std::string& filePath, FileAttributes attributes) {
    // Folders and missing files are skipped, so callers may pass a target that doesn't exist yet.
    // The new permissions replace the old ones entirely.
    std::error_code ignored;
    if (fs::is_regular_file(filePath, ignored) && engine::MayWrite(filePath))
        fs::permissions(filePath, attributes, ignored);
}

bool VoskFileUtil::ForceCopy(const std::string& sourceFileName, const std::string& destFileName,
                             bool overwrite) {
    // False stands for a target that was kept as well as for a failed copy; the result doesn't
    // tell them apart.
    if (!overwrite && engine::FileExists(destFileName)) return false;
    ChangeFileAttributes(destFileName, normalAttributes);
    return engine::CopyFileTo(sourceFileName, destFileName);
}

bool VoskFileUtil::ForceCopyTo(const fs::directory_entry& fileInfo, const std::string& destPath,
                               bool overWrite) {
    return ForceCopy(fileInfo.path().string(), destPath, overWrite);
}

bool VoskFileUtil::ForceDelete(const std::string& filePath) {
    // DeletePath takes whole folders too, as the recursive delete below relies on, so a folder has
    // to be turned down here.
    if (engine::FolderExists(filePath)) return false;
    ChangeFileAttributes(filePath, normalAttributes);
    return engine::DeletePath(filePath);
}

std::fstream VoskFileUtil::ForceCreateFileStream(const std::string& path, std::ios::openmode mode) {
    ChangeFileAttributes(path, normalAttributes);
    std::fstream file;
    if (engine::MayWrite(path)) {
        // Binary is added to whatever the caller asks for. A mode of in and out alone doesn't
        // create a missing file; add trunc or app for that.
        file.open(path, mode | std::ios::binary);
    } else {
        file.setstate(std::ios::failbit);
    }
    return file;
}

StreamWriter VoskFileUtil::ForceCreateStreamWriter(const std::string& path, bool append,
                                                   const engine::TextEncoding& encoding) {
    // Has to precede the writer, whose constructor opens the file at once.
    ChangeFileAttributes(path, normalAttributes);
    return StreamWriter(path, append, encoding);
}

void VoskDirectoryUtil::GetFileNameInDir(const std::string& dirPath, std::vector<std::string>& list) {
    const std::vector<std::string> files = engine::ListFiles(dirPath);
    // Appends, so entries that the caller already has stay in front.
    list.insert(list.end(), files.begin(), files.end());
}

void VoskDirectoryUtil::ChangeDirMode(const std::string& dirPath, FileAttributes attributes) {
    for (const std::string& file : engine::ListFiles(dirPath))
        VoskFileUtil::ChangeFileAttributes(file, attributes);
}

bool VoskDirectoryUtil::ForceDelete(const std::string& path, bool recursive) {
    ChangeDirMode(path, normalAttributes);
    if (recursive) return engine::DeletePath(path);
    std::error_code error;
    // fs::remove doesn't ask MayWrite, so it is asked here. A folder that still holds something
    // stays and gives false, though the files in it have their new permissions by then.
    return engine::MayWrite(path) && fs::remove(path, error);
}

}  // namespace TarnGame
