#pragma once
// The parts of which a visible model is assembled, and how a request names them.

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/maths.h"

namespace engine {
class Material;
class Mesh;
class SceneObject;
}  // namespace engine

// 3 to 15 are attachments of the body.
enum class AppearanceIdentity : int32_t {
    None = 0,  // as a parent: the entity's root
    Ride = 1,
    Actor = 2,
    guadian_L_hand = 3,
    guadian_R_hand = 4,
    Treasure_L = 5,
    Treasure_R = 6,
    Treasure_L2 = 7,
    Wing = 8,
    Weapon_B = 9,
    guadian_back_liandao = 10,
    guadian_R_talon = 11,
    guadian_L_talon = 12,
    guadian_Shield = 13,
    guadian_TransSpell = 14,
    Other = 15,
    Count = 16,
};

// The assets of one part: a skeleton and the skins that hang on it.
enum class AppearanceSubIdentity : int32_t {
    Skeleton = 0,
    Index_1 = 1,
    Index_2 = 2,
    Index_3 = 3,
    Index_4 = 4,
    Count = 5
};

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
