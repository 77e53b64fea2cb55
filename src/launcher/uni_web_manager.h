#pragma once
// Shows one web page at a time inside the game, with buttons to go back and forward, to load it anew and to close it.
// They come from the static data centre's `uniWebManager`; without it no page can be opened, since nobody could close
// it.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "launcher/platform/web_page.h"

namespace engine {
class Template;
}

class UniWebManager : public VoskSingleton<UniWebManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(UniWebManager, VoskSingleton, "UniWebManager")
  public:
    using Function = engine::script::Function;

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }

    // commpleteCall(isThere) when the page has loaded or failed, coloseCall() when it goes. It covers the screen but for
    // the buttons, whatever rectangle is given.
    void OpenUrl(const std::string& url, float x, float y, float w, float h, const Function& commpleteCall,
                 const Function& coloseCall);
    void CloseUrl() { page_.Close(); }
    bool UrlIsOpen() const { return page_.IsOpen(); }
    bool UrlGoBack();  // closes it on its first page
    bool UrlGoForward();
    bool UrlReload();

  private:
    void MakeWindow(const engine::Template& window);
    void ShowWindow(bool isShown);

    double progress = 0;
    engine::Ref<engine::SceneObject> uniObj, urlWin;
    WebPage page_{this};
};
