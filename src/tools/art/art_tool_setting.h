/*
 * Content fills the public lists of ArtToolSetting, and Init makes private look-ups from them, of
 * two sorts: NamedRecords finds a record by its text, ProtoSetting by the beginning of an asset's
 * path. The getters give out pointers into these look-ups. Since the look-ups hold copies, a
 * change to a list has no effect on them until Init runs again.
 */
#pragma once
// The art pipeline's conventions for models, clips, materials and pictures, as content holds them, and the look-ups
// that its tools make of them.

#include <optional>

#include "appearance/assembly/mount_points.h"
#include "appearance/dress/state_switch_ctrl.h"
#include "tools/art/art_protos.h"
#include "tools/viewers/character_info.h"

namespace engine {
// The name is enough for the reference below; the source file includes the full type.
class LodGroup;
}

// Applies to the one clip with this name; a name that occurs twice in the list makes Init fail.
struct AnimClipConfig {
    static void Describe(engine::TypeBuilder<AnimClipConfig>& type);
    std::string name;
    bool loop = false;
};

class AnimClipSetting : public NamedRecords<AnimClipConfig, &AnimClipConfig::name> {
  public:
    const AnimClipConfig* FindAnimClipConifg(std::string_view name) const { return mapping.Find(name); }
};

// For all clips whose names hold a text.
struct AnimClipMatchConfig {
    static void Describe(engine::TypeBuilder<AnimClipMatchConfig>& type);
    // May stand anywhere in the clip's name, and case counts: "idle" suits "hero_idle_01" but not
    // "Hero_Idle".
    std::string matchString;
    bool loop = false;
};

// The key serves to refuse duplicates here, while the search compares each matchString with the
// clip's name.
class AnimClipMatchSetting : public NamedRecords<AnimClipMatchConfig, &AnimClipMatchConfig::matchString> {
  public:
    const AnimClipMatchConfig* FindAnimClipMatchConfig(std::string_view name) const;  // the first that suits
};

struct AnimStateConfig {
    static void Describe(engine::TypeBuilder<AnimStateConfig>& type);
    std::string name;
    bool isSkillActionNode = false;
    bool nonbreakable = false;
};

class AnimStateSetting : public NamedRecords<AnimStateConfig, &AnimStateConfig::name> {
  public:
    const AnimStateConfig* FindAnimStateConifg(std::string_view name) const { return mapping.Find(name); }
};

class ArtToolSetting : public engine::Component {
    TARN_TYPE(ArtToolSetting, engine::Component, "ArtToolSetting")
  public:
    static void Describe(engine::TypeBuilder<ArtToolSetting>& type);

    std::string settingObjectPath;
    std::vector<SpecificProtoAnimator> protoAnimators;
    // Init makes no look-up of these, so they are read from the list itself.
    std::vector<MountPointConfig> mountPoints;
    std::vector<AnimClipConfig> animationClips;
    std::vector<AnimClipMatchConfig> animationMatchClips;
    std::vector<AnimStateConfig> animStates;
    // Each surfix may occur once, since it is the key of the look-up.
    std::vector<MaterialCfg> materials;
    std::vector<SpecificProtoShader> shaders;
    CharacterViewerPathConfig characterViewerPathConfig;
    // One declaration for each path. With "Assets/Hero" and "Assets/Hero/Boss" declared,
    // "Assets/Hero/Boss/x" gets the second and "Assets/Hero/y" the first.
    std::vector<SpecificProtoLOD> protoLODs;
    std::string attachmentString;  // marks the names of what is attached
    engine::Ref<engine::LodGroup> levelLODTemplate;
    StateSwitcherConfig stateSwitcherConfig;
    std::vector<SpecificProtoIK> protoIKs;
    std::vector<SpecificUIImageQuality> uiImageQuality;

    // Stops with false at the first list that has a mistake; the look-ups behind it stay unset.
    bool Init(const GetAssetPath& fn);

    // None before Init.
    const ProtoSetting<std::shared_ptr<engine::Asset>>* AnimatorSetting() const {
        return Get(animatorSetting);
    }
    // The leading :: is needed, because inside this class the method's name hides the type of the
    // same name.
    const ::AnimClipSetting* AnimClipSetting() const { return Get(animClipSetting); }
    const ::AnimClipMatchSetting* AnimClipMatchSetting() const { return Get(animClipMatchSetting); }
    const ::AnimStateSetting* AnimStateSetting() const { return Get(animStateSetting); }
    const ::MaterialSetting* MaterialSetting() const { return Get(materialSetting); }
    // Null means that the look-up is unset. A path without a declaration shows differently:
    // FindProto then returns a default LODConfig, whose lists are empty.
    const ProtoSetting<LODConfig>* LODSetting() const { return Get(lodSetting); }
    const ProtoSetting<ShaderConfig>* ShaderSetting() const { return Get(shaderSetting); }
    const ProtoSetting<IKConfig>* IKSetting() const { return Get(ikSetting); }
    const ProtoSetting<UIImageQuality>* UIImageSetting() const { return Get(uiImageQualitySetting); }

  private:
    // The pointer leads into the optional itself, so it holds only until the next Init or the end
    // of this component.
    template <class T>
    static const T* Get(const std::optional<T>& setting) {
        return setting ? &*setting : nullptr;
    }

    // Derived from the lists above and left out of Describe. A new look-up needs its reset and its
    // Build in Init as well as a getter.
    std::optional<ProtoSetting<std::shared_ptr<engine::Asset>>> animatorSetting;
    std::optional<::AnimClipSetting> animClipSetting;
    std::optional<::AnimClipMatchSetting> animClipMatchSetting;
    std::optional<::AnimStateSetting> animStateSetting;
    std::optional<::MaterialSetting> materialSetting;
    std::optional<ProtoSetting<LODConfig>> lodSetting;
    std::optional<ProtoSetting<ShaderConfig>> shaderSetting;
    std::optional<ProtoSetting<IKConfig>> ikSetting;
    std::optional<ProtoSetting<UIImageQuality>> uiImageQualitySetting;
};
