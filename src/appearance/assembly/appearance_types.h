#pragma once
// The parts of which a visible model is assembled, and how a request names them.

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/maths.h"
#include "engine/reflect/enum.h"

namespace engine {
class Material;
class Mesh;
class SceneObject;
}  // namespace engine

// 3 to 15 are attachments of the body.
TARN_ENUM(AppearanceIdentity, int32_t,
          None,  // as a parent: the entity's root
          Ride, Actor, guadian_L_hand, guadian_R_hand, Treasure_L, Treasure_R, Treasure_L2, Wing, Weapon_B,
          guadian_back_liandao, guadian_R_talon, guadian_L_talon, guadian_Shield, guadian_TransSpell, Other,
          Count)

// The assets of one part: a skeleton and the skins that hang on it.
TARN_ENUM(AppearanceSubIdentity, int32_t, Skeleton, Index_1, Index_2, Index_3, Index_4, Count)

struct AppXXNodeInfo {
    AppearanceIdentity identity = AppearanceIdentity::None;
    std::string targetSocket;             // the bone of the parent part
    std::vector<std::string> assetPaths;  // by AppearanceSubIdentity; an empty one isn't loaded
    float scale = 1;
};

// A model's pose frozen into a mesh, for corpses and after-images.
struct SnapShotData {
    std::shared_ptr<engine::Mesh> mesh;
    engine::Vec3 position{0};
    engine::Quat rotation;
    engine::Vec3 scale{1};
    std::shared_ptr<engine::Material> material;
};

using OnAppearanceIdentityLoaded =
    std::function<void(engine::SceneObject* part, AppearanceIdentity identity)>;
// `root` is null and `hasRoot` false for a model without a root part.
using OnAppearanceLoaded = std::function<void(engine::SceneObject* root, bool hasRoot)>;
