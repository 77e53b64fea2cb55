#pragma once
// A web page over the game, shown by the device's own layer. A desktop has none: there the page comes as plain text
// and pictures, without its looks, links and scripts (plain_page.h). One that has nothing of that ends with the
// status 0, as one does that can't be fetched.

#include "engine/base/callback.h"
#include "engine/platform/screen_orientation.h"
#include "engine/scene/component.h"

struct PagePart;

class WebView : public engine::Component {
    TARN_TYPE(WebView, engine::Component, "WebView")
  public:
    void LeaveFree(float pixels);  // at the screen's lower edge; it covers the rest
    void Show(float seconds);
    void Hide(float seconds);

    void Load(const std::string& url);
    void Reload();
    void GoBack();
    void GoForward();
    bool CanGoBack() const { return page_ > 0; }
    bool CanGoForward() const { return page_ + 1 < pages_.size(); }
    static bool CloseLatest();  // as the player wants it by a key; false when there is no page

    engine::Event<int, const std::string&> onPageFinished;  // HTTP status, address
    engine::Callback<bool()> onShouldClose;                 // the player closes it; false keeps it open
    engine::Event<> onOrientationChanged;

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

  private:
    void SwitchCanvas(bool on);
    void Open();
    engine::Routine Fetch(std::string url);
    void ShowParts(const std::vector<PagePart>& parts);
    engine::Routine LoadPicture(engine::Ref<engine::SceneObject> place, std::string address);
    void Resized();

    static inline std::vector<WebView*> open_;  // those that are active
    bool isShown_ = false, isLoading_ = false;
    std::vector<std::string> pages_;
    size_t page_ = 0;
    engine::RoutineHandle fetching_;
    engine::ScreenOrientation orientation_ = engine::GetScreenOrientation();
    engine::Ref<engine::SceneObject> canvas_, sheet_, content_;
};
