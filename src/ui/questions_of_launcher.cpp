// What the device's side asks of the windows.

#include "launcher/platform/sdk_adapters.h"
#include "ui/ui_manager.h"

void NoSDK::OnLogin(const std::string&) {
    UIManager::Instance()->Show("LoginAccountPop");
    isLogin = true;
}
