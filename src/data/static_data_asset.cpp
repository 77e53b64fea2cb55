/*
 * Makes an empty object for each table field of the centre, keyed by the field's name, and fills
 * them from packed bytes. Begin and Fill let the decoding happen ahead, and Load then takes over
 * that result; without it Load decodes on its own. Load comes last either way, because it is given
 * the source of the assets that rows refer to.
 */
#include "data/static_data_asset.h"

#include "data/static_data_center.h"
#include "data/table_codec.h"
#include "engine/base/console.h"

StaticDataAsset::StaticDataAsset() {
    std::set<const engine::TypeInfo*> taken;
    const auto add = [&](std::string_view name, const engine::TypeInfo& type) {
        std::shared_ptr<StaticDataObject> object(static_cast<StaticDataObject*>(type.create()));
        object->name = name;
        objects.Add(std::string(name), std::move(object));
        taken.insert(&type);
    };
    for (const engine::FieldInfo* field : engine::TypeOf<VoskStaticDataCenter>().AllFields()) {
        if (field->type->kind != engine::ValueKind::Asset) continue;
        const engine::TypeInfo* type = field->type->type();
        if (type && type->IsA(engine::TypeOf<StaticDataObject>())) add(field->name, *type);
    }
    for (const engine::TypeInfo* type : engine::RegisteredTypes()) {
        const bool isTable = type->create && type->IsA(engine::TypeOf<voskStaticDataTableBase>());
        // `taken` is consulted only here: a class that serves two fields gets an object for each
        // of them, but no further one under its class name.
        if (isTable && !taken.contains(type)) add(type->ShortName(), *type);
    }
}

StaticDataObject* StaticDataAsset::Find(std::string_view name) const {
    const std::shared_ptr<StaticDataObject>* object = objects.Find(name);
    return object ? object->get() : nullptr;
}

std::shared_ptr<engine::Asset> StaticDataAsset::Begin() {
    return std::make_shared<StaticDataAsset>();
}

std::string StaticDataAsset::Fill(engine::Asset& asset, std::string_view bytes) {
    return DecodeStaticData(bytes, static_cast<StaticDataAsset&>(asset));
}

std::shared_ptr<engine::Asset> StaticDataAsset::Load(const engine::PackedAsset& packed,
                                                     engine::AssetSource& others) {
    auto data = std::static_pointer_cast<StaticDataAsset>(packed.filled);
    if (!data) data = std::make_shared<StaticDataAsset>();
    const std::string error = packed.filled ? std::string() : DecodeStaticData(packed.Text(), *data);
    if (!error.empty()) {
        engine::LogError("{0}: {1}", packed.path, error);
        return nullptr;
    }
    // Fill sees nothing but bytes, so references to other assets are resolved here, once the rows
    // are decoded.
    for (const auto& [path, slot] : data->memory->Assets()) slot->object = others.LoadAsset(path);
    return data;
}
