/*
 * Runs the sound manager on a small set of packed banks and checks which events it accepts, when
 * their ends are reported and how long banks and the listener are kept. The fixture starts the
 * managers that it needs one after the other, then posts events whose end callbacks append to a
 * script variable. Frames are stepped by hand, so sounds end and waits run out at known times. The
 * last tests go below the manager, to the table that counts the users of a bank and the loader
 * that reads its bytes.
 */
#include "audio/wwise_manager.h"

#include <gtest/gtest.h>

#include "../data/table_fixture.h"
#include "../packed_content.h"
#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "data/static_data_manager.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/sound_engine.h"
#include "engine/physics/collider.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "resources/loaders/resource_loader.h"
#include "resources/vosk_bundle_center.h"
#include "start/game_state_manager.h"
#include "world/events/sound_triggers.h"

namespace {

using TarnGame::WwiseManager;

// The length is given because the data contains zero bytes; without it the string would end at the
// first of them.
const std::string wav(
    "RIFF\x2c\0\0\0WAVEfmt "
    "\x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\x08\0\0\0\1\2\3\4\5\6\7\x8",
    52);

class WwiseManagerTest : public testing::Test {
  protected:
    // The order matters: each manager has finished its Init before the next one starts. The packed
    // content is a member, so it is already there when this body runs.
    WwiseManagerTest() {
        upper_rooms::isGameMode = true;
        engine::SceneObject* object = engine::SceneObject::Create("managers");
        object->AddComponent<GameStateManager>();
        Start(object->AddComponent<VoskBundleCenter>());
        Start(object->AddComponent<StaticDataManager>());
        sounds = object->AddComponent<WwiseManager>();
        Start(sounds);
    }
    // The world is cleared while the loader is still set up, then the static state is put back for
    // the tests that follow.
    ~WwiseManagerTest() override {
        engine::World::Get().Clear();
        Corvel::AbstractResourceLoader::Reset();
        upper_rooms::isGameMode = false;
    }
    template <class T>
    static void Start(T* manager) {
        // Init is a coroutine, so starting it isn't enough; frames have to pass until it reports
        // its progress as complete.
        manager->StartRoutine(manager->Init());
        EXPECT_TRUE(FramesUntil([=] { return manager->InitProgress() >= 1; }));
    }
    static void Run(float seconds) {
        for (int frame = 0; frame < std::lround(seconds * 10); ++frame) engine::RunFrame(0.1);
    }
    // Each end is noted as name:event. The name tells whose callback ran and the event which sound
    // ended, and the two need not belong together. The result says whether the event was accepted.
    bool PostWithCallback(std::string_view event, const std::string& name) {
        engine::script::Table table = script.NewTable();
        table.Set("name", name);
        return sounds->PostEventEndWithCallback(
            event, table,
            script.RunText<engine::script::Function>(
                "return function(self, event) ended = (ended or '') .. self.name .. ':' .. event .. ' ' end",
                "test"));
    }
    // Unset reads as empty. The text grows over the whole test and is never cleared, so later
    // expectations repeat the earlier entries.
    std::string Ended() { return script.Globals().Get<std::string>("ended"); }

    // UI and Init get loaded without being asked for, while Town has to be requested, which lets
    // the tests see an event before, during and after the time of its bank.
    const PackedContent content{{
        {"Assets/GameRoot/Config/StaticData/Prefab/StaticDataCenter.prefab.json",
         R"({"VoskStaticDataCenter": {"tables": "Assets/GameRoot/Config/StaticData/Tables.tables",
                                      "envVar": "."}, "EnvVar": {}})"},
        {"Assets/GameRoot/Config/StaticData/Tables/uiTable.csv", "Id,prefabPath\n"},
        {"Assets/TempBank/Init.bnk/events.json",
         R"({"events": [{"name": "Stop_All", "action": "StopAll"}]})"},
        {"Assets/TempBank/UI.bnk/click.wav", wav},
        {"Assets/TempBank/UI.bnk/events.json",
         R"({"events": [{"name": "Play_UI_click", "sounds": ["click.wav"]},
                        {"name": "Play_loop", "sounds": ["click.wav"], "loops": true},
                        {"name": "Stop_loop", "action": "Stop", "target": "Play_loop"}]})"},
        {"Assets/TempBank/Town.bnk/events.json",
         R"({"events": [{"name": "Stop_town", "action": "StopAll"}]})"},
    }};
    engine::script::State script;
    WwiseManager* sounds;
};

TEST_F(WwiseManagerTest, DropsWhatIsPostedTooOften) {
    ASSERT_TRUE(FramesUntil([&] { return sounds->IsBankLoaded("UI") && sounds->IsBankLoaded("Init"); }));
    EXPECT_TRUE(PostWithCallback("Play_loop", "music"));
    // The loop and four clicks make five posts with no frame between them. Stop_All is the sixth
    // and is dropped, though it returns true, so the music is still playing half a second later.
    // After 1.1 seconds the same event gets through.
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(sounds->PostEvent("Play_UI_click"));
    EXPECT_TRUE(sounds->PostEvent("Stop_All")) << "dropped, but not refused";
    Run(0.5f);
    EXPECT_EQ(Ended(), "");
    Run(0.6f);
    EXPECT_TRUE(sounds->PostEvent("Stop_All"));
    Run(0.1f);
    EXPECT_EQ(Ended(), "music:Play_loop ");
}

TEST_F(WwiseManagerTest, WhoeverHasWaitedLongestHearsOfTheNextEnd) {
    ASSERT_TRUE(FramesUntil([&] { return sounds->IsBankLoaded("UI"); }));
    PostWithCallback("Play_loop", "first");
    // The click is over long before the loop, and its end goes to "first", who had asked about the
    // loop. Callbacks form one queue, whatever event they were posted with.
    PostWithCallback("Play_UI_click", "second");
    Run(0.2f);
    EXPECT_EQ(Ended(), "first:Play_UI_click ");
    // Two ends are reported by hand, but only "second" is still waiting. The other finds the queue
    // empty and does nothing.
    sounds->PostEventEndCallback("Play_loop", 1, {});
    sounds->PostEventEndCallback("Play_loop", 1, {});
    EXPECT_EQ(Ended(), "first:Play_UI_click second:Play_loop ");
}

TEST_F(WwiseManagerTest, PlaysOnlyWhatAReportedBankHas) {
    EXPECT_FALSE(sounds->PostEvent("Play_unknown"));
    EXPECT_FALSE(sounds->PostEvent("Stop_town"));
    // The names of a bank's events count as known from the moment its loading is asked for, so the
    // event is accepted while IsBankLoaded is still false.
    sounds->LoadBank("Town");
    EXPECT_TRUE(sounds->PostEvent("Stop_town")) << "its loading has begun";
    EXPECT_FALSE(sounds->IsBankLoaded("Town"));
    EXPECT_TRUE(FramesUntil([&] { return sounds->IsBankLoaded("Town"); }));
    sounds->UnLoadStaticBank("Town");  // which it isn't
    EXPECT_TRUE(sounds->IsBankLoaded("Town"));
    sounds->UnLoadBank("Town");
    EXPECT_FALSE(sounds->PostEvent("Stop_town"));
    // Whether a bank's name is valid depends on the content, not on what is loaded: Town passes
    // although it has just been unloaded, while Village exists nowhere.
    EXPECT_TRUE(sounds->IsValidBankName(nullptr, "Town", true));
    EXPECT_FALSE(sounds->IsValidBankName(nullptr, "Village", true));
}

TEST_F(WwiseManagerTest, AWaitingEventGivesUpWithoutItsBank) {
    ASSERT_TRUE(FramesUntil([&] { return sounds->IsBankLoaded("UI") && sounds->IsBankLoaded("Init"); }));
    PostWithCallback("Play_loop", "music");
    // The event is asked for a second before its bank. Its action stops everything, so the end of
    // the music shows that the event was posted once Town had arrived.
    sounds->PostEventCoroutine("Town", "Stop_town", nullptr);
    Run(1);
    sounds->LoadBank("Town");
    EXPECT_TRUE(FramesUntil([&] { return Ended() == "music:Play_loop "; }));
    // Without this the next request would find the bank there and wouldn't have to wait.
    sounds->UnLoadBank("Town");

    const LogLines log;
    sounds->PostEventCoroutine("Town", "Stop_town", nullptr);
    // 166 frames pass without a word, and the 167th gives up and logs it. A change to the frame
    // length in Run or to the waiting time moves this border.
    Run(16.6f);
    EXPECT_TRUE(log.lines.empty());
    Run(0.1f);
    EXPECT_FALSE(log.lines.empty());
}

TEST_F(WwiseManagerTest, TheListenerComesBackOnlyFromWhoeverHasIt) {
    const auto heardBy = [&] { return engine::Voices::EventListener()->Parent()->name; };
    engine::SceneObject* hero = engine::SceneObject::Create("hero");
    engine::SceneObject* other = engine::SceneObject::Create("other");
    sounds->GetWwiseListener(hero->GetTransform());
    sounds->GiveBackWwiseListener(other->GetTransform());
    EXPECT_EQ(heardBy(), "hero");
    sounds->GiveBackWwiseListener(hero->GetTransform());
    // "managers" is the object that carries the sound manager, the place where the listener rests
    // when nobody has it.
    EXPECT_EQ(heardBy(), "managers");
    sounds->GetWwiseListener(hero->GetTransform());
    hero->DestroyNow();
    sounds->GetWwiseListener(other->GetTransform());
    EXPECT_EQ(heardBy(), "other") << "a new one, since the old one went with the hero";
}

TEST_F(WwiseManagerTest, OnlyThePlayerSetsOffTheSoundsOfAPlace) {
    ASSERT_TRUE(FramesUntil([&] { return sounds->IsBankLoaded("UI") && sounds->IsBankLoaded("Init"); }));
    auto* entities = engine::SceneObject::Create("entities")->AddComponent<EntityManager>();
    // The player has role 7. The two bodies below get 6 and 7, so bodies[0] is a stranger and
    // bodies[1] the player.
    entities->SetBeginGameData({.role_id = 7});
    engine::BoxCollider* bodies[2];
    for (uint32_t i = 0; i < 2; ++i) {
        engine::SceneObject* body = engine::SceneObject::Create("body");
        body->SetLayer(GameConst::Layers::Creature);
        body->AddComponent<ActorProxy>()->roleUid = 6 + i;
        bodies[i] = body->AddComponent<engine::BoxCollider>();
    }
    auto* place = engine::SceneObject::Create("place")->AddComponent<TarnGame::WwiseBoxTrigger>();
    place->triggerType = TarnGame::WwiseBoxTrigger::TriggerType::Event;
    place->eventName = "Stop_All";
    PostWithCallback("Play_loop", "music");
    for (const char* expected :
         {"", "music:Play_loop ", "music:Play_loop "}) {  // a stranger, the player, once more
        // An empty expectation picks the stranger, the others the player. On the third pass the
        // text stays the same, as no loop is left that could end.
        place->TriggerEntered(*bodies[*expected ? 1 : 0]);
        Run(0.1f);
        EXPECT_EQ(Ended(), expected);
    }

    auto* area = engine::SceneObject::Create("area")->AddComponent<AkManager>();
    area->bankName = "Town";
    area->TriggerEntered(*bodies[0]);
    EXPECT_FALSE(sounds->IsValidEventName("Stop_town"));
    area->TriggerEntered(*bodies[1]);
    // Entering a second time must not keep the bank alive: once the area is destroyed, the event
    // has to become unknown again.
    area->TriggerEntered(*bodies[1]);
    EXPECT_TRUE(sounds->IsValidEventName("Stop_town"));
    area->Owner()->DestroyNow();
    EXPECT_TRUE(FramesUntil([&] { return !sounds->IsValidEventName("Stop_town"); }))
        << "whoever loaded it has gone";
}

// Takes the place of the source for further assets, and has none to give.
struct : engine::AssetSource {
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
} noOthers;

// Banks that arrive when the test wants it.
class SlowLoader : public CustomBankLoader {
  public:
    // The table will own the loader, so the callbacks go to a list that belongs to the test. That
    // list has to outlive the table, and is therefore declared before it.
    explicit SlowLoader(std::vector<OnBankLoaded>& loads) : loads_(loads) {}
    // Keeps the callback instead of calling it. Requests are stored in order, so loads[1] answers
    // the second one, whatever its bank.
    void Load(std::string_view, const OnBankLoaded& callback) override { loads_.push_back(callback); }

  private:
    std::vector<OnBankLoaded>& loads_;
};

TEST_F(WwiseManagerTest, ABankGoesWithItsLastUser) {
    std::vector<CustomBankLoader::OnBankLoaded> loads;
    TarnGame::SoundBankTable banks(*sounds);
    banks.SetLoader(std::make_unique<SlowLoader>(loads));
    constexpr uint32_t noBank = 0, someBank = 9999;

    banks.Load("A");
    // The second release finds no user and must not push the count below zero. When the bank
    // arrives late, nobody wants it any more, so it isn't kept.
    banks.Release("A");
    banks.Release("A");
    EXPECT_FALSE(banks.IsHeld("A"));
    loads[0](someBank);
    EXPECT_FALSE(banks.IsHeld("A")) << "released before it was there";

    banks.Load("A");
    // An id of 0 means that loading failed. The bank isn't held then, but its entry stays until it
    // is released, and only after that does Load ask the loader again.
    loads[1](noBank);
    EXPECT_FALSE(banks.IsHeld("A"));
    banks.Release("A");
    banks.Load("A");
    ASSERT_EQ(loads.size(), 3u) << "a failed one is tried again after its release";
    banks.Load("A");
    EXPECT_TRUE(banks.IsHeld("A")) << "two want it";
    // Two loads stand against the releases: the first release leaves one user and the bank stays,
    // the second leaves none and it goes.
    loads[2](someBank);
    banks.Release("A");
    EXPECT_TRUE(banks.IsHeld("A"));
    banks.Release("A");
    EXPECT_FALSE(banks.IsHeld("A"));
}

TEST_F(WwiseManagerTest, ReadsBanksWhereverTheirBytesBegin) {
    using Loader = TarnGame::SoundBankLoader;
    // The prefix old_dialogue_ sends a bank to the Chinese folder; a name that merely starts with
    // Dialogue_ stays with the rest.
    EXPECT_EQ(Loader::GetBankPath("pub"), "Assets/TempBank/pub.bnk.bytes");
    EXPECT_EQ(Loader::GetBankPath("old_dialogue_npc01"),
              "Assets/TempBank/Chinese/old_dialogue_npc01.bnk.bytes");
    EXPECT_EQ(Loader::GetBankPath("Dialogue_npc01"), "Assets/TempBank/Dialogue_npc01.bnk.bytes");

    uint32_t bank = 0;
    const auto load = [&](std::span<const uint8_t> bytes) {
        const auto asset = std::static_pointer_cast<engine::TextAsset>(
            engine::TextAsset::Load({"x.bnk.bytes", bytes, nullptr}, noOthers));
        // Starts at 1 so that a failure shows only if the callback really is called with 0. A
        // loader that never called back would count as a success and break the first expectation.
        bank = 1;
        Loader::LoadBank(asset, "x.bnk.bytes", [&](uint32_t id) { bank = id; });
        return bank != 0;
    };
    const LogLines log;
    std::vector<uint8_t> bytes(100, 'x');
    EXPECT_FALSE(load(bytes));
    EXPECT_EQ(log.lines.size(), 1u);

    engine::SoundBankData data;
    data.list.events = {{.name = "Stop_All", .action = engine::SoundAction::StopAll}};
    bytes = data.Pack();
    // Taken before the insertion, which makes the vector longer than the bank itself.
    const size_t size = bytes.size();
    // Three bytes in front move the bank to an offset that isn't a multiple of four, as can happen
    // when it lies inside a larger file.
    bytes.insert(bytes.begin(), 3, 0);
    EXPECT_TRUE(load(std::span(bytes).subspan(3, size))) << "copied to where the sound engine can read it";
    // The sound engine is shared by the whole process, so a bank left in it would still be there
    // for the next test.
    engine::SoundEngine::Get().UnloadBank(bank);
    EXPECT_EQ(log.lines.size(), 1u);
}

}  // namespace
