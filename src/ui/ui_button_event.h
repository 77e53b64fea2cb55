#pragma once
// Buttons that speak to the message framework: pressed, one starts the event "Button_" and the name of its object, with
// its data as the parameters.

#include <memory>

#include "engine/scene/component.h"
#include "messages/records/nice_data.h"

class UIButtonEvent : public engine::Component {
    TARN_TYPE(UIButtonEvent, engine::Component, "UIButtonEvent")
  public:
    static void Describe(engine::TypeBuilder<UIButtonEvent>& type);
    TARN_CLASS_ENUM(Trigger, int32_t, OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick,
                    OnDrag)

    int32_t mFlag = 0;
    std::shared_ptr<NiceData> mData = std::make_shared<ExNiceData>();  // "NAME", "BUTTON", "FLAG"
    Trigger trigger = Trigger::OnClick;  // which of the three below works; the button's own click always does

    virtual void Send();
    void OnClick() { SendFor(Trigger::OnClick); }
    void OnDrag() { SendFor(Trigger::OnDrag); }
    void OnDoubleClick() { SendFor(Trigger::OnDoubleClick); }

    void Started() override;

  private:
    void SendFor(Trigger kind) {
        if (IsEnabled() && trigger == kind) Send();
    }
};

// The same for a CustomToggleA, at each change.
class CustomButtonEvent : public engine::Component {
    TARN_TYPE(CustomButtonEvent, engine::Component, "CustomButtonEvent")
  public:
    using Trigger = UIButtonEvent::Trigger;
    std::shared_ptr<NiceData> mData = std::make_shared<ExNiceData>();  // "NAME", "BUTTON", "SELECT"
    void RunButtonEvent(bool bSelect);

    void Started() override;
};
