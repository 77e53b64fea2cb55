#include "engine/asset/asset_loader.h"

#include <algorithm>

#include "engine/asset/object_reader.h"
#include "engine/base/console.h"
#include "engine/base/ordered_map.h"

namespace engine {

namespace {

HashMap<std::string, AssetKind>& Kinds() {
    // Built on the first call, so a registration during static initialization finds it ready.
    static HashMap<std::string, AssetKind> kinds = {
        {"Text", {"Text", TextAsset::Load, &TypeOf<TextAsset>()}},
        {"Template", {"Template", LoadTemplate, &TypeOf<Template>()}},
        {"Scene", {"Scene", LoadTemplate, &TypeOf<Template>()}},
        {"Data", {"Data", LoadDataAsset, &TypeOf<Asset>()}},
    };
    return kinds;
}

struct AssetForm {
    const TypeInfo* from;
    const TypeInfo* to;
    std::shared_ptr<Asset> (*make)(const std::shared_ptr<Asset>& from);
};

std::vector<AssetForm>& Forms() {
    static std::vector<AssetForm> forms;
    return forms;
}

std::vector<std::shared_ptr<Asset>>& StandIns() {
    // Never deleted, so the list doesn't release its assets while the program's statics are torn
    // down.
    static auto* standIns = new std::vector<std::shared_ptr<Asset>>;
    return *standIns;
}

const AssetForm* FindForm(const TypeInfo& type, const TypeInfo& wanted) {
    for (const AssetForm& form : Forms()) {
        // A form may start from a base of the asset's class and may give a class derived from the
        // wanted one.
        if (type.IsA(*form.from) && form.to->IsA(wanted)) return &form;
    }
    return nullptr;
}

}  // namespace

void RegisterAssetForm(const TypeInfo& from, const TypeInfo& to,
                       std::shared_ptr<Asset> (*make)(const std::shared_ptr<Asset>& from)) {
    // A form that already covers the pair stays in force, even one for a base of `from`; the later
    // one is dropped.
    if (!FindForm(from, to)) Forms().push_back({&from, &to, make});
}

bool CanBeTakenAs(const TypeInfo& type, const TypeInfo& wanted) {
    return type.IsA(wanted) || FindForm(type, wanted);
}

std::shared_ptr<Asset> TakeAs(const std::shared_ptr<Asset>& asset, const TypeInfo& wanted) {
    if (!asset || asset->Type().IsA(wanted)) return asset;
    const AssetForm* form = FindForm(asset->Type(), wanted);
    // Forms aren't chained: one conversion has to lead to the wanted class.
    std::shared_ptr<Asset> made = form ? form->make(asset) : nullptr;
    if (made) made->name = asset->name;
    return made;
}

void RegisterStandIn(const std::shared_ptr<Asset>& asset) {
    std::vector<std::shared_ptr<Asset>>& known = StandIns();
    if (std::find(known.begin(), known.end(), asset) == known.end()) known.push_back(asset);
}

std::shared_ptr<Asset> StandInFor(const TypeInfo& wanted) {
    if (&wanted == &TypeOf<Asset>()) return nullptr;  // anything would do, so nothing does
    for (const std::shared_ptr<Asset>& asset : StandIns()) {
        if (std::shared_ptr<Asset> taken = TakeAs(asset, wanted)) return taken;
    }
    return nullptr;
}

void RegisterAssetKind(const AssetKind& kind) {
    // A second registration under the same name replaces the first, built-in kinds included.
    Kinds().insert_or_assign(std::string(kind.name), kind);
}

const AssetKind* FindAssetKind(std::string_view name) {
    const auto found = Kinds().find(name);
    return found == Kinds().end() ? nullptr : &found->second;
}

std::shared_ptr<Asset> LoadPacked(std::string_view kind, const PackedAsset& packed, AssetSource& others) {
    const AssetKind* known = FindAssetKind(kind);
    if (!known) {
        LogError("{0}: no assets of the kind {1} are known", packed.path, kind);
        return nullptr;
    }
    std::shared_ptr<Asset> asset = known->load(packed, others);
    if (asset) asset->name = packed.path;
    return asset;
}

std::shared_ptr<Asset> TextAsset::Load(const PackedAsset& packed, AssetSource&) {
    auto asset = std::make_shared<TextAsset>();
    // Nothing is copied: the span points into storage that memory_ keeps alive.
    asset->bytes_ = packed.bytes;
    asset->memory_ = packed.memory;
    return asset;
}

}  // namespace engine
