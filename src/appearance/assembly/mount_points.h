#pragma once
// Where on a creature's model things are attached, as the model itself says.

#include <unordered_map>

#include "data/schema/enums/spells.h"  // MountPoint
#include "engine/scene/component.h"

struct RuntimeMountPoint {
    static void Describe(engine::TypeBuilder<RuntimeMountPoint>& type);
    MountPoint mount = MountPoint::None;
    engine::Ref<engine::Transform> transform;
};

// How the art tools find them: by the name of a child.
struct MountPointConfig {
    static void Describe(engine::TypeBuilder<MountPointConfig>& type);
    MountPoint mount = MountPoint::None;
    std::string gameObjectName;
};

class CreatureMountPoints : public engine::Component {
    TARN_TYPE(CreatureMountPoints, engine::Component, "CreatureMountPoints")
  public:
    static void Describe(engine::TypeBuilder<CreatureMountPoints>& type);
    std::vector<RuntimeMountPoint> mounts;  // each once; what follows a repeated one is left out

    engine::Transform* FindMount(MountPoint mount) const;  // its own, else that of a part below
    void InitSubMounts();

    void Created() override;

  private:
    std::unordered_map<MountPoint, engine::Ref<engine::Transform>> mapper;
    std::vector<engine::Ref<CreatureMountPoints>> subMounts;
};
