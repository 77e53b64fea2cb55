/*
 * Makes the window classes callable from scripts. BindWindows is the entry: it has BindModule
 * register the load state and the UI module, then BindControllers the window controllers, and
 * finally registers UIManager itself as a singleton. Ordinary members go in as pointers; a cast
 * picks one of several overloads, and a lambda adapts a signature that scripts can't use directly.
 * Values listed after a method belong to its last parameters, for calls that leave them out.
 */
#include "core/bind_singleton.h"
#include "effects/base_effect.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_bridge.h"
#include "ui/window/ui_controller_plus.h"
#include "ui/window/ui_module.h"

using engine::script::Binder;
using Arguments = engine::script::Arguments;

namespace {

// Both classes here get their dotted script names spelled out, so scripts depend on these strings
// and not on the C++ names.
void BindModule(Binder& binder) {
    using namespace Corvel::UI;
    using S = UILoadState;
    // DoCallback is registered apart from ForceHide because it needs a default, an empty list of
    // arguments, which the Methods list has no room for.
    binder.Class<S>("Corvel.UI.UILoadState")
        .Fields<&S::TemplateName, &S::InstanceName, &S::UIWindow, &S::IsLoading, &S::IsStaticUI,
                &S::IsDelayDestroy, &S::closeTime, &S::closeName, &S::playerCameraEnable, &S::canvasRoot,
                &S::OpenWhenFinish, &S::HideWhenFinish>()
        .Methods<&S::ForceHide>()
        .Method("DoCallback", &S::DoCallback, Arguments());
    using M = UIModule;  // has templates of these names, so Overload can't pick them
    using Name = const std::string&;
    // CloseWindow is registered twice under one name, once for a flag with a window's name and
    // once for a type. The casts say which member is meant, as the bare name would be ambiguous.
    // LoadingUICount has a setter and can be written; UIWindows has only a getter, whose
    // spelled-out reference type keeps it from copying the whole collection at each read.
    binder.Class<M>("Corvel.UI.UIModule")
        .StaticProperty("Instance", &M::Instance)
        .Method("OpenWindow", &M::OpenWindow, Arguments())
        .Method("CloseWindow", static_cast<void (M::*)(bool, Name)>(&M::CloseWindow))
        .Method("CloseWindow", static_cast<void (M::*)(const engine::TypeInfo&)>(&M::CloseWindow))
        .Method("ToggleWindow", static_cast<void (M::*)(Name, const Arguments&)>(&M::ToggleWindow),
                Arguments())
        .Method("LoadWindow", &M::LoadWindow, Arguments())
        .Method("OpenDynamicWindow", &M::OpenDynamicWindow, Arguments())
        .Method("IsOpen", static_cast<bool (M::*)(Name) const>(&M::IsOpen))
        .Method("ReloadWindow",
                [](M& self, Name name, engine::Callback<void()> done) {
                    // A script gets a plain bool instead of the routine: whether the reload is
                    // still running when the call returns. The end itself is reported through
                    // done.
                    return self.ReloadWindow(name, std::move(done)).IsRunning();
                })
        .TakesNil()
        .Method(
            "CallUI",
            [](M& self, Name name, const M::WindowCallback& callback, const Arguments& args) {
                // Whatever CallUI returns is dropped here, so scripts get no result.
                self.CallUI(name, callback, args);
            },
            Arguments())
        .Method("CallDynamicUI", &M::CallDynamicUI, Arguments())
        .Methods<&M::IsLoad, &M::DestroyWindow, &M::DestroyAllWindows, &M::CheckAndDestroyDelayDestroy>()
        .Property(
            "UIWindows", [](const M& self) -> const auto& { return self.UIWindows; })
        .Property("LoadingUICount", &M::LoadingUICount, &M::SetLoadingUICount)
        .StaticField("OnInitEvent", &M::OnInitEvent)
        .StaticField("OnOpenEvent", &M::OnOpenEvent)
        .StaticField("OnCloseEvent", &M::OnCloseEvent);
}

// A controller's life cycle, its search functions and the subwindows of UIControllerPlus are
// opened to scripts here; only BeforeOpen and GetControl need adapting.
void BindControllers(Binder& binder) {
    using T = Corvel::UI::UIController;
    // GetControl is wrapped to fix the one signature that takes the type as a value. Its defaults,
    // nullptr and true, belong to root and isLog, so a script may pass just a type and a path.
    binder.Class<T>()
        .Methods<&T::OnInit, &T::OnOpen, &T::OnClose, &T::CleanVar, &T::OnUninit, &T::ForceHide,
                 &T::ApplyOpenState, &T::ApplyCloseState, &T::HideWindowByTransforming, &T::FindGameObject,
                 &T::DFSFindObject, &T::DestroyGameObjectChildren>()
        .Method("BeforeOpen",
                [](T& self, const Arguments& args, engine::Callback<void()> doOpen) {
                    // The inner lambda holds its own copy of doOpen, so the callback stays valid
                    // if the controller calls it only after this call has returned.
                    self.BeforeOpen(args, [doOpen] { doOpen(); });
                })
        .Method(
            "GetControl",
            [](const T& self, const engine::TypeInfo& type, const std::string& path,
               const engine::Transform* root,
               bool isLog) { return self.GetControl(type, path, root, isLog); },
            nullptr, true)
        .Fields<&T::UITemplateName, &T::UIName>()
        .Property("IsOpenning", &T::IsOpenning);
    using P = UIControllerPlus;
    // OpenSubWindow stands alone for its default of empty arguments; the others take exactly what
    // they declare.
    binder.Class<P>()
        .Method("OpenSubWindow", &P::OpenSubWindow, Arguments())
        .Methods<&P::CloseSubWindow, &P::CloseAllSubWindows, &P::FindSubWindow, &P::StartUpdate,
                 &P::StopUpdate>();
}

}  // namespace

void BindWindows(Binder& binder) {
    BindModule(binder);
    BindControllers(binder);
    using T = UIManager;
    // The default for the last parameter of Hide, CloseCurrent and Dismiss. As a named std::string
    // it gives the binder that type, where a bare literal would be a character array.
    const std::string any;
    // Init is a routine, so the lambda starts it on the manager, and the script goes on without
    // waiting for its end. IsBrokenAutoQuest has a setter that ignores its value: a script may
    // assign to it, but what it reads still comes from the manager. A method with a new trailing
    // parameter has to move out of the Methods list if scripts are to leave that parameter out.
    BindSingleton<T>(binder)
        .Method("OpenWindow", &T::OpenWindow, Arguments())
        .Method("CloseWindow", &T::CloseWindow, 0.0f)
        .Methods<&T::IsLoad, &T::IsOpen, &T::HideAllWindows, &T::HideAll, &T::CanOpenWindow,
                 &T::HasFullWindow, &T::CurrentFullWindowIsSpecialWindow,
                 &T::CurrentPresentWindowIsSpecialWindow>()
        .Method("Show", &T::Show, Arguments())
        .Method("ShowNext", &T::ShowNext, Arguments())
        .Method("Hide", &T::Hide, any)
        .Method("CloseCurrent", &T::CloseCurrent, any)
        .Method("Present", &T::Present, Arguments())
        .Method("PresentInclusive", &T::PresentInclusive, Arguments())
        .Method("Dismiss", &T::Dismiss, any)
        .Methods<&T::DismissPrecisely, &T::DismissInclusive, &T::DismissInclusivePrecisely, &T::IsPoping,
                 &T::IsPresent, &T::HasPoping, &T::PreloadMain, &T::ShowMain, &T::HideMain, &T::CloseMain,
                 &T::IsMainShow, &T::IsMainHideWhenFinish>()
        .Method("ShowGuide", &T::ShowGuide, Arguments())
        .Method("ShowTipWindow", &T::ShowTipWindow, Arguments())
        .Method("ShowCommonPopPoolWindow", &T::ShowCommonPopPoolWindow, Arguments())
        .Method("ShowDeadWindow", &T::ShowDeadWindow, Arguments())
        .Methods<&T::HideGuide, &T::HideTipWindow, &T::HideCommonPopPoolWindow, &T::HideDeadWindow,
                 &T::WarmUp, &T::IsWarmupFinished, &T::SetServerAge, &T::SetPreloadRoleLevel,
                 &T::GetPreloadRoleLevel, &T::Screenshot, &T::GetRootTransform, &T::GetRootByTemplateName,
                 &T::SetSelectedGameObject, &T::LoadingMode, &T::IsUIRootCanvasActiveTouch,
                 &T::ShowUIHudLayer, &T::AddAttachedEffect, &T::RemoveAttachedEffect,
                 &T::RemoveAllAttachedEffects, &T::ReportPreloadAssets>()
        .Method("EnableGameUIRdendererAndTouchEvent", &T::EnableGameUIRdendererAndTouchEvent, nullptr)
        .Method("Init", [](T& self) { self.StartRoutine(self.Init()); })
        .Properties<&T::InitProgress, &T::CanvasRoot, &T::CanvasGroupRoot, &T::UICamera,
                    &T::UiEffectCanvasTransform, &T::IsInAdapterList, &T::SoulParticle>()
        .Property("IsBrokenAutoQuest", &T::IsBrokenAutoQuest, [](T&, bool) {})
        .Fields<&T::blocking, &T::isdisconnect>()
        .TakesNil();
}
