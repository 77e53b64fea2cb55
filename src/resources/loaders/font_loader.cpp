/*
 * Gets the shared FontLoader for a path from AutoNew, callback included.
 */
#include "resources/loaders/font_loader.h"

namespace Corvel {

std::shared_ptr<FontLoader> FontLoader::Load(std::string_view path, LoaderDelgate callback) {
    return AutoNew<FontLoader>(path, std::move(callback));
}

}  // namespace Corvel
