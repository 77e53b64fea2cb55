#pragma once
// Scripts share their loaders with the client itself. Each gives back no more than the scripts have taken, or an asset would
// go that somebody else still shows.

#include "resources/loaders/resource_loader.h"

namespace script_loads {

void Take(const std::shared_ptr<Corvel::AbstractResourceLoader>& loader);
void Release(Corvel::AbstractResourceLoader& loader);

// For bindings: what a loader's Load gives to a script.
template <class T>
std::shared_ptr<T> Taken(std::shared_ptr<T> loader) {
    Take(loader);
    return loader;
}

}  // namespace script_loads
