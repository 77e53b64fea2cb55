#pragma once
// Turns what people write into the packed form of templates, scenes and data assets, and finds every mistake
// on the way. The source is JSON (comments are allowed) in which everything has its own name and what is left
// out keeps its default:
//     { "name": "Door", "layer": 10, "pos": [0, 0, 4], "rot": [0, 90, 0],
//       "MeshRenderer": { "mesh": "Assets/Models/Door.mesh", "color": "#c08040" },
//       "Mover": { "target": "hinge", "speed": 2 },
//       "children": [ { "name": "hinge", "pos": [-0.5, 0, 0] } ] }
// A key that begins a component is its class; a list in place of its fields makes several. A field that
// refers to an object or component of the same tree takes the path of names from its own object ("hinge",
// "../Lamp", "." for itself, "/Lamp" from the top), followed by ":Class" where the field takes any kind of
// component.
// A field that takes an asset has its path, or the asset itself: { "class": "Hit", "#": "first", ... }, to
// which others then refer as "#first". An object without a transform of its own has the kind that its parent
// has, so what lies in a window is a rectangle. "like" names another template of which the object is a
// changed copy: its keys are laid over that one's, children by name.

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/reflect/object.h"

namespace engine {

// A flag for a field of records, beside those of type_info.h: each record of a list must have another value there.
constexpr int fieldDiffersInList = 16;

struct AssetReference {
    std::string path;
    const TypeInfo* type;  // what the field takes; none for an interface
    std::string place;
    bool isPath = false;  // a text that names the asset: whoever reads it loads the asset later
};

struct CompiledObjects {
    std::vector<uint8_t> bytes;
    const TypeInfo* type = nullptr;          // of the topmost object
    std::vector<AssetReference> references;  // to other assets
    std::vector<std::string> sources;        // the templates named by "like"
    std::vector<std::string> errors;         // one line each; without any, the bytes are good
};

// The source text of another template ("Assets/X.prefab"), or none.
using FindSource = std::function<std::optional<std::string>(std::string_view path)>;

// A tree (template or scene) when `isTree`, else a data asset, whose topmost object names its class.
CompiledObjects CompileObjects(std::string_view source, std::string_view path, bool isTree,
                               const FindSource& findSource = {});

// The packed form of a data asset that refers to nothing.
std::vector<uint8_t> PackPlainAsset(const Asset& asset);

// A short key of an object for fields of a component, which it adds when the object has none: "pos" is the
// transform's "localPosition". A key may be registered for several components; vectors tell them apart by
// their length.
void RegisterObjectKey(std::string_view key, const TypeInfo& component, std::vector<std::string_view> fields);

}  // namespace engine
