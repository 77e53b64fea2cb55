#pragma once
// What skeleton and skin assets carry so that a skin can hang on any skeleton that has its bones.

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/scene/component.h"

namespace engine {
class Animator;
class SkinBinding;
class SkinnedRenderer;
}  // namespace engine

// On the root of each skeleton: its transforms by name, the first of a name.
class BoneLookupTable : public engine::Component {
    TARN_TYPE(BoneLookupTable, engine::Component, "BoneLookupTable")
  public:
    engine::Transform* FindBone(std::string_view name);
    // Those that stand in the scene; bones of an animator do when somebody has asked for them.
    std::vector<engine::Ref<engine::Transform>> GetAllBones() const;
    engine::Animator* Animator() const { return GetComponent<engine::Animator>(); }

  private:
    std::unordered_map<std::string, engine::Ref<engine::Transform>> boneLookupTable;  // found before
};

// On a skinned renderer of a skin: its bones by name, in the order in which its mesh counts them. Without it the mesh's
// own names hold.
class BoneMapper : public engine::Component {
    TARN_TYPE(BoneMapper, engine::Component, "BoneMapper")
  public:
    std::vector<std::string> boneNames;
    std::string rootName;  // stored with them; the animator poses the root like any other bone
    static void Describe(engine::TypeBuilder<BoneMapper>& type);

    void NameBones(engine::SkinBinding& binding) const;
};

// On the root of each skin.
class AppearanceSkinGroup : public engine::Component {
    TARN_TYPE(AppearanceSkinGroup, engine::Component, "AppearanceSkinGroup")
  public:
    std::vector<engine::Ref<engine::SkinnedRenderer>> allSkins;
    static void Describe(engine::TypeBuilder<AppearanceSkinGroup>& type);

    void BindToBones(BoneLookupTable* table);
    std::vector<engine::SkinnedRenderer*> GetAllNonNullSkins() const;
};
