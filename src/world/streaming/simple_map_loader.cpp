#include "world/streaming/simple_map_loader.h"

#include "engine/gfx/shader_globals.h"
#include "world/level_manager.h"

void SimpleMapLoader::Describe(engine::TypeBuilder<SimpleMapLoader>& type) {
    using S = SimpleMapLoader;
    type.Fields<&S::PersonAmbient, &S::SkyColor, &S::FogHeight, &S::FogHorizontal, &S::loadingProcess>();
}

void SimpleMapLoader::Started() {
    LevelManager* level = LevelManager::Instance();
    level->SetCurrentMapLoader(this);
    level->AssignLightConfigProvider(this);
}

void SimpleMapLoader::SetShaderGlobalVaribles() const {
    engine::ShaderGlobals::SetColor("PersonAmbient", PersonAmbient);
    engine::ShaderGlobals::SetFloat("FogHeight", FogHeight);
    engine::ShaderGlobals::SetFloat("FogHorizontal", FogHorizontal);
    engine::ShaderGlobals::SetColor("_SkyColor", SkyColor);
}
