#pragma once
// Where the scripts' text comes from. Making a loader puts it in place of the one before: every state reads
// through the newest that lives. This class itself reads from search folders; one that overrides ReadFile may
// use the bundles instead, which stay open as long as the loader keeps them.

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"

namespace engine {
class AssetBundle;
}

namespace engine::script {

class FileLoader {
  public:
    FileLoader();
    virtual ~FileLoader();
    FileLoader(const FileLoader&) = delete;
    FileLoader& operator=(const FileLoader&) = delete;

    static FileLoader& Current();  // one without folders when nobody made any

    // The name may lack its ".lua". None when there is no such script.
    virtual std::optional<std::string> ReadFile(std::string_view name);

    void AddSearchFolder(std::string_view folder);                         // searched after those before it
    std::optional<std::string> FindFilePath(std::string_view name) const;  // in the search folders
    void AddSearchBundle(std::string_view key, std::shared_ptr<AssetBundle> bundle);

    bool beZip = false;  // scripts come from bundles

  protected:
    std::optional<std::string> ReadFromFolders(std::string_view name) const;

    std::vector<std::string> searchFolders_;
    OrderedMap<std::string, std::shared_ptr<AssetBundle>> zipMap_;
};

}  // namespace engine::script
