#pragma once
// Markers that scripts set on things of the world: they load one, give it a target and step it each frame. It gives
// itself back when the target or a camera is gone.

#include "engine/base/maths.h"
#include "engine/script/handles.h"
#include "hud/base_hud.h"

namespace engine {
class Camera;
class Image;
class RectTransform;
class Slider;
}  // namespace engine
class EntityProxy;

// What a marker follows: none once its owner has left, since the next one may get his body.
class MarkedPlace {
  public:
    MarkedPlace& operator=(engine::Transform* place);
    engine::Transform* Get() const;
    explicit operator bool() const { return Get(); }
    engine::Transform* operator->() const { return Get(); }

  private:
    engine::Ref<engine::Transform> place_;
    engine::Ref<EntityProxy> body_;
    uint32_t uid_ = 0;
};

// Over the head.
class HudNode : public BaseHud {
    TARN_TYPE(HudNode, BaseHud, "HudNode")
  public:
    static void Describe(engine::TypeBuilder<HudNode>& type);
    engine::Ref<engine::Transform> content;
    engine::Vec2 offset{0, 0};  // on the screen
    float spacePixels = 0.5f;

    void SetTarget(engine::Transform* tar, engine::RectTransform* rootRecttf);
    void SetOffset(engine::Vec2 off) { offset = off; }
    void SetOffset(float x, float y) { offset = {x, y}; }
    void SetLuaState(engine::script::Table obj,
                     engine::script::Function func);  // called when it gives itself back
    void Destroy() { HandleHudDestroy(); }
    bool IsCanSee(engine::Vec3 pos) const;
    void SetVisible(bool visible);
    void ClearUp();

    void Created() override;
    void CustomLateUpdate() override;

  private:
    void Park();
    engine::RectTransform* Rect() const;

    MarkedPlace target;
    engine::Ref<engine::RectTransform> rootRectTrans;
    engine::Vec3 HeadTopPos{0};
    engine::Vec2 lastPositon{0};
    engine::script::Table luaController;
    engine::script::Function luaDesfunc;
    engine::Ref<engine::Camera> playCamera, uiCamera;
};

// On the body.
class HudTargetNode : public BaseHud {
    TARN_TYPE(HudTargetNode, BaseHud, "HudTargetNode")
  public:
    static void Describe(engine::TypeBuilder<HudTargetNode>& type);
    engine::Ref<engine::SceneObject> node;  // what is seen of it
    float updateDis = 1;                    // pixels; smaller moves are left out
    engine::Ref<engine::Camera> playCamera;

    void SetTarget(engine::Transform* tar);
    bool IsCanSee(engine::Vec3 pos) const;
    void Destroy() { HandleHudDestroy(); }

    void Created() override;
    void CustomLateUpdate() override;

  private:
    MarkedPlace target;
    engine::Vec3 localFixedPos{0};
    engine::Vec2 lastPositon{0};
    engine::Ref<engine::Camera> uiCamera;
};

// On the enemy that is selected; it steps itself.
class SelEnemyController : public engine::Component {
    TARN_TYPE(SelEnemyController, engine::Component, "SelEnemyController")
  public:
    static void Describe(engine::TypeBuilder<SelEnemyController>& type);
    engine::Vec3 offset{0};
    engine::Ref<engine::Transform> image1, image2;

    void SetTarget(engine::Transform* tar);
    bool IsCanSee(engine::Vec3 pos) const;
    void Started() override;
    void Update() override;

  private:
    MarkedPlace target;
    engine::Ref<engine::Camera> tarCam;
};

// --- Parts of their templates

// Draws what is closer over what is farther away.
class HudNodeSort : public engine::Component {
    TARN_TYPE(HudNodeSort, engine::Component, "HudNodeSort")
  public:
    void Update() override;
};

// On things that fly to the player once he has taken them: whereto, for the scripts.
class GetItemUtil : public engine::Component {
    TARN_TYPE(GetItemUtil, engine::Component, "GetItemUtil")
  public:
    static void Describe(engine::TypeBuilder<GetItemUtil>& type);
    engine::Ref<engine::Transform> target;
    bool isHigh = false;
};

// A filled image that follows a slider and is full from a small value on.
class HeadFollowSlider : public engine::Component {
    TARN_TYPE(HeadFollowSlider, engine::Component, "HeadFollowSlider")
  public:
    static void Describe(engine::TypeBuilder<HeadFollowSlider>& type);
    engine::Ref<engine::Slider> bar;
    float maxSize = 0.1f;
    void ChangeFillAmount();
    void Started() override;
};
