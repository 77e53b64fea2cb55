#pragma once
// The light that the game adds to a level: it keeps the scene's lights off actors and studios, hangs the level's
// portrait and make-up lights at the player's camera, and sets fog and sky. While the camera is close to the
// main role, the portrait light dims and the make-up light shapes the face.

#include <unordered_map>

#include "core/i_game_flow.h"
#include "core/singleton.h"
#include "engine/gfx/light.h"
#include "engine/tween/tween.h"

namespace engine {
class Template;
}
class BaseActor;
class DressActor;
class EntityProxy;
class FakeHighlight;
class MakeupLight;

class LightManager : public VoskSingleton<LightManager>, public IGameFlow {
    TARN_TYPE(LightManager, VoskSingleton, "LightManager")
  public:
    struct lightInfo {  // a light as the scene brought it
        engine::Vec3 position{0};
        engine::Quat rotation = engine::noRotation;
        float intensity = 0;
    };

    // A light that a level places beside the main role, towards the camera.
    engine::Ref<engine::SceneObject> secondLight;
    engine::Vec3 secondLightOffset{0};

    void BindLights();
    void ReleaseLights();
    void ResetPorLight();
    void CopyMainLight();
    const lightInfo& GetMainLightCopy() const { return MainLightCopy; }
    // `horiz`: metres that the fog adds to every distance; `height`: what part of a difference in height counts.
    void SetFogEnv(float start, float end, float horiz, float height);
    void FadeFogEnv(float start, float end, float horiz, float height);  // from what is seen now
    float FogStartDistance() const { return fogStart; }
    float FogEndDistance() const { return fogEnd; }
    // Counted: a cutscene that takes the player's camera stops all this for its time.
    void DisableTracingMode() { ++disableTracingMode; }
    void EnableTracingMode() { --disableTracingMode; }

    void OnMakeupLightEnabled(MakeupLight* light);
    void ApplyMakeupLightForProxy(EntityProxy* proxy);
    void ApplyMakeupLightForDressProxy(DressActor* actor, int layer);
    void RegisterFakeHighlight(FakeHighlight* highlight) { fakeHighlight = highlight; }
    void UnRegisterFakeHighlight(FakeHighlight* highlight);
    void ApplyFakeHighlightForProxy(EntityProxy* proxy);
    void ApplyFakeHighlightForDressProxy(DressActor* actor, int layer);

    void ChangeMainLightIntensity(float desVal, float duration, float desLuminance,
                                  std::function<void()> callback);
    void TurnSkyColorBack(float dur, std::function<void()> callback);
    void SetLighingTarget(engine::SceneObject* target);

    void OnSceneLoaded() override;
    void OnSceneUnloaded() override;
    void Update() override;

  private:
    engine::Light* MainLight() const;
    engine::Ref<engine::SceneObject> HangAtCamera(const engine::Template* source) const;
    void SwitchPortraitMode(bool on, EntityProxy* player);
    MakeupLight* MakeupLightFor(int layer) const;
    void ShowFog(const engine::Vec4& fog);

    engine::Ref<engine::SceneObject> mainLight;
    engine::Ref<engine::SceneObject> portraitLight;
    engine::Ref<engine::SceneObject> makeupLight;
    bool portraitMode = false;
    float portraitLightIntensity = 0;
    int disableTracingMode = 0;
    bool haveLoadSucceed = false;
    float fogStart = 0, fogEnd = 0;  // of the scene
    engine::Vec4 shownFog_{0};       // in the order of SetFogEnv
    engine::Tween fogFade_;
    lightInfo MainLightCopy;
    engine::Tween mLightIntensityTween;
    std::unordered_map<int, engine::Ref<MakeupLight>> makeupLights;  // by the layer that they are for
    engine::Ref<FakeHighlight> fakeHighlight;
};

// Lights no object itself: its direction and colour shape the faces of the actors on its layer.
class MakeupLight : public engine::Component {
    TARN_TYPE(MakeupLight, engine::Component, "MakeupLight")
  public:
    void Apply(BaseActor* actor) const;
    void Created() override;
    void Enabled() override;
};

class FakeHighlight : public engine::Component {
    TARN_TYPE(FakeHighlight, engine::Component, "FakeHighlight")
  public:
    static void Describe(engine::TypeBuilder<FakeHighlight>& type);
    engine::Color color;
    float scale = 0, dirX = 0, dirY = 0;
    void Apply(BaseActor* actor) const;
    void Enabled() override;
    void Disabled() override;
};

// Marks the template of a level's portrait light.
class PortraitLight : public engine::Component {
    TARN_TYPE(PortraitLight, engine::Component, "PortraitLight")
};
