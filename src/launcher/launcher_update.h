#pragma once
// The first component of the program: it brings the installation up to date, hands over to GameStart on its
// own scene object and shows how far start-up is. It lives as long as the program.

#include <string>

#include "engine/base/callback.h"
#include "engine/scene/component.h"

namespace TarnGame::Launcher {

class LauncherUpdate : public engine::Component {
    TARN_TYPE(LauncherUpdate, engine::Component, "TarnGame.Launcher.LauncherUpdate")
  public:
    static LauncherUpdate* GetInstance() { return m_instance.Get(); }
    static bool IsMainThread();  // any thread

    // The installed package: its version ("v1.0") and kind, which is empty for a full package.
    struct GameConfig {
        std::string version;
        std::string pack;
    };
    // What the server says of the versions that are out.
    struct WhiteListConfig {
        std::string arraign;  // the one that a store is reviewing
    };

    float progress = 0;       // of start-up, up to 1
    bool isInitGame = false;  // from the hand-over until the log-in
    bool IsArraign = false;   // this package is under review
    GameConfig m_packageConfig;
    WhiteListConfig whiteList;

    // Fetches an add-on bundle ahead of the others. One of the two is called, with a text for the log.
    using AddonAnswer = engine::Callback<void(const std::string&)>;
    void AddUpdateAddonResource(std::string_view bundleName, AddonAnswer successCall, AddonAnswer failCall);

    void Created() override { m_instance = this; }
    void Started() override;
    void Update() override;

  private:
    engine::Routine HandOver();

    static inline engine::Ref<LauncherUpdate> m_instance;
};

}  // namespace TarnGame::Launcher
