#pragma once
// Which windows show together. One full-screen window is current, another one may be parked behind it; the main window
// of the game shows while there is none. Pop-ups stack, with only the top one in sight, or stand side by side. The
// death window covers everything. Scripts drive nearly all of it. What a single window does is the window module's
// matter (window/ui_module.h).
//
// Closing takes effect in the next frame, so that whoever opens a window again in the same one keeps it.

#include <map>
#include <set>

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/base/ordered_map.h"
#include "engine/gfx/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "ui/window/ui_load_state.h"

class BaseEffect;

class UIManager : public VoskSingleton<UIManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(UIManager, VoskSingleton, "UIManager")
  public:
    using Arguments = engine::script::Arguments;
    using UILoadStatePtr = Corvel::UI::UILoadStatePtr;
    using Text = const std::string&;

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    void OnSceneUnloaded() override;
    void Update() override;
    void Destroyed() override;

    // --- Single windows
    UILoadStatePtr OpenWindow(bool needCallLuaOnOpen, Text templateName, const Arguments& args = {});
    void CloseWindow(bool needCallLuaOnClose, Text templateName, float delay);  // nothing while it is closing
    bool IsLoad(Text name) const;
    bool IsOpen(Text name) const;

    // --- Full-screen windows
    void Show(Text templateName, const Arguments& args = {});      // in place of all others
    void ShowNext(Text templateName, const Arguments& args = {});  // the current one waits behind it
    void Hide(Text templateName = {});          // the current one, if it has that name, and the parked one
    void CloseCurrent(Text templateName = {});  // the parked one comes back
    void HideAllWindows();                      // the death window, too
    void HideAll();                             // pop-ups, too
    bool CanOpenWindow() const { return !isdisconnect && (currentWindow || !blocking); }
    bool HasFullWindow() const { return currentWindow != nullptr; }
    bool CurrentFullWindowIsSpecialWindow() const;
    bool CurrentPresentWindowIsSpecialWindow() const;

    // --- Pop-ups
    void Present(Text templateName, const Arguments& args = {});           // on top of the stack
    void PresentInclusive(Text templateName, const Arguments& args = {});  // beside the others
    void Dismiss(Text templateName = {});  // the top one, or all of that template
    void DismissPrecisely(Text instanceName);
    void DismissInclusive(Text templateName);
    void DismissInclusivePrecisely(Text instanceName);
    bool IsPoping(Text templateName) const;
    bool IsPresent(Text templateName) const;
    bool HasPoping() const { return !popWindows.empty(); }

    // --- The main window and other lasting ones
    void PreloadMain();
    void ShowMain();
    void HideMain();
    void CloseMain();
    bool IsMainShow() const;
    bool IsMainHideWhenFinish() const;
    void ShowGuide(const Arguments& args = {}) { OpenWindow(true, guideWindowName, args); }
    void HideGuide() { CloseWindow(true, guideWindowName, 0); }
    bool HasGuide() const;  // or is loading it
    void ShowTipWindow(const Arguments& args = {}) { OpenWindow(true, tipWindowName, args); }
    void HideTipWindow() { CloseWindow(true, tipWindowName, 0); }
    void ShowCommonPopPoolWindow(const Arguments& args = {}) { OpenWindow(true, commonPopPoolName, args); }
    void HideCommonPopPoolWindow() { CloseWindow(true, commonPopPoolName, 0); }
    void ShowDeadWindow(const Arguments& args = {});
    void HideDeadWindow();

    // --- Loading ahead
    void WarmUp();
    bool IsWarmupFinished() const { return true; }
    void SetServerAge(int32_t seconds) { serverAge = seconds; }
    void SetPreloadRoleLevel(int32_t level) { preloadRoleLevel = level; }
    int32_t GetPreloadRoleLevel() const { return preloadRoleLevel; }
    std::optional<std::vector<std::string>> ReportPreloadAssets() const { return {}; }

    // --- The canvas of all windows. None before start-up, and where the content has none.
    engine::RectTransform* CanvasRoot() const { return canvasRoot.Get(); }
    engine::CanvasGroup* CanvasGroupRoot() const { return canvasGroupRoot.Get(); }
    engine::Camera* UICamera() const { return uiCamera.Get(); }
    engine::RectTransform* UiEffectCanvasTransform() const { return uiEffectCanvasTransform.Get(); }
    // The part of the canvas that a window or a group of overhead nodes belongs under.
    engine::Transform* GetRootTransform(Text rootName, bool mustHave, int32_t layer);
    engine::Transform* GetRootByTemplateName(Text) const { return CanvasRoot(); }
    void SetSelectedGameObject(engine::SceneObject* object);
    // Windows show and take touches while nobody wants them off. Each `owner` answers for itself, and one that is
    // destroyed wants nothing any more; scripts that name none count as one.
    void EnableGameUIRdendererAndTouchEvent(bool enable, engine::Object* owner = nullptr);
    void LoadingMode(bool loading);  // windows lie over the loading level
    bool IsUIRootCanvasActiveTouch() const;
    void ShowUIHudLayer(bool show);

    void AddAttachedEffect(BaseEffect* effect);
    void RemoveAttachedEffect(BaseEffect* effect) { attachedEffect.erase(effect); }
    void RemoveAllAttachedEffects();

    // A picture of the next finished frame in the update folder; `luaFunc` gets its path.
    void Screenshot(Text name, engine::script::Function luaFunc);

    bool IsInAdapterList() const { return isInAdapterList; }
    // Both are kept for the scripts, which may write the first one: it stays false.
    bool IsBrokenAutoQuest() const { return false; }
    engine::SceneObject* SoulParticle() const { return nullptr; }

    // The scripts' own: no full-screen window opens, the first unless there is one already.
    bool blocking = false;
    bool isdisconnect = false;

  private:
    static constexpr float cameraGameDepth = 4, cameraLoadingDepth = 999;
    static constexpr int UiEffectCanvasSorting = 200;
    static const std::string mainWindowName, guideWindowName, tipWindowName, commonPopPoolName,
        deadWindowName, netDisconnectName, cashResourceBarName, cashBrigadeBar, uiEffectCanvasName;

    // Opens a window whose place one of the slots or lists already has, by a stand-in. None when there is no such
    // window or when its own hooks have sent it away again.
    template <class F>
    UILoadStatePtr Open(const UILoadStatePtr& standIn, F&& open);
    void TakeCanvas(const engine::Template& canvasTemplate);
    void ShowCanvas();
    engine::Transform* InitUINodeTree(Text canvasName);
    void SetCurrentWindow(UILoadStatePtr window);
    UILoadStatePtr OpenDynamicWindow(Text templateName, Text instanceName, const Arguments& args);
    void Close(Text templateName, bool include);
    bool HideFullWindows();
    void EndCurrent();
    static bool IsGone(const Corvel::UI::UILoadState& window);
    void OnGone(const Corvel::UI::UILoadState& window);
    engine::Routine ReplaceIfGone();
    void ShowToppestPop();
    bool CheckOutClosingList(Text name) { return closingWindowList.erase(name) > 0; }
    engine::Routine CloseLater(bool needCallLuaOnClose, std::string name, float delay, uint32_t token);
    engine::Routine TakeScreenshot(std::string path, std::string name, engine::script::Function luaFunc);

    std::vector<UILoadStatePtr> popWindows;       // the last one is on top
    std::vector<UILoadStatePtr> popAlongWindows;  // in the order of opening
    UILoadStatePtr mainWindow, currentWindow;
    UILoadStatePtr hangingWindow;  // parked behind the current one
    UILoadStatePtr deadWindow;
    bool isInAdapterList = false;
    std::shared_ptr<engine::Template> uiCanvasPrefab;
    engine::OrderedMap<std::string, engine::Ref<engine::Canvas>> canvasRootDic;
    std::map<std::string, uint32_t> closingWindowList;  // each pending close with a token of its own
    uint32_t lastToken = 0;
    std::shared_ptr<Corvel::AbstractResourceLoader> loader;
    engine::Ref<engine::RectTransform> canvasRoot;
    engine::Ref<engine::CanvasGroup> canvasGroupRoot;
    engine::Ref<engine::Camera> uiCamera;
    engine::Ref<engine::RectTransform> uiEffectCanvasTransform;
    std::vector<engine::Ref<engine::Object>> withoutWindows_;  // who wants them off
    int32_t preloadRoleLevel = 0;
    int32_t serverAge = 0;  // seconds
    std::set<BaseEffect*> attachedEffect;
    double progress = 0;
};
