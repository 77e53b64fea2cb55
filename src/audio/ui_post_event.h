#pragma once

#include <string>

#include "engine/scene/component.h"

// Sounds when its object is shown and hidden, or else when that is clicked.
class UIPostEvent : public engine::Component {
    TARN_TYPE(UIPostEvent, engine::Component, "UIPostEvent")
  public:
    static void Describe(engine::TypeBuilder<UIPostEvent>& type);
    std::string eventName, stopEventName;
    bool isAuto = true;

    void OnClick();
    void Enabled() override;
    void Disabled() override;
};
