/*
 * Keeps a count per loader that Take raises and Release lowers, and passes on to the loader just
 * the releases it covers.
 */
#include "resources/loaders/script_loads.h"

#include <map>

#include "engine/base/console.h"

namespace {

// Ordered by ownership, not by address, so an entry keeps its place after its loader has expired
// and can be erased.
std::map<std::weak_ptr<Corvel::AbstractResourceLoader>, int, std::owner_less<>> takenByScripts;

}  // namespace

void script_loads::Take(const std::shared_ptr<Corvel::AbstractResourceLoader>& loader) {
    std::erase_if(takenByScripts, [](const auto& entry) { return entry.first.expired(); });
    if (loader) ++takenByScripts[loader];
}

void script_loads::Release(Corvel::AbstractResourceLoader& loader) {
    const auto taken = takenByScripts.find(loader.weak_from_this());
    if (taken == takenByScripts.end())
        return engine::LogWarning("A script has released {0} more often than it has loaded it", loader.Url());
    if (--taken->second == 0) takenByScripts.erase(taken);
    loader.Release();
}
