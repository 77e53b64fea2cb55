#include "engine/gfx/render_settings.h"

namespace engine {

void Lightmap::Describe(TypeBuilder<Lightmap>& type) {
    type.Name("Lightmap").Fields<&Lightmap::color, &Lightmap::direction, &Lightmap::shadowMask>();
}

void RenderSettings::Describe(TypeBuilder<RenderSettings>& type) {
    type.Name("RenderSettings");
    type.Fields<&RenderSettings::ambientColor, &RenderSettings::ambientSkyTint,
                &RenderSettings::ambientGroundTint, &RenderSettings::fog, &RenderSettings::fogColor,
                &RenderSettings::fogStart, &RenderSettings::fogEnd, &RenderSettings::skybox,
                &RenderSettings::shadowDistance, &RenderSettings::shadowStrength, &RenderSettings::lightmaps,
                &RenderSettings::lightmapMode>();
}

RenderSettings& RenderSettings::Get() {
    static auto* settings = new RenderSettings;  // its materials may be drawn until the program is gone
    return *settings;
}

void SceneSettings::Describe(TypeBuilder<SceneSettings>& type) {
    type.Fields<&SceneSettings::settings>();
}

}  // namespace engine
