/*
 * Shows and hides a window whose object is made on the first Open. That Open asks for the
 * template, and TakeTemplate later places a copy under the root named in the window's table row.
 * From then on Open and Close only switch the object on and off. OnOpen runs once the object is
 * there, be it at once or after the wait.
 */
#include "ui/widgets/t_ui_window.h"

#include "core/game_const.h"
#include "data/schema/windows.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "ui/window/ui_tables.h"

void tUIWindow::Open() {
    if (IsOpen()) return;
    mbOpen = true;
    if (mPlaneObject) {
        mPlaneObject->SetActive(true);
        OnOpen();
    } else if (!mbOpening) {
        // Open, Close and Open again during the wait must not ask for the template twice.
        mbOpening = true;
        CreateObject();
    }
}

void tUIWindow::Close() {
    mbOpen = false;
    if (mPlaneObject) mPlaneObject->SetActive(false);
    // Runs even if the window wasn't open or has no object yet, so overrides must bear that.
    OnClose();
}

engine::Transform* tUIWindow::Parent() {
    // Looked up by name until it is found, then shared by all windows. It has to survive scene
    // changes, as the windows' objects hang below it.
    if (!parent) {
        if (engine::SceneObject* canvas = engine::World::Get().FindObject("GameUICanvas")) {
            canvas->SurviveSceneChanges();
            parent = canvas->GetTransform();
        }
    }
    return parent.Get();
}

const VoskStaticDataUIEle* tUIWindow::GetUIData(const std::string& name) {
    return ui_tables::FindWindow(name);
}

engine::Transform* tUIWindow::GetRootByObjectName(const std::string& name) {
    engine::Transform* canvas = Parent();
    const VoskStaticDataUIEle* row = GetUIData(name);
    // An unknown window, an empty root name or a root that isn't found all lead to the canvas
    // itself. The result is null only without a canvas.
    if (!canvas || !row || row->canvasRoot.empty()) return canvas;
    const engine::SceneObject* root = canvas->Owner()->Find(row->canvasRoot);
    return root ? root->GetTransform() : canvas;
}

void tUIWindow::CreateObject() {
    const VoskStaticDataUIEle* row = GetUIData(mName);
    if (!row) return;
    // The holder stays, since the window's object does.
    mAsset = AssetCenter::Instance()->QueryAsset(
        std::string(row->prefabPath),
        [waiting = weak_from_this()](const std::shared_ptr<engine::Asset>& asset) {
            if (const auto self = std::static_pointer_cast<tUIWindow>(waiting.lock()))
                self->TakeTemplate(asset);
        });
}

void tUIWindow::TakeTemplate(const std::shared_ptr<engine::Asset>& asset) {
    // Cleared before the checks, so that after a failure a Close and a new Open can ask again.
    mbOpening = false;
    const engine::Transform* root = GetRootByObjectName(mName);
    const auto* window = engine::As<engine::Template>(asset.get());
    if (!root || !window) return;
    for (const engine::SceneObject* child : root->Owner()->Children()) {
        // An object of that name is already there. No second one is made, and OnOpen isn't called.
        if (child->name == mName) return;
    }
    mPlaneObject = window->Instantiate(root->Owner());
    mPlaneObject->name = mName;
    mPlaneObject->SetLayer(GameConst::Layers::UI);
    OnOpen();
}
