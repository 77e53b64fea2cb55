#pragma once
// Base of every window's controller: the component that the window module puts on a window's object and drives
// through a fixed set of hooks. A window is hidden by moving it out of sight, not by switching its object off.
// While a window whose row says so is open, the player's camera draws nothing.

#include <functional>

#include "engine/base/guard.h"
#include "engine/scene/scene_object.h"
#include "engine/script/handles.h"
#include "engine/ui/rect_transform.h"
#include "resources/loaders/z_behaviour.h"

namespace Corvel::UI {

class UILoadState;

// For components on a window's own object that must let go of the window before it goes.
class UIControllerMate {
  public:
    virtual ~UIControllerMate() = default;
    virtual void OnUIControllerUninit() = 0;
};

class UIController : public ZBehaviour {
    TARN_TYPE(UIController, ZBehaviour, "Corvel.UI.UIController")
  public:
    using Arguments = engine::script::Arguments;
    static constexpr float hiddenZ = -5000;

    std::string UITemplateName;  // its row in the UI table
    std::string UIName;          // the name that the module knows it by
    bool IsOpenning() const { return Openning; }

    // From the module, in this order. Overrides call the base.
    virtual void OnInit();
    // The window opens when `doOpen` is called: here at once, elsewhere perhaps later.
    virtual void BeforeOpen(const Arguments& args, const std::function<void()>& doOpen) { doOpen(); }
    virtual void OnOpen(const Arguments& args);
    virtual void OnClose();
    virtual void OnActivated() {}    // shown, also after ForceHide
    virtual void OnDeactivated() {}  // hidden, likewise
    virtual void CleanVar() {}
    virtual void OnUninit();
    virtual void ForceHide(bool hide);  // does nothing to a closed window

    void HideWindowByTransforming(bool hide);
    // Around opening and closing.
    void ApplyOpenState(const UILoadState& state);
    void ApplyCloseState(const UILoadState& state);

    // By path, below `root` or the window. The object itself when the type is SceneObject's.
    engine::Object* GetControl(const engine::TypeInfo& type, std::string_view path,
                               const engine::Transform* root = nullptr, bool isLog = true) const;
    template <class T>
    T* GetControl(std::string_view path, const engine::Transform* root = nullptr, bool isLog = true) const {
        return engine::As<T>(GetControl(engine::TypeOf<T>(), path, root, isLog));
    }
    // By name, a child's own children before the next child.
    engine::SceneObject* FindGameObject(std::string_view name) const;
    static engine::SceneObject* DFSFindObject(const engine::Transform& parent, std::string_view name);
    template <class T>
    T* FindControl(std::string_view name) const {
        engine::SceneObject* object = DFSFindObject(*GetTransform(), name);
        if (!object) LogMissingControl(name);
        return object ? object->GetComponent<T>() : nullptr;
    }
    static void DestroyGameObjectChildren(engine::SceneObject& object);

    void OpenWindow(const std::string& name, const Arguments& args = {});
    void CloseWindow(const std::string& name = {});  // itself without a name
    template <class T>
    void CallUI(engine::Callback<void(T*)> callback);  // include ui_module.h

    // The argument of that place; a default value, which may be logged, when it is missing or another kind.
    template <class T>
    static T GetFromArgs(const Arguments& args, size_t offset, bool isLog = true) {
        if (offset < args.size()) return args[offset].template As<T>();
        if (isLog) LogMissingArgument(offset);
        return T();
    }

    void Enabled() override { OnActivated(); }
    void Disabled() override { OnDeactivated(); }
    void Destroyed() override;

  protected:
    UIController() = default;
    engine::Ref<engine::RectTransform> rectTransform;
    bool Openning = false;

  private:
    void ReleaseCameras();
    static void LogMissingControl(std::string_view name);
    static void LogMissingArgument(size_t offset);

    bool hidesWorld_ = false;
    static inline int hidingWorld_ = 0;  // open windows that do
};

// Hooks and callbacks run scripts, which may fail and may end the window that they belong to.
template <class F>
void RunHook(const engine::Ref<UIController>& window, F&& hook) {
    engine::CallGuarded(
        [&] { return window ? window->DisplayText() : std::string("A window that has gone"); },
        std::forward<F>(hook));
}

}  // namespace Corvel::UI
