#pragma once
// Every window of the game by name: loads it at the first request, opens, closes, hides, reloads and destroys it,
// and makes copies of a template under names of their own. It knows no rules: UIManager decides which windows show
// together, and a window's controller what it does. Main thread only.
//
// Hooks and callbacks may ask for anything, also for the window that calls them; the last request counts. One that
// fails is logged and stops nothing.

#include "engine/base/ordered_map.h"
#include "ui/window/i_ui_bridge.h"

class VoskStaticDataUIEle;

namespace Corvel::UI {

class UIModule {
  public:
    using Arguments = engine::script::Arguments;
    using WindowCallback = UILoadState::WindowCallback;

    static UIModule* Instance();  // made on first use, with the game's bridge
    explicit UIModule(std::unique_ptr<IUIBridge> bridge);

    // Opens a window, loading it first where needed; none when the UI table doesn't know it. The flags of these
    // two tell whether the controller's own hooks run, and with them its scripts.
    UILoadStatePtr OpenWindow(bool needCallLuaOnOpen, const std::string& templateName,
                              const Arguments& args = {});
    void CloseWindow(bool needCallLuaOnClose, const std::string& name);
    void ToggleWindow(const std::string& name, const Arguments& args = {});
    UILoadStatePtr LoadWindow(const std::string& templateName, bool openWhenFinish,
                              const Arguments& args = {});
    // A copy of a template's window. The template itself stays loaded and closed.
    UILoadStatePtr OpenDynamicWindow(const std::string& templateName, const std::string& instanceName,
                                     const Arguments& args = {});

    bool IsOpen(const std::string& name) const;  // also when it is hidden
    bool IsLoad(const std::string& name) const { return UIWindows.Contains(name); }
    UIController* GetUIBase(const std::string& name) const;
    UILoadStatePtr _GetUIState(const std::string& name) const;

    // Runs callback(controller, args) once the window is there; CallUI loads it as a template if need be.
    void CallUI(const std::string& templateName, const WindowCallback& callback, const Arguments& args = {});
    void CallDynamicUI(const std::string& name, const WindowCallback& callback, const Arguments& args = {});

    // Loads the window's object anew and puts it in place of the present one.
    engine::RoutineHandle ReloadWindow(const std::string& templateName,
                                       engine::Callback<void()> callback = {});
    void DestroyWindow(const std::string& name);
    void DestroyAllWindows();
    void CloseAllWindows();
    void CheckAndDestroyDelayDestroy();  // closed windows whose time is over
    void CallScriptPanelLoading(const UILoadState& state, bool loading);

    // The same by controller class: ZUI and the template's name.
    static std::string TemplateOf(const engine::TypeInfo& type) {
        return std::string(type.ShortName().substr(3));
    }
    void CloseWindow(const engine::TypeInfo& type) { CloseWindow(true, TemplateOf(type)); }
    template <class T>
    void CloseWindow() {
        CloseWindow(engine::TypeOf<T>());
    }
    template <class T>
    void ToggleWindow(const Arguments& args = {}) {
        ToggleWindow(TemplateOf(engine::TypeOf<T>()), args);
    }
    template <class T>
    bool IsOpen() const {
        return IsOpen(TemplateOf(engine::TypeOf<T>()));
    }
    template <class T>
    void CallUI(engine::Callback<void(T*)> callback) {
        CallUI<T>([callback](T* window, const Arguments&) { callback(window); }, {});
    }
    template <class T>
    void CallUI(engine::Callback<void(T*, const Arguments&)> callback, const Arguments& args) {
        CallUI(TemplateOf(engine::TypeOf<T>()),
               WindowCallback([callback](UIController* window, const Arguments& given) {
                   callback(engine::As<T>(window), given);
               }),
               args);
    }

    engine::OrderedMap<std::string, UILoadStatePtr> UIWindows;  // by instance name
    std::vector<UILoadStatePtr> delayDestroySet;                // closed, and destroyed after a while
    std::unique_ptr<IUIBridge> UiBridge;
    int LoadingUICount() const { return loadingUICount_; }
    void SetLoadingUICount(int count);

    static inline engine::Event<UIController*> OnInitEvent;  // after every load
    static inline engine::Event<UIController*> OnOpenEvent;
    static inline engine::Event<UIController*> OnCloseEvent;  // also when it is opened again
    static inline engine::Event<const UILoadState&>
        OnGoneEvent;  // closed for now, destroyed, or it can't be loaded

  private:
    UILoadStatePtr Register(const std::string& name);
    UILoadStatePtr TakeState(const std::string& name);
    void StartLoading(const UILoadStatePtr& state, bool isTemplate);
    engine::Routine Load(UILoadStatePtr state, bool isTemplate, engine::Callback<void()> callback);
    void TakeObject(const UILoadStatePtr& state, engine::SceneObject& object, bool isTemplate);
    void InitWindow(const UILoadStatePtr& state, UIController& controller);
    void CopyTemplate(const UILoadStatePtr& copy, UIController* source);
    void MarkFailed(UILoadState& state);

    void OnOpen(const UILoadStatePtr& state, bool needCallLuaOnOpen, const Arguments& args);
    void DoOpen(const UILoadStatePtr& state, UIController& controller, bool needCallLuaOnOpen,
                const Arguments& args);
    void TellClosed(const UILoadState& state, bool needCallLuaOnClose);
    void TakeDown(UILoadState& state);
    void Destroy(const std::string& name);
    void Forget(const UILoadStatePtr& state);
    bool IsCurrent(const UILoadStatePtr& state) const;

    int loadingUICount_ = 0;
};

template <class T>
void UIController::CallUI(engine::Callback<void(T*)> callback) {
    UIModule::Instance()->CallUI<T>(callback);
}

}  // namespace Corvel::UI
