#pragma once
// A component as anybody adds one: nothing but this file and its .cpp names it.

#include "engine/scene/component.h"

class Lamp : public engine::Component {
    TARN_TYPE(Lamp, engine::Component, "Test.Lamp")
  public:
    TARN_CLASS_ENUM(Mode, uint8_t, Off, On = 3, Flickering)
    static void Describe(engine::TypeBuilder<Lamp>& type);

    float Dim(float share);
    bool IsOn() const { return mode != Mode::Off; }
    static int Watts() { return 40; }
    void SetStrength(float value) { strength_ = value > 10 ? 10 : value; }

    Mode mode = Mode::On;

  private:
    float strength_ = 1;
};
