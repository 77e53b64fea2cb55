#pragma once
// What the window module knows of one window, from the first request on; also the handle that callers get. It
// stays valid when the window has gone. Requests that come while the window loads are kept here; the last one
// of a kind counts.

#include <deque>
#include <memory>
#include <string>

#include "engine/base/callback.h"
#include "engine/script/handles.h"
#include "resources/loaders/resource_loader.h"
#include "ui/window/ui_controller.h"

namespace Corvel::UI {

class UILoadState {
  public:
    using Arguments = engine::script::Arguments;
    using WindowCallback = engine::Callback<void(UIController*, const Arguments&)>;

    UILoadState(std::string templateName, std::string instanceName)
        : TemplateName(std::move(templateName)), InstanceName(std::move(instanceName)) {}

    std::string TemplateName;  // its row in the UI table
    std::string InstanceName;  // differs for copies of a template
    engine::Ref<UIController> UIWindow;
    bool IsLoading = true;        // for ever when the load failed
    bool IsStaticUI = false;      // survives its closing
    bool IsDelayDestroy = false;  // but not for long
    float closeTime = 0;          // real seconds; 0: not closed for destruction yet
    std::string closeName;
    int playerCameraEnable = 1;  // 0: the player's camera is off while the window is open
    std::string canvasRoot;

    bool OpenWhenFinish = false;
    Arguments OpenArgs;
    bool HideWhenFinish = false;
    std::deque<WindowCallback> CallbacksWhenFinish;
    std::deque<Arguments> CallbacksArgsWhenFinish;
    std::shared_ptr<AbstractResourceLoader> UIResourceLoader;  // owns the window's object; none for copies

    // Hides a loaded window or shows it again; a loading one will come hidden.
    void ForceHide(bool hide);
    void DoCallback(const WindowCallback& callback, const Arguments& args);  // now, or once it is loaded
    void OnUIWindowLoadedCallbacks(UILoadState& state, UIController* controller);

    bool HasFailed() const { return hasFailed_; }  // nobody needs to wait for it, nor to hide it

    // Keeps a place for a window that is being opened, whose hooks may already ask for other ones.
    static std::shared_ptr<UILoadState> StandIn(const std::string& templateName,
                                                const std::string& instanceName) {
        auto state = std::make_shared<UILoadState>(templateName, instanceName);
        state->IsLoading = false;
        state->isBusy_ = true;
        return state;
    }

  private:
    friend class UIModule;

    bool IsPending() const { return IsLoading || isBusy_; }

    bool hasFailed_ = false;
    bool isBusy_ = false;    // its controller is being initialised or uninitialised
    bool isReady_ = false;   // its controller has been initialised; that of a template for copies never is
    uint32_t openings_ = 0;  // counts openings and closings, so that an overtaken one notices
};

using UILoadStatePtr = std::shared_ptr<UILoadState>;

}  // namespace Corvel::UI
