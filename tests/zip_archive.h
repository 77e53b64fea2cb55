#pragma once
// A zip archive for tests. Names that end with "/" are folders.

#include <string>
#include <utility>
#include <vector>
#include <zip.h>

#include "engine/base/file.h"
#include "engine/base/folder.h"

inline void WriteZip(const std::string& path, const std::vector<std::pair<std::string, std::string>>& files) {
    engine::DeletePath(path);
    engine::MakeFolder(path.substr(0, path.rfind('/')));
    zip_t* archive = zip_open(path.c_str(), ZIP_CREATE, nullptr);
    for (const auto& [name, text] : files) {
        if (name.ends_with('/')) {
            zip_dir_add(archive, name.c_str(), 0);
        } else {
            zip_file_add(archive, name.c_str(), zip_source_buffer(archive, text.data(), text.size(), 0), 0);
        }
    }
    zip_close(archive);
}
