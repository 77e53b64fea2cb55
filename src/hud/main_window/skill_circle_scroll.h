#pragma once
// Turns the wheel of skill buttons. It follows the finger round its middle; when the finger is lifted or rests, the other
// one of its two pages comes, and the scripts' "OnSkillCircleDragOver" is told.

#include "ui/input/pointer_methods.h"

namespace engine {
class Camera;
class Image;
}  // namespace engine

class SkillCircleScroll : public engine::Component, public PointerMethods<SkillCircleScroll> {
    TARN_TYPE(SkillCircleScroll, engine::Component, "SkillCircleScroll")
  public:
    using Event = engine::UiEvent;
    static void Describe(engine::TypeBuilder<SkillCircleScroll>& type);

    engine::Ref<engine::Image> touchArea;      // the finger is measured from its pivot
    engine::Ref<engine::Image> maskTouchArea;  // kept for the scripts
    engine::Ref<engine::Image> scrollArea;     // what turns; upright on page 2, upside down on page 1
    engine::Ref<engine::SceneObject> page_1, page_2;
    engine::Ref<engine::Camera> camera;  // that draws it
    float dragStartDistance = 60;        // units that a finger covers before the wheel follows
    float deltaTime = 0.75f;  // seconds after which a finger that hasn't moved turns nothing any more

    void SetPage(int targetPage);  // any number but the current page's brings the other one

    // Drags without an event are none.
    void OnDrag(Event* event = nullptr);
    void OnBeginDrag(Event* event = nullptr);
    void OnEndDrag(Event* event = nullptr);
    void OnPointerDown(Event* event = nullptr);
    void OnPointerUp(Event* event = nullptr);

    void Started() override;
    void Update() override;

  private:
    engine::Vec3 TouchPoint(const Event& event) const;
    void FinishTurn();

    int curPage = 1;
    engine::Vec3 lastPos{0}, curPos{0};
    bool isStartDrag = false;  // this drag has got far enough
    bool forceReset = false;   // and still owes its page
    bool isReset = false;      // which has come
    double dragingTime = 0;    // of the last movement, in real time
    double lastTime = 0;       // of the press, in game time
    bool isStopDelta = true;   // nobody watches how long the finger rests
    bool isIgnoreDrag = false;
};
