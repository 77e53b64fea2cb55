/*
 * Looks up what the assets of all bundles refer to and derives from it which bundles need each
 * other. FindTargets first indexes every asset, so a reference may point to a bundle that comes
 * later in the list. CheckReferences then goes through the references once more in the same order,
 * and each one ends as a fault, as a dependency or as nothing to note.
 */
#include "pack/reference_checks.h"

#include <set>

#include "engine/asset/asset_loader.h"
#include "engine/base/format.h"
#include "engine/base/text.h"

namespace {

bool Suits(const PackedAssetRecord& asset, const std::string& wanted) {
    const engine::AssetKind* kind = engine::FindAssetKind(asset.kind);
    const engine::TypeInfo* type = engine::FindType(asset.type);
    // The asset's own type counts before that of its kind. If neither is known, or nothing
    // particular is wanted, the asset passes.
    if (!type) type = kind ? kind->type : nullptr;
    if (!type || wanted.empty()) return true;
    const engine::TypeInfo* needed = engine::FindType(wanted);
    if (needed) return engine::CanBeTakenAs(*type, *needed);
    while (type && type->name != wanted) type = type->base;  // a base class that goes by no name
    return type;
}

struct Target {
    const PackedAssetRecord* asset;
    int32_t bundle;  // none for the program's own
    bool isOwn;
};
using Targets = engine::HashMap<std::string, Target>;  // by lower-case path

Targets FindTargets(const std::vector<const PackedBundleRecord*>& bundles) {
    Targets targets;
    int32_t number = 0;
    for (const PackedBundleRecord* bundle : bundles) {
        for (const PackedAssetRecord& asset : bundle->assets)
            targets.emplace(engine::ToLower(asset.path), Target{&asset, number, bundle->IsOwn()});
        // The program's own bundle takes no number. Example: for a, own, b the numbers are a 0 and
        // b 1, which is also what dependencies.size() gives below; both counts have to skip the
        // same bundles.
        number += !bundle->IsOwn();
    }
    return targets;
}

// "Icons.sheet:sword" is a part of an asset.
const Target* Find(const Targets& targets, const PackedReference& reference) {
    const size_t end = reference.isPath ? reference.path.find(':') : std::string::npos;
    const auto found = targets.find(engine::ToLower(reference.path.substr(0, end)));
    return found == targets.end() ? nullptr : &found->second;
}

std::string FaultOf(const PackedReference& reference, const Target* target, bool isFromOwn) {
    // This must come first, since the lines below it read the target.
    if (!target) return "there is no such asset";
    if (!Suits(*target->asset, reference.type)) return engine::Format("it takes a {0}", reference.type);
    return isFromOwn && !target->isOwn ? "the program's own resources can't need a bundle" : "";
}

}  // namespace

ReferenceFindings CheckReferences(const std::vector<const PackedBundleRecord*>& bundles) {
    ReferenceFindings findings;
    const Targets targets = FindTargets(bundles);
    for (const PackedBundleRecord* bundle : bundles) {
        const auto number = static_cast<int32_t>(findings.dependencies.size());
        std::set<int32_t> needed;
        for (const PackedReference& reference : bundle->references) {
            const Target* target = Find(targets, reference);
            std::string fault = FaultOf(reference, target, bundle->IsOwn());
            if (!fault.empty()) {
                findings.faults.push_back({&reference, std::move(fault)});
            } else if (!target->isOwn && !reference.isPath && target->bundle != number) {
                // References by path are checked but make no dependency, nor do those within the
                // bundle. The set drops duplicates and sorts the numbers.
                needed.insert(target->bundle);
            }
        }
        if (!bundle->IsOwn()) findings.dependencies.emplace_back(needed.begin(), needed.end());
    }
    return findings;
}
