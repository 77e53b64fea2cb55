#include "tools/panels/jgts_test.h"

#include "core/log.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "engine/script/binder.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "launcher/platform/sdk_adapters.h"

namespace {

// What the commands take. The device knows the fields by these names.

struct jg_setAlias {
    static void Describe(engine::TypeBuilder<jg_setAlias>& type) {
        type.Fields<&jg_setAlias::sequence, &jg_setAlias::alia>();
    }
    int32_t sequence;
    std::string alia;
};

struct jg_getAlias {
    static void Describe(engine::TypeBuilder<jg_getAlias>& type) { type.Fields<&jg_getAlias::sequence>(); }
    int32_t sequence;
};

struct jg_setTag {
    static void Describe(engine::TypeBuilder<jg_setTag>& type) {
        type.Fields<&jg_setTag::sequence, &jg_setTag::tag>();
    }
    int32_t sequence;
    std::string tag;
};

struct jg_setMobileNumber {
    static void Describe(engine::TypeBuilder<jg_setMobileNumber>& type) {
        type.Fields<&jg_setMobileNumber::sequence, &jg_setMobileNumber::mobile_number>();
    }
    int32_t sequence;
    std::string mobile_number;
};

struct jg_clearNotifications {
    static void Describe(engine::TypeBuilder<jg_clearNotifications>& type) {
        type.Fields<&jg_clearNotifications::clear_all, &jg_clearNotifications::notificationId>();
    }
    int32_t clear_all;
    int64_t notificationId;
};

struct jg_setPushTime {
    static void Describe(engine::TypeBuilder<jg_setPushTime>& type) {
        type.Fields<&jg_setPushTime::week, &jg_setPushTime::startHour, &jg_setPushTime::endHour>();
    }
    int32_t week;  // a bit for each day
    int32_t startHour, endHour;
};

struct jg_setSilenceTime {
    static void Describe(engine::TypeBuilder<jg_setSilenceTime>& type) {
        using T = jg_setSilenceTime;
        type.Fields<&T::startHour, &T::startMinute, &T::endHour, &T::endMinute>();
    }
    int32_t startHour, startMinute, endHour, endMinute;
};

struct jg_setPowerSaveMode {
    static void Describe(engine::TypeBuilder<jg_setPowerSaveMode>& type) {
        type.Fields<&jg_setPowerSaveMode::enable>();
    }
    bool enable;
};

struct jg_setLatestNotificationNumber {
    static void Describe(engine::TypeBuilder<jg_setLatestNotificationNumber>& type) {
        type.Fields<&jg_setLatestNotificationNumber::maxNum>();
    }
    int32_t maxNum;
};

struct jg_addLocalNotification {
    static void Describe(engine::TypeBuilder<jg_addLocalNotification>& type) {
        using N = jg_addLocalNotification;
        type.Fields<&N::builderId, &N::title, &N::content, &N::extras, &N::notificationId,
                    &N::broadCastTime>();
    }
    int32_t builderId;
    std::string title, content, extras;
    int64_t notificationId, broadCastTime;
};

struct jg_removeLocalNotification {
    static void Describe(engine::TypeBuilder<jg_removeLocalNotification>& type) {
        type.Fields<&jg_removeLocalNotification::notificationId>();
    }
    int64_t notificationId;
};

void Refuse(std::string_view text, std::string_view expected) {
    engine::LogError("\"{0}\" isn't {1}: nothing is sent", text, expected);
}

// The numbers between the separators, which must stand there in their order.
std::optional<std::vector<int32_t>> ReadNumbers(std::string_view text, std::string_view separators) {
    std::vector<int32_t> numbers;
    for (size_t i = 0; i <= separators.size(); ++i) {
        const size_t end = i < separators.size() ? text.find(separators[i]) : text.size();
        if (end == std::string_view::npos) return std::nullopt;
        const auto number = engine::ParseNumber<int32_t>(text.substr(0, end));
        if (!number) return std::nullopt;
        numbers.push_back(*number);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return numbers;
}

std::optional<jg_setPushTime> ReadPushTime(std::string_view times) {
    if (times == "-1") return jg_setPushTime{0, 0, 0};
    if (times == "-2") return jg_setPushTime{-1, 0, 0};
    const std::vector<std::string_view> parts = engine::Split(times, '|');
    const auto hours = parts.size() == 2 ? ReadNumbers(parts[1], "-") : std::nullopt;
    if (!hours) return std::nullopt;
    uint32_t week = 0;
    for (const std::string_view text : engine::Split(parts[0], ',')) {
        const auto day = engine::ParseNumber<int32_t>(text);
        if (!day) return std::nullopt;
        week |= 1u << (*day & 31);
    }
    return jg_setPushTime{static_cast<int32_t>(week), (*hours)[0], (*hours)[1]};
}

// What a control does, by its name.
struct Operation {
    std::string_view name;
    void (*call)(JGTSTest& panel, const std::string& input);
};

template <auto method>
constexpr Operation On() {
    return {engine::MemberName<method>(), [](JGTSTest& panel, const std::string& input) {
                if constexpr (std::is_invocable_v<decltype(method), JGTSTest&, const std::string&>) {
                    (panel.*method)(input);
                } else {
                    (panel.*method)();
                }
            }};
}

using T = JGTSTest;
constexpr Operation operations[] = {
    On<&T::SetAlias>(),
    On<&T::GetAlias>(),
    On<&T::SetTag>(),
    On<&T::AddTag>(),
    On<&T::DelTag>(),
    On<&T::CheckTag>(),
    On<&T::GetAllTags>(),
    On<&T::SetMobileNumber>(),
    On<&T::GetRegistrationID>(),
    On<&T::ClearNotifications>(),
    On<&T::SetPushTime>(),
    On<&T::SetSilenceTime>(),
    On<&T::RequestPermission>(),
    On<&T::IsNotificationEnabled>(),
    On<&T::GoToAppNotificationSettings>(),
    On<&T::SetLatestNotificationNumber>(),
    On<&T::AddLocalNotification>(),
    On<&T::RemoveLocalNotification>(),
};

}  // namespace

void JGTSTest::Describe(engine::TypeBuilder<JGTSTest>& type) {
    type.Fields<&JGTSTest::showResult>();
}

void JGTSTest::Started() {
    for (const Operation& operation : operations) {
        const engine::SceneObject* control = Owner()->FindDeep(operation.name);
        auto* button = control ? control->GetComponentInChildren<engine::Button>(true) : nullptr;
        if (!button) continue;
        const engine::Ref input = control->GetComponentInChildren<engine::InputField>(true);
        button->onClick.Add({this, [this, input, &operation] {
                                 operation.call(*this, input ? input->GetText() : std::string());
                             }});
    }
    const engine::SceneObject* mode = Owner()->FindDeep("SetPowerSaveMode");
    if (auto* choice = mode ? mode->GetComponentInChildren<engine::Dropdown>(true) : nullptr)
        choice->onValueChanged.Add(this, &JGTSTest::SetPowerSaveMode);
}

void JGTSTest::ToSDK(std::string_view command, const std::string& param) {
    engine::Log("{0} --> {1}", command, param);
    AndroidSDK::GetAndoidObject().FromGame(command, param);
}

void JGTSTest::SetAlias(const std::string& alias) {
    ToSDK("jg_setAlias", engine::ToJson(jg_setAlias{++auto_sequence, alias}));
}

void JGTSTest::GetAlias() {
    ToSDK("jg_getAlias", engine::ToJson(jg_getAlias{++auto_sequence}));
}

void JGTSTest::SetTag(const std::string& tag) {
    ToSDK("jg_setTag", engine::ToJson(jg_setTag{++auto_sequence, tag}));
}

void JGTSTest::AddTag(const std::string& tag) {
    ToSDK("jg_addAlias", engine::ToJson(jg_setTag{++auto_sequence, tag}));
}

void JGTSTest::DelTag(const std::string& tag) {
    ToSDK("jg_delAlias", engine::ToJson(jg_setTag{++auto_sequence, tag}));
}

void JGTSTest::CheckTag(const std::string& tag) {
    ToSDK("jg_checkTag", engine::ToJson(jg_setTag{++auto_sequence, tag}));
}

void JGTSTest::GetAllTags() {
    ToSDK("jg_getAllTags", engine::ToJson(jg_getAlias{++auto_sequence}));
}

void JGTSTest::SetMobileNumber(const std::string& number) {
    ToSDK("jg_setMobileNumber", engine::ToJson(jg_setMobileNumber{++auto_sequence, number}));
}

void JGTSTest::GetRegistrationID() {
    ToSDK("jg_getRegistrationID");
}

void JGTSTest::ClearNotifications(const std::string& id) {
    const auto number = engine::ParseNumber<int64_t>(id);
    if (!number) return Refuse(id, "a notification's number");
    const bool isAll = *number == -1;
    ToSDK("jg_clearNotifications", engine::ToJson(jg_clearNotifications{isAll, isAll ? 0 : *number}));
}

void JGTSTest::SetPushTime(const std::string& times) {
    const auto read = ReadPushTime(times);
    if (!read) return Refuse(times, "a list of days and two hours such as 1,3,5|9-21");
    ToSDK("jg_setPushTime", engine::ToJson(*read));
}

void JGTSTest::SetSilenceTime(const std::string& fromAndTo) {
    const auto read = ReadNumbers(fromAndTo, ":-:");
    if (!read) return Refuse(fromAndTo, "two times such as 22:30-7:00");
    ToSDK("jg_setSilenceTime",
          engine::ToJson(jg_setSilenceTime{(*read)[0], (*read)[1], (*read)[2], (*read)[3]}));
}

void JGTSTest::RequestPermission() {
    ToSDK("jg_requestPermission");
}

void JGTSTest::IsNotificationEnabled() {
    ToSDK("jg_isNotificationEnabled");
}

void JGTSTest::GoToAppNotificationSettings() {
    ToSDK("jg_goToAppNotificationSettings");
}

void JGTSTest::SetPowerSaveMode(int choice) {
    engine::Log("Dropdown value={0}", choice);
    ToSDK("jg_setPowerSaveMode", engine::ToJson(jg_setPowerSaveMode{choice == 0}));
}

void JGTSTest::SetLatestNotificationNumber(const std::string& most) {
    const auto number = engine::ParseNumber<int32_t>(most);
    if (!number) return Refuse(most, "a number");
    ToSDK("jg_setLatestNotificationNumber", engine::ToJson(jg_setLatestNotificationNumber{*number}));
}

void JGTSTest::AddLocalNotification(const std::string& idTitleContentAndTime) {
    const std::vector<std::string_view> parts = engine::Split(idTitleContentAndTime, '|');
    const auto id = engine::ParseNumber<int64_t>(parts[0]);
    const auto time = parts.size() == 4 ? engine::ParseNumber<int64_t>(parts[3]) : std::nullopt;
    if (!id || !time)
        return Refuse(idTitleContentAndTime, "a notification such as 1|Title|Content|1700000000000");
    ToSDK("jg_setSilenceTime");
    ToSDK("jg_addLocalNotification", engine::ToJson(jg_addLocalNotification{
                                         0, std::string(parts[1]), std::string(parts[2]), "", *id, *time}));
}

void JGTSTest::RemoveLocalNotification(const std::string& id) {
    const auto number = engine::ParseNumber<int64_t>(id);
    if (!number) return Refuse(id, "a notification's number");
    ToSDK("jg_removeLocalNotification", engine::ToJson(jg_removeLocalNotification{*number}));
}

void JGTSTest::Show(std::string_view kind, const std::string& message) {
    engine::Log("[{0}]{1}", kind, message);
    if (showResult) showResult->SetText(message);
}

void BindPushPanel(engine::script::Binder& binder) {
    binder.Class<JGTSTest>()
        .Methods<&JGTSTest::onCommandResult, &JGTSTest::onTagOperatorResult,
                 &JGTSTest::onCheckTagOperatorResult, &JGTSTest::onAliasOperatorResult,
                 &JGTSTest::onMobileNumberOperatorResult>();
}
