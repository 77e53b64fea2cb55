#pragma once
// Commands to and from the device's own side: log-in, payment, notch. Messages go on to the scripts. It also
// tells them how much of the screen a notch takes, and turns the back key into a wish to leave.

#include <memory>
#include <string>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/platform/screen_orientation.h"
#include "launcher/platform/sdk_adapters.h"

class SDKManager : public VoskSingleton<SDKManager>, public IModuleInitable {
    TARN_TYPE(SDKManager, VoskSingleton, "SDKManager")
  public:
    engine::Routine Init() override;
    double InitProgress() const override { return progress; }

    void ToSDK(const std::string& command, const std::string& param);
    void FromSDK(const std::string& command, const std::string& param);
    void FromSDK(const std::string& msg);          // {"command": "...", "param": "..."}
    void CallFromSDK(const std::string& content);  // its "action" is the command, all of it the parameter
    void CheckSwitchScreen() { ToSDK("AndroidInit", ""); }
    engine::Rect GetSafeArea() const;

    // From the device: the notch's width in pixels, or several with "|" between, of which the widest counts.
    void ScreenAdaptation(const std::string& size);
    void InitView();
    float OffsetX = 90;
    float OffSetRate() const { return offsetRate; }  // the notch's share of the screen's width

    void Update() override;

  private:
    void OnKeyExit();

    double progress = 0;
    std::unique_ptr<ISDK> sdk;
    bool liuHai = false;  // the notch is known: turning the device asks for it anew
    engine::ScreenOrientation screenOrientationKind = engine::ScreenOrientation::Landscape;
    float offsetRate = 0;
};
