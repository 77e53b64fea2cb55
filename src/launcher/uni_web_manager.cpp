/*
 * Builds the window around a web page from a template and ties its buttons to the single page in
 * `page_`. Init waits for the static data, as the template comes from there, and then calls
 * MakeWindow. The page switches the window on and off through onShown. Until there is a window
 * with an "UrlWin", OpenUrl throws.
 */
#include "launcher/uni_web_manager.h"

#include <stdexcept>

#include "core/bind_singleton.h"
#include "core/log.h"
#include "data/static_data_center.h"
#include "data/static_data_manager.h"
#include "engine/gfx/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/selectable.h"

engine::Routine UniWebManager::Init() {
    progress = 0;
    co_await engine::WaitUntil([] { return StaticDataManager::Instance()->InitProgress() >= 1; });
    const VoskStaticDataCenter* center = StaticDataManager::Instance()->DataCenter();
    // Scripts can call Init too, so an existing window is kept instead of making a second one.
    // Progress reaches 1 even without a template, so nothing waits for a window that won't come.
    if (!uniObj && center && center->uniWebManager) MakeWindow(*center->uniWebManager);
    progress = 1;
}

void UniWebManager::MakeWindow(const engine::Template& window) {
    uniObj = window.Instantiate(Owner());
    urlWin = uniObj->Find("UrlWin");
    if (!urlWin) {
        LogMgr::ErrorParam(LogMgr::UI, "The window for web pages has no \"UrlWin\"");
        // uniObj stays set, so another Init won't try again, and the empty urlWin makes OpenUrl
        // throw.
        return;
    }
    // The method's type is left open because CloseUrl returns nothing and the others a bool. A
    // missing button is logged, and the rest are still connected.
    const auto listen = [this](std::string_view path, auto method) {
        const engine::SceneObject* object = urlWin->Find(path);
        auto* button = object ? object->GetComponent<engine::Button>() : nullptr;
        if (button) {
            button->onClick.Add({this, [this, method] { (this->*method)(); }});
        } else {
            LogMgr::ErrorParam(LogMgr::UI, "The window for web pages has no button \"{0}\"", path);
        }
    };
    listen("bg/BtnBack", &UniWebManager::UrlGoBack);
    listen("bg/BtnForward", &UniWebManager::UrlGoForward);
    listen("bg/BtnReload", &UniWebManager::UrlReload);
    listen("bg/BtnCloseUrl", &UniWebManager::CloseUrl);
    constexpr int beforeAllElse = 3000;
    const engine::SceneObject* camera = urlWin->Find("Camera");
    if (auto* drawn = camera ? camera->GetComponent<engine::Camera>() : nullptr) drawn->depth = beforeAllElse;
    page_.onShown = {this, &UniWebManager::ShowWindow};
    // The window stays hidden until the page asks for it.
    ShowWindow(false);
}

void UniWebManager::ShowWindow(bool isShown) {
    if (urlWin) urlWin->SetActive(isShown);
}

void UniWebManager::OpenUrl(const std::string& url, float, float, float, float, const Function& commpleteCall,
                            const Function& coloseCall) {
    if (!urlWin) throw std::logic_error("the content has no window for web pages");
    engine::Log("WebView");
    // When the page refuses to open, that is only logged; the script gets no exception as it does
    // without a window.
    if (!page_.Open(*uniObj, url, commpleteCall, coloseCall)) engine::LogError("已经存在网页");
}

// The result is true whatever the page did, so it doesn't tell whether there was a page to go back
// to.
bool UniWebManager::UrlGoBack() {
    page_.GoBack();
    return true;
}

bool UniWebManager::UrlGoForward() {
    page_.GoForward();
    return true;
}

bool UniWebManager::UrlReload() {
    page_.Reload();
    return true;
}

void BindUniWebManager(engine::script::Binder& binder) {
    using T = UniWebManager;
    // Init is a routine, so a script's call has to start it on the object.
    BindSingleton<T>(binder)
        .Method("Init", [](T& self) { self.StartRoutine(self.Init()); })
        .Methods<&T::OpenUrl>()
        .TakesNil()
        .Methods<&T::InitProgress, &T::CloseUrl, &T::UrlIsOpen, &T::UrlGoBack, &T::UrlGoForward,
                 &T::UrlReload, &T::OnEnterGame, &T::OnLeaveGame, &T::OnSceneFinished, &T::OnSceneUnloaded,
                 &T::OnSceneLoaded>();
}
