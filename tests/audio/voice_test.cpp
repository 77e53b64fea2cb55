#include <gtest/gtest.h>

#include "../packed_content.h"
#include "audio/voice/btn_voice_touch_event.h"
#include "audio/voice/folder_voice_messages.h"
#include "audio/voice/speeching_timer.h"
#include "audio/voice_manager.h"
#include "audio/wwise_manager.h"
#include "core/app_const.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"

namespace {

using engine::UiEvent;
using TarnGame::BtnVoiceTouchEvent;
using TarnGame::VoiceManager;

std::string calls;  // of the services, and of the scripts' functions
int answer = 0;     // of the services

int Call(std::string_view name) {
    calls += std::string(name) + " ";
    return answer;
}

// Stands in for the message service. Init and SetListener leave no entry, so that the log is still
// empty when a test begins.
class Messages : public VoiceMessageService {
  public:
    void SetListener(VoiceMessageListener* theirs) override { listener = theirs; }
    int Init(const std::string&, const std::string&, int) override { return 0; }
    int StartPlayAudio(const std::string&) override { return Call("play"); }
    int StopPlayAudio() override { return Call("stopPlay"); }
    int StartAudioSpeech(uint64_t&, bool) override { return Call("record"); }
    int StopAudioSpeech() override { return Call("send"); }
    int CancelAudioMessage() override { return Call("cancel"); }
    int DownloadFileByUrl(const std::string& url, const std::string& path) override {
        // Only the file's name is written down, as the folder before it differs between machines.
        // Without a slash rfind gives npos, and adding 1 wraps to 0, so the whole path is kept.
        return Call(url + ">" + path.substr(path.rfind('/') + 1));
    }
    VoiceMessageListener* listener = nullptr;
};

// Stands in for the channel service and keeps the two callbacks it is given. The microphone calls
// report success as a bool, so they turn the shared answer round: 0 becomes true.
class Channels : public VoiceChannelService {
  public:
    void SetReceiver(const Message& theirs) override { receiver = theirs; }
    int Init(const std::string&, const std::string&) override { return 0; }
    int UnInit() override { return Call("uninit"); }
    int JoinChannelSingleMode(const std::string& user, const std::string& channel, int, bool) override {
        return Call("join:" + user + "," + channel);
    }
    int PauseChannel() override { return Call("pause"); }
    int ResumeChannel() override { return Call("resume"); }
    bool ReleaseMicSync() override { return Call("releaseMic") == 0; }
    bool ResumeMicSync() override { return Call("resumeMic") == 0; }
    void SetPcmCallbackEnable(const PcmFrame& theirs, int) override { frames = theirs; }
    Message receiver;
    PcmFrame frames;
};

class VoiceTest : public testing::Test {
  protected:
    // The static state outlives a test and is put back first. The services have to be in place
    // before the manager is created and initialised, since that is when it gives them its listener
    // and receiver.
    VoiceTest() {
        RegisterClientTypes();
        VoiceManager::im = {};
        calls.clear();
        answer = 0;
        VoiceServices::messages = std::make_unique<Messages>();
        VoiceServices::channels = std::make_unique<Channels>();
        engine::SceneObject* object = engine::SceneObject::Create("managers");
        object->AddComponent<TarnGame::WwiseManager>();
        voices = object->AddComponent<VoiceManager>();
        voices->StartRoutine(voices->Init());
        script.Bind([](engine::script::Binder& binder) { binder.Function("Call", &Call); });
    }
    ~VoiceTest() override {
        engine::World::Get().Clear();
        VoiceServices::messages = std::make_unique<VoiceMessageService>();
        VoiceServices::channels = std::make_unique<VoiceChannelService>();
    }

    // The cast holds only while the fixture's own Messages is installed, so a test that swaps the
    // service must not call this or rely on the listener behind it.
    static VoiceMessageListener& Service() {
        return *static_cast<Messages&>(*VoiceServices::messages).listener;
    }
    static void Tell(const std::string& message) {
        static_cast<Channels&>(*VoiceServices::channels).receiver(message);
    }
    // Takes the log and empties it, so each expectation covers only what happened since the last
    // one. Calling it without using the result throws away entries that don't matter.
    static std::string Calls() { return std::exchange(calls, {}); }
    // Writes its name and what it gets after the table.
    engine::script::Function Named(const std::string& name) {
        // The table arrives as self and is left out of the entry. table.concat accepts strings and
        // numbers only, so a callback that is given anything else raises a script error.
        return script.RunText<engine::script::Function>(
            "return function(self, ...) Call(table.concat({'" + name + "', ...}, ',')) end", "test");
    }
    static float GameVolume() { return engine::SoundEngine::Get().Parameter("talk_RTPC"); }
    static void Run(float seconds) {
        // Frames last a tenth of a second. Rounding keeps a product such as 6.9 * 10 from losing a
        // frame to float error.
        for (int frame = 0; frame < std::lround(seconds * 10); ++frame) engine::RunFrame(0.1);
    }

    // Declared before the table, so it is destroyed after it. The world, with the callbacks that
    // its managers hold, is already cleared in the destructor's body.
    engine::script::State script;
    const engine::script::Table table = script.NewTable();
    VoiceManager* voices;
};

TEST_F(VoiceTest, AMessageIsRecordedInAQuietGame) {
    // This message is what brings the channel into play: the microphone is released for the
    // recording only after it. In tests without it a recording starts with "record" alone.
    Tell("2,0,team,");
    voices->StartAudioSpeech(table, Named("started"));
    EXPECT_EQ(Calls(), "releaseMic record started ");
    EXPECT_EQ(GameVolume(), 15);
    voices->StopAudioSpeech(table, Named("stopped"), Named("sent"));
    EXPECT_EQ(Calls(), "stopped send resumeMic ");
    EXPECT_EQ(GameVolume(), 100);
    // The id doesn't fit into 32 bits and must still reach the script digit for digit. It comes
    // second from the service but last in the callback.
    Service().OnStopAudioSpeechStatus(0, 12345678901, "http://clip", 3, "hello");
    EXPECT_EQ(Calls(), "sent,http://clip,3,hello,12345678901 ");

    voices->StartAudioSpeech(table, {});
    Calls();
    // From here on the services fail. The cancelled callback is left out for that reason, but the
    // microphone and the volume are given back all the same, or the game would stay quiet.
    answer = 2001;
    voices->CancelAudioMessage(table, Named("cancelled"));
    EXPECT_EQ(Calls(), "cancel resumeMic ");
    EXPECT_EQ(GameVolume(), 100) << "whatever the service says";
}

TEST_F(VoiceTest, AFailureIsNotTakenForTheNextResult) {
    // Results carry nothing that names their caller, so callbacks are matched in the order of the
    // requests. A failed recording uses up "first" without calling it; otherwise "first" would get
    // the result that belongs to "second".
    for (const char* name : {"first", "second"}) voices->StopAudioSpeech(table, {}, Named(name));
    for (const char* name : {"third", "fourth", "fifth"})
        voices->StartPlayAudio("clip", table, {}, Named(name));
    Calls();
    Service().OnStopAudioSpeechStatus(9, 1, "", 0, "");
    Service().OnStopAudioSpeechStatus(0, 2, "url", 1, "");
    EXPECT_EQ(Calls(), "second,url,1,,2 ");
    constexpr int networkError = 9, cancelled = 2015;
    // Playing differs from recording here: its callback runs for success, failure and cancellation
    // alike, one for each completion.
    Service().OnPlayCompletion(networkError, "clip");
    EXPECT_EQ(Calls(), "third ") << "that one is over, too";
    Service().OnPlayCompletion(cancelled, "clip");
    Service().OnPlayCompletion(0, "clip");
    EXPECT_EQ(Calls(), "fourth fifth ");
}

TEST_F(VoiceTest, TheChannelIsSilentWhileAClipPlays) {
    Tell("2,0,team,");
    voices->StartPlayAudio("clip", table, Named("started"), {});
    EXPECT_EQ(Calls(), "pause play started ");
    Service().OnPlayCompletion(0, "clip");
    EXPECT_EQ(Calls(), "resume ");
    // When playing fails, the channel is resumed at once and "started" is left out. The "ended"
    // callback still comes, but only in the next frame, so it never runs inside the call that
    // asked for the clip.
    answer = 2013;
    voices->StartPlayAudio("clip", table, Named("started"), Named("ended"));
    EXPECT_EQ(Calls(), "pause play resume ");
    Run(0.1f);
    EXPECT_EQ(Calls(), "ended ");
}

TEST_F(VoiceTest, AClipMayTakeTheLastOnesPlace) {
    constexpr int cancelled = 2015;
    Tell("2,0,team,");
    voices->StartPlayAudio("first", table, {}, {});
    voices->StopPlayAudio(table, {});
    voices->StartPlayAudio("second", table, {}, {});
    // The news that the first clip was cancelled arrives when the second is already playing.
    // Resuming the channel on it would let voices talk over the second clip, so the log has no
    // "resume".
    Service().OnPlayCompletion(cancelled, "first");
    EXPECT_EQ(Calls(), "pause play stopPlay pause play ") << "the channel stays silent";
    // A recording stops the clip that is still playing before it starts.
    voices->StartAudioSpeech(table, {});
    EXPECT_EQ(Calls(), "releaseMic stopPlay record ");
}

TEST_F(VoiceTest, ClipsThatComeByThemselvesWaitForTheOneBefore) {
    voices->DownloadFileByUrlAuto("a", "1", "5", table, Named("a"));
    voices->DownloadFileByUrlAuto("b", "2", "3", table, Named("b"));
    Run(0.1f);
    EXPECT_EQ(Calls(), "a>1.wav ");
    // Asking by hand is refused while "a" is on its way, yet it also ends the automatic queue.
    // That is why both callbacks come without a file, although the service reports success for
    // "a", and "b" is never fetched.
    EXPECT_FALSE(voices->DownloadFileByUrlManul("c", "3", table, Named("c"))) << "one at a time";
    Service().OnDownloadByUrl(0, "a", "/1.wav");
    Run(0.1f);
    EXPECT_EQ(Calls(), "a b ") << "who asks for one doesn't want those that come by themselves";

    voices->DownloadFileByUrlAuto("a", "1", "5", table, Named("a"));
    voices->DownloadFileByUrlAuto("b", "2", "3", table, Named("b"));
    Run(0.1f);
    Service().OnDownloadByUrl(9, "a", "/1.wav");
    // The 5 given with "a" makes "b" wait. After 7 seconds in all nothing has been fetched yet;
    // within the next 0.3 seconds it is. The failed download shortens none of this, but it doesn't
    // block the queue either.
    Run(6.9f);
    EXPECT_EQ(Calls(), "a>1.wav a ");
    Run(0.3f);
    EXPECT_EQ(Calls(), "b>2.wav ") << "a failure holds up nobody";
    Service().OnDownloadByUrl(0, "b", "/2.wav");
    EXPECT_EQ(Calls(), "b,/2.wav ");
    // A service that refuses still gives true here, because the request was accepted, and it
    // leaves the place free for the next one. Both callbacks then come a frame later, without a
    // path.
    answer = 9;
    EXPECT_TRUE(voices->DownloadFileByUrlManul("c", "3", table, Named("c")));
    answer = 0;
    EXPECT_TRUE(voices->DownloadFileByUrlManul("d", "../../config", table, Named("d")));
    EXPECT_EQ(Calls(), "c>3.wav ") << "an id that would leave the folder isn't fetched";
    Run(0.1f);
    EXPECT_EQ(Calls(), "c d ");
    EXPECT_TRUE(voices->DownloadFileByUrlManul("e", "5", table, Named("e")));
    // The recording drops the download that is under way, and its callback runs in the next frame
    // with no file.
    voices->StartAudioSpeech(table, {});
    Run(0.1f);
    EXPECT_EQ(Calls(), "e>5.wav record e ") << "a recording comes first";
}

TEST_F(VoiceTest, TheScriptsKnowWhoHasWhatOn) {
    std::string states;
    voices->talkMicOrSpeakerStatusChangeEvent.Add(
        [&](VoiceManager::StatusMap& map) { states += std::to_string(map["7"]) + " "; });
    // Four of the six messages change the state: 16 gives -1, 18 gives 2, 17 gives 1 and 19 gives
    // 0. The one without a user and the one whose first field is no number are skipped.
    for (const char* message :
         {"16,0,team,7", "18,0,team,7", "17,0,team,7", "19,0,team", "x,0,team,7", "19,0,team,7"}) {
        Tell(message);
    }
    EXPECT_EQ(states, "-1 2 1 0 ");

    // Joining needs both the team and the role, so the first value alone causes no call.
    voices->AddDataToTalkCacheForJoinChannel("teamId", "team");
    EXPECT_EQ(Calls(), "");
    voices->AddDataToTalkCacheForJoinChannel("roleId", "7");
    EXPECT_EQ(Calls(), "join:7,team ");

    const auto listener = Named("heard");
    // Adding the same function twice registers it once. The two frames below differ only in their
    // first argument, and just one of them gets through, so a single entry is left.
    voices->AddPcmLuaCallbackRemote(listener);
    voices->AddPcmLuaCallbackRemote(listener);
    const uint8_t samples[] = {'a', 'b'};
    const auto& frames = static_cast<Channels&>(*VoiceServices::channels).frames;
    frames(1, 2, 16000, 2, samples);
    frames(0, 2, 16000, 2, samples);
    EXPECT_EQ(Calls(), "heard,16000,2,ab ") << "after the channel count";
}

TEST_F(VoiceTest, HoldingTheButtonRecords) {
    auto* panel = engine::SceneObject::Create("panel")->AddComponent<TarnGame::SpeechingTimer>();
    panel->Owner()->SetActive(false);
    auto* button = engine::SceneObject::Create("button")->AddComponent<BtnVoiceTouchEvent>();
    button->speechDelayTime = 0.3f;
    button->speechingTimer = panel;
    button->SetLuaTableCtrl(table);
    button->SetClickCallback(Named("clicked"));
    button->SetSpeechingCallback(Named("started"));
    button->SetSpeechingShortCallback(Named("tooShort"));
    button->SetStopAudioCallback(Named("stopped"));
    button->SetSendCallback(Named("sent"));
    button->SetCancelCallback(Named("cancelled"));
    // Plays a whole press and returns what it caused. A drag takes the place of the click, so
    // OnPointerClick is sent only when the finger stayed where it was.
    const auto hold = [&](float seconds, float dragged = 0) {
        UiEvent event;
        button->OnPointerDown(event);
        Run(seconds);
        if (dragged > 0) {
            button->OnBeginDrag(event);
            event.position.x = dragged;
            button->OnDrag(event);
        }
        button->OnPointerUp(event);
        if (dragged == 0) button->OnPointerClick(event);
        return Calls();
    };
    // Recording starts 0.3 seconds after the press. Holding for 0.1 is a mere click; 0.6 leaves
    // about 0.3 seconds of sound, which is cancelled as too short; 1 leaves about 0.7, which is
    // sent.
    EXPECT_EQ(hold(0.1f), "clicked ");
    EXPECT_EQ(hold(0.6f), "record started cancel cancelled tooShort ");
    EXPECT_EQ(hold(1), "record started stopped send ");
    // Dragging 40 units still sends, while 60 cancels, so the limit lies between them.
    EXPECT_EQ(hold(1, 40), "record started stopped send ");
    EXPECT_EQ(hold(1, 60), "record started cancel cancelled ");
    panel->Owner()->SetActive(true);
    EXPECT_EQ(hold(31), "record started stopped send ") << "the time is up, and letting go changes nothing";
}

TEST_F(VoiceTest, WithoutServicesNothingHappens) {
    VoiceServices::messages = std::make_unique<VoiceMessageService>();
    VoiceServices::channels = std::make_unique<VoiceChannelService>();
    // The plain services accept nothing, so neither "started" nor "sent" is called, and the volume
    // is left at 100. Callbacks that end a request still come a frame later, so a script that
    // waits for one isn't left hanging.
    voices->StartAudioSpeech(table, Named("started"));
    voices->StopAudioSpeech(table, {}, Named("sent"));
    voices->StartPlayAudio("clip", table, Named("started"), Named("ended"));
    EXPECT_TRUE(voices->DownloadFileByUrlManul("a", "1", table, Named("a")));
    EXPECT_TRUE(voices->DownloadFileByUrlManul("b", "2", table, Named("b"))) << "the one before has failed";
    EXPECT_EQ(Calls(), "");
    Run(0.1f);
    EXPECT_EQ(Calls(), "ended a b ");
    EXPECT_EQ(GameVolume(), 100);
}

// With SDL's own driver, whose microphone hears silence.
TEST_F(VoiceTest, ClientsOnOneMachineHearEachOther) {
    // SDL reads this when its audio is opened, so it has to be set before anything records or
    // plays.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const std::string folder = testing::TempDir() + "voices";
    VoiceServices::messages = std::make_unique<FolderVoiceMessages>(folder);
    // The service was replaced after the fixture had set up the manager, so the new one has to be
    // initialised to report back to it.
    VoiceManager::im.Init();
    voices->StartAudioSpeech(table, Named("started"));
    int volumes = 0;
    voices->recordVolumeChangeEvent.Add([&](int) { ++volumes; });
    // Waiting for a few volume reports makes sure that sound is really coming in before the
    // recording is stopped.
    EXPECT_TRUE(FramesUntil([&] { return volumes > 2; }));
    voices->StopAudioSpeech(table, Named("stopped"), Named("sent"));
    Run(0.1f);
    std::string clip = Calls();
    ASSERT_TRUE(clip.starts_with("started stopped sent,")) << clip;
    // "started stopped sent," is 21 characters long; the clip's url runs from there to the next
    // comma.
    clip = clip.substr(21, clip.find(',', 21) - 21);
    voices->DownloadFileByUrlManul(clip, "1", table, Named("saved"));
    voices->DownloadFileByUrlManul("../" + clip, "2", table, Named("saved"));
    Run(0.1f);
    const std::string path = TarnGame::AppConst::VoiceAudioCachePath() + "1.wav";
    EXPECT_EQ(Calls(), "saved," + path + " ");
    voices->StartPlayAudio(path, table, Named("playing"), Named("over"));
    // Looks at the log directly, since Calls() would empty it on each try and the two entries
    // would never be seen together.
    EXPECT_TRUE(FramesUntil([&] { return calls == "playing over "; }));
    Calls();
    // A file that holds no sound and a file that doesn't exist end the same way: "over" comes,
    // "playing" doesn't.
    engine::ReplaceFile(path, std::string("no sound"));
    for (const std::string& bad : {path, folder + "/none.wav"}) {
        voices->StartPlayAudio(bad, table, Named("playing"), Named("over"));
        EXPECT_TRUE(FramesUntil([&] { return calls == "over "; })) << bad;
        Calls();
    }
    engine::DeletePath(folder);
}

}  // namespace
