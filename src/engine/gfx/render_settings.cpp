/*
 * Describes the settings of scenes and stages for reflection, and keeps the one RenderSettings
 * that is in force. SceneSettings copies its own into it when enabled and resets it when
 * destroyed; StageSettings only holds data here.
 */
#include "engine/gfx/render_settings.h"

#include "engine/gfx/light.h"

namespace engine {

void Lightmap::Describe(TypeBuilder<Lightmap>& type) {
    type.Name("Lightmap").Fields<&Lightmap::color, &Lightmap::direction, &Lightmap::shadowMask>();
}

void Surroundings::Describe(TypeBuilder<Surroundings>& type) {
    using S = Surroundings;
    type.Name("Surroundings");
    type.Fields<&S::ambientColor, &S::ambientSkyTint, &S::ambientGroundTint, &S::fog, &S::fogColor,
                &S::fogStart, &S::fogEnd, &S::skybox, &S::shadowDistance, &S::shadowStrength>();
}

void RenderSettings::Describe(TypeBuilder<RenderSettings>& type) {
    type.Name("RenderSettings")
        .Base<Surroundings>()
        .Fields<&RenderSettings::lightmaps, &RenderSettings::lightmapMode>();
}

RenderSettings& RenderSettings::Get() {
    static auto* settings = new RenderSettings;  // its materials may be drawn until the program is gone
    return *settings;
}

void SceneSettings::Describe(TypeBuilder<SceneSettings>& type) {
    type.Fields<&SceneSettings::settings>();
}

// Whose settings were copied last; compared by address only.
static const SceneSettings* inPlace = nullptr;

void SceneSettings::Enabled() {
    // A copy: later changes to the global settings don't reach the component.
    RenderSettings::Get() = settings;
    inPlace = this;
}

// The next scene may be there already, or have none.
void SceneSettings::Destroyed() {
    // When scene B is enabled before A is destroyed, inPlace is B, and A must not wipe B's
    // settings.
    if (inPlace != this) return;
    RenderSettings::Get() = {};
    inPlace = nullptr;
}

void StageSettings::Describe(TypeBuilder<StageSettings>& type) {
    type.Fields<&StageSettings::settings, &StageSettings::mainLight>();
}

}  // namespace engine
