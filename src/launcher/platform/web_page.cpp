/*
 * Keeps at most one WebView for its owner and links its events to two script functions. Open
 * creates the view and sets all state before loading; PageFinished reports the result; Close and
 * Drop take the view down, with and without telling the script. Script functions can call back
 * into this object at any time, so state is copied or cleared before they run.
 */
#include "launcher/platform/web_page.h"

#include "engine/base/console.h"
#include "engine/scene/scene_object.h"
#include "engine/web/http.h"
#include "launcher/platform/web_view.h"

namespace {

constexpr float fadeSeconds = 0.4f;
constexpr float barAtFirst = 100, barOnceTurned = 50;  // pixels for the buttons below the page

void Tell(const engine::script::Function& function) {
    engine::CallGuarded("A web page's end", [&] { function.Call(); });
}

}  // namespace

bool WebPage::Open(engine::SceneObject& parent, const std::string& url, const Function& opened,
                   const Function& closed) {
    // The reference is empty but the script still waits for its end. That function may open a page
    // itself, which is why the check for an open one comes after.
    if (!curUrlObj && urlCloseBcall) Close();  // the last one went with its parent
    if (curUrlObj) return false;
    if (!parent.IsActiveInHierarchy()) {
        engine::LogError("{0} isn't active, so it can't hold a web page", parent.name);
        return false;
    }
    auto* view = engine::SceneObject::Create("WebView", &parent)->AddComponent<WebView>();
    curUrlObj = view;
    view->onPageFinished.Add(
        {owner_, [this](int status, const std::string& address) { PageFinished(status, address); }});
    view->onShouldClose = {owner_, [this] {
                               engine::Log("OnUrlClose  : true");
                               Close();
                               return true;
                           }};
    // Once the screen has been turned, the smaller bar stays for the rest of this view's life.
    view->onOrientationChanged.Add({owner_, [view] { view->LeaveFree(barOnceTurned); }});
    view->LeaveFree(barAtFirst);
    view->Show(fadeSeconds);
    isOpening = true;
    urlOpenBcall = opened;
    urlCloseBcall = closed;
    onShown(true);
    view->Load(url);
    return true;
}

void WebPage::PageFinished(int status, const std::string& url) {
    constexpr int ok = 200;
    engine::Log("success : {0}", engine::WithoutQuery(url));
    engine::Log("statusCode : {0}", status);
    engine::Log("urlOpenBcall : {0}", urlOpenBcall ? "function" : "");
    if (status != ok) engine::LogError("Something wrong in webview loading: {0}", status);
    if (status == ok && urlOpenBcall) engine::Log("Open  : true");
    const engine::Ref<WebView> view = curUrlObj;
    // Calls a copy, since the script may close the page from within and Drop empties the member.
    engine::CallGuarded("A web page's begin", [&] { Function(urlOpenBcall).Call(status == ok); });
    // A page that failed is closed at once, so the script hears opened(false) and then closed.
    if (status != ok && curUrlObj == view) Close();  // else the script has opened another one
}

void WebPage::Close() {
    // Copied first because Drop clears it, and called last so that the function finds no page and
    // can open the next one.
    const Function closed = urlCloseBcall;
    Drop();
    Tell(closed);
}

void WebPage::Drop() {
    isOpening = false;
    urlOpenBcall = urlCloseBcall = {};
    // The member is emptied before the view is taken down, so IsOpen is already false for whoever
    // is called meanwhile.
    if (const engine::Ref<WebView> view = std::exchange(curUrlObj, nullptr)) {
        view->Hide(fadeSeconds);
        view->onPageFinished.Clear();
        view->Owner()->Destroy();
    }
    // Comes even if there was no page, so listeners must bear hearing false twice.
    onShown(false);
}

void WebPage::GoBack() {
    if (!curUrlObj) return;
    if (curUrlObj->CanGoBack()) {
        curUrlObj->GoBack();
    } else {
        Close();
    }
}

void WebPage::GoForward() {
    if (curUrlObj && curUrlObj->CanGoForward()) curUrlObj->GoForward();
}

void WebPage::Reload() {
    if (curUrlObj) curUrlObj->Reload();
}
