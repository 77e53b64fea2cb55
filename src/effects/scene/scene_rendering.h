#pragma once
// Small things by which scenes, cutscenes and models steer how they are drawn.

#include "engine/director/curve_clip.h"

namespace engine {
class Material;
}

// Curves of these distances move the fog; the scene's come back with its end.
class FogEffectChange : public engine::CurveClip {
    TARN_TYPE(FogEffectChange, engine::CurveClip, "FogEffectChange")
  public:
    static void Describe(engine::TypeBuilder<FogEffectChange>& type);
    float fogEndDis = 0, fogStartDis = 0;
    void Enabled() override;
    void LateUpdate() override;
    void Destroyed() override;

  private:
    float lastFogEndDis = 0, lastFogStartDis = 0;
};

// A curve clip that moves `floatValue` moves that value of the material.
class MaterialParamController : public engine::Component {
    TARN_TYPE(MaterialParamController, engine::Component, "MaterialParamController")
  public:
    static void Describe(engine::TypeBuilder<MaterialParamController>& type);
    std::shared_ptr<engine::Material> controllingMaterial;
    std::string floatParamName;
    float floatValue = 0;
    void Started() override { Sync(); }
    void Update() override;

  private:
    void Sync();
    float lastFloatSyncValue = 0;
};

// Shows an effect while the model on its object runs.
class PlayEffectIfMove : public engine::Component {
    TARN_TYPE(PlayEffectIfMove, engine::Component, "PlayEffectIfMove")
  public:
    static void Describe(engine::TypeBuilder<PlayEffectIfMove>& type);
    engine::Ref<engine::SceneObject> effect;
    void Update() override;
};

// Whom shadows should be sharp for.
class FitterShadowDistance : public engine::Component {
    TARN_TYPE(FitterShadowDistance, engine::Component, "FitterShadowDistance")
  public:
    static void Describe(engine::TypeBuilder<FitterShadowDistance>& type);
    engine::Transform* Target();  // the main role; without one whoever it was last

  private:
    engine::Ref<engine::Transform> target;
};

// --- Without behaviour: what scenes say about themselves

class MirrorScript : public engine::Component {
    TARN_TYPE(MirrorScript, engine::Component, "MirrorScript")
  public:
    static void Describe(engine::TypeBuilder<MirrorScript>& type);
    int MaximumPerPixelLights = 2;
    int TextureSize = 768;
    float ClipPlaneOffset = 0.07f;
    float FarClipPlane = 1000;
    uint32_t ReflectLayers = 0xffffffff;
    bool AddFlareLayer = false;
    bool NormalIsForward = true;
    float AspectRatio = 0;
    bool MirrorRecursion = false;
};

class SkyboxIndicator : public engine::Component {
    TARN_TYPE(SkyboxIndicator, engine::Component, "SkyboxIndicator")
  public:
    static void Describe(engine::TypeBuilder<SkyboxIndicator>& type);
    std::shared_ptr<engine::Material> skybox;
};

class AtomsphereManager : public engine::Component {
    TARN_TYPE(AtomsphereManager, engine::Component, "AtomsphereManager")
};
