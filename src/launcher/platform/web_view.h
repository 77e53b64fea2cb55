#pragma once
// A web page over the game, shown by the device's own layer. Where there is none, no page loads: each one finishes
// with the status 0.

#include <functional>

#include "engine/base/callback.h"
#include "engine/scene/component.h"

class WebView : public engine::Component {
    TARN_TYPE(WebView, engine::Component, "WebView")
  public:
    engine::Rect frame;  // pixels
    void Show(float seconds) { isShown_ = true; }
    void Hide(float seconds) { isShown_ = false; }
    bool IsShown() const { return isShown_; }

    void Load(const std::string& url);
    void Reload();
    void GoBack();
    void GoForward();
    bool CanGoBack() const { return page_ > 0; }
    bool CanGoForward() const { return page_ + 1 < pages_.size(); }

    engine::Event<int, const std::string&> onPageFinished;  // HTTP status, address
    engine::Callback<bool()> onShouldClose;                 // the player closes it; false keeps it open
    engine::Event<> onOrientationChanged;

    // The device: shows the page and answers with its status.
    static inline std::function<int(const std::string& url)> device;

  private:
    void Open();

    std::vector<std::string> pages_;
    size_t page_ = 0;
    bool isShown_ = false;
};
