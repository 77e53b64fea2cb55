/*
 * Plays, fetches and records voice clips through the service in VoiceServices and hands the
 * results to Lua callbacks. When the service accepts a play, a download or the end of a recording,
 * the callback joins a queue, and the matching On... method takes the oldest one out when the
 * service reports. Callbacks of refused or abandoned plays and downloads go to failed_, which the
 * next Update empties. Update also starts the automatic downloads, spaced by the length of the
 * clips. isLoadingAudio keeps downloads one at a time.
 */
#include "audio/voice/yim.h"

#include <algorithm>

#include "audio/voice/error_texts.h"
#include "audio/voice_manager.h"
#include "core/app_const.h"
#include "core/log.h"

namespace TarnGame {

namespace {

constexpr int playingCancelled = 2015;
constexpr int longestClip = 60;  // seconds

// Looked up on each call, since VoiceManager::Init may put another service in. The pointer must
// hold one by then.
VoiceMessageService& Service() {
    return *VoiceServices::messages;
}

LuaCallback TakeOldest(std::deque<LuaCallback>& queue) {
    if (queue.empty()) return {};
    LuaCallback oldest = std::move(queue.front());
    queue.pop_front();
    return oldest;
}

// The id comes with other players' messages.
bool IsFileName(const std::string& requestId) {
    // Download builds a path in the cache folder from the id, and a separator or ".." could lead
    // out of it. "a/b" is refused, and so is "a..b".
    return requestId.find_first_of("/\\") == std::string::npos && requestId.find("..") == std::string::npos;
}

}  // namespace

// A cancelled clip isn't logged: its end callback leaves the queue and runs here, whichever call
// brought the code. With nobody waiting, the same code is logged like the others.
bool YIM::DealErrorCode(std::string_view operation, int code) {
    if (code == 0) return true;
    if (code == playingCancelled && !playCompletionCallbackQueue.empty()) {
        const LuaCallback ended = TakeOldest(playCompletionCallbackQueue);
        isPlayingAudio = !playCompletionCallbackQueue.empty();  // the next clip may play already
        ended();
    }
    const std::string_view text = FindVoiceMessageError(code);
    LogMgr::LogWarningFormat("{0} {1}", operation, text.empty() ? Service().NameOf(code) : std::string(text));
    return false;
}

// --- Log in

void YIM::Init() {
    constexpr int china = 0;
    VoiceMessageService& service = Service();
    service.SetAudioCachePath(AppConst::VoiceAudioCachePath());
    service.ClearAudioCachePath();
    service.SetListener(this);
    DealErrorCode("YIM:Init", service.Init(AppConst::YouMeAppKey(), AppConst::YouMeAppSecret(), china));
}

void YIM::Login(const std::string& userId, const std::string& password, const std::string& token) {
    engine::Log("YIM Login A {0}", LogMgr::ScriptTrace());
    engine::Log("YIM Login B ");
    DealErrorCode("YIM:Login", Service().Login(userId, password, token));
}

void YIM::Logout() {
    DealErrorCode("YIM:Logout", Service().Logout());
}

void YIM::OnLogin(int errorcode) {
    if (!DealErrorCode("YIM:OnLogin", errorcode)) return;
    DealErrorCode("YIM:SetUserInfo", Service().SetUserInfo({.nickname = "TestNickName",
                                                            .serverAreaId = "TestServerAreaID",
                                                            .serverArea = "TestServerArea",
                                                            .locationId = "TestLocationID",
                                                            .location = "TestLocation"}));
}

void YIM::OnPause(bool paused) {
    paused ? Service().Pause() : Service().Resume();
}

// --- Playing

bool YIM::StartPlayAudio(const std::string& path, const LuaCallback& started, const LuaCallback& ended) {
    // A refused clip gets no `started`, and its `ended` waits for the next Update instead of
    // running inside this call.
    if (!DealErrorCode("YIM:StartPlayAudio", Service().StartPlayAudio(path))) {
        failed_.push_back(ended);
        return false;
    }
    isPlayingAudio = true;
    // Queued before `started` runs, so that a clip started from there lines up behind this one.
    playCompletionCallbackQueue.push_back(ended);
    started();
    return true;
}

void YIM::OnPlayCompletion(int errorcode, const std::string& path) {
    // Counted before DealErrorCode, which may shorten the queue. With two clips waiting, the end
    // of the first isn't passed on to VoiceManager, so the team's channel stays paused until the
    // second has ended.
    const bool isNextPlaying = playCompletionCallbackQueue.size() > 1;
    if (!isNextPlaying) VoiceManager::Instance()->OnPlayCompletion(errorcode, path);
    DealErrorCode("YIM:OnPlayCompletion", errorcode);
    if (errorcode == playingCancelled) return;  // whoever waited has been told
    const LuaCallback ended = TakeOldest(playCompletionCallbackQueue);
    isPlayingAudio = isNextPlaying;
    ended();
}

void YIM::StopPlayAudio(const LuaCallback& stopped) {
    if (DealErrorCode("YIM:StopPlayAudio", Service().StopPlayAudio()) && stopped.luaTable) stopped();
}

// --- Fetching

void YIM::Update(float seconds) {
    if (!failed_.empty()) {  // even an empty new list takes memory
        // Swapped for an empty list first: a callback that fails again adds to the new list, is
        // told in the next frame and doesn't disturb this loop.
        for (const LuaCallback& tell : std::exchange(failed_, {})) tell();
    }
    AutoDownloadAudio(seconds);
}

void YIM::Download(std::string_view operation, const std::string& url, const std::string& requestId,
                   const LuaCallback& done) {
    const std::string savePath = AppConst::VoiceAudioCachePath() + requestId + ".wav";
    isLoadingAudio = DealErrorCode(operation, Service().DownloadFileByUrl(url, savePath));
    (isLoadingAudio ? manualDownloadCallbackQueue : failed_).push_back(done);
}

// The one that is on its way may still come, for nobody.
void YIM::GiveUpDownloads() {
    // isLoadingAudio stays as it is, so no new download starts before the old one reports. That
    // report then finds an empty queue and can't take the callback of a newer clip.
    failed_.insert(failed_.end(), manualDownloadCallbackQueue.begin(), manualDownloadCallbackQueue.end());
    manualDownloadCallbackQueue.clear();
}

void YIM::StopAutoDownloadAudio() {
    if (!isAutoDownloadingAudio) return;
    GiveUpDownloads();
    for (const AutoDownload& waiting : std::exchange(autoDownloadQueue, {})) {
        failed_.push_back(waiting.luaCallback);
    }
    isAutoDownloadingAudio = false;
}

bool YIM::DownloadFileByUrlManul(const std::string& url, const std::string& requestId,
                                 const LuaCallback& done) {
    // Automatic downloads give way even if the answer is false. An unfit id still gives true,
    // because `done` will be told, without a path.
    StopAutoDownloadAudio();
    if (isLoadingAudio) return false;
    if (IsFileName(requestId)) {
        Download("YIM:DownloadFileByUrlManul", url, requestId, done);
    } else {
        engine::LogWarning("A voice message of the id {0} isn't fetched", requestId);
        failed_.push_back(done);
    }
    return true;
}

bool YIM::DownloadFileByUrlAuto(const std::string& url, const std::string& requestId, int duration,
                                const LuaCallback& done) {
    if (IsFileName(requestId)) {
        // The duration, too, comes with other players' messages: none may hold up the rest for ever.
        autoDownloadQueue.push_back({done, url, requestId, std::clamp(duration, 0, longestClip)});
    } else {
        engine::LogWarning("A voice message of the id {0} isn't fetched", requestId);
        failed_.push_back(done);
    }
    return true;
}

void YIM::AutoDownloadAudio(float seconds) {
    if (!autoDownloadQueue.empty()) {
        isAutoDownloadingAudio = true;
        // Time counts only while a clip waits. The first one starts at once, as the interval is
        // still 0. After a clip of 10 seconds the next waits for more than 12, and for the running
        // download.
        counterTime += seconds;
        if (counterTime <= autoDownloadIntervalTime || isLoadingAudio) return;
        counterTime = 0;
        const AutoDownload next = std::move(autoDownloadQueue.front());
        autoDownloadQueue.pop_front();
        autoDownloadIntervalTime = static_cast<float>(next.duration + giveDownloadTime);
        Download("YIM:DownloadFileByUrlAuto", next.url, next.requestId, next.luaCallback);
    } else if (autoDownloadIntervalTime != 0 && !isLoadingAudio && !isPlayingAudio) {
        // Nothing waits, loads or plays, so the next automatic clip needn't sit out the last
        // interval.
        autoDownloadIntervalTime = 0;
        isAutoDownloadingAudio = false;
    }
}

void YIM::OnDownloadByUrl(int errorcode, const std::string&, const std::string& savePath) {
    const bool isOk = DealErrorCode("YIM:OnDownloadByUrl", errorcode);
    // Cleared before the callback, which may ask for the next clip at once.
    isLoadingAudio = false;
    const LuaCallback done = TakeOldest(manualDownloadCallbackQueue);
    isOk ? done(savePath) : done();
}

// --- Recording

void YIM::StartAudioSpeech(const LuaCallback& started) {
    if (isPlayingAudio) DealErrorCode("YIM:StopPlayAudio", Service().StopPlayAudio());
    // Needed besides the next call, which returns early when no automatic download is on and would
    // leave a manual one.
    GiveUpDownloads();
    StopAutoDownloadAudio();
    uint64_t requestId = 0;
    if (DealErrorCode("YIM:StartAudioSpeech", Service().StartAudioSpeech(requestId, true))) started();
}

void YIM::StopAudioSpeech(const LuaCallback& stopped, const LuaCallback& sent) {
    if (stopped.luaTable) stopped();
    if (DealErrorCode("YIM:StopAudioSpeech", Service().StopAudioSpeech()))
        audioSpeechCompletionQueue.push_back(sent);
}

void YIM::CancelAudioMessage(const LuaCallback& cancelled) {
    if (DealErrorCode("YIM:CancelAudioSpeech", Service().CancelAudioMessage())) cancelled();
}

void YIM::OnStopAudioSpeechStatus(int errorcode, uint64_t requestId, const std::string& downloadUrl,
                                  int seconds, const std::string& text) {
    const bool isOk = DealErrorCode("YIM:OnStopAudioSpeechStatus", errorcode);
    // Taken out even after an error, so that the next report meets its own callback. The id goes
    // as text, which keeps all 64 bits whatever numbers the scripts have.
    const LuaCallback sent = TakeOldest(audioSpeechCompletionQueue);
    if (isOk) sent(downloadUrl, seconds, text, std::to_string(requestId));
}

void YIM::OnRecordVolume(float volume) {
    VoiceManager::Instance()->OnRecordVolumeChange(static_cast<int>(volume));
}

}  // namespace TarnGame
