#pragma once
// Which assets the scripts ask for by name. Nothing else refers to these, so whoever builds bundles has the
// list collected and adds them.

#include <set>
#include <string>
#include <vector>

#include "engine/reflect/type_info.h"

class VoskLuaRequiredAssetsInfo {
  public:
    static void Describe(engine::TypeBuilder<VoskLuaRequiredAssetsInfo>& type) {
        type.Name("VoskLuaRequiredAssetsInfo").Fields<&VoskLuaRequiredAssetsInfo::luaAssets>();
    }

    std::vector<std::string> luaAssets;

    // Collects a new list, which takes the old one's place only when it ended well.
    void BeginDump() { dumping.clear(); }
    void Dump(std::string_view s) { dumping.emplace_back(s); }
    void EndDump(bool success) {
        if (success) luaAssets = std::move(dumping);
        dumping.clear();
    }

    void ReportAllAssetsPath(std::set<std::string>& s) const { s.insert(luaAssets.begin(), luaAssets.end()); }

  private:
    std::vector<std::string> dumping;
};
