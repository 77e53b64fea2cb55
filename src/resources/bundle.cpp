/*
 * Closes a bundle and keeps the set of references to it, each of which counts from QueryRef until
 * ReleaseRef; unloading doesn't look at them.
 */
#include "resources/bundle.h"

#include "core/log.h"
#include "engine/asset/asset_bundle.h"

void Bundle::UnloadBundle() {
    if (ab) ab->Unload(false);
    ab = nullptr;
}

std::shared_ptr<BundleRef> Bundle::QueryRef() {
    if (!references) references.emplace();
    const auto ref = std::make_shared<BundleRef>(BundleRef{this});
    const bool isNew = references->insert(ref).second;
    LogMgr::AssertParam(LogMgr::Resource, isNew, "create bundle ref failed:{0}", name);
    return ref;
}

void Bundle::ReleaseRef(std::shared_ptr<BundleRef>& ref) {
    LogMgr::AssertParam(LogMgr::Resource, references.has_value(), "ref set not init:{0}", name);
    // Found by pointer: a copy of the same reference matches, another one to this bundle doesn't.
    const bool wasThere = references && references->erase(ref) > 0;
    LogMgr::AssertParam(LogMgr::Resource, wasThere, "ref not found:{0}", name);
    ref = nullptr;
}
