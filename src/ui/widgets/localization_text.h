#pragma once
// Puts a text in the player's language into the text on its object.

#include <string>

#include "engine/scene/component.h"

class LocalizationText : public engine::Component {
    TARN_TYPE(LocalizationText, engine::Component, "LocalizationText")
  public:
    static void Describe(engine::TypeBuilder<LocalizationText>& type);
    std::string key = " ";
    void Started() override;
};
