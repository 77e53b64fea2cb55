#pragma once

#include "engine/scene/component.h"

// A word that whoever makes a window leaves with it.
class UIWindowAsset : public engine::Component {
    TARN_TYPE(UIWindowAsset, engine::Component, "UIWindowAsset")
  public:
    static void Describe(engine::TypeBuilder<UIWindowAsset>& type);
    std::string StringArgument;
};
