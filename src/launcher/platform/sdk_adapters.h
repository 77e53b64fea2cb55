#pragma once
// The way to the device's own side, which knows log-in, payment, permissions and the shape of the screen.

#include <string>
#include <string_view>

#include "engine/base/maths.h"

// The layer of the device that hosts the game. It answers by calling the launcher and the SDKManager.
class DeviceActivity {
  public:
    virtual ~DeviceActivity() = default;
    virtual void FromGame(std::string_view command, std::string_view parameter) = 0;
    virtual void SetScreenBrightness(float share) {}  // below 0: as the player has set the device
};

class ISDK {
  public:
    virtual ~ISDK() = default;
    virtual void ToSDK(const std::string& command, const std::string& param) = 0;
    virtual void FromSDK(const std::string& command, const std::string& param) = 0;
    virtual engine::Rect GetSafeArea() const = 0;
};

class AndroidSDK : public ISDK {
  public:
    // On a desktop a stand-in that grants everything (desktop_activity.cpp).
    static DeviceActivity& GetAndoidObject();

    void ToSDK(const std::string& command, const std::string& param) override;
    void FromSDK(const std::string& command, const std::string& param) override;
    engine::Rect GetSafeArea() const override;

  private:
    void TakeSafeArea(const std::string& param);
    engine::Vec2 inset{0, 0};  // what the notch takes from each side
};

class IPhoneSDK : public ISDK {
  public:
    void ToSDK(const std::string&, const std::string&) override {}
    void FromSDK(const std::string& command, const std::string& param) override;
    engine::Rect GetSafeArea() const override;
};

// For devices without such a layer: the scripts answer themselves, and a window asks for the account.
class NoSDK : public ISDK {
  public:
    void ToSDK(const std::string& command, const std::string& param) override;
    void FromSDK(const std::string& command, const std::string& param) override;
    engine::Rect GetSafeArea() const override;

    void Init() {}
    void PopLoginUI() {}
    void OnLogin(const std::string& json);  // ui/questions_of_launcher.cpp
    void OnLogout(const std::string& json) { isLogin = false; }
    bool IsLogin() const { return isLogin; }

  private:
    bool isLogin = false;
};
