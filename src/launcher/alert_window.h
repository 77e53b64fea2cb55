#pragma once
// The launcher's message box. It shows a title, a text and one button, or three.

#include <string>

#include "engine/base/callback.h"
#include "engine/scene/component.h"

namespace engine {
class Button;
}  // namespace engine

namespace TarnGame::Launcher {

class AlertWindow : public engine::Component {
    TARN_TYPE(AlertWindow, engine::Component, "TarnGame.Launcher.AlertWindow")
  public:
    static void Describe(engine::TypeBuilder<AlertWindow>& type);

    // On the launcher's canvas; null, after a log line, when there is none. Type 1 has the OK button only.
    static AlertWindow* Show(int type, std::string_view title, std::string_view content);
    void SetOKBtnText(std::string_view text);
    void Close();

    // 1: OK, and the box stays until somebody closes it; 2: cancel, 3: close, both of which close it
    engine::Event<int> onClickDelegateEvent;

    engine::Ref<engine::Button> BtnOk, BtnNo, BtnClose;
    int type = 1;
    std::string title, content;

    void Started() override;

  private:
    void ShowTexts();
    bool HasButtons() const { return BtnOk && BtnNo && BtnClose; }
    static void SetLabel(const engine::SceneObject& parent, std::string_view child, std::string_view text);
};

}  // namespace TarnGame::Launcher
