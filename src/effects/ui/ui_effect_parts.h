#pragma once
// Effects as parts of windows.

#include "engine/base/maths.h"
#include "engine/reflect/enum.h"
#include "engine/scene/component.h"
#include "engine/scene/spawn_pool.h"

namespace engine {
class Canvas;
class Renderer;
}  // namespace engine
struct PoolAssetLoadState;

// Shows one effect below its object, drawn with the window's canvas.
class ShowUIParticleController : public engine::Component {
    TARN_TYPE(ShowUIParticleController, engine::Component, "ShowUIParticleController")
  public:
    static void Describe(engine::TypeBuilder<ShowUIParticleController>& type);
    engine::Ref<engine::Canvas> canvas;  // the nearest above when none is set
    int orderOffset = 0;                 // from the canvas's order
    int defaultEffectId = 0;             // shown from the start
    std::string defaultEffectName;       // likewise, without an id
    bool useScale = true;
    engine::Vec3 scaleFactor{1};

    void PlayEffect(int resourceId);                 // of the effect table
    void PlayEffect(std::string_view resourceName);  // of the UI effect table
    void PlayEffectFromPath(std::string_view resourcePath);
    void StopEffect();
    void SetEffectXScale(float x);

    void Started() override;
    void Destroyed() override { StopEffect(); }

  private:
    void Load(std::string_view path, std::string_view complaint, bool standsStill);
    void OnLoaded(engine::SceneObject* object, bool standsStill);
    void GiveBack();

    static constexpr int stopped = -1;
    int effectId = 0;
    std::string effectName;
    std::vector<std::shared_ptr<PoolAssetLoadState>> requests_;  // the last one is shown
    engine::Ref<engine::SceneObject> effectObj;
    std::optional<engine::Vec3> originalScale;
};

// On a pooled effect that a window shows: gives it back its layer and orders, since the next place may be in the world.
class ShownInWindow : public engine::Component, public engine::SpawnListener {
    TARN_TYPE(ShownInWindow, engine::Component, "ShownInWindow")
  public:
    static void Note(engine::SceneObject& effect);  // before they are changed
    void Despawned() override;

  private:
    std::optional<int> layer_;  // none while no window shows it
    std::vector<std::pair<engine::Ref<engine::Renderer>, int>> orders_;
};

// Lifts its object above a canvas.
class UIEffectSort : public engine::Component {
    TARN_TYPE(UIEffectSort, engine::Component, "UIEffectSort")
  public:
    TARN_CLASS_ENUM(OffsetEnum, int32_t, Layer1 = 1, Layer2, Layer3, Layer4, Layer5, Layer6)
    static void Describe(engine::TypeBuilder<UIEffectSort>& type);
    OffsetEnum layerOffset = OffsetEnum::Layer1;
    engine::Ref<engine::Canvas> baseCanvasRootUI;
    bool isUI = true;  // false: an effect, without a canvas of its own

    void Started() override;
};

// Keeps particles within windows that are narrower than 16:9.
class UIParticleScale : public engine::Component {
    TARN_TYPE(UIParticleScale, engine::Component, "UIParticleScale")
  public:
    void Created() override;
    void Started() override;

  private:
    struct ScaleData {
        engine::Ref<engine::Transform> transform;
        engine::Vec3 beginScale{1};
    };
    std::vector<ScaleData> scaleDatas;
};
