/*
 * Runs windows from the first request to their end. UIWindows holds the current UILoadState of
 * each name. Opening an unknown name registers a state, loads its object in a coroutine, attaches
 * a controller, initialises it and then calls the open hooks. Requests for a pending state are
 * noted in it and taken up by InitWindow or Destroy. Hooks run scripts that may open, close or
 * destroy windows, so the code afterwards checks its references, openings_ and IsCurrent again
 * before it goes on. Copies join the same path at InitWindow, once their template is loaded.
 */
#include "ui/window/ui_module.h"

#include <algorithm>

#include "core/game_const.h"
#include "core/log.h"
#include "core/wrap_add.h"
#include "data/schema/windows.h"
#include "engine/base/guard.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"
#include "resources/loaders/log.h"
#include "resources/loaders/resource_module.h"
#include "script/lua_manager.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_bridge.h"
#include "ui/window/ui_tables.h"
#include "ui/window/ui_util_safe_area_adapter.h"

namespace Corvel::UI {

using engine::SceneObject;

namespace {

const VoskStaticDataUIEle* FindRow(const std::string& name) {
    const VoskStaticDataUIEle* row = ui_tables::FindWindow(name);
    if (!row) LogMgr::ErrorParam(LogMgr::UI, "windowTemplateName not found: {0}", name);
    return row;
}

void ReleaseLoader(UILoadState& state) {
    // The pointer is cleared before the release, so a nested call finds none and can't release it
    // twice.
    if (const auto loader = std::exchange(state.UIResourceLoader, nullptr)) loader->Release(true);
}

}  // namespace

UIModule* UIModule::Instance() {
    static UIModule* module = nullptr;
    if (!module) {
        // The pointer is set before InitBridge runs, so code in there may already call Instance.
        module = new UIModule(std::make_unique<UIBridge>());
        module->UiBridge->InitBridge();
    }
    return module;
}

UIModule::UIModule(std::unique_ptr<IUIBridge> bridge) : UiBridge(std::move(bridge)) {}

void UIModule::SetLoadingUICount(int count) {
    loadingUICount_ = count;
    if (count < 0) Log::Error("Error ---- LoadingUICount < 0");
}

UILoadStatePtr UIModule::_GetUIState(const std::string& name) const {
    const UILoadStatePtr* state = UIWindows.Find(name);
    return state ? *state : nullptr;
}

UIController* UIModule::GetUIBase(const std::string& name) const {
    const UILoadStatePtr state = _GetUIState(name);
    return state ? state->UIWindow.Get() : nullptr;
}

// Judged by the object's active flag: a window that was only moved out of sight still counts as
// open, while one that InitWindow switched off because of HideWhenFinish doesn't.
bool UIModule::IsOpen(const std::string& name) const {
    const UIController* window = GetUIBase(name);
    return window && window->Owner()->IsActive();
}

// False once the state has been forgotten or another has taken its name, even though callers may
// still hold it.
bool UIModule::IsCurrent(const UILoadStatePtr& state) const {
    return _GetUIState(state->InstanceName) == state;
}

// Forgets a window whose object has gone without the module, with a scene or by a script, so that it can be loaded anew.
UILoadStatePtr UIModule::TakeState(const std::string& name) {
    const UILoadStatePtr state = _GetUIState(name);
    if (!state || state->IsPending() || state->UIWindow) return state;
    Forget(state);
    return nullptr;
}

// --- Loading

UILoadStatePtr UIModule::Register(const std::string& name) {
    const VoskStaticDataUIEle* row = FindRow(name);
    if (!row) return nullptr;
    const auto state = std::make_shared<UILoadState>(name, name);
    state->IsStaticUI = row->Persist();
    state->IsDelayDestroy = row->DelayDestroy();
    state->playerCameraEnable = row->playerCameraEnable;
    state->canvasRoot = row->canvasRoot.View();
    // Entered before loading starts, so a request that comes meanwhile finds this state and is
    // noted in it.
    UIWindows.Set(name, state);
    return state;
}

UILoadStatePtr UIModule::LoadWindow(const std::string& templateName, bool openWhenFinish,
                                    const Arguments& args) {
    if (IsLoad(templateName)) {
        Log::Error("[LoadWindow]多次重复LoadWindow: {0}", templateName);
        return nullptr;
    }
    const UILoadStatePtr state = Register(templateName);
    if (!state) return nullptr;
    state->OpenArgs = args;
    state->OpenWhenFinish = openWhenFinish;
    StartLoading(state, false);
    return state;
}

void UIModule::StartLoading(const UILoadStatePtr& state, bool isTemplate) {
    ZResourceModule::Instance()->StartRoutine(Load(state, isTemplate, {}));
}

// State and callback come by value, because the routine can outlive the call that started it.
engine::Routine UIModule::Load(UILoadStatePtr state, bool isTemplate, engine::Callback<void()> callback) {
    if (const auto loader = std::exchange(state->UIResourceLoader, nullptr)) {
        Log::Info("Release UI ResourceLoader: {0}", loader->Url());
        // Else the same object would come back, changed as it is.
        loader->RefCount() == 1 ? loader->ForceDispose() : loader->Release(true);
    }
    SetLoadingUICount(WrapAdd(loadingUICount_, 1));
    const auto request = std::make_shared<UILoadRequest>();
    try {
        co_await UiBridge->LoadUIAsset(state, request);
    } catch (...) {
        engine::LogException("Loading a window");
    }
    SceneObject* object = engine::As<SceneObject>(request->Asset.Get());
    // The window may have been forgotten while it loaded. Its loader is then released, but that
    // doesn't count as a failure.
    if (object && IsCurrent(state)) {
        // Guarded, so that an exception in there doesn't keep the count below from going down
        // again.
        RunHook(nullptr, [&] { TakeObject(state, *object, isTemplate); });
    } else {
        if (!object) MarkFailed(*state);
        ReleaseLoader(*state);
    }
    SetLoadingUICount(WrapAdd(loadingUICount_, -1));
    RunHook(nullptr, [&] { callback(); });
}

// Copies that wait for it will never come either.
void UIModule::MarkFailed(UILoadState& state) {
    if (!state.IsLoading) return;  // a window that couldn't be loaded anew
    // IsLoading stays true, so opening the window later only notes the request, as for one that is
    // still loading; hasFailed_ tells the two apart.
    state.hasFailed_ = true;
    for (const auto& [name, other] : UIWindows) {
        if (other->IsLoading && other->TemplateName == state.TemplateName) other->hasFailed_ = true;
    }
    OnGoneEvent(state);
}

void UIModule::TakeObject(const UILoadStatePtr& state, SceneObject& object, bool isTemplate) {
    if (ui_tables::HasSeveralCanvasRoots()) {
        const engine::Transform* root =
            UIManager::Instance()->GetRootTransform(state->canvasRoot, true, GameConst::Layers::UI);
        object.SetParent(root ? root->Owner() : nullptr);
        object.GetTransform()->SetLocalScale(engine::Vec3(1));
    }
    const engine::Vec3& place = object.GetTransform()->LocalPosition();
    object.GetTransform()->SetLocalPosition({place.x, place.y, 0});
    // Stays off until DoOpen switches it on.
    object.SetActive(false);
    object.name = state->TemplateName;
    UIController* controller = UiBridge->CreateUIController(object, state->TemplateName);
    // A reload may bring a new object or the same one again; the old one is destroyed only if it
    // differs.
    if (UIController* before = state->UIWindow.Get(); before && before->Owner() != &object) {
        Log::Info("Destroy exist UI Window, maybe for reload");
        before->Owner()->Destroy();
    }
    state->UIWindow = controller;
    if (!controller) {
        MarkFailed(*state);
        return;
    }
    controller->UITemplateName = controller->UIName = state->TemplateName;
    UiBridge->UIObjectFilter(*controller, object);
    // Must be cleared before the callbacks run, or DoCallback would queue them again.
    state->IsLoading = false;
    // A template isn't initialised and keeps isReady_ false; OnOpen makes up for that if the
    // window itself is opened later.
    if (isTemplate) {
        state->OnUIWindowLoadedCallbacks(*state, controller);
    } else {
        InitWindow(state, *controller);
    }
}

void UIModule::InitWindow(const UILoadStatePtr& state, UIController& controller) {
    const engine::Ref<UIController> window = &controller;
    // Until it is initialised, requests wait as those of a loading window do.
    state->isBusy_ = state->isReady_ = true;
    RunHook(window, [&] { window->OnInit(); });
    if (window) RunHook(window, [&] { OnInitEvent(window.Get()); });
    state->isBusy_ = false;
    if (!window || !IsCurrent(state)) return;
    if (state->OpenWhenFinish) {
        // The arguments are copied, as OnOpen writes OpenArgs from the very reference it is given,
        // and hooks may replace them.
        OnOpen(state, true, Arguments(state->OpenArgs));
        // Switched off here rather than moved, which is the case where ForceHide(false) has to
        // switch the object on.
        if (window && state->HideWhenFinish) window->Owner()->SetActive(false);
    } else if (!state->IsStaticUI) {
        // Not wanted open, for instance because CloseWindow came while it loaded. As it isn't
        // static, closing destroys it.
        CloseWindow(true, state->InstanceName);
        return;
    } else {
        window->Owner()->SetActive(false);
        OnGoneEvent(*state);  // it may have been closed on its way
    }
    if (!window || !IsCurrent(state)) return;
    auto* adapter = window->GetComponent<UIUtilSafeAreaAdapter>();
    if (!adapter) adapter = window->Owner()->AddComponent<UIUtilSafeAreaAdapter>();
    adapter->SetSafeArea();
    state->OnUIWindowLoadedCallbacks(*state, window.Get());
}

// --- Opening and closing

UILoadStatePtr UIModule::OpenWindow(bool needCallLuaOnOpen, const std::string& templateName,
                                    const Arguments& args) {
    const UILoadStatePtr state = TakeState(templateName);
    if (!state) return LoadWindow(templateName, needCallLuaOnOpen, args);
    // It may have been closed and be waiting for its delayed end; now it is wanted again.
    std::erase(delayDestroySet, state);
    if (!state->IsPending()) state->HideWhenFinish = false;  // from here on it is seen
    OnOpen(state, needCallLuaOnOpen, args);
    return state;
}

void UIModule::OnOpen(const UILoadStatePtr& state, bool needCallLuaOnOpen, const Arguments& args) {
    if (state->IsPending()) {
        state->OpenWhenFinish = true;
        state->OpenArgs = args;
        return;
    }
    const engine::Ref<UIController> window = state->UIWindow;
    if (!window) return;
    if (!state->isReady_) {  // so far it was only there to be copied
        state->OpenWhenFinish = needCallLuaOnOpen;
        state->OpenArgs = args;
        InitWindow(state, *window);
        return;
    }
    if (needCallLuaOnOpen) {  // should it be loaded anew
        state->OpenWhenFinish = true;
        state->OpenArgs = args;
    }
    // Say the count is 4: this opening takes 5 and DoOpen takes 6. A second call of doOpen finds 6
    // instead of 5 and does nothing. So does a late call after CloseWindow, which counts up as
    // well.
    const uint32_t opening = ++state->openings_;
    const auto isLatest = [this, state, window, opening] {
        return window && state->openings_ == opening && IsCurrent(state);
    };
    // An open window is told of a close first, while its object stays on. A hook may itself open
    // or close the window, and this opening then gives way.
    if (window->IsOpenning()) {
        TellClosed(*state, needCallLuaOnOpen);
        if (!isLatest()) return;
    }
    // All is captured by value, since BeforeOpen may keep doOpen and call it in a later frame.
    const auto doOpen = [this, state, window, needCallLuaOnOpen, args, isLatest] {
        if (isLatest()) DoOpen(state, *window, needCallLuaOnOpen, args);
    };
    RunHook(window, [&] { window->BeforeOpen(args, doOpen); });
}

void UIModule::DoOpen(const UILoadStatePtr& state, UIController& controller, bool needCallLuaOnOpen,
                      const Arguments& args) {
    const engine::Ref<UIController> window = &controller;
    const uint32_t opening = ++state->openings_;  // it opens once
    const auto isLatest = [&] { return window && state->openings_ == opening; };
    // Switching it on can run OnActivated before OnOpen; that hook may already close the window,
    // hence the checks that follow.
    window->Owner()->SetActive(true);
    if (needCallLuaOnOpen && isLatest()) {
        RunHook(window, [&] { window->ApplyOpenState(*state); });
        RunHook(window, [&] { window->OnOpen(args); });
    }
    if (isLatest()) RunHook(window, [&] { OnOpenEvent(window.Get()); });
}

void UIModule::TellClosed(const UILoadState& state, bool needCallLuaOnClose) {
    const engine::Ref<UIController> window = state.UIWindow;
    // Comes before the check for an open window, so the cameras are given back even if OnClose
    // isn't due.
    if (window && needCallLuaOnClose) RunHook(window, [&] { window->ApplyCloseState(state); });
    if (!window || !window->IsOpenning()) return;
    if (needCallLuaOnClose) RunHook(window, [&] { window->OnClose(); });
    if (window) RunHook(window, [&] { OnCloseEvent(window.Get()); });
}

// Before an open window's object goes, its scripts must let go of the game. What they ask for waits for the next object.
void UIModule::TakeDown(UILoadState& state) {
    if (!state.UIWindow || !state.UIWindow->IsOpenning()) return;
    state.isBusy_ = true;
    state.UIWindow->Owner()->SetActive(false);
    TellClosed(state, true);
    state.isBusy_ = false;
}

void UIModule::CloseWindow(bool needCallLuaOnClose, const std::string& name) {
    const UILoadStatePtr state = _GetUIState(name);
    if (!state) {
        if (GameConst::IsDebug) Log::Warning("[CloseWindow]没有加载的UIWindow: {0}", name);
        return;
    }
    if (state->IsPending()) {
        if (GameConst::IsDebug) Log::Info("[CloseWindow]IsLoading的{0}", name);
        // InitWindow sees this when loading ends and closes the window or puts it away instead of
        // opening it.
        state->OpenWhenFinish = false;
        return;
    }
    const engine::Ref<UIController> window = state->UIWindow;
    if (!window) {
        Forget(state);
        return;
    }
    const uint32_t closing = ++state->openings_;
    state->OpenWhenFinish = false;
    window->Owner()->SetActive(false);
    // Switching it off can run OnDeactivated, which may open the window again; the count then
    // differs and this close goes no further.
    if (state->openings_ == closing) TellClosed(*state, needCallLuaOnClose);
    if (state->openings_ != closing || !IsCurrent(state)) return;  // a hook has opened it again
    if (!state->IsStaticUI) {
        Destroy(name);
        return;
    }
    if (state->IsDelayDestroy) {
        state->closeTime = engine::Time::Real();
        state->closeName = name;
        if (std::find(delayDestroySet.begin(), delayDestroySet.end(), state) == delayDestroySet.end())
            delayDestroySet.push_back(state);
    }
    OnGoneEvent(*state);
}

void UIModule::ToggleWindow(const std::string& name, const Arguments& args) {
    IsOpen(name) ? CloseWindow(true, name) : static_cast<void>(OpenWindow(true, name, args));
}

void UIModule::CloseAllWindows() {
    // Names are collected first, because closing can take entries out of the map; they are then
    // closed from the last to the first.
    std::vector<std::string> open;
    for (const auto& [name, state] : UIWindows) {
        if (IsOpen(name)) open.push_back(name);
    }
    for (size_t i = open.size(); i-- > 0;) CloseWindow(true, open[i]);
}

// --- The end of a window

void UIModule::CheckAndDestroyDelayDestroy() {
    const float delay = ui_tables::DelayDestroySeconds(), now = engine::Time::Real();
    // A copy, since DestroyWindow takes entries out of the set. With a delay of 60, a window
    // closed at 100 goes at the first check after 160.
    const std::vector<UILoadStatePtr> closed = delayDestroySet;
    for (const UILoadStatePtr& state : closed) {
        if (state->closeTime > 0 && now - state->closeTime > delay && IsCurrent(state))
            DestroyWindow(state->closeName);
    }
}

void UIModule::DestroyWindow(const std::string& name) {
    const UILoadStatePtr state = _GetUIState(name);
    if (state && !state->IsPending()) {
        // Cleared first, so that only a request from the hooks that follow can have the window
        // loaded anew.
        state->OpenWhenFinish = false;
        TakeDown(*state);
    }
    Destroy(name);
}

void UIModule::Destroy(const std::string& name) {
    const UILoadStatePtr state = _GetUIState(name);
    const engine::Ref<UIController> window = state ? state->UIWindow : nullptr;
    if (!window || state->isBusy_) {
        Log::Info("{0} has been destroyed", name);
        if (state && !state->IsPending()) Forget(state);
        return;
    }
    // Who opens it from here on gets it anew.
    state->isBusy_ = true;
    RunHook(window, [&] { window->OnUninit(); });
    state->isBusy_ = false;
    if (window) {
        window->ApplyCloseState(*state);
        window->Owner()->SetActive(false);
    }
    // A copy has no loader that owns its object, so it is destroyed here. A window under its
    // template's name leaves that to the loader, which Forget releases.
    if (window && window->UITemplateName != name) window->Owner()->DestroyNow();
    // Closing has cleared this, so it is set only if the window was asked for again since. Read
    // before Forget, whose event may run further code.
    const bool isWanted = state->OpenWhenFinish;
    Forget(state);
    if (!isWanted) return;
    // The same state goes back in, so handles that callers already hold lead to the new window
    // too.
    state->IsLoading = true;
    UIWindows.Set(name, state);
    if (state->TemplateName == name) {
        StartLoading(state, false);
    } else {
        // A copy is made again from its template, which CallUI loads first if need be.
        CallUI(state->TemplateName,
               [this, state](UIController* source, const Arguments&) { CopyTemplate(state, source); });
    }
}

void UIModule::Forget(const UILoadStatePtr& state) {
    ReleaseLoader(*state);
    state->UIWindow = nullptr;
    std::erase(delayDestroySet, state);
    // Another state may have taken the name by now and must keep its place.
    if (IsCurrent(state)) UIWindows.Remove(state->InstanceName);
    OnGoneEvent(*state);
}

void UIModule::DestroyAllWindows() {
    std::vector<std::string> names;
    // Names are copied because destroying takes entries out of the map.
    for (const auto& [name, state] : UIWindows) names.push_back(name);
    for (const std::string& name : names) DestroyWindow(name);
}

engine::RoutineHandle UIModule::ReloadWindow(const std::string& templateName,
                                             engine::Callback<void()> callback) {
    const UILoadStatePtr state = _GetUIState(templateName);
    if (!state || !state->UIWindow || state->IsPending()) {
        Log::Info("{0} has been destroyed", templateName);
        return {};
    }
    // Runs the close hooks but leaves OpenWhenFinish and OpenArgs alone, so unless a hook changes
    // them, InitWindow opens the new object with the last arguments.
    TakeDown(*state);
    return ZResourceModule::Instance()->StartRoutine(Load(state, false, std::move(callback)));
}

// --- Copies and callbacks

UILoadStatePtr UIModule::OpenDynamicWindow(const std::string& templateName, const std::string& instanceName,
                                           const Arguments& args) {
    if (templateName == instanceName) return OpenWindow(true, templateName, args);  // it can't copy itself
    if (const UILoadStatePtr known = TakeState(instanceName)) {
        OnOpen(known, true, args);
        return known;
    }
    if (!IsLoad(templateName) && !FindRow(templateName)) return nullptr;
    const auto state = std::make_shared<UILoadState>(templateName, instanceName);
    state->OpenWhenFinish = true;
    state->OpenArgs = args;
    // Entered before CallUI, which runs CopyTemplate at once if the template is loaded;
    // CopyTemplate ignores a copy that isn't current.
    UIWindows.Set(instanceName, state);
    CallUI(templateName,
           [this, state](UIController* source, const Arguments&) { CopyTemplate(state, source); });
    const UILoadStatePtr source = _GetUIState(templateName);
    // MarkFailed reaches the copies that are known when the load fails; one asked for later learns
    // of it here.
    if (source && source->HasFailed()) state->hasFailed_ = true;
    return state;
}

void UIModule::CopyTemplate(const UILoadStatePtr& copy, UIController* source) {
    if (!source || !IsCurrent(copy)) return;
    SceneObject* object = engine::Instantiate(*source->Owner(), source->Owner()->Parent());
    object->name = copy->InstanceName;
    object->SetActive(false);
    UiBridge->UIObjectFilter(*source, *object);
    copy->IsLoading = false;
    // The new object brings the template's controller along, so it is looked up by the source's
    // type and not added.
    auto* controller = engine::As<UIController>(object->GetComponent(source->Type()));
    copy->UIWindow = controller;
    if (!controller) return;
    controller->UITemplateName = copy->TemplateName;
    controller->UIName = copy->InstanceName;
    InitWindow(copy, *controller);
}

void UIModule::CallUI(const std::string& templateName, const WindowCallback& callback,
                      const Arguments& args) {
    if (const UILoadStatePtr known = TakeState(templateName)) {
        known->DoCallback(callback, args);
        return;
    }
    const UILoadStatePtr state = Register(templateName);
    if (!state) return;
    // Overrides the table's flags: a window loaded for its callers or as a source of copies stays
    // when closed, with no delayed end.
    state->IsStaticUI = true;
    state->IsDelayDestroy = false;
    // Queued before loading starts, so even a load that ends at once finds it.
    state->DoCallback(callback, args);
    StartLoading(state, true);
}

void UIModule::CallDynamicUI(const std::string& name, const WindowCallback& callback, const Arguments& args) {
    // Unlike CallUI this loads nothing; for an unknown name the callback is dropped and an error
    // logged.
    if (const UILoadStatePtr state = _GetUIState(name)) {
        state->DoCallback(callback, args);
    } else {
        Log::Error("找不到UIState: {0}", name);
    }
}

void UIModule::CallScriptPanelLoading(const UILoadState&, bool loading) {
    TarnGame::LuaManager::CallMethod("Game.Fight", "PanelLoading", {loading});
}

}  // namespace Corvel::UI
