#pragma once
// Voice messages: records, fetches and plays clips through the message service, and tells the scripts. One clip is
// fetched at a time. Those that come by themselves wait until the one before could have been heard. Whoever waits for a
// clip or for its end is told in every case.

#include <deque>
#include <string>
#include <string_view>

#include "audio/lua_callback.h"
#include "audio/voice/voice_services.h"

namespace TarnGame {

class YIM : public VoiceMessageListener {
  public:
    void Init();
    void Login(const std::string& userId, const std::string& password, const std::string& token);
    void Logout();
    void OnPause(bool paused);

    bool StartPlayAudio(const std::string& path, const LuaCallback& started, const LuaCallback& ended);
    void StopPlayAudio(const LuaCallback& stopped);

    // False while another clip is being fetched: the scripts try again.
    bool DownloadFileByUrlManul(const std::string& url, const std::string& requestId,
                                const LuaCallback& done);
    bool DownloadFileByUrlAuto(const std::string& url, const std::string& requestId, int duration,
                               const LuaCallback& done);
    void Update(float seconds);

    void StartAudioSpeech(const LuaCallback& started);
    void StopAudioSpeech(const LuaCallback& stopped, const LuaCallback& sent);
    void CancelAudioMessage(const LuaCallback& cancelled);

    // From the service
    void OnLogin(int errorcode) override;
    void OnPlayCompletion(int errorcode, const std::string& path) override;
    void OnRecordVolume(float volume) override;
    void OnStopAudioSpeechStatus(int errorcode, uint64_t requestId, const std::string& downloadUrl,
                                 int seconds, const std::string& text) override;
    void OnDownloadByUrl(int errorcode, const std::string& fromUrl, const std::string& savePath) override;

  private:
    struct AutoDownload {
        LuaCallback luaCallback;
        std::string url, requestId;
        int duration;  // of the clip, in seconds
    };
    bool DealErrorCode(std::string_view operation, int code);
    void Download(std::string_view operation, const std::string& url, const std::string& requestId,
                  const LuaCallback& done);
    void AutoDownloadAudio(float seconds);
    void StopAutoDownloadAudio();
    void GiveUpDownloads();

    bool isPlayingAudio = false;
    std::deque<LuaCallback> playCompletionCallbackQueue;
    std::deque<LuaCallback> manualDownloadCallbackQueue;  // of all downloads
    static constexpr int giveDownloadTime = 2;            // seconds more than a clip lasts
    bool isAutoDownloadingAudio = false;
    bool isLoadingAudio = false;
    float counterTime = 0;               // seconds since the last automatic download began
    float autoDownloadIntervalTime = 0;  // after which the next one may
    std::deque<AutoDownload> autoDownloadQueue;
    std::deque<LuaCallback> audioSpeechCompletionQueue;
    // Get nothing but their table, in the next frame, since they may try again at once.
    std::deque<LuaCallback> failed_;
};

}  // namespace TarnGame
