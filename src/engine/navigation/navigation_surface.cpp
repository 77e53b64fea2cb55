#include "engine/navigation/navigation_surface.h"

namespace engine {

void NavigationSurface::Describe(TypeBuilder<NavigationSurface>& type) {
    type.Field("mesh", &NavigationSurface::mesh);
}

void NavigationSource::Describe(TypeBuilder<NavigationSource>& type) {
    type.Field("area", &NavigationSource::area).Field("walkable", &NavigationSource::walkable);
}

void NavigationVolume::Describe(TypeBuilder<NavigationVolume>& type) {
    type.Field("area", &NavigationVolume::area)
        .Field("walkable", &NavigationVolume::walkable)
        .Field("center", &NavigationVolume::center)
        .Field("size", &NavigationVolume::size);
}

void NavigationSurface::Enabled() {
    open_ = mesh;
    Navigation::Open(open_);
}

void NavigationSurface::Disabled() {
    if (open_) Navigation::Close(*open_);
    open_ = nullptr;
}

}  // namespace engine
