#pragma once
// What is written beside the bundles: their manifest and catalogue, the list of all files, and the sources that belong to no
// bundle, some of which name others. packer.h says what becomes of each.

#include <map>
#include <optional>

#include "launcher/build_info.h"
#include "pack/bundle_maker.h"

class ContentLists {
  public:
    using Files = std::map<std::string, std::string>;  // contents by name

    // Everything given must outlive it. `dependencies`: which others each bundle needs (reference_checks.h).
    ContentLists(Bundles& bundles, const std::vector<std::vector<int32_t>>& dependencies,
                 const std::string& sourceFolder, std::vector<std::string>& mistakes);

    Files Make(const std::vector<SourceFile>& looseFiles);  // marks the add-ons first

  private:
    void Fail(std::string_view file, std::string_view mistake);
    std::vector<Bundle*> BundlesBelow(const std::string& path) const;
    std::vector<Bundle*> BundlesOfLines(const SourceFile& file, std::string_view text);
    void MakeCatalogue();
    void MakeLooseFile(const SourceFile& file);
    void SetFile(std::string_view name, std::string_view content) { files_[std::string(name)] = content; }
    std::string ConfigText();
    std::string VersionText(VoskBuildInfo info);
    std::string ListFiles() const;

    Bundles& bundles_;
    const std::vector<std::vector<int32_t>>& dependencies_;
    const std::string& sourceFolder_;
    std::vector<std::string>& mistakes_;
    std::map<std::string, Bundle*> byAsset_;  // by lower-case path
    std::optional<std::string> configText_;
    Files files_;
};
