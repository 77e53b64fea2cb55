/*
 * Lists the fields of each art record for the engine's type description. The builder gets pointers
 * to members, and nested records such as LODLevel have a Describe of their own. A field that is
 * added to a struct but not here stays unknown to the description.
 */
#include "tools/art/art_protos.h"

void MaterialCfg::Describe(engine::TypeBuilder<MaterialCfg>& type) {
    type.Fields<&MaterialCfg::surfix, &MaterialCfg::prototype>();
}

void ShaderConfig::TextureProperty::Describe(engine::TypeBuilder<TextureProperty>& type) {
    type.Fields<&TextureProperty::propertyName, &TextureProperty::surfix>();
}

void ShaderConfig::MaterialProperty::Describe(engine::TypeBuilder<MaterialProperty>& type) {
    type.Fields<&MaterialProperty::surfix, &MaterialProperty::proto, &MaterialProperty::texproperties>();
}

void ShaderConfig::Describe(engine::TypeBuilder<ShaderConfig>& type) {
    type.Fields<&ShaderConfig::lodMaterials>();
}

// The defaults count for pictures without a declaration too: ProtoSetting::FindProto then returns
// a fresh record, with useCompression true, Uncompressed and useAtlas true.
void UIImageQuality::Describe(engine::TypeBuilder<UIImageQuality>& type) {
    type.Fields<&UIImageQuality::useCompression, &UIImageQuality::textureCompression,
                &UIImageQuality::useAtlas>();
}

void ShaderViriantConfig::Describe(engine::TypeBuilder<ShaderViriantConfig>& type) {
    using C = ShaderViriantConfig;
    type.Fields<&C::path, &C::viriantPasses, &C::keyWords>();
}

void IKConfig::Describe(engine::TypeBuilder<IKConfig>& type) {
    type.Fields<&IKConfig::headSurfix, &IKConfig::eyePrefix, &IKConfig::spineContains>();
}

void LODConfig::LODLevel::Describe(engine::TypeBuilder<LODLevel>& type) {
    type.Fields<&LODLevel::surfix, &LODLevel::relativeHeight, &LODLevel::skinQuality>();
}

void LODConfig::TemplateBehaviour::Describe(engine::TypeBuilder<TemplateBehaviour>& type) {
    type.Fields<&TemplateBehaviour::templateObject, &TemplateBehaviour::templateBehaviour>();
}

// levels, selfLevels and nakeLevels hold the same record type, so a field added to
// LODLevel::Describe reaches all three lists.
void LODConfig::Describe(engine::TypeBuilder<LODConfig>& type) {
    using C = LODConfig;
    type.Fields<&C::levels, &C::selfSurfix, &C::selfLevels, &C::nakeSurfix, &C::nakeLevels,
                &C::templateBehaviours>();
}

void RendererGroup::Describe(engine::TypeBuilder<RendererGroup>& type) {
    type.Fields<&RendererGroup::allRenderersInChildren, &RendererGroup::allLightsInChildren>();
}
