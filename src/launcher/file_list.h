#pragma once
// "files.txt", the list of a version's files: a line for each with its path, MD5 and size, and a 1 for
// bundles that a smaller package fetches later.

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/launcher_records.h"

class BundleFileGroup;

namespace TarnGame::Launcher {

struct ListedFile {
    std::string path, md5;
    int32_t size = 0;
    bool isAddon = false;
};

// None, with the reason, for a list that is empty or cut off. A file outside of the folder is left out.
std::optional<std::vector<ListedFile>> ReadFileList(std::string_view text, std::string& error);

// What the device holds.
struct InstalledFiles {
    std::string folder;  // of updates, with a "/" at the end
    std::shared_ptr<const BundleFileGroup> updated, packaged;
    bool countsPackage = true;  // bundles that came with the program needn't be fetched
};

// The bundles' catalogue and the configuration, which carries the version, are installed last.
void SortForInstallation(std::vector<DownFileData>& files);

// What has to be fetched, in the order in which it is to be installed. Reads the files that it compares; any
// thread.
std::vector<DownFileData> FindChangedFiles(const std::vector<ListedFile>& list,
                                           const InstalledFiles& installed);

}  // namespace TarnGame::Launcher
