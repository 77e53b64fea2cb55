/*
 * Signs texts with the salt and sends requests to the data-check service. Started reports the
 * first start by itself, once the launcher, the salt and both ids are there, and remembers that in
 * the saved settings. Scripts reach the signatures and the requests through the binding at the
 * end. SendActiveAction and OnSendActionUrl run as routines and only log the answer, while HttpGet
 * blocks its caller and returns the body.
 */
#include "launcher/action_record_manager.h"

#include "core/app_const.h"
#include "core/bind_singleton.h"
#include "engine/base/clock.h"
#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/web/http.h"
#include "launcher/launcher_update.h"

using TarnGame::Launcher::LauncherUpdate;

namespace {

constexpr std::string_view sentKey = "ActiveState";

std::string Salt() {
    return engine::Settings::Text("dataCheckSalt");
}

// Who reads a signature made without the salt could make any other himself.
std::string Sign(std::string_view before, std::string_view behind) {
    const std::string salt = Salt();
    if (!salt.empty()) return engine::Md5Hex(engine::Format("{0}{1}{2}", before, salt, behind));
    // The exchange hands back the old value, so the error is logged at the first call without a
    // salt and not again.
    if (static bool isSaid = false; !std::exchange(isSaid, true)) {
        engine::LogError("Nothing is signed: neither ip_config.json nor a setting has dataCheckSalt");
    }
    return {};
}

// The device's local date, so a signature made from it changes at local midnight.
std::string Today() {
    return engine::LocalDateText("yyyy/MM/dd");
}

}  // namespace

// The pair is swapped in this call and swapped back in GetMD5WithFacility. SendActiveAction with
// pid 7 and gid 12 thus signs the date, the salt and "712".
std::string ActionRecordManager::GetTimeMD5With(int serverId, int roleId) {
    engine::Log("timeStr:{0}", Today());
    return GetMD5WithFacility(std::to_string(roleId), std::to_string(serverId));
}

std::string ActionRecordManager::GetMD5WithFacility(const std::string& gidStr, const std::string& pidStr) {
    return Sign(Today(), pidStr + gidStr);
}

// No date goes in here: a time of 100 and the code "AB" sign the salt followed by "100AB".
std::string ActionRecordManager::GetCDKMD5Sign(int ServerTime, const std::string& cdk) {
    return Sign("", std::to_string(ServerTime) + cdk);
}

void ActionRecordManager::Started() {
    // Set before the returns below, because OnSendActionUrl needs it even when there is nothing to
    // report.
    originalUrl = Velder::AppConst::getDataCheckUrl();
    const LauncherUpdate* launcher = LauncherUpdate::GetInstance();
    engine::SavedSettings& saved = engine::SavedSettings::Get();
    // These returns, and the one for an id that isn't a number, leave the flag unset, so a later
    // start can still make the report.
    if (saved.GetInt(sentKey) == 1 || !launcher || Salt().empty()) return;
    const auto pid = engine::ParseNumber<int>(launcher->sdkConfig.sdk_partner);
    const auto gid = engine::ParseNumber<int>(launcher->sdkConfig.sdk_gameid);
    if (!pid || !gid) return;
    saved.SetInt(sentKey, 1);  // one attempt, whatever comes of it
    SendActiveAction(*pid, *gid);
}

// Doesn't look at the saved flag itself, so a call from a script sends again. Without a signature
// nothing is sent.
void ActionRecordManager::SendActiveAction(int pid, int gid) {
    const std::string sign = GetTimeMD5With(pid, gid);
    if (sign.empty()) return;
    const std::string address = Velder::AppConst::getDataCheckUrl() + "/network_access/ActivateInfo";
    engine::Log("url======================={0}", address);
    engine::Log("pid:{0}", pid);
    engine::Log("gid:{0}", gid);
    // The service wants the "&" before the first parameter, too.
    StartRoutine(Request(engine::Format("{0}?&pid={1}&gid={2}&sign={3}", address, pid, gid, sign)));
}

void ActionRecordManager::OnSendActionUrl(const std::string& url) {
    StartRoutine(Request(originalUrl + url));
}

// Takes the url by value, since the routine outlives the temporary string it is started with.
engine::Routine ActionRecordManager::Request(std::string url) {
    const engine::WebRequest answer = co_await engine::WebRequest::Get(url, engine::WebRequest::shortText);
    // The query can carry a signature, so only the part before it goes into the log.
    const std::string_view address = engine::WithoutQuery(url);
    if (answer.Error().empty()) {
        engine::Log("{0}:{1}", address, answer.Text());
    } else {
        engine::Log("Error==============={0}: {1}", address, answer.Error());
    }
}

// The client has its own limit of 5 seconds. The callback asks to go on only while the body is
// within shortText and 10 seconds aren't over, which it can check only when a block arrives.
std::string ActionRecordManager::HttpGet(const std::string& Url) {
    constexpr double longestWait = 10;
    const engine::Stopwatch watch;
    std::string body;
    engine::HttpClient client;
    const auto answer =
        client.Get({.address = Url, .timeoutSeconds = 5, .contentType = "text/html;charset=UTF-8"},
                   [&](const auto&, auto block) {
                       body.append(block.begin(), block.end());
                       return body.size() <= engine::WebRequest::shortText && watch.Seconds() < longestWait;
                   });
    // After an error, the part that has already arrived is dropped.
    return answer.error.empty() ? body : std::string();
}

void BindActionRecordManager(engine::script::Binder& binder) {
    using T = ActionRecordManager;
    BindSingleton<T>(binder)
        .Methods<&T::SendActiveAction, &T::GetTimeMD5With, &T::GetMD5WithFacility, &T::GetCDKMD5Sign,
                 &T::OnSendActionUrl, &T::HttpGet>();
}
