#include "launcher/alert_window.h"

#include "engine/asset/resource_folder.h"
#include "engine/base/console.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"
#include "launcher/launcher_update.h"

namespace TarnGame::Launcher {

void AlertWindow::Describe(engine::TypeBuilder<AlertWindow>& type) {
    type.Fields<&AlertWindow::BtnOk, &AlertWindow::BtnNo, &AlertWindow::BtnClose>();
}

AlertWindow* AlertWindow::Show(int type, std::string_view title, std::string_view content) {
    const LauncherUpdate* launcher = LauncherUpdate::GetInstance();
    const auto box = launcher && launcher->canvas
                         ? engine::ResourceFolder::Load<engine::Template>("AlertWindow")
                         : nullptr;
    auto* window = box ? box->Instantiate(launcher->canvas->Owner())->GetComponent<AlertWindow>() : nullptr;
    if (!window) {
        engine::LogError("There is nothing to show the message \"{0}\" on", title);
        return nullptr;
    }
    window->type = type;
    window->title = title;
    window->content = content;
    window->ShowTexts();  // it is drawn before it starts
    return window;
}

void AlertWindow::Started() {
    ShowTexts();  // whoever shows it may have changed them
    if (!HasButtons()) return engine::LogError("{0} lacks one of its buttons", DisplayText());
    BtnOk->onClick.Add([this] { onClickDelegateEvent(1); });
    BtnNo->onClick.Add([this] {
        onClickDelegateEvent(2);
        Close();
    });
    BtnClose->onClick.Add([this] {
        onClickDelegateEvent(3);
        Close();
    });
}

void AlertWindow::ShowTexts() {
    SetLabel(*Owner(), "TextTitle", title);
    SetLabel(*Owner(), "TextContent", content);
    if (type != 1 || !HasButtons()) return;
    BtnNo->Owner()->SetActive(false);
    BtnClose->Owner()->SetActive(false);
    BtnOk->GetTransform()->SetLocalPosition({0, -178, 0});
    if (engine::SceneObject* hint = Owner()->Find("TextHint")) hint->SetActive(false);
}

void AlertWindow::SetLabel(const engine::SceneObject& parent, std::string_view child, std::string_view text) {
    const engine::SceneObject* object = parent.Find(child);
    if (auto* label = object ? object->GetComponent<engine::Text>() : nullptr) label->SetText(text);
}

void AlertWindow::SetOKBtnText(std::string_view text) {
    if (BtnOk) SetLabel(*BtnOk->Owner(), "Text", text);
}

void AlertWindow::Close() {
    Owner()->Destroy();
}

}  // namespace TarnGame::Launcher
