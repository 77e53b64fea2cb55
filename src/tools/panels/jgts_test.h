#pragma once
// Tries out the push notifications of the device's own side: each control sends one command, and the answer is shown.
// A control is found by its name, below the panel: a button, or a drop-down, named like what it does, with the input
// that it needs below it.

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/scene/component.h"

namespace engine {
class Text;
}

class JGTSTest : public engine::Component {
    TARN_TYPE(JGTSTest, engine::Component, "JGTSTest")
  public:
    static void Describe(engine::TypeBuilder<JGTSTest>& type);
    static inline int32_t auto_sequence = 0;  // the last one that was used
    engine::Ref<engine::Text> showResult;

    // A text that isn't as it should be is logged, and nothing is sent.
    void SetAlias(const std::string& alias);
    void GetAlias();
    void SetTag(const std::string& tag);
    void AddTag(const std::string& tag);
    void DelTag(const std::string& tag);
    void CheckTag(const std::string& tag);
    void GetAllTags();
    void SetMobileNumber(const std::string& number);
    void GetRegistrationID();
    void ClearNotifications(const std::string& id);  // "-1": all of them
    void SetPushTime(
        const std::string& times);  // "1,3,5|9-21", days and hours; "-1" and "-2" switch it off and on
    void SetSilenceTime(const std::string& fromAndTo);  // "22:30-7:00"
    void RequestPermission();
    void IsNotificationEnabled();
    void GoToAppNotificationSettings();
    void SetPowerSaveMode(int choice);  // 0: on
    void SetLatestNotificationNumber(const std::string& most);
    void AddLocalNotification(const std::string& idTitleContentAndTime);  // "1|Title|Content|1700000000000"
    void RemoveLocalNotification(const std::string& id);

    // From the device
    void onCommandResult(const std::string& message) { Show("onCommandResult", message); }
    void onTagOperatorResult(const std::string& message) { Show("onTagOperatorResult", message); }
    void onCheckTagOperatorResult(const std::string& message) { Show("onCheckTagOperatorResult", message); }
    void onAliasOperatorResult(const std::string& message) { Show("onAliasOperatorResult", message); }
    void onMobileNumberOperatorResult(const std::string& message) {
        Show("onMobileNumberOperatorResult", message);
    }
    void FromSDK(const std::string& command, const std::string& param) {}

    void Started() override;

  private:
    static void ToSDK(std::string_view command, const std::string& param = {});
    void Show(std::string_view kind, const std::string& message);
};
