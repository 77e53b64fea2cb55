#pragma once
// A number that counts to its new value in even steps, up or down.

#include "engine/ui/text.h"

class ChangingNumberTxtComponent : public engine::Component {
    TARN_TYPE(ChangingNumberTxtComponent, engine::Component, "ChangingNumberTxtComponent")
  public:
    static void Describe(engine::TypeBuilder<ChangingNumberTxtComponent>& type);

    // A change that goes on in the direction of the running one doesn't jump back.
    void Change(int32_t from, int32_t to);
    void SetNumber(int32_t v, bool isTween = false);  // shows it; a running change goes on
    void TestChange();

    int32_t Number() const { return _toNumber; }  // the target
    void SetNumberTarget(int32_t value);
    float Duration() const { return _duration; }  // seconds that a change takes
    void SetDuration(float seconds) { _duration = seconds; }
    float Different() const { return _different; }
    engine::Callback<void()> OnComplete;

    void Created() override;
    void Enabled() override;

  private:
    int32_t StepSize() const;
    void Start();
    engine::Routine Roll();

    engine::Ref<engine::Text> numberTxt;
    float _duration = 1.5f, _rollingDuration = 0.05f;  // of a change, of a step
    int32_t _speed = 0;                                // a step, with its sign
    int32_t _curNumber = 0, _fromNumber = 0, _toNumber = 0;
    float _different = 0;
    bool _isJumping = false;
    engine::RoutineHandle currentCo;
};
