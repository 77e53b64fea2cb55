/*
 * Defines how the game talks to a voice service, with classes that already work as an empty one.
 * Their operations answer unavailable, their setters ignore what they get and their getters give
 * neutral values. VoiceServices starts out with such objects, so callers can use either pointer
 * without a check as long as nobody stores null there. Outcomes travel the other way, to a
 * VoiceMessageListener for clips and to a receiver of text lines for channels.
 */
#pragma once
// What players say goes through two services of others: clips that are recorded, sent and fetched, and channels in
// which a team talks. A client for such a service derives from these classes and is put into VoiceServices before
// the game starts. Without one, every operation answers that there is no service. 0 is success everywhere; results
// that take time come on the main thread.

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/callback.h"

// Hears the outcomes of a message service. Every function is pure, so a listener has to answer
// each of them, even those it has no use for.
class VoiceMessageListener {
  public:
    virtual void OnLogin(int errorcode) = 0;
    // Comes when a clip ends by itself and also when it is stopped. FolderVoiceMessages tells 0
    // for the first and 2015 for the second, with the path that was given to StartPlayAudio.
    virtual void OnPlayCompletion(int errorcode, const std::string& path) = 0;
    // FolderVoiceMessages tells 0 to 100, at most once per update, and nothing when no samples
    // have come.
    virtual void OnRecordVolume(float volume) = 0;
    // A stopped recording has been sent, and anybody may fetch it from its address.
    virtual void OnStopAudioSpeechStatus(int errorcode, uint64_t requestId, const std::string& downloadUrl,
                                         int seconds, const std::string& text) = 0;
    // Both strings are those of the request, so that an answer can be matched to it. Failures
    // arrive here too, with a number other than 0.
    virtual void OnDownloadByUrl(int errorcode, const std::string& fromUrl, const std::string& savePath) = 0;

  protected:
    // Protected and not virtual: a listener cannot be deleted through this class, so a service
    // never owns one.
    ~VoiceMessageListener() = default;
};

struct VoiceUserInfo {
    std::string nickname, serverAreaId, serverArea, locationId, location;
    int level = 0, vipLevel = 0;
    std::string extra;
};

class VoiceMessageService {
  public:
    // What the int operations answer unless a derived class overrides them. Channels use -104
    // instead, so a result has to be compared with the constant of its own class.
    static constexpr int unavailable = 10000;
    virtual ~VoiceMessageService() = default;

    // FolderVoiceMessages passes this very path to DeletePath in ClearAudioCachePath, so nothing
    // else of value should lie there.
    virtual void SetAudioCachePath(const std::string& folder) {}
    virtual void ClearAudioCachePath() {}
    // FolderVoiceMessages keeps the bare pointer and calls it from Update, so a listener has to be
    // taken out with null before it is destroyed.
    virtual void SetListener(VoiceMessageListener* listener) {}
    virtual int Init(const std::string& appKey, const std::string& appSecret, int serverZone) {
        return unavailable;
    }
    virtual int Login(const std::string& userId, const std::string& password, const std::string& token) {
        return unavailable;
    }
    virtual int Logout() { return unavailable; }
    virtual int SetUserInfo(const VoiceUserInfo& info) { return unavailable; }
    virtual int StartPlayAudio(const std::string& path) { return unavailable; }
    virtual int StopPlayAudio() { return unavailable; }
    // On success requestId receives the number that OnStopAudioSpeechStatus later repeats. This
    // version leaves it untouched.
    virtual int StartAudioSpeech(uint64_t& requestId, bool isTextWanted) { return unavailable; }
    // FolderVoiceMessages answers errors directly from here. After a 0, the address and the length
    // follow in OnStopAudioSpeechStatus.
    virtual int StopAudioSpeech() { return unavailable; }
    virtual int CancelAudioMessage() { return unavailable; }
    virtual int DownloadFileByUrl(const std::string& url, const std::string& savePath) { return unavailable; }
    virtual void Pause() {}
    virtual void Resume() {}
    virtual void Update() {}  // once a frame
    // Words for a number, for a client that has them. The number itself is the fallback, so the
    // text is not empty.
    virtual std::string NameOf(int errorcode) const { return std::to_string(errorcode); }
};

class VoiceChannelService {
  public:
    // YTalk logs this number as a warning and every other failure as an error.
    static constexpr int unavailable = -104;
    virtual ~VoiceChannelService() = default;

    // "event,error,channel,parameter", see YTalk::OnEvent
    using Message = engine::Callback<void(const std::string&)>;
    // Samples that others say: flag, channel count, rate, bytes of a sample, bytes
    using PcmFrame = engine::Callback<void(int, int, int, int, std::span<const uint8_t>)>;

    // YTalk sets the receiver before it calls Init, so a client must accept it while not yet
    // initialised.
    virtual void SetReceiver(const Message& receiver) {}
    virtual int Init(const std::string& appKey, const std::string& appSecret) { return unavailable; }
    virtual int UnInit() { return unavailable; }
    // YTalk takes a 0 only as an accepted request. It counts the channel as joined when event 2
    // arrives.
    virtual int JoinChannelSingleMode(const std::string& userId, const std::string& channelId, int role,
                                      bool checksRoom) {
        return unavailable;
    }
    virtual int SpeakToChannel(const std::string& channelId) { return unavailable; }
    virtual int LeaveChannelMultiMode(const std::string& channelId) { return unavailable; }
    virtual int LeaveChannelAll() { return unavailable; }
    virtual int PauseChannel() { return unavailable; }
    virtual int ResumeChannel() { return unavailable; }

    virtual int SetOutputToSpeaker(bool on) { return unavailable; }
    virtual int SetOtherMicMute(const std::string& userId, bool mute) { return unavailable; }
    virtual int SetOtherSpeakerMute(const std::string& userId, bool mute) { return unavailable; }
    virtual int SetListenOtherVoice(const std::string& userId, bool on) { return unavailable; }
    virtual int SetReleaseMicWhenMute(bool on) { return unavailable; }
    virtual int SetExitCommModeWhenHeadsetPlugin(bool on) { return unavailable; }
    virtual int SetVadCallbackEnabled(bool on) { return unavailable; }
    virtual int PlayBackgroundMusic(const std::string& path, bool repeats) { return unavailable; }
    virtual int StopBackgroundMusic() { return unavailable; }
    virtual int SetBackgroundMusicVolume(int volume) { return unavailable; }
    virtual int SetHeadsetMonitorOn(bool mic, bool music) { return unavailable; }
    virtual int SetSoundtouchPitchSemiTones(float halfTones) { return unavailable; }
    virtual float GetSoundtouchPitchSemiTones() { return 0; }
    virtual int SetReverbEnabled(bool on) { return unavailable; }
    virtual int RequestRestApi(const std::string& command, const std::string& body) { return unavailable; }
    virtual int GetChannelUserList(const std::string& channelId, int maxCount, bool tellsChanges) {
        return unavailable;
    }
    virtual int SendMessage(const std::string& channelId, const std::string& content) { return unavailable; }

    virtual void SetSpeakerMute(bool mute) {}
    // Without a service nothing is heard or said, so the speaker and the microphone both count as
    // muted, whatever was set before.
    virtual bool GetSpeakerMute() { return true; }
    virtual void SetMicrophoneMute(bool mute) {}
    virtual bool GetMicrophoneMute() { return true; }
    virtual void SetAutoSendStatus(bool on) {}
    virtual void SetVolume(int volume) {}
    virtual int GetVolume() { return 0; }
    virtual void SetUseMobileNetworkEnabled(bool on) {}
    virtual bool GetUseMobileNetworkEnabled() { return false; }
    virtual bool ReleaseMicSync() { return false; }
    virtual bool ResumeMicSync() { return false; }
    virtual void SetPcmCallbackEnable(const PcmFrame& callback, int flag) {}
    virtual void SetRecordingTimeMs(int milliseconds) {}
    virtual void SetPlayingTimeMs(int milliseconds) {}
    virtual void SetToken(const std::string& token) {}
    virtual void SetServerRegion(int region, const std::string& extraName) {}
    // The span only looks at the caller's strings. YTalk passes a local array, so a client that
    // needs the names after the call has to copy them.
    virtual void SetServerRegionNames(std::span<const std::string> names) {}
    virtual std::string NameOf(int errorcode) const { return std::to_string(errorcode); }
};

// Inline statics, so the whole program shares one pair. Assigning another service destroys the
// former one, so references to it must not be kept.
struct VoiceServices {
    static inline std::unique_ptr<VoiceMessageService> messages = std::make_unique<VoiceMessageService>();
    static inline std::unique_ptr<VoiceChannelService> channels = std::make_unique<VoiceChannelService>();
};
