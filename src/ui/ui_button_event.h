#pragma once

#include <memory>

#include "engine/scene/component.h"
#include "messages/records/nice_data.h"

// What a button of a window knows and sends.
class UIButtonEvent : public engine::Component {
    TARN_TYPE(UIButtonEvent, engine::Component, "UIButtonEvent")
  public:
    std::shared_ptr<NiceData> mData = std::make_shared<NiceData>();
};
