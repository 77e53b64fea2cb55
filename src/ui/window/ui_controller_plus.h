#pragma once
// A window that may have windows of its own, which close and hide with it, and that may ask to be called every few
// seconds while it shows.

#include "engine/base/ordered_map.h"
#include "engine/scene/routine.h"
#include "ui/window/ui_load_state.h"

class UIControllerPlus : public Corvel::UI::UIController {
    TARN_TYPE(UIControllerPlus, Corvel::UI::UIController, "UIControllerPlus")
  public:
    void OpenSubWindow(const std::string& templateName, const Arguments& args = {});
    void CloseSubWindow(const std::string& templateName);
    void CloseAllSubWindows();
    UIController* FindSubWindow(const std::string& templateName) const;  // none while it loads

    void StartUpdate(float interval);  // seconds; goes on when the window is shown again
    void StopUpdate();

    void OnClose() override;
    void OnActivated() override;
    void OnDeactivated() override;
    void OnUninit() override;
    void ForceHide(bool hide) override;
    virtual engine::Routine OnUpdate(float interval);

  protected:
    void ResumeUpdate();  // where it was begun, but couldn't run

  private:
    static constexpr float noUpdate = -1;
    engine::OrderedMap<std::string, Corvel::UI::UILoadStatePtr> subWindows;
    engine::RoutineHandle updateRoutine;
    float interval = noUpdate;
    bool isHidingSubWindows = false;
};
