/*
 * Checks when sound events start and end, which banks are refused, how loudly a listener hears a
 * voice, and what reaches SDL's mixer. The fixture packs two generated sounds and seven events
 * into a bank and loads it. Tests post events, move the game's clock on with Run and compare the
 * names that the end callbacks have collected. Most need no open mixer; the others open it with a
 * silent driver, which runs in real time, so they wait in loops. The engine is shared by the whole
 * process, so each test has to leave it without its bank, voices or states.
 */
#include <SDL2/SDL_mixer.h>
#include <cmath>
#include <gtest/gtest.h>

#include "engine/audio/audio_source.h"
#include "engine/audio/sound_engine.h"
#include "engine/audio/sound_file.h"
#include "engine/base/bytes.h"
#include "engine/base/clock.h"
#include "engine/base/console.h"
#include "engine/base/worker.h"
#include "engine/engine_types.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

// Builds a mono WAV file of 16-bit samples holding a quiet sine. Its length decides when events
// end: half a second makes 4000 samples, which is 8000 bytes after the 44 bytes of header.
std::vector<uint8_t> Wav(float seconds) {
    constexpr uint32_t rate = 8000;
    const auto samples = static_cast<uint32_t>(std::lround(seconds * rate));
    std::vector<uint8_t> bytes(44 + samples * 2);
    const auto text = [&](size_t at, std::string_view name) {
        // Copies the four letters without a closing zero, as the next field begins right behind
        // them.
        name.copy(reinterpret_cast<char*>(&bytes[at]), 4);
    };
    text(0, "RIFF");
    // The size in a RIFF header leaves out the first eight bytes: a file of 8044 bytes says 8036.
    PutLittle(&bytes[4], static_cast<uint32_t>(bytes.size() - 8));
    text(8, "WAVE");
    text(12, "fmt ");
    PutLittle(&bytes[16], uint32_t{16});
    // The type of each number decides how many bytes are written, so the two-byte fields must be
    // given as uint16_t or they would run into their neighbours.
    PutLittle(&bytes[20], uint16_t{1});
    PutLittle(&bytes[22], uint16_t{1});
    PutLittle(&bytes[24], rate);
    // Bytes per second: one channel of two bytes for each sample.
    PutLittle(&bytes[28], rate * 2);
    PutLittle(&bytes[32], uint16_t{2});
    PutLittle(&bytes[34], uint16_t{16});
    text(36, "data");
    PutLittle(&bytes[40], samples * 2);
    for (uint32_t i = 0; i < samples; ++i) {
        PutLittle(&bytes[44 + i * 2], static_cast<int16_t>(8000 * std::sin(static_cast<float>(i) * 0.3f)));
    }
    return bytes;
}

// Every test gets a new fixture and with it a freshly loaded bank. The generated sounds are
// members, so they exist before the constructor's body packs them.
class SoundTest : public testing::Test {
  protected:
    SoundTest() {
        RegisterEngineTypes();
        SoundBankData data;
        data.sounds = {{"short.wav", shortSound}, {"long.wav", longSound}};
        data.list.volumeBy = {"sound_bus_vol"};
        data.list.events = {
            {.name = "Play_short", .sounds = {"short.wav"}},
            {.name = "Play_long", .sounds = {"long.wav"}, .range = 20},
            {.name = "Play_music", .sounds = {"short.wav"}, .streams = true},
            {.name = "Play_loop", .sounds = {"short.wav"}, .loops = true},
            {.name = "Play_step",
             .sounds = {"short.wav"},
             .group = "Ground",
             .choices = {{"Stone", {"long.wav"}}}},
            {.name = "Stop_loop", .action = SoundAction::Stop, .target = "Play_loop"},
            {.name = "Stop_All", .action = SoundAction::StopAll},
        };
        // The message is evaluated when the check fails, and then the list has a first entry.
        EXPECT_TRUE(data.FindMistakes().empty()) << data.FindMistakes()[0];
        bank = Place(data.Pack(), memory);
        EXPECT_EQ(sounds.LoadBank(bank, memory, bankId), SoundResult::Success);
    }
    ~SoundTest() override {
        // Unloading ends what still plays, and the update delivers the callbacks. Both must happen
        // here, while the string that the callbacks write to still exists.
        sounds.UnloadBank(bankId);
        sounds.Update(0);  // whoever waited for an end hears of it
        World::Get().Clear();
    }

    // Where the engine takes it.
    static std::span<const uint8_t> Place(const std::vector<uint8_t>& packed,
                                          std::shared_ptr<const void>& memory) {
        const auto room = std::make_shared<std::vector<uint8_t>>(packed.size() + 16);
        // Negating the unsigned address gives the distance to the next multiple of 16: an address
        // ending in 5 yields 11, an aligned one 0. It is at most 15, so the 16 spare bytes
        // suffice.
        const size_t offset = -reinterpret_cast<uintptr_t>(room->data()) % 16;
        std::copy(packed.begin(), packed.end(), room->begin() + static_cast<std::ptrdiff_t>(offset));
        // The span returned below points into this buffer, so it is valid as long as somebody
        // shares this pointer.
        memory = room;
        return {room->data() + offset, packed.size()};
    }
    // Which events end within that time, in order.
    std::string Run(float seconds) {
        over.clear();
        // Goes in steps of a tenth, so Run(0.5f) makes five. The thousandth taken off keeps a sum
        // that rounding left just below the end from adding a sixth.
        for (float at = 0; at < seconds - 0.001f; at += 0.1f) sounds.Update(0.1f);
        return over;
    }
    uint32_t Post(std::string_view name, SceneObject* object = nullptr) {
        // The callback runs in a later update, not in this call, and it writes into the fixture,
        // so it must not outlive the fixture.
        return sounds.PostEvent(name, object, [this](const std::string& ended) { over += ended + " "; });
    }

    const std::vector<uint8_t> shortSound = Wav(0.5f), longSound = Wav(2);
    SoundEngine& sounds = SoundEngine::Get();
    // Shares ownership of the bytes that the bank's span points to.
    std::shared_ptr<const void> memory;
    std::span<const uint8_t> bank;
    uint32_t bankId = 0;
    std::string over;
};

TEST_F(SoundTest, EventsEndByTheClockOfTheGame) {
    EXPECT_NE(Post("Play_long"), 0u);
    Post("Play_short");
    EXPECT_EQ(Post("Play_unknown"), 0u);
    EXPECT_EQ(over, "") << "never inside the call";
    EXPECT_EQ(Run(0.1f), "Play_unknown ");
    EXPECT_EQ(Run(0.5f), "Play_short ");
    // 0.1, 0.5 and 1.3 make 1.9 seconds, just short of the two that the long sound lasts; the next
    // 0.2 take it past its end.
    EXPECT_EQ(Run(1.3f), "");
    EXPECT_EQ(Run(0.2f), "Play_long ");
    Post("Play_loop");
    EXPECT_EQ(Run(5), "");
    Post("Stop_loop");
    // Both end within one step, the stopped loop ahead of the event that stopped it.
    EXPECT_EQ(Run(0.1f), "Play_loop Stop_loop ");
    Post("Play_long");
    sounds.UnloadBank(bankId);
    EXPECT_EQ(Run(0.1f), "Play_long ") << "its bank went";
    EXPECT_EQ(Post("Play_long"), 0u);
}

TEST_F(SoundTest, SwitchesOfObjectsAndStatesChooseTheSound) {
    SceneObject* onStone = SceneObject::Create("hero");
    SceneObject* onGrass = SceneObject::Create("monster");
    // Play_step takes the long sound on "Stone" and the short one otherwise, so the time at which
    // it ends tells which was chosen.
    sounds.SetSwitch("Ground", "Stone", onStone);
    Post("Play_step", onStone);
    EXPECT_EQ(Run(1.9f), "");
    EXPECT_EQ(Run(0.2f), "Play_step ");
    Post("Play_step", onGrass);
    EXPECT_EQ(Run(0.6f), "Play_step ");
    sounds.SetState("Ground", "Stone");
    sounds.SetSwitch("Ground", "Grass", onStone);
    // This object has no switch of its own, so the state decides and the long sound plays.
    Post("Play_step", onGrass);
    EXPECT_EQ(Run(0.6f), "");
    Post("Play_step", onStone);
    // The object's own switch outranks the state. "Grass" is no listed choice, which leaves the
    // short sound.
    EXPECT_EQ(Run(0.6f), "Play_step ");
    sounds.SetState("Ground", "");
    // The long sound started for the other object has run 1.2 of its two seconds and is still
    // playing.
    sounds.StopAll();
}

TEST_F(SoundTest, RefusesBanksThatAreNone) {
    uint32_t other = 0;
    EXPECT_EQ(sounds.LoadBank(bank, memory, other), SoundResult::AlreadyLoaded);
    // One byte further on, the data no longer begins at a multiple of 16.
    EXPECT_EQ(sounds.LoadBank(bank.subspan(1), memory, other), SoundResult::NotAligned);
    EXPECT_EQ(sounds.UnloadBank(777), SoundResult::UnknownBank);
    for (size_t size = 0; size < bank.size(); size += 100) {
        SoundBankData cut;
        EXPECT_FALSE(cut.Read(bank.first(size))) << size;
    }
    const std::vector<uint8_t> text(100, 'x');
    SoundBankData data;
    // 60 bytes are the header and 16 bytes of samples, though the header promises 8000.
    data.sounds = {
        {"short.wav", std::span(shortSound).first(60)}, {"unused.wav", shortSound}, {"none.ogg", text}};
    data.list.events = {{.name = "A", .sounds = {"short.wav", "other.wav"}},
                        {.name = "A", .sounds = {"none.ogg"}}};
    // Mistakes come in a fixed order: unplayable sounds, then events, then sounds that no event
    // uses.
    EXPECT_EQ(data.FindMistakes(), (std::vector<std::string>{
                                       "short.wav: it is no sound that the client can play",
                                       "none.ogg: it is no sound that the client can play",
                                       "event A: there is no sound other.wav",
                                       "event A: there are two of this name",
                                       "unused.wav: no event plays it",
                                   }));
}

TEST_F(SoundTest, ASoundThatIsNoneCostsItsBankNothingElse) {
    const std::vector<uint8_t> text(100, 'x');
    SoundBankData data;
    data.sounds = {{"broken.ogg", text}, {"whole.wav", shortSound}};
    data.list.events = {{.name = "Play_broken", .sounds = {"broken.ogg"}},
                        {.name = "Play_whole", .sounds = {"whole.wav"}}};
    std::shared_ptr<const void> place;
    const auto bytes = Place(data.Pack(), place);
    uint32_t id = 0;
    std::vector<std::string> lines;
    const int subscription =
        console::Subscribe([&](const LogMessage& message) { lines.emplace_back(message.text); });
    EXPECT_EQ(sounds.LoadBank(bytes, place, id, "Assets/UI.bnk"), SoundResult::Success);
    EXPECT_NE(Post("Play_whole"), 0u);
    // An event whose sound can't be played gives 0 like an unknown one, but its end is still
    // reported, so nobody waits for it forever.
    EXPECT_EQ(Post("Play_broken"), 0u);
    EXPECT_EQ(Run(0.1f), "Play_broken ");
    console::Unsubscribe(subscription);
    // One line in all: posting the event adds none to the one that names the bank and the sound.
    EXPECT_EQ(lines, std::vector<std::string>{"Assets/UI.bnk: broken.ogg is no sound that can be played"});
    sounds.UnloadBank(id);
}

TEST_F(SoundTest, ItFadesWithTheDistanceToWhoeverListens) {
    const auto listener = [](float x) {
        SceneObject* object = SceneObject::Create("listener");
        object->GetTransform()->SetPosition({x, 0, 0});
        return object->AddComponent<AudioListener>();
    };
    const auto clip = AudioClip::Create(longSound, nullptr);
    // Heard gives the loudness for the left ear in x and for the right ear in y, from 0 to 1.
    const Voices::Id voice = Voices::Play({.clip = clip, .near = 2, .range = 22, .position = {10, 0, 0}});
    EXPECT_EQ(Voices::Heard(voice), Vec2(1, 1)) << "without ears places don't count";
    AudioListener* near = listener(10);
    EXPECT_EQ(Voices::Heard(voice), Vec2(1, 1));
    AudioListener* far = listener(-2);  // twelve metres to its right
    // Twelve metres lie halfway between near at 2 and range at 22, and there the right ear gets a
    // quarter.
    EXPECT_NEAR(Voices::Heard(voice).y, 0.25f, 0.001f);
    EXPECT_LT(Voices::Heard(voice).x, 0.1f);
    // Turned round, the listener has the sound on its left, so the right ear hears little.
    far->GetTransform()->SetEuler({0, 180, 0});
    EXPECT_LT(Voices::Heard(voice).y, 0.1f);
    far->GetTransform()->SetPosition({-12, 0, 0});
    // From -12 to 10 is 22 metres, exactly the range, where nothing is left to hear.
    EXPECT_EQ(Voices::Heard(voice), Vec2(0, 0));
    far->SetEnabled(false);
    EXPECT_EQ(Voices::Heard(voice), Vec2(1, 1)) << "the one before hears again";

    // Events are heard by their own listener as long as there is one.
    const Voices::Id event =
        Voices::Play({.clip = clip, .range = 22, .position = {10, 0, 0}, .ofEvent = true});
    SceneObject* hero = SceneObject::Create("hero");
    hero->GetTransform()->SetPosition({90, 0, 0});
    hero->AddComponent<SoundEventListener>();
    // The hero is 80 metres from the event, far beyond its range, while the ordinary voice still
    // goes by the camera's listener.
    EXPECT_EQ(Voices::Heard(event), Vec2(0, 0));
    EXPECT_EQ(Voices::Heard(voice), Vec2(1, 1));
    hero->GetTransform()->SetPosition({0, 0, 0});
    hero->GetTransform()->SetEuler({0, 180, 0});  // he looks at the camera
    EXPECT_LT(Voices::Heard(event).x, Voices::Heard(event).y) << "the sides are those of the picture";
    hero->GetTransform()->SetPosition({90, 0, 0});
    near->SetEnabled(false);
    // With no AudioListener enabled, the voice is measured from the hero's event listener, again
    // 80 metres away.
    EXPECT_EQ(Voices::Heard(voice), Vec2(0, 0)) << "better than none";
    hero->DestroyNow();
    EXPECT_EQ(Voices::Heard(event), Vec2(1, 1));
    Voices::StopAll();
}

// With SDL's own driver that plays to nobody, so everything but the card takes part.
bool OpenMixer() {
    // SDL reads the variable when it opens the audio device, so it must be set before that.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    return Mixer::Open();
}

TEST_F(SoundTest, ABanksBytesStayForWhoeverStillReadsThemAndNobodyWaits) {
    ASSERT_TRUE(OpenMixer());
    // The test gives up its own share and keeps a weak pointer, which expires once the last user
    // of the bytes lets go.
    const std::weak_ptr<const void> held = std::exchange(memory, nullptr);
    // The bank is unloaded from within the callback, thus in the middle of an update.
    sounds.PostEvent("Play_music", nullptr, [&](const std::string&) { sounds.UnloadBank(bankId); });
    Mixer::Pause(true);  // its last note waits until the test has looked
    std::atomic<bool> mayEnd = false;
    for (int i = 0; i < 4; ++i) {
        // These jobs keep the workers busy, so the sound posted below can't be decoded yet. The
        // limit of 60 seconds lets them end even if the test fails.
        RunInBackground([&] {
            for (const Stopwatch watch; !mayEnd && watch.Seconds() < 60;) std::this_thread::yield();
        });
    }
    Post("Play_short");
    const Stopwatch watch;
    Run(0.6f);
    EXPECT_EQ(Post("Play_short"), 0u) << "the bank has gone";
    // Had unloading waited for the blocked jobs, it would have taken their full 60 seconds.
    EXPECT_LT(watch.Seconds(), 50) << "though one of its sounds is still to be decoded";
    mayEnd = true;
    // The jobs refer to local variables and must be over before the test returns.
    FinishBackgroundWork();
    RunHandedOverCalls();
    EXPECT_FALSE(held.expired()) << "the mixer plays the music to its last note";
    Mixer::Pause(false);
    while (Mix_PlayingMusic()) std::this_thread::yield();
    sounds.Update(0);
    EXPECT_TRUE(held.expired());
    Mixer::Close();
}

TEST_F(SoundTest, MusicFadesBeforeTheNextBegins) {
    ASSERT_TRUE(OpenMixer());
    // The number means nothing; it is there as an owner whose release can be observed. The sound's
    // bytes belong to the fixture.
    auto held = std::make_shared<int>();
    const std::weak_ptr<const void> first = held;
    Mixer::PlayStream(longSound, std::move(held), true, 1);
    // What is still silent would end at once.
    while (Mix_FadingMusic() == MIX_FADING_IN) std::this_thread::yield();
    const Stopwatch fade;
    Mixer::PlayStream(longSound, nullptr, true, 1);
    // On a slow machine the fade may be over before this line is reached, so a released owner is
    // accepted if more than 0.2 seconds have passed.
    EXPECT_TRUE(!first.expired() || fade.Seconds() > 0.2);
    // The fade runs in SDL's own time, so the stream has to be updated repeatedly until the first
    // owner is let go.
    for (const Stopwatch watch; !first.expired() && watch.Seconds() < 60;) Mixer::UpdateStream();
    EXPECT_TRUE(first.expired());
    EXPECT_TRUE(Mix_PlayingMusic());
    Mixer::Close();
}

TEST_F(SoundTest, PlaysThroughTheMixer) {
    ASSERT_TRUE(OpenMixer());
    SceneObject* hero = SceneObject::Create("hero");
    hero->AddComponent<AudioListener>();
    SceneObject* monster = SceneObject::Create("monster");
    auto* source = monster->AddComponent<AudioSource>();
    source->clip = AudioClip::Create(longSound, nullptr);
    source->range = 30;
    source->loop = true;
    source->Play();
    Post("Play_long", monster);
    for (int i = 0; i < 100; ++i) Post("Play_short", monster);
    monster->GetTransform()->SetPosition({5, 0, 0});
    for (int i = 0; i < 4; ++i) {
        // The order matters: decoding finishes, its results are handed to this thread, and then
        // the update can use them. Four rounds make 0.2 seconds, less than the shortest sound
        // lasts.
        FinishBackgroundWork();
        RunHandedOverCalls();
        sounds.Update(0.05f);
    }
    ASSERT_TRUE(source->clip->Samples()) << "decoded by now";
    // The mixer's own format takes more room than 8000 mono samples a second do in the file.
    EXPECT_GT(Mixer::SizeOf(source->clip->Samples()), longSound.size());
    EXPECT_TRUE(source->IsPlaying());
    // The source goes with its object, so the pointer must not be used again until it is set anew
    // below.
    monster->DestroyNow();
    sounds.StopAll();

    // What is too far away takes no channel from what is near.
    source = SceneObject::Create("waterfall")->AddComponent<AudioSource>();
    source->clip = AudioClip::Create(longSound, nullptr);
    source->range = 30;
    source->loop = true;
    source->GetTransform()->SetPosition({100, 0, 0});
    source->Play();
    for (int i = 0; i < 100; ++i) {
        Voices::Play({.clip = source->clip, .range = 30, .position = {50, 0, 0}});
    }
    // Repeats whole rounds until the mixer plays on the wanted number of channels or a minute has
    // passed, and returns the last count so that a failure shows it.
    const auto channelsUntil = [&](int wanted) {  // what ends fades first
        for (const Stopwatch watch; watch.Seconds() < 60;) {
            FinishBackgroundWork();
            RunHandedOverCalls();
            // Tiny steps hardly move the game's clock, so the two-second voices don't simply run
            // out while the mixer catches up.
            sounds.Update(0.0001f);
            if (Mix_Playing(-1) == wanted) break;
        }
        return Mix_Playing(-1);
    };
    EXPECT_EQ(channelsUntil(0), 0);
    source->GetTransform()->SetPosition({10, 0, 0});
    EXPECT_EQ(channelsUntil(1), 1);
    source->GetTransform()->SetPosition({90, 0, 0});
    EXPECT_EQ(channelsUntil(0), 0);
    // Out of range the loop gives up its channel but still counts as playing, so it can be heard
    // again on coming nearer.
    EXPECT_TRUE(source->IsPlaying());
    Voices::StopAll();
    Mixer::Close();
}

}  // namespace
