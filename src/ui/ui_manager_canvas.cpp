// The canvas of all windows: its parts, its camera, what is seen and touched.

#include "camera/camera_manager.h"
#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "data/game_data.h"
#include "data/schema/windows.h"
#include "effects/base_effect.h"
#include "engine/application.h"
#include "engine/gfx/drawing.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/event_system.h"
#include "launcher/util.h"
#include "resources/loaders/asset_file_loader.h"
#include "ui/ui_manager.h"
#include "ui/window/adapter_phone_type.h"
#include "ui/window/ui_module.h"
#include "ui/window/ui_tables.h"

using Corvel::AssetFileLoader;
using engine::SceneObject;

// The pattern for further canvases loads first, since TakeCanvas may already need a copy of it
// through InitUINodeTree.
engine::Routine UIManager::Init() {
    if (canvasRoot) co_return;  // windows stand on it
    progress = 0;
    Corvel::UI::UIModule::OnGoneEvent.Add(this, &UIManager::OnGone);
    const auto pattern = AssetFileLoader::Load(GameConst::rootUICanvasPrefabAssetPath);
    co_await engine::WaitUntil([&] { return pattern->IsCompleted(); });
    uiCanvasPrefab = pattern->Asset<engine::Template>();
    pattern->Release();
    const auto canvas = AssetFileLoader::Load(GameConst::rootUICanvasAssetPath);
    // Keeps the canvas's loader held, while the pattern's is released once its template is taken.
    loader = canvas;
    co_await engine::WaitUntil([&] { return canvas->IsCompleted(); });
    // Without the template start-up still runs to its end and progress reaches 1; the canvas
    // references just stay empty, which the methods below check for.
    if (const auto canvasTemplate = canvas->Asset<engine::Template>()) {
        TakeCanvas(*canvasTemplate);
    } else {
        LogMgr::LogErrorFormat("Without {0} windows have no canvas", GameConst::rootUICanvasAssetPath);
    }
    const VoskStaticDataCenter* center = game::Data();
    const auto* phones = center ? engine::As<AdapterPhoneType>(center->adapterPhoneType.Get()) : nullptr;
    isInAdapterList = phones && phones->CheckIsInAdapterList(engine::Application::DeviceModel());
    progress = 1;
}

// canvasRoot and uiCamera are set before the effect canvas is sought, because InitUINodeTree hangs
// new nodes under the one and hands the other to new canvases.
void UIManager::TakeCanvas(const engine::Template& canvasTemplate) {
    SceneObject* root = canvasTemplate.Instantiate();
    if (!root) return;
    root->SurviveSceneChanges();
    canvasRoot = engine::RectOf(root);
    canvasGroupRoot = root->GetComponent<engine::CanvasGroup>();
    if (!canvasGroupRoot) canvasGroupRoot = root->AddComponent<engine::CanvasGroup>();
    const SceneObject* eye = root->Find("UICamera");
    uiCamera = eye ? eye->GetComponent<engine::Camera>() : nullptr;
    if (uiCamera) {
        uiCamera->GetTransform()->SetLocalPosition({0, 0, -1000});
        uiCamera->GetTransform()->SetLocalScale(engine::Vec3(1));
        uiCamera->nearClip = 0.3f;
        uiCamera->farClip = 1000;
    } else {
        LogMgr::LogErrorFormat("{0} has no UICamera", GameConst::rootUICanvasAssetPath);
    }
    const SceneObject* effects = root->Find(uiEffectCanvasName);
    engine::Transform* effectCanvas = effects ? effects->GetTransform() : InitUINodeTree(uiEffectCanvasName);
    uiEffectCanvasTransform = engine::As<engine::RectTransform>(effectCanvas);
    if (!uiEffectCanvasTransform) return;
    uiEffectCanvasTransform->Owner()->SetLayer(GameConst::Layers::UI);
    if (auto* own = uiEffectCanvasTransform->GetComponent<engine::Canvas>()) {
        own->SetOverrideSorting(true);
        own->SetSortingOrder(UiEffectCanvasSorting);
    }
}

// With several canvas roots, a name that has a row gets its own copy of uiCanvasPrefab at the
// row's distance; without row or prefab the caller gets the shared root, which may be null.
// Otherwise the name becomes a child node of the shared root with a Canvas of its own.
engine::Transform* UIManager::InitUINodeTree(Text canvasName) {
    if (ui_tables::HasSeveralCanvasRoots()) {
        const VoskStaticDataCanvasRootEle* row = ui_tables::FindCanvasRoot(canvasName);
        if (!row || !uiCanvasPrefab) return CanvasRoot();
        SceneObject* object = uiCanvasPrefab->Instantiate();
        object->SurviveSceneChanges();
        object->name = canvasName;
        if (auto* own = object->GetComponent<engine::Canvas>()) {
            // Lets GetRootTransform find this canvas next time instead of making another.
            canvasRootDic.Set(canvasName, own);
            own->SetWorldCamera(UICamera());
            own->SetPlaneDistance(static_cast<float>(row->distance));
        }
        if (auto* rect = engine::RectOf(object)) rect->SetAnchoredPosition3D(engine::Vec3(0));
        return object->GetTransform();
    }
    SceneObject* object = SceneObject::Create(canvasName);
    auto* rect = object->AddComponent<engine::RectTransform>();
    if (canvasRoot) object->SetParent(canvasRoot->Owner());
    rect->SetLocalScale(engine::Vec3(1));
    object->AddComponent<engine::Canvas>();
    rect->FillParent();
    rect->SetAnchoredPosition3D(engine::Vec3(0));  // wherever the canvas stands before its camera
    return rect;
}

// A node that is found is returned as it is, so `layer` counts only when InitUINodeTree has to be
// asked. Without `mustHave` an unknown name yields the shared root.
engine::Transform* UIManager::GetRootTransform(Text rootName, bool mustHave, int32_t layer) {
    engine::Transform* known = nullptr;
    if (ui_tables::HasSeveralCanvasRoots()) {
        const engine::Ref<engine::Canvas>* canvas = canvasRootDic.Find(rootName);
        // An entry can outlast its canvas; the reference then tests false and the name counts as
        // unknown.
        known = canvas && *canvas ? (*canvas)->GetTransform() : nullptr;
    } else if (canvasRoot) {
        const SceneObject* child = canvasRoot->Owner()->Find(rootName);
        known = child ? child->GetTransform() : nullptr;
    }
    if (known) return known;
    if (!mustHave) return CanvasRoot();
    engine::Transform* made = InitUINodeTree(rootName);
    if (made) made->Owner()->SetLayer(layer);
    return made;
}

void UIManager::SetSelectedGameObject(SceneObject* object) {
    if (auto* events = engine::EventSystem::Current()) events->SetSelected(object);
}

void UIManager::EnableGameUIRdendererAndTouchEvent(bool enable, engine::Object* owner) {
    if (!owner) owner = this;
    // Erasing first keeps an owner in the list once at most, so one enabling call undoes several
    // disabling ones. If A and B both want the windows off and A enables, B's entry still holds
    // them off.
    std::erase(withoutWindows_, owner);
    if (!enable) withoutWindows_.emplace_back(owner);
    ShowCanvas();
}

void UIManager::Update() {
    // A reference to a destroyed owner tests false. The canvas is refreshed only when such an
    // entry was dropped, not in each frame.
    if (std::erase_if(withoutWindows_, [](const auto& owner) { return !owner; }) > 0) ShowCanvas();
}

// Works the state out afresh from the loading flag and the list, so it has to run after a change
// to either. Loading overrides the owners' wishes but leaves them in the list for the next call.
void UIManager::ShowCanvas() {
    // One of them shows how far the loading is.
    const bool shows = upper_rooms::isLoading ||
                       std::ranges::none_of(withoutWindows_, [](const auto& owner) { return bool(owner); });
    // Touches go through the group and sight through the camera, so both must switch together.
    if (canvasGroupRoot) canvasGroupRoot->SetInteractable(shows);
    if (uiCamera) uiCamera->SetEnabled(shows);
    CameraManager::Instance()->ToggleSceneUICamera(shows);
}

void UIManager::LoadingMode(bool loading) {
    if (uiCamera) uiCamera->depth = loading ? cameraLoadingDepth : cameraGameDepth;
    // What counts there is upper_rooms::isLoading, not `loading`, so that flag must be up to date
    // before this call.
    ShowCanvas();
}

bool UIManager::IsUIRootCanvasActiveTouch() const {
    return !canvasGroupRoot || canvasGroupRoot->Interactable();
}

void UIManager::ShowUIHudLayer(bool show) {
    if (!uiCamera) return;
    constexpr uint32_t hud = 1u << GameConst::Layers::Hud;
    // Sets or clears the Hud bit alone; the other layers in the mask stay as they were.
    uiCamera->cullingMask = show ? uiCamera->cullingMask | hud : uiCamera->cullingMask & ~hud;
    CameraManager::Instance()->ToggleSceneUICamera(show);
}

void UIManager::AddAttachedEffect(BaseEffect* effect) {
    if (!effect) return;
    effect->AttachToUI();
    // The set holds bare pointers and owns nothing, so an effect must be taken out before it is
    // destroyed elsewhere.
    attachedEffect.insert(effect);
}

void UIManager::RemoveAllAttachedEffects() {
    // Emptied before the loop, so an effect that calls RemoveAttachedEffect while being deleted
    // can't upset the iteration.
    const std::set<BaseEffect*> all = std::exchange(attachedEffect, {});
    for (BaseEffect* effect : all) effect->DeleteEffect(true);
}

// The name becomes part of a path, so it must not lead elsewhere.
void UIManager::Screenshot(Text name, engine::script::Function luaFunc) {
    if (name.find_first_of("/\\") != std::string::npos || name.find("..") != std::string::npos) {
        LogMgr::LogErrorFormat("A picture of the screen can't be called \"{0}\"", name);
        return;
    }
    StartRoutine(TakeScreenshot(Velder::Util::UpdPath() + "tarn_" + name + ".jpg", name, std::move(luaFunc)));
}

// Takes its arguments by value, as it runs on after Screenshot has returned and the caller's name
// may be gone.
engine::Routine UIManager::TakeScreenshot(std::string path, std::string name,
                                          engine::script::Function luaFunc) {
    co_await engine::EndOfFrame{};
    engine::Log("開始截屏: {0}", name);
    // When saving fails, luaFunc is never called.
    if (!engine::SaveScreenshot(path)) co_return;
    engine::Log("截屏了一张图片: {0}", path);
    co_await engine::EndOfFrame{};
    luaFunc.Call(path);
}
