#pragma once
// A digit that rolls as in a slot machine: fast, then slower, then it stands at the end value and tells the script.

#include "engine/script/handles.h"
#include "engine/ui/image.h"

class ScrollNumberItem : public engine::Component {
    TARN_TYPE(ScrollNumberItem, engine::Component, "ScrollNumberItem")
  public:
    static void Describe(engine::TypeBuilder<ScrollNumberItem>& type);
    TARN_CLASS_ENUM(Step, int32_t, START, MID, STOPPING, STOPPED)

    engine::Ref<engine::Image> scrollBg;
    engine::Ref<engine::Transform> scrollRoot;    // what moves
    engine::Ref<engine::Image> number1, number2;  // the digit in view and the one below
    engine::Ref<engine::SceneObject> line1, line2;
    std::string numberIdFormat;  // a digit's id in the image table
    std::string blurBgId, normalBgId, blurNumberSlowId, blurNumberFastId;
    float slowSpeed = 1500, fastSpeed = 2000, stoppingSpeed = 1000;  // units a second
    float duration = 0, slowDuration = 0;                            // of the fast and of the slow part

    void DoAnim(int value, const engine::script::Table& owner, const engine::script::Function& whenDone);
    void Stop(int value);  // below 0: at the value that was given before

    void Started() override;
    void Update() override;
    void Destroyed() override;

  private:
    void Enter(Step next);
    void MovePanel(float speed);
    static void SetImage(const engine::Ref<engine::Image>& image, const std::string& id);

    Step step = Step::STOPPED;
    float bgHeight = 0, timer = 0;
    int32_t curNumber1 = 0, endValue = 0;
    engine::script::Table table;
    engine::script::Function callback;
};
