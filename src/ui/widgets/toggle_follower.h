#pragma once
// Bases of what shows how toggles stand.

#include "engine/ui/toggle.h"

class ToggleFollower : public engine::Component {
    TARN_TYPE(ToggleFollower, engine::Component, "ToggleFollower")
  protected:
    // Shows how it stands now, and hears of its changes from then on: once, however often it is called.
    void Follow(engine::Toggle& toggle);
    bool IsFollowed(const engine::Toggle& toggle) const;
    virtual void ShowToggle(engine::Toggle& toggle) = 0;
    virtual void ToggleChanged(engine::Toggle& toggle) { ShowToggle(toggle); }

  private:
    std::vector<engine::Ref<engine::Toggle>> followed_;
};

// Follows the one toggle that its template names, or a script before the first frame.
class OneToggleFollower : public ToggleFollower {
    TARN_TYPE(OneToggleFollower, ToggleFollower, "OneToggleFollower")
  public:
    static void Describe(engine::TypeBuilder<OneToggleFollower>& type);
    engine::Ref<engine::Toggle> toggle;

    void Enabled() override;
    void Started() override;

  protected:
    virtual void ShowState(bool isOn) = 0;

  private:
    void ShowToggle(engine::Toggle& changed) override;
};
