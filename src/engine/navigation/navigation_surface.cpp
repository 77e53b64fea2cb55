/*
 * Registers the fields of the navigation components, and ties a surface's mesh to Navigation from
 * Enabled until Disabled.
 */
#include "engine/navigation/navigation_surface.h"

namespace engine {

void NavigationSurface::Describe(TypeBuilder<NavigationSurface>& type) {
    type.Fields<&NavigationSurface::mesh>();
}

void NavigationSource::Describe(TypeBuilder<NavigationSource>& type) {
    type.Fields<&NavigationSource::area, &NavigationSource::walkable>();
}

void NavigationVolume::Describe(TypeBuilder<NavigationVolume>& type) {
    type.Fields<&NavigationVolume::area, &NavigationVolume::walkable, &NavigationVolume::center,
                &NavigationVolume::size>();
}

void NavigationSurface::Enabled() {
    // Kept apart from the field, so that Disabled closes the mesh that was opened even when `mesh`
    // has been given another since.
    open_ = mesh;
    Navigation::Open(open_);
}

void NavigationSurface::Disabled() {
    if (open_) Navigation::Close(*open_);
    open_ = nullptr;
}

}  // namespace engine
