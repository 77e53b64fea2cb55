/*
 * Loads assets by short path from one bundle that is kept open between calls.
 */
#include "engine/asset/resource_folder.h"

#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/console.h"
#include "engine/base/text.h"

namespace engine {

namespace {

struct OpenFolder {
    std::string contentPath;
    std::shared_ptr<AssetBundle> bundle;
};

// The path of the packed asset, whose ending the caller doesn't know.
std::string FindPath(const AssetBundle& bundle, std::string_view path) {
    const std::string wanted = "resources/" + ToLower(path);
    for (const std::string& name : bundle.AssetNames()) {
        // Cuts the name at the first dot after its last slash, so
        // "assets/resources/ui/start.prefab" is compared as "assets/resources/ui/start". Names are
        // compared as they stand, against a wanted path in lower case, and the first match wins.
        const size_t slash = name.rfind('/'), dot = name.find('.', slash == std::string::npos ? 0 : slash);
        if (std::string_view(name).substr(0, dot).ends_with(wanted)) return name;
    }
    return {};
}

}  // namespace

std::shared_ptr<Asset> ResourceFolder::Load(std::string_view path, const TypeInfo& type) {
    static auto* folder = new OpenFolder;
    // Opens the bundle anew when the content path has changed, and tries again on each call as
    // long as opening has failed.
    if (!folder->bundle || folder->contentPath != Application::ContentPath()) {
        folder->contentPath = Application::ContentPath();
        folder->bundle = AssetBundle::Open(Format("{0}/{1}", folder->contentPath, fileName));
    }
    const std::string name = folder->bundle ? FindPath(*folder->bundle, path) : std::string();
    std::shared_ptr<Asset> asset = name.empty() ? nullptr : folder->bundle->Load(name, type);
    if (!asset) LogError("The program's own resources hold no {0} {1}", type.name, path);
    return asset;
}

}  // namespace engine
