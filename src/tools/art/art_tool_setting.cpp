/*
 * Describes the fields of the art settings and turns their lists into look-ups.
 * ArtToolSetting::Init drops the nine old look-ups, then passes each list to Build, which keeps a
 * look-up only if its init succeeds. The look-ups aren't among the described fields, so Init has
 * to run once the lists are filled.
 */
#include "tools/art/art_tool_setting.h"

#include "engine/gfx/lod_group.h"

namespace {

// A look-up that couldn't be built counts as none.
template <class T, class Records, class... More>
bool Build(std::optional<T>& setting, const Records& records, const More&... more) {
    setting.emplace();
    if (setting->init(records, more...)) return true;
    // A failed init can leave a part behind: of the names a, b, a the first two stay in
    // NamedRecords. The reset makes the getter return null instead of that part.
    setting.reset();
    return false;
}

}  // namespace

void AnimClipConfig::Describe(engine::TypeBuilder<AnimClipConfig>& type) {
    type.Fields<&AnimClipConfig::name, &AnimClipConfig::loop>();
}

void AnimClipMatchConfig::Describe(engine::TypeBuilder<AnimClipMatchConfig>& type) {
    type.Fields<&AnimClipMatchConfig::matchString, &AnimClipMatchConfig::loop>();
}

void AnimStateConfig::Describe(engine::TypeBuilder<AnimStateConfig>& type) {
    using S = AnimStateConfig;
    type.Fields<&S::name, &S::isSkillActionNode, &S::nonbreakable>();
}

// Walks the mapping because the key is only a part of the clip's name. If "run" comes before
// "run_fast" there, "hero_run_fast" gets the record of "run". An empty matchString suits every
// name.
const AnimClipMatchConfig* AnimClipMatchSetting::FindAnimClipMatchConfig(std::string_view name) const {
    for (const auto& [matchString, config] : mapping) {
        if (name.find(matchString) != std::string_view::npos) return &config;
    }
    return nullptr;
}

void ArtToolSetting::Describe(engine::TypeBuilder<ArtToolSetting>& type) {
    using S = ArtToolSetting;
    type.Fields<&S::settingObjectPath, &S::protoAnimators, &S::mountPoints, &S::animationClips,
                &S::animationMatchClips, &S::animStates, &S::materials, &S::shaders,
                &S::characterViewerPathConfig, &S::protoLODs, &S::attachmentString, &S::levelLODTemplate,
                &S::stateSwitcherConfig, &S::protoIKs, &S::uiImageQuality>();
}

bool ArtToolSetting::Init(const GetAssetPath& fn) {
    // All go before the first is built; otherwise an Init that fails early would leave look-ups of
    // the previous run behind the failure. Pointers that the getters gave out earlier end here.
    animatorSetting.reset();
    animClipSetting.reset();
    animClipMatchSetting.reset();
    animStateSetting.reset();
    materialSetting.reset();
    lodSetting.reset();
    shaderSetting.reset();
    ikSetting.reset();
    uiImageQualitySetting.reset();
    // The order decides what survives a mistake: a duplicate in materials leaves the four look-ups
    // before it set and the other five unset.
    return Build(animatorSetting, protoAnimators, fn) && Build(animClipSetting, animationClips) &&
           Build(animClipMatchSetting, animationMatchClips) && Build(animStateSetting, animStates) &&
           Build(materialSetting, materials) && Build(lodSetting, protoLODs, fn) &&
           Build(shaderSetting, shaders, fn) && Build(ikSetting, protoIKs, fn) &&
           Build(uiImageQualitySetting, uiImageQuality, fn);
}
