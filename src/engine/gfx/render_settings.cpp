#include "engine/gfx/render_settings.h"

namespace engine {

const EnumInfo& DescribeEnum(LightmapMode) {
    static const EnumInfo info{"LightmapMode", {{"Color", 0}, {"ColorAndDirection", 1}}};
    return info;
}

void Lightmap::Describe(TypeBuilder<Lightmap>& type) {
    type.Name("Lightmap").Field("color", &Lightmap::color).Field("direction", &Lightmap::direction);
    type.Field("shadowMask", &Lightmap::shadowMask);
}

void RenderSettings::Describe(TypeBuilder<RenderSettings>& type) {
    type.Name("RenderSettings");
    type.Field("ambientColor", &RenderSettings::ambientColor);
    type.Field("ambientSkyTint", &RenderSettings::ambientSkyTint);
    type.Field("ambientGroundTint", &RenderSettings::ambientGroundTint);
    type.Field("fog", &RenderSettings::fog).Field("fogColor", &RenderSettings::fogColor);
    type.Field("fogStart", &RenderSettings::fogStart).Field("fogEnd", &RenderSettings::fogEnd);
    type.Field("skybox", &RenderSettings::skybox);
    type.Field("shadowDistance", &RenderSettings::shadowDistance);
    type.Field("shadowStrength", &RenderSettings::shadowStrength);
    type.Field("lightmaps", &RenderSettings::lightmaps);
    type.Field("lightmapMode", &RenderSettings::lightmapMode);
}

RenderSettings& RenderSettings::Get() {
    static auto* settings = new RenderSettings;  // its materials may be drawn until the program is gone
    return *settings;
}

void SceneSettings::Describe(TypeBuilder<SceneSettings>& type) {
    type.Field("settings", &SceneSettings::settings);
}

}  // namespace engine
