#pragma once
// What the keys of an object in a source stand for: fields of its own, or its components and theirs. For the compiler of
// objects.

#include <nlohmann/json.hpp>

#include "engine/reflect/type_info.h"

namespace engine {

using SourceFields = std::vector<std::pair<std::string_view, const nlohmann::ordered_json*>>;

struct ComponentSource {
    const TypeInfo* type;
    SourceFields fields;
};

struct ObjectParts {
    SourceFields own;
    std::vector<ComponentSource> components;  // the transform first
    std::vector<std::string> faults;
};

// An object that names no transform gets the usual one, or the kind that one of its components needs.
ObjectParts SortKeys(const nlohmann::ordered_json& object, const TypeInfo& usualTransform);

}  // namespace engine
