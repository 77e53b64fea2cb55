/*
 * Carries out what the window module asks of a window, and lets the window's scripts find controls
 * and open or close windows. Openning, set by OnOpen and cleared by OnClose and OnUninit, decides
 * whether ForceHide acts. Windows that hide the world share the count hidingWorld_; each one's own
 * flag, hidesWorld_, keeps it from being counted twice.
 */
#include "ui/window/ui_controller.h"

#include "camera/camera_manager.h"
#include "resources/loaders/log.h"
#include "ui/window/ui_module.h"

namespace Corvel::UI {

void UIController::OnInit() {
    rectTransform = engine::RectOf(Owner());
}

void UIController::OnOpen(const Arguments&) {
    HideWindowByTransforming(false);
    Openning = true;
}

void UIController::OnClose() {
    HideWindowByTransforming(true);
    Openning = false;
}

// The same object may be opened again before its loader lets it go.
void UIController::OnUninit() {
    Openning = false;
    // The size is read anew in each round, since a mate may change the component list while it
    // lets go.
    for (size_t i = 0; i < Owner()->Components().size(); ++i) {
        if (auto* mate = dynamic_cast<UIControllerMate*>(Owner()->Components()[i]))
            mate->OnUIControllerUninit();
    }
}

void UIController::ForceHide(bool hide) {
    if (!Openning) return;
    HideWindowByTransforming(hide);
    if (hide) {
        OnDeactivated();
    } else if (Owner()->IsActive()) {
        OnActivated();
    } else {
        // Here OnActivated comes through Enabled when the object is switched on, so it isn't
        // called directly as well.
        Owner()->SetActive(true);
    }
}

// The window that fits all others to the screen never leaves.
void UIController::HideWindowByTransforming(bool hide) {
    engine::RectTransform* rect = rectTransform.Get();
    if (!rect) return;
    const bool isAway = hide && UITemplateName != "MainWindowSafeAreaWindow";
    rect->SetAnchoredPosition3D(engine::Vec3(rect->AnchoredPosition(), isAway ? hiddenZ : 0));
}

void UIController::ApplyOpenState(const UILoadState& state) {
    if (state.playerCameraEnable != 0 || hidesWorld_) return;
    hidesWorld_ = true;
    ++hidingWorld_;
    CameraManager* cameras = CameraManager::Instance();
    cameras->ToggleClearOnlyCamera(true);
    cameras->GamePlayerCameraDisable(true, true, true, PlayerCameraOccupier::UI);
}

void UIController::ApplyCloseState(const UILoadState&) {
    ReleaseCameras();
}

// The world comes back with the last window that hides it.
void UIController::ReleaseCameras() {
    if (!hidesWorld_) return;
    hidesWorld_ = false;
    // Counted down before the null check, so the count stays right even with no cameras left. With
    // two windows hiding the world, the first to close takes it from 2 to 1 and the player's
    // camera stays off; the second takes it to 0 and resets the camera.
    --hidingWorld_;
    CameraManager* cameras = CameraManager::Instance();
    if (!cameras) return;  // they went first
    if (hidingWorld_ == 0) cameras->GamePlayerCameraReset(true, true, true, PlayerCameraOccupier::UI);
    cameras->ToggleClearOnlyCamera(false);
}

void UIController::Destroyed() {
    // For an object that goes without having been closed. After ApplyCloseState the flag is
    // already clear and this does nothing.
    ReleaseCameras();
    Super::Destroyed();
}

engine::Object* UIController::GetControl(const engine::TypeInfo& type, std::string_view path,
                                         const engine::Transform* root, bool isLog) const {
    engine::SceneObject* found = (root ? root->Owner() : Owner())->Find(path);
    if (!found) {
        if (isLog) Log::Error("Get UI<{0}> Control Error: {1}", DisplayText(), path);
        return nullptr;
    }
    if (&type == &engine::TypeOf<engine::SceneObject>()) return found;
    return found->GetComponent(type);
}

engine::SceneObject* UIController::FindGameObject(std::string_view name) const {
    engine::SceneObject* found = DFSFindObject(*GetTransform(), name);
    if (!found) Log::Error("Find GemeObject Error: {0}", name);
    return found;
}

// Looks at what lies below the parent, not at the parent itself. If its children are Title, which
// holds an Icon, and then another Icon, the one inside Title is found.
engine::SceneObject* UIController::DFSFindObject(const engine::Transform& parent, std::string_view name) {
    for (engine::SceneObject* child : parent.Owner()->Children()) {
        if (child->name == name) return child;
        if (engine::SceneObject* found = DFSFindObject(*child->GetTransform(), name)) return found;
    }
    return nullptr;
}

void UIController::LogMissingControl(std::string_view name) {
    Log::Error("Find UI Control Error: {0}", name);
}

void UIController::LogMissingArgument(size_t offset) {
    Log::Error("A window was opened without its argument {0}", offset);
}

void UIController::DestroyGameObjectChildren(engine::SceneObject& object) {
    // Detaching a child changes the list it is in, hence the copy. Its references notice a child
    // that has gone in the meantime, even through its own detaching.
    const std::vector<engine::Ref<engine::SceneObject>> children(object.Children().begin(),
                                                                 object.Children().end());
    for (const engine::Ref<engine::SceneObject>& child : children) {
        if (!child) continue;
        child->SetParent(nullptr);
        if (child) child->Destroy();
    }
}

void UIController::OpenWindow(const std::string& name, const Arguments& args) {
    UIModule::Instance()->OpenWindow(true, name, args);
}

void UIController::CloseWindow(const std::string& name) {
    // For a copy, UIName is the instance name, so it closes itself and not its template.
    UIModule::Instance()->CloseWindow(true, name.empty() ? UIName : name);
}

}  // namespace Corvel::UI
