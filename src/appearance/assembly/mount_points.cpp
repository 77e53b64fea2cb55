/*
 * Finds the transform for a MountPoint on a creature's model, also for scripts. Created turns the
 * mounts list into a map, which FindMount asks before the parts gathered by InitSubMounts. That
 * list is a snapshot, so InitSubMounts has to run again after parts are added.
 */
#include "appearance/assembly/mount_points.h"

#include "engine/scene/scene_object.h"
#include "engine/script/binder.h"

void RuntimeMountPoint::Describe(engine::TypeBuilder<RuntimeMountPoint>& type) {
    type.Fields<&RuntimeMountPoint::mount, &RuntimeMountPoint::transform>();
}

void MountPointConfig::Describe(engine::TypeBuilder<MountPointConfig>& type) {
    type.Fields<&MountPointConfig::mount, &MountPointConfig::gameObjectName>();
}

void CreatureMountPoints::Describe(engine::TypeBuilder<CreatureMountPoints>& type) {
    type.Fields<&CreatureMountPoints::mounts>();
}

void CreatureMountPoints::Created() {
    for (const RuntimeMountPoint& point : mounts) {
        if (!mapper.emplace(point.mount, point.transform).second) return;
    }
}

engine::Transform* CreatureMountPoints::FindMount(MountPoint mount) const {
    // An entry without a transform counts as not found, so a part below may still supply it.
    if (const auto found = mapper.find(mount); found != mapper.end() && found->second)
        return found->second.Get();
    for (const auto& part : subMounts) {
        engine::Transform* found = part ? part->FindMount(mount) : nullptr;
        if (found) return found;
    }
    return nullptr;
}

void CreatureMountPoints::InitSubMounts() {
    subMounts.clear();
    for (CreatureMountPoints* part : Owner()->GetComponentsInChildren<CreatureMountPoints>()) {
        // The owner's own component has to stay out, or FindMount would call itself without end.
        if (part->Owner() != Owner()) subMounts.push_back(part);
    }
}

void BindMountPoints(engine::script::Binder& binder) {
    binder.Class<CreatureMountPoints>()
        .Methods<&CreatureMountPoints::FindMount, &CreatureMountPoints::InitSubMounts>();
}
