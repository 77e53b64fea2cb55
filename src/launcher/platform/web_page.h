#pragma once
// The web page of a component that shows one at a time. It tells the scripts whether the page has loaded (`opened`) and
// once when it goes (`closed`), whoever closed it.

#include "engine/base/callback.h"
#include "engine/base/ref.h"
#include "engine/script/handles.h"

namespace engine {
class Component;
class SceneObject;
}  // namespace engine

class WebView;

class WebPage {
  public:
    using Function = engine::script::Function;

    explicit WebPage(engine::Component* owner) : owner_(owner) {}

    // Below `parent`. False when there is a page already; then that one stays.
    bool Open(engine::SceneObject& parent, const std::string& url, const Function& opened,
              const Function& closed);
    void Close();  // also tells whoever still waits for the end of a page that went with its parent
    void Drop();   // without telling anybody
    bool IsOpen() const { return curUrlObj && isOpening; }

    void GoBack();  // closes it on its first page
    void GoForward();
    void Reload();

    engine::Callback<void(bool)> onShown;  // whether there is a page; comes before the scripts hear

  private:
    void PageFinished(int status, const std::string& url);

    engine::Component* owner_;
    bool isOpening = false;
    Function urlOpenBcall, urlCloseBcall;
    engine::Ref<WebView> curUrlObj;
};
