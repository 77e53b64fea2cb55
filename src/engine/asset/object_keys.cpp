/*
 * Sorts the keys of one JSON object into fields of the object itself, components with their
 * fields, and faults told as text. SortKeys takes the keys in source order and SortKey decides
 * each; only then does PutTransformFirst settle the transform's kind and place, since a later key
 * may ask for another kind. The result holds views and pointers into the JSON, which must outlive
 * it. Short keys come from one table that all calls share, so a key has to be registered before a
 * source uses it.
 */
#include "engine/asset/object_keys.h"

#include "engine/asset/object_compiler.h"
#include "engine/base/format.h"
#include "engine/reflect/plain_value.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

using Json = nlohmann::ordered_json;

struct ObjectKey {
    std::string key;
    const TypeInfo* component;
    // Views only: the texts given to RegisterObjectKey must live as long as the table, as literals
    // do.
    std::vector<std::string_view> fields;
};

std::vector<ObjectKey>& ObjectKeys() {
    // Made on the first call, so a registration during static initialisation finds it in whatever
    // order files start.
    static std::vector<ObjectKey> keys = {
        {"pos", &TypeOf<Transform>(), {"localPosition"}},
        {"rot", &TypeOf<Transform>(), {"localRotation"}},
        {"scale", &TypeOf<Transform>(), {"localScale"}},
    };
    return keys;
}

const ObjectKey* FindObjectKey(std::string_view name, const Json& value) {
    const ObjectKey* found = nullptr;
    for (const ObjectKey& key : ObjectKeys()) {
        if (key.key != name) continue;
        const FieldInfo* field = key.component->FindField(key.fields.front());
        // Among entries of one name, the first whose leading field has as many parts as the list
        // wins: three numbers pick a field of three. Otherwise the first entry of that name is
        // taken.
        const bool hasLength =
            field && value.is_array() && PartsOf(*field->type, nullptr).size() == value.size();
        if (hasLength) return &key;
        if (!found) found = &key;
    }
    return found;
}

bool IsTransform(const ComponentSource& component) {
    return component.type->IsA(TypeOf<Transform>());
}

// The fields of the component that takes them, which may be one of a derived class. Another kind of
// transform takes the place of a plainer one.
SourceFields& FieldsOf(const TypeInfo& type, std::vector<ComponentSource>& components) {
    for (auto& [present, fields] : components) {
        // A plain Transform that "pos" began turns into the derived kind asked for and keeps its
        // fields. Two unrelated kinds stay apart, which PutTransformFirst reports.
        const bool isPlainer = type.IsA(TypeOf<Transform>()) && type.IsA(*present);
        if (isPlainer) present = &type;
        if (present->IsA(type)) return fields;
    }
    return components.emplace_back(&type, SourceFields()).fields;
}

void AddComponent(const TypeInfo& type, const Json& source, std::vector<ComponentSource>& components) {
    SourceFields& fields = type.IsA(TypeOf<Transform>())
                               ? FieldsOf(type, components)
                               : components.emplace_back(&type, SourceFields()).fields;
    for (const auto& [key, value] : source.items()) fields.emplace_back(key, &value);
}

// A key belongs to the object itself, is a short form of a component's field, or begins a component.
void SortKey(const std::string& key, const Json& value, ObjectParts& parts) {
    if (TypeOf<SceneObject>().FindField(key)) {
        parts.own.emplace_back(key, &value);
        return;
    }
    if (const ObjectKey* shortened = FindObjectKey(key, value)) {
        SourceFields& fields = FieldsOf(*shortened->component, parts.components);
        for (const std::string_view field : shortened->fields) fields.emplace_back(field, &value);
        return;
    }
    const TypeInfo* type = FindType(key);
    if (!type || !type->IsA(TypeOf<Component>()) || !type->create) {
        parts.faults.push_back(Format("{0} is neither a component class nor a key of an object", key));
        return;
    }
    const bool isList = value.is_array();
    // An empty list makes no component; a single block counts as a list of one.
    for (size_t i = 0; i < (isList ? value.size() : 1); ++i) {
        const Json& fields = isList ? value[i] : value;
        if (!fields.is_object()) {
            parts.faults.push_back(Format("{0} takes its fields in braces", key));
            return;
        }
        AddComponent(*type, fields, parts.components);
    }
}

void PutTransformFirst(ObjectParts& parts, const TypeInfo* usual) {
    std::vector<ComponentSource>& components = parts.components;
    for (const ComponentSource& component : components) {
        const TypeInfo* needed = component.type->neededTransform;
        if (needed && !usual->IsA(*needed)) usual = needed;
    }
    const auto present = std::find_if(components.begin(), components.end(), IsTransform);
    if (present == components.end()) {
        components.emplace_back(usual, SourceFields());
    } else if (usual->IsA(*present->type)) {
        // Lifts a plainer transform to the usual or needed kind; a more derived one stays as it
        // is.
        present->type = usual;
    }
    // Stable, so the other components keep their source order. A second transform then lands at
    // index 1.
    std::stable_partition(components.begin(), components.end(), IsTransform);
    if (components.size() > 1 && IsTransform(components[1]))
        parts.faults.emplace_back("it can have one transform only");
}

}  // namespace

ObjectParts SortKeys(const Json& object, const TypeInfo& usualTransform) {
    ObjectParts parts;
    for (const auto& [key, value] : object.items()) {
        if (key != "children") SortKey(key, value, parts);
    }
    PutTransformFirst(parts, &usualTransform);
    return parts;
}

void RegisterObjectKey(std::string_view key, const TypeInfo& component,
                       std::vector<std::string_view> fields) {
    for (const ObjectKey& known : ObjectKeys()) {
        // The first registration stays, even if a repeat names other fields.
        if (known.key == key && known.component == &component) return;
    }
    ObjectKeys().push_back({std::string(key), &component, std::move(fields)});
}

}  // namespace engine
