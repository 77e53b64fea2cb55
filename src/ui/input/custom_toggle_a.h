#pragma once
// A toggle whose look is its own script's matter: it only keeps its state and tells it.

#include "engine/script/handles.h"
#include "engine/ui/selectable.h"

class CustomToggleA : public engine::Selectable {
    TARN_TYPE(CustomToggleA, engine::Selectable, "CustomToggleA")
  public:
    static void Describe(engine::TypeBuilder<CustomToggleA>& type);
    CustomToggleA() { AlsoHandle({engine::UiEventKind::PointerClick}); }

    bool IsOn() const { return isOn; }
    void SetIsOn(bool on);  // tells when it changes
    engine::Event<bool> onValueChanged;

    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;

  private:
    bool isOn = false;
};

// Tells its script which toggle of the group was switched on.
class CustomToggleGroupA : public engine::Component {
    TARN_TYPE(CustomToggleGroupA, engine::Component, "CustomToggleGroupA")
  public:
    using Function = engine::script::Function;
    void AddChangeValueListerner(Function listener) { listener_ = std::move(listener); }  // one at a time
    void SetToggleOn(CustomToggleA& toggle);  // and the others of the group off

  private:
    Function listener_;
};
