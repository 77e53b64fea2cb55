#pragma once

#include <vector>

#include "engine/ui/selectable.h"

namespace engine {

class ToggleGroup;

// On or off. Its mark is shown while it is on. A change from code raises the event as well, but only when the
// value really changed.
class Toggle : public Selectable {
    TARN_TYPE(Toggle, Selectable, "Toggle")
  public:
    static void Describe(TypeBuilder<Toggle>& type);
    Toggle();

    bool IsOn() const { return isOn_; }
    void SetIsOn(bool on);
    void SetIsOnSilently(bool on);
    ToggleGroup* Group() const { return group_.Get(); }
    void SetGroup(ToggleGroup* group);
    Event<bool> onValueChanged;

    void HandleEvent(UiEventKind kind, UiEvent& event) override;
    void Enabled() override;
    void Disabled() override;

  private:
    friend class ToggleGroup;
    void Set(bool on, bool tell);
    void ShowMark();

    Ref<Graphic> mark_;
    Ref<ToggleGroup> group_;
    bool isOn_ = false;
    uint64_t chosen_ = 0;  // later ones are greater; 0: on as it was loaded
};

// At most one toggle of a group is on; exactly one, unless it may be switched off.
class ToggleGroup : public Component {
    TARN_TYPE(ToggleGroup, Component, "ToggleGroup")
  public:
    static void Describe(TypeBuilder<ToggleGroup>& type);

    bool allowSwitchOff = false;
    Toggle* Active() const;
    void SwitchAllOff();

  private:
    friend class Toggle;
    void Add(Toggle* toggle);
    void Remove(Toggle* toggle);
    void TurnedOn(Toggle* toggle);
    bool IsAnotherOn(const Toggle* toggle) const;

    std::vector<Ref<Toggle>> toggles_;
};

}  // namespace engine
