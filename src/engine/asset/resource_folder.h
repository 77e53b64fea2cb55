#pragma once
// Assets that came with the program itself and are there before any bundle is known: the launcher's windows,
// for instance. They lie packed in the file "Resources/Assets.resource" of the content folder and go by their
// path below "Resources", without an ending.

#include <memory>
#include <string_view>

#include "engine/reflect/object.h"

namespace engine {

class ResourceFolder {
  public:
    static constexpr std::string_view fileName = "Resources/Assets.resource";

    // None, after one log line, when there is no such asset.
    static std::shared_ptr<Asset> Load(std::string_view path, const TypeInfo& type = TypeOf<Asset>());
    template <class T>
    static std::shared_ptr<T> Load(std::string_view path) {
        return std::static_pointer_cast<T>(Load(path, TypeOf<T>()));
    }
};

}  // namespace engine
