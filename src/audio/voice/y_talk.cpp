/*
 * Passes requests to the channel service and turns its events into the state of the team's talk.
 * The number that a request returns goes through DealErrorCode, which tells the scripts and writes
 * the log. Joining and leaving all channels take effect here only when OnEvent hears of them: it
 * splits the message, passes it to the scripts, then updates isTalking or the talk status kept
 * through VoiceManager. Init must come first, since it registers OnEvent as the receiver.
 */
#include "audio/voice/y_talk.h"

#include <array>
#include <optional>

#include "audio/voice/error_texts.h"
#include "audio/voice_manager.h"
#include "core/app_const.h"
#include "core/log.h"
#include "engine/base/text.h"
#include "launcher/launcher_update.h"
#include "script/call_fight.h"

namespace TarnGame {

namespace {

constexpr int china = 0;

// Guards both calls into the scripts, for results and for events. Without a launcher, or while its
// isInitGame is set, they are left out, but logging and changes of state go on.
bool ScriptsListen() {
    const auto* launcher = Launcher::LauncherUpdate::GetInstance();
    return launcher && !launcher->isInitGame;
}

// The first three fields end at their commas, the last one may hold some.
std::optional<std::array<std::string_view, 4>> Split(std::string_view message) {
    // Views into the message, valid only as long as its text. "2,0,team,a,b" gives "2", "0",
    // "team" and "a,b"; with fewer than three commas there is no result.
    std::array<std::string_view, 4> fields;
    for (size_t i = 0; i < 3; ++i) {
        const size_t comma = message.find(',');
        if (comma == std::string_view::npos) return std::nullopt;
        fields[i] = message.substr(0, comma);
        message.remove_prefix(comma + 1);
    }
    fields[3] = message;
    return fields;
}

}  // namespace

// The scripts hear of every result, 0 included, and before it is logged. Only 0 gives true.
bool YTalk::DealErrorCode(std::string_view operation, int code) {
    if (ScriptsListen()) game::CallFight("VoiceError", code, std::string(operation));
    if (code == 0) {
        LogMgr::LogFormat("{0}  成功", operation);
        return true;
    }
    // The game's own texts come first. An empty one means that only the service can name the
    // number.
    std::string text(FindVoiceChannelError(code));
    if (text.empty()) text = Service().NameOf(code);
    if (code == VoiceChannelService::unavailable) {
        LogMgr::LogWarningFormat("{0} {1}", operation, text);  // no mistake of anybody's
    } else {
        LogMgr::LogErrorFormat("{0} {1}", operation, text);
    }
    return false;
}

void YTalk::Init() {
    // The receiver and the region are set before the service starts, so that events raised during
    // its Init already have somewhere to go.
    Service().SetReceiver({this, &YTalk::OnEvent});
    SetServerRegion();
    DealErrorCode("YTalk:Init", Service().Init(AppConst::YouMeAppKey(), AppConst::YouMeAppSecret()));
}

void YTalk::UnInit() {
    DealErrorCode("YTalk:UnInit", Service().UnInit());
}

void YTalk::SetServerRegion() {
    Service().SetServerRegion(china, "");
}

// Hands over a list of names, where SetServerRegion gives a single number. Init does not call this
// one.
void YTalk::SetServerRegin() {
    const std::string names[] = {"cn"};
    Service().SetServerRegionNames(names);
}

// --- Channels

void YTalk::JoinChannelTeam(const std::string& userId, const std::string& channelId) {
    constexpr int talksFreely = 1;
    // isTalking is not touched here: a 0 means that the request was taken, and event 2 tells that
    // the channel has been joined.
    DealErrorCode("YTalk:JoinChannelTeam\nUserId:" + userId + " channelId:" + channelId,
                  Service().JoinChannelSingleMode(userId, channelId, talksFreely, false));
}

void YTalk::SpeakToChannel(const std::string& channelId) {
    // The operation's text goes to the scripts as well as to the log, so its spelling and the line
    // break in it are part of what they receive.
    DealErrorCode("YTalk:SpeekToChannel\nChannelId:" + channelId, Service().SpeakToChannel(channelId));
}

void YTalk::LeaveChannelMultiMode(const std::string& channelId) {
    // Leaving a single channel does not change isTalking.
    DealErrorCode("YTalk:LeaveChannelMultiMode\nChannelId:" + channelId,
                  Service().LeaveChannelMultiMode(channelId));
}

void YTalk::LeaveChannelAll() {
    // isTalking stays set until event 5 confirms that all channels have been left.
    DealErrorCode("YTalk:LeaveChannelAll", Service().LeaveChannelAll());
}

void YTalk::PauseChannel() {
    // A paused channel still counts as joined, so IsTalking does not change, nor does it on
    // resuming.
    DealErrorCode("YTalk:PauseChannel", Service().PauseChannel());
}

void YTalk::ResumeChannel() {
    DealErrorCode("YTalk:ResumeChannel", Service().ResumeChannel());
}

// --- Settings

void YTalk::SetOutputToSpeaker(bool on) {
    DealErrorCode("YTalk:SetOutputToSpeaker", Service().SetOutputToSpeaker(on));
}

void YTalk::SetOtherMicMute(const std::string& userId, bool mute) {
    DealErrorCode("YTalk:SetOtherMicMute", Service().SetOtherMicMute(userId, mute));
}

void YTalk::SetOtherSpeakerMute(const std::string& userId, bool mute) {
    DealErrorCode("YTalk:SetOtherSpeakerMute", Service().SetOtherSpeakerMute(userId, mute));
}

void YTalk::SetListenOtherVoice(const std::string& userId, bool on) {
    DealErrorCode("YTalk:SetListenOtherVoice", Service().SetListenOtherVoice(userId, on));
}

void YTalk::SetReleaseMicWhenMute(bool on) {
    DealErrorCode("YTalk:SetReleaseMicWhenMute", Service().SetReleaseMicWhenMute(on));
}

void YTalk::SetExitCommModeWhenHeadsetPlugin(bool on) {
    DealErrorCode("YTalk:SetExitCommModeWhenHeadsetPlugin", Service().SetExitCommModeWhenHeadsetPlugin(on));
}

void YTalk::SetVadCallbackEnabled(bool on) {
    DealErrorCode("YTalk:SetVadCallbackEnabled", Service().SetVadCallbackEnabled(on));
}

void YTalk::PlayBackgroundMusic(const std::string& path, bool repeat) {
    DealErrorCode("YTalk:PlayBackgroundMusic", Service().PlayBackgroundMusic(path, repeat));
}

void YTalk::StopBackgroundMusic() {
    DealErrorCode("YTalk:StopBackgroundMusic", Service().StopBackgroundMusic());
}

void YTalk::SetBackgroundMusicVolume(int volume) {
    DealErrorCode("YTalk:SetBackgroundMusicVolume", Service().SetBackgroundMusicVolume(volume));
}

void YTalk::SetHeadsetMonitorOn(bool mic, bool music) {
    DealErrorCode("YTalk:SetHeadsetMonitorOn", Service().SetHeadsetMonitorOn(mic, music));
}

void YTalk::SetSoundtouchPichSemiTones(float halfTones) {
    DealErrorCode("YTalk:SetSoundtouchPichSemiTones", Service().SetSoundtouchPitchSemiTones(halfTones));
}

void YTalk::SetReverbEnabled(bool on) {
    DealErrorCode("YTalk:SetReverbEnabled", Service().SetReverbEnabled(on));
}

void YTalk::RequestRestApi(const std::string& command, const std::string& body) {
    DealErrorCode("YTalk:RequestRestApi", Service().RequestRestApi(command, body));
}

void YTalk::GetChannelUserList(const std::string& channelId, int maxCount, bool notifyMemChange) {
    DealErrorCode("YTalk:GetChannelUserList",
                  Service().GetChannelUserList(channelId, maxCount, notifyMemChange));
}

void YTalk::SendMessage(const std::string& channelId, const std::string& content) {
    DealErrorCode("YTalk:SendMessage", Service().SendMessage(channelId, content));
}

// --- What the service tells

void YTalk::OnEvent(const std::string& message) {
    using Div = VoiceManager::DivType;
    const auto fields = Split(message);
    // The error field only has to be a number; its value is not used below. A message such as
    // "2,x,team,user" is dropped before even the scripts hear of it.
    if (!fields || !engine::ParseNumber<int>((*fields)[1])) return;
    const std::optional<int> event = engine::ParseNumber<int>((*fields)[0]);
    if (!event) return;
    // Scripts get the whole message, also for events that the switch ignores. They run before the
    // state changes, so during event 2 isTalking still has its former value.
    if (ScriptsListen()) game::CallFight("VoiceEvent", *event, message);
    VoiceManager* voices = VoiceManager::Instance();
    if (!voices) return;
    const std::string user((*fields)[3]);
    switch (*event) {
        case 0:  // ready
            // Asked for on the ready event and not in Init, when the service may still be
            // starting.
            SetReleaseMicWhenMute(true);
            break;
        case 2:
            OnJoinChannelSuccess(std::string((*fields)[2]));
            break;
        case 5:  // all channels have been left
            OnLeaveChannelAll();
            break;
        // Events come in pairs, the first passing true and the second false. So 16 and 17 switch
        // the microphone state of the user in the fourth field, 18 and 19 that of the speaker.
        case 16:
        case 17:
            voices->TalkMembersStatusChange(user, Div::Mic, *event == 16);
            break;
        case 18:
        case 19:
            voices->TalkMembersStatusChange(user, Div::Speaker, *event == 18);
            break;
        case 29:  // the player's own, as the next ones
        case 30:
            // Here the user comes from OwnUserId and not from the message, whose fourth field is
            // ignored.
            voices->TalkMembersStatusChange(OwnUserId(), Div::Mic, *event == 29);
            break;
        case 31:
        case 32:
            voices->TalkMembersStatusChange(OwnUserId(), Div::Speaker, *event == 31);
            break;
        default:
            break;
    }
}

// A joined channel starts with speaker and microphone muted, and talking begins only when they are
// switched on afterwards. These setters return nothing, so no result is logged or told to the
// scripts.
void YTalk::OnJoinChannelSuccess(const std::string&) {
    isTalking = true;
    SetAutoSendStatus(true);
    SetSpeakerMute(true);
    SetMicrophoneMute(true);
}

}  // namespace TarnGame
