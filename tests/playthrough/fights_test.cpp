/*
 * Plays fights in a running level, with the scripts' server settling wolves and telling the client
 * what happens. Some tests let a real blow run its course, others call the client's handlers
 * directly to get an order of events that is rare in play. They check what can be seen of it: the
 * order of script calls, animator values, places, models and effects. The soak run at the end
 * repeats fights for a long time and compares what is left over. Distances in the scripts are the
 * server's: 25 of them make one unit of the level.
 */
#include <malloc.h>

#include "../data/table_fixture.h"
#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "appearance/weapons/weapon_control.h"
#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_items.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "engine/animation/animator.h"
#include "engine/audio/voices.h"
#include "engine/gfx/skinned_renderer.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/corpse_item.h"
#include "hud/parts/follow_marker.h"
#include "hud/text/hud_text.h"
#include "in_level.h"
#include "ui/ui_manager.h"
#include "world/game.h"

namespace {

class FightsTest : public InLevel {};

// A blow that is repeated before it ends goes on to the next of its chain.
TEST_F(FightsTest, TellTheScriptsOfACastAChainAndADeathInOrder) {
    // Session.Cast is wrapped so that casts land in the same list as the calls to the scripts;
    // otherwise their order couldn't be seen. Heard() keeps what concerns the king, the cost
    // checks and the dungeon, and empties the list, so each answer covers the time since the last
    // one. The king has life enough to outlast the blows until it is set to 1.
    WholeGame::Run(R"lua(
        local Calls, Session, place = require "Game/Calls", require "Network/Session", server.hero.place
        LevelManager.Instance:SyncTowerFloorAndBossID(1, 3002)
        king = server.Settle(3002, 1002, place.x + 40, place.y, 0)
        king.maxHp, king.hp = 9999, 9999
        server.world.Show(king)
        local cast = Session.Cast
        function Session.Cast(spell, target)
            Calls.Note("Game.Fight.Cast" .. spell, king.uid)
            cast(spell, target)
        end
        function Strike() SkillMonitor.Instance:TryTriggerSkill(10101, true) end
        function Heard()
            local text = ""
            for _, call in ipairs(Calls.list) do
                local name = call.name:match "^Game.Fight.(.*)"
                if name and (call[1] == king.uid or name == "CheckSpellCost" or name:find "Dungeon") then text = text .. " " .. name end
            end
            Calls.list = {}
            return text
        end
        Calls.list = {})lua");
    Play(2);
    WholeGame::Run("SkillMonitor.Instance:LockTarget(EntityManager.Instance:FindActor(king.uid)) Strike()");
    Play(2);
    const auto heard = [] { return WholeGame::Ask<std::string>("Heard()"); };
    EXPECT_EQ(heard(), " CheckSpellCost Cast10101 OnSkillDamage OnSyncBattleHp");
    // 54 presses 0.03 seconds apart, about 1.6 seconds in all. Far more presses than blows: only
    // four casts may come of them, the three of the chain and then its first again.
    for (int frame = 0; frame < 54; ++frame) {
        WholeGame::Run("Strike()");
        Play(0.03);
    }
    // Lets the last blow land before the list is read.
    Play(1);
    EXPECT_EQ(heard(),
              " CheckSpellCost Cast10101 OnSkillDamage OnSyncBattleHp CheckSpellCost Cast10102 OnSkillDamage "
              "OnSyncBattleHp CheckSpellCost Cast10103 OnSkillDamage OnSyncBattleHp CheckSpellCost Cast10101 "
              "OnSkillDamage OnSyncBattleHp");
    // After the pause the chain begins at 10101 again. The server's word of the death comes before
    // the damage, while OnDie waits until the blow has landed.
    WholeGame::Run("king.hp = 1 Strike()");
    Play(2);
    EXPECT_EQ(heard(),
              " CheckSpellCost Cast10101 OnDungeonBossDeadServer OnSkillDamage OnSyncBattleHp OnDie "
              "OnDungeonBossDie");
}

// The sword is drawn for it and goes back where it was; the dead dissolve when their bodies go.
TEST_F(FightsTest, AFightEndsInCalm) {
    const auto* hero = EntityManager::Instance()->MainRole();
    const auto isFighting = [&] {
        return hero->AnimatorHelper()->Animator()->GetBool(engine::AnimatorHash("Fighting"));
    };
    // Looks for the weapon among inactive objects too, then climbs from parent to parent. It ends
    // at the hand, or with null at the top when the sword hangs elsewhere.
    const auto holdsSword = [&] {
        const auto* sword = hero->Proxy()->Owner()->GetComponentInChildren<WeaponControl>(true);
        const engine::SceneObject* place = sword ? sword->Owner() : nullptr;
        while (place && place->name != "guadian_r_hand") place = place->Parent();
        return place != nullptr;
    };
    // Counts active ones only, since a corpse that is done with may still exist as an inactive
    // object.
    const auto corpses = [] {
        int count = 0;
        for (const CorpseItem* item : engine::World::Get().FindComponents<CorpseItem>())
            count += item->Owner()->IsActive();
        return count;
    };
    EXPECT_FALSE(isFighting() || holdsSword());
    // One point of life, so a single blow is enough.
    WholeGame::Run(R"lua(
        local place = server.hero.place
        wolf = server.Settle(3001, 1002, place.x + 40, place.y, 0)
        wolf.maxHp, wolf.hp = 1, 1
        server.world.Show(wolf))lua");
    Play(1);
    WholeGame::Run(
        "SkillMonitor.Instance:LockTarget(EntityManager.Instance:FindActor(wolf.uid))"
        "SkillMonitor.Instance:TryTriggerSkill(10101, true)");
    // The three waits have to be in this order. The last condition also holds before the fight and
    // would pass at once if it came first.
    PlayUntil([&] { return isFighting() && holdsSword(); });
    PlayUntil([&] { return corpses() == 1; });
    PlayUntil([&] { return corpses() == 0 && !isFighting() && !holdsSword(); });
}

// Hundreds strike at once: numbers may come late, life hardly.
TEST_F(FightsTest, LifeDoesntWaitForAHundredNumbers) {
    const Actor* hero = EntityManager::Instance()->MainRole();
    SkillManager& skills = *SkillManager::Instance();
    // Six hundred effects, each with its own number from 5000 on, and after them one message with
    // the life that is left. The hero stands for both sides.
    const auto strike = [&](int64_t life) {
        for (uint32_t i = 0; i < 600; ++i)
            skills.OnSpellEffectFromServer(hero->UID, 10101, 1, 0, hero->UID, 0, 5000 + i, 1, -1, 1, 1, 0);
        skills.OnSpellDamageFromServer(hero->UID, life, 100);
    };
    const auto life = [&] { return hero->AnimCom()->HpPercent(); };
    strike(50);
    // Life must not jump ahead of the blow either: 50 of 100 is not yet shown when the message has
    // just come, but 1.7 seconds later it is.
    EXPECT_NE(life(), 0.5f);
    Play(1.7);
    EXPECT_EQ(life(), 0.5f);
    strike(25);
    // No frame is played after the second strike, so unloading itself has to apply the life that
    // is still waiting.
    skills.OnSceneUnloaded();
    EXPECT_EQ(life(), 0.25f) << "whoever leaves knows how he is";
}

// Bodies are used again for other characters. A marker that only kept the transform would find it
// alive and follow a stranger.
TEST_F(FightsTest, AMarkerDoesntStayForTheNextWhoGetsTheBody) {
    EntityManager& entities = *EntityManager::Instance();
    CharAppearData data = *entities.MainRole()->AppearData();
    // Raises the id first, so each call brings a new character.
    const auto appear = [&] {
        ++data.char_id;
        entities.HandleCharAppear(data);
        return entities.FindProxy(data.char_id)->GetTransform();
    };
    const engine::Transform* root = UIManager::Instance()->CanvasRoot();
    auto* marker = engine::SceneObject::Create("marker", root->Owner());
    marker->AddComponent<engine::RectTransform>();
    engine::Transform* body = appear();
    marker->AddComponent<SelEnemyController>()->SetTarget(body);
    Play(0.1);
    EXPECT_TRUE(marker->IsActive());
    entities.HandleEntityDisappear(data.char_id, 0);
    int others = 0;
    while (others < 100 && appear() != body) ++others;
    ASSERT_LT(others, 100);
    Play(0.1);
    EXPECT_FALSE(marker->IsActive());
}

TEST_F(FightsTest, ATextOfAKillStaysAsLongAsItMoves) {
    const MainRole* hero = game::PlayerRole();
    auto* text = engine::SceneObject::Create("text", UIManager::Instance()->CanvasRoot()->Owner());
    text->AddComponent<engine::RectTransform>();
    auto* motion = text->AddComponent<engine::Animator>();
    // The text needs some motion to run, and the hero's controller is at hand.
    motion->SetController(
        hero->Proxy()->Owner()->GetComponentInChildren<engine::Animator>(true)->Controller());
    text->AddComponent<HudText>()->Show("Kill", hero->UID, "", {}, false, false);
    Play(0.5);
    EXPECT_TRUE(text->IsActive());
    PlayUntil([&] { return !text->IsActive(); });
}

// The skill would have shown him again.
TEST_F(FightsTest, WhoeverIsStoppedWhileASkillHidesHimIsSeenAgain) {
    MainRole& hero = *EntityManager::Instance()->MainRole();
    const auto isSeen = [&] {
        const auto* skin = hero.Proxy()->Owner()->GetComponentInChildren<engine::SkinnedRenderer>(true);
        return skin && skin->IsEnabled();
    };
    // Nothing could be hidden before the model is there.
    PlayUntil(isSeen);
    const auto at = [](float time, auto item) {
        item->fireTime = time;
        return item;
    };
    // Hidden at 0.1, shown at 1.5. The stop comes at about 0.5 and so falls between the two.
    const auto hide = at(0.1f, std::make_shared<SOnHideEvent>());
    hide->isHide = true;
    const auto show = at(1.5f, std::make_shared<SOnHideEvent>());
    // With a show item in the track the hiding was meant to end, and a stop has to do what that
    // item no longer can. Without one the skill leaves him hidden on purpose, for the next to
    // show, and a stop must not change that.
    const struct {
        const char* what;
        std::vector<std::shared_ptr<STimelineItem>> items;
        bool isSeen;
    } cases[] = {{"for a while", {hide, show}, true}, {"for the next skill", {hide}, false}};
    for (const auto& [what, items, isSeenAgain] : cases) {
        SCOPED_TRACE(what);
        STimelineTrack track;
        track.duration = 2;
        track.timelineItems = items;
        // Has to follow the filling of the fields, since it works on what they hold.
        track.FieldsLoaded();
        SkillManager::Instance()->OnActionFromLocal(hero.UID, 0, 0, &track, 0);
        Play(0.5);
        EXPECT_FALSE(isSeen());
        // Checked without another frame, so the stop itself must bring him back. It also ends the
        // action before the track goes out of scope.
        hero.ForceStopAllCommands();
        EXPECT_EQ(isSeen(), isSeenAgain);
    }
}

// From the first moment on, and all the way that the server says.
TEST_F(FightsTest, WhoIsPushedBackGoesWhileHeFlinches) {
    WholeGame::Run(R"lua(
        local place = server.hero.place
        wolf = server.Settle(3001, 1002, place.x + 40, place.y, 0)
        wolf.maxHp, wolf.hp = 9999, 9999
        server.world.Show(wolf))lua");
    const auto uid = static_cast<uint32_t>(WholeGame::Ask<int>("wolf.uid"));
    EntityManager& entities = *EntityManager::Instance();
    PlayUntil([&] { return entities.FindActorProxy(uid) && entities.FindActorProxy(uid)->Showed(); });
    const engine::Transform* wolf = entities.FindActorTransform(uid);
    const engine::Vec3 start = wolf->Position();
    // The push is told before the blow is struck, the order in which the two may well come from
    // the server. 75 of the server's units are 3 in the level.
    WholeGame::Run(R"lua(
        local x, y = wolf.place.x, wolf.place.y
        SkillMonitor.Instance:LockTarget(EntityManager.Instance:FindActor(wolf.uid))
        EntityManager.Instance:HandleCharPassiveMove(wolf.uid, 9, 100, x, y, x + 75, y, 0)
        SkillMonitor.Instance:TryTriggerSkill(10101, false))lua");
    const auto way = [&] { return engine::HorizontalDistance(start, wolf->Position()); };
    // Starts the count with the first movement, so that the time until the blow lands doesn't
    // matter.
    PlayUntil([&] { return way() > 0; });
    Play(0.3);
    // More than two of the three units after 0.3 seconds, so he doesn't wait for the end of his
    // flinching.
    EXPECT_GT(way(), 2);
    Play(0.5);
    // In the end he has gone the whole way, not just as far as the flinching lasted.
    EXPECT_NEAR(way(), 3, 0.05);
}

// The blow may never come, or not be felt.
TEST_F(FightsTest, APushHoldsBackNothingThatTheServerTellsLater) {
    MainRole& role = *EntityManager::Instance()->MainRole();
    const engine::Transform* hero = role.Proxy()->GetTransform();
    const engine::Vec3 start = hero->Position();
    // Puts the hero's uid and the place the server has for him in front of the call. The call goes
    // straight to the client's manager.
    const auto tell = [](const char* call) {
        WholeGame::Run(
            std::string("local uid, x, y = server.hero.uid, server.hero.place.x, server.hero.place.y "
                        "EntityManager.Instance:") +
            call);
    };
    // Two ways in which a push comes to nothing: no blow follows for three seconds, or he is put
    // elsewhere before one does.
    const std::function<void()> later[] = {[] { Play(3); }, [&] { role.TeleportTo(start, 0); }};
    for (const auto& wait : later) {
        tell("HandleCharPassiveMove(uid, 9, 25, x, y, x + 50, y, 0)");
        wait();
        tell("HandleCharStop(uid, true, x + 250, y, 0)");
        // 250 of the server's units are 10 in the level. Near 2 would mean that he hung on to the
        // push of 50, near 0 that he ignored the stop.
        EXPECT_NEAR(engine::HorizontalDistance(start, hero->Position()), 10, 0.1);
    }
}

// He may even get up before he was thrown back.
TEST_F(FightsTest, NoBlowOfItsLastLifeKillsTheRevived) {
    // Death, knock back and revival follow each other without a frame, so the command to die may
    // still be waiting when he is alive again.
    Actor& wolf = AddWolf();
    wolf.PushDieCommand(engine::zero3, 1);
    wolf.OnDieKnockBack(engine::zero3, 1);
    wolf.OnRelive();
    SkillMonitor::Instance()->LockTarget(&wolf);
    // A new blow gives whatever is still waiting its occasion. Two seconds are enough for it to
    // land.
    SkillMonitor::Instance()->TryTriggerSkill(10101, false);
    Play(2);
    EXPECT_FALSE(wolf.IsDead());
}

// Auras and quests may have everybody looked at anew meanwhile.
TEST_F(FightsTest, WhoIsSlainFallsWhenTheBlowLands) {
    Actor& wolf = AddWolf();
    // The server knows of the death, but no blow has landed. Refreshing who is visible must not
    // make it a death on the client.
    wolf.SetIsDeadByServer(true);
    EntityManager::Instance()->UpdateProxiesVisible();
    EXPECT_FALSE(wolf.IsDead());
}

// Another player's model goes and comes: by the limit of visible ones, and with his looks.
TEST_F(FightsTest, AModelThatComesBackShowsWhatItsRoleDoes) {
    // A second player, made from a copy of the hero's appearance with an id of his own. He comes
    // in dead, so that his model has something to show from the start.
    EntityManager& entities = *EntityManager::Instance();
    CharAppearData data = *entities.MainRole()->AppearData();
    data.char_id = 77;
    data.move_state = static_cast<int>(COMMON_DEF::CHAR_MOVE_STATE::cmsDie);
    entities.HandleCharAppear(data);
    auto* role = dynamic_cast<Role*>(entities.FindActor(data.char_id));
    ASSERT_NE(role, nullptr);
    role->SetDetailData(*entities.MainRole()->DetailData());
    role->Proxy()->Show();
    // A limit of 0 takes the model away and 10 brings one back. The second that follows gives it
    // time to load.
    const auto show = [&](int limit) {
        entities.SetMaxCountOfVisibleRolesValue(limit);
        Play(1);
    };
    // Tells -1 while there is no model, which can't be mistaken for a speed.
    const auto speed = [&] {
        const AnimatorHelper* body = role->AnimatorHelper();
        return body ? body->Animator()->GetFloat(engine::AnimatorHash("Speed")) : -1;
    };
    show(10);
    EXPECT_TRUE(role->IsDead());
    role->OnRelive();
    // Fetches a new model after the revival, and that one must not lie down because he once came
    // in dead.
    role->RefreshAppearance();
    Play(1);
    EXPECT_FALSE(role->IsDead());

    role->OnRun(4);
    EXPECT_EQ(speed(), 4);
    // The speed was set on a model that goes here. The next one knows nothing of it and has to be
    // told by the role.
    show(0);
    show(10);
    EXPECT_EQ(speed(), 4);
    show(0);
    // This time his looks change while he has no model, and the speed has to survive that too.
    role->RefreshAppearance();
    show(10);
    EXPECT_EQ(speed(), 4);
}

// The one that is on may have come while the model of another was on its way.
TEST_F(FightsTest, HeHasTheShapeOfTheAuraThatIsLeft) {
    const TestTables tables{{"npcTable", "Id\n3001\n3002\n"},
                            {"auraTable", "Id,NpcIDOnTransform\n1,3001\n2,3002\n"}};
    // The game's own table is replaced, so that auras 1 and 2 stand for shapes 3001 and 3002
    // whatever the real data say.
    const_cast<VoskStaticDataCenter*>(game::Data())->auraTable = tables.center.auraTable;
    EntityManager& entities = *EntityManager::Instance();
    const Actor* hero = entities.MainRole();
    // Makes all the changes without a frame between them, so a model asked for by the first may
    // still be loading when the last one comes. The three seconds let it arrive late and do its
    // harm, if it can.
    const auto shape = [&](std::initializer_list<std::pair<int, bool>> changes) {
        for (const auto& [aura, isOn] : changes) entities.UpdateAuraState(hero->UID, aura, isOn, true);
        Play(3);
        return hero->TransformNpcId();
    };
    // Aura 1 is gone before its model can be there. Later it comes on while 2 still is and wins as
    // the newer one; when it goes the shape falls back to 3002, and with no aura left it is 0.
    EXPECT_EQ(shape({{1, true}, {1, false}, {2, true}}), 3002);
    EXPECT_EQ(shape({{1, true}}), 3001);
    EXPECT_EQ(shape({{1, false}}), 3002);
    EXPECT_EQ(shape({{2, false}}), 0);
}

// Over somebody's head.
struct Halo : SEffectItem {
    // Hangs on the head socket of whoever it is given to and moves with him. The missile below
    // starts from the same fields and changes those that make it fly.
    Halo() {
        prefabPath = "Assets/GameRoot/Effect/Blessing.prefab";
        method = ControlMethod::AttachSponsor;
        place = TakePlace::Sponsor;
        space = Workspace::Local;
        socket = BindingSocket::Head;
    }
};

TEST_F(FightsTest, AnEffectThatCameBeforeItsModelHangsOnTheSocketAndIsAsLarge) {
    WholeGame::Run(
        "local place = server.hero.place wolf = server.Settle(3002, 1002, place.x + 60, place.y, 0) "
        "server.world.Show(wolf)");
    Play(1);
    Actor* wolf =
        EntityManager::Instance()->FindActor(static_cast<uint32_t>(WholeGame::Ask<int>("wolf.uid")));
    // Without a model there is no head to hang on. The effect has to be made first and find its
    // socket when the model comes.
    wolf->Proxy()->Hide();
    Halo halo;
    PoolRef<BaseEffect> effect;
    wolf->Proxy()->AddEffect(wolf, &halo, [&](BaseEffect* made) { effect = made; });
    // The effect is handed over by a callback, possibly some frames later.
    PlayUntil([&] { return static_cast<bool>(effect); });
    wolf->Proxy()->Show();
    PlayUntil([&] { return wolf->AnimatorHelper() != nullptr; });
    Play(0.1);
    EXPECT_EQ(effect->gameObject()->Parent()->name, "Bip001 HeadNub");
    // An effect that was attached late could keep the size it had without the model, so its scale
    // in the world is compared as well.
    EXPECT_NEAR(effect->transform()->LossyScale().x, wolf->AnimatorHelper()->GetTransform()->LossyScale().x,
                0.1f);
}

// What lies on somebody may arrive when he isn't seen any more.
TEST_F(FightsTest, AnEffectShowsWithItsOwner) {
    EntityManager& entities = *EntityManager::Instance();
    Actor& wolf = AddWolf();
    Halo halo;
    PoolRef<BaseEffect> effect;
    wolf.Proxy()->AddEffect(&wolf, &halo, [&](BaseEffect* made) { effect = made; });
    // In spite of its name the flag tells whether he is to be seen: after false the effect is
    // inactive, after true it is active.
    entities.HidPet(wolf.UID, false);
    PlayUntil([&] { return static_cast<bool>(effect); });
    // It arrived while its owner was hidden, so it must not show itself just for being new.
    EXPECT_FALSE(effect->gameObject()->IsActive());
    entities.HidPet(wolf.UID, true);
    PlayUntil([&] { return effect->gameObject()->IsActiveInHierarchy(); });
    const CHAR_CONTROL_FLAG invisible[] = {CHAR_CONTROL_FLAG::ccfInvisible};
    wolf.AddOperationFlags(invisible, true);
    wolf.Proxy()->ShowEffects();  // as for a player whose friends' effects are switched on again
    // ShowEffects is a general wish and gives way to the owner's own invisibility. Once the flag
    // is released the effect shows without a further call.
    EXPECT_FALSE(effect->gameObject()->IsActive());
    wolf.ReleaseOperationFlags(invisible);
    EXPECT_TRUE(effect->gameObject()->IsActive());
    entities.HidPet(wolf.UID, false);
    EXPECT_FALSE(effect->gameObject()->IsActive());
}

TEST_F(FightsTest, AMissileFliesToItsTargetThoughThatChangesItsModel) {
    const Actor& wolf = AddWolf();
    Halo missile;
    missile.method = ControlMethod::TraceTarget;
    missile.space = Workspace::World;
    // Slow, so that it is still on its way when the model goes.
    missile.speed = 1;
    missile.toSocket = BindingSocket::Head;
    PoolRef<BaseEffect> effect;
    EffectManager::Instance()->CreateEffectWithoutSkill(&missile, game::PlayerRole()->UID, wolf.UID,
                                                        [&](BaseEffect* made) { effect = made; });
    PlayUntil([&] { return static_cast<bool>(effect); });
    // The head it was aimed at disappears with the model, and from then on it has to steer by the
    // proxy.
    wolf.Proxy()->Hide();
    Play(0.1);
    const engine::Vec3 way = wolf.Proxy()->GetTransform()->Position() - effect->transform()->Position();
    // 0.9 allows about 26 degrees between the flight and the way to the wolf. The way is measured
    // to his root, not to his head, so it can't be exact.
    EXPECT_GT(glm::dot(effect->transform()->Forward(), engine::Normalized(way)), 0.9f);
}

TEST_F(FightsTest, ThePlayerKeepsHisTargetWhenTheActorsOfAMovieGo) {
    SkillMonitor* monitor = SkillMonitor::Instance();
    // Asserted, for if the lock failed here the last line would say nothing about the movie.
    ASSERT_TRUE(monitor->LockTarget(&AddWolf()));
    auto* actor = engine::SceneObject::Create("actor")->AddComponent<DressActorLoader>();
    actor->LoadDressActor();
    // The movie's actor is no character of the level, and its going must not count as that of the
    // target.
    actor->UnloadDressActor();
    EXPECT_TRUE(monitor->LockedTarget());
}

// Each model that comes into sight updates him.
TEST_F(FightsTest, ThePlayersTimeRunsNoFasterAmongOthers) {
    MainRole& hero = *EntityManager::Instance()->MainRole();
    hero.OnRun(4);
    hero.OnStop(0.5f);
    // Thirty updates within one frame, after a stop that is due in half a second. If each of them
    // counted a frame of 0.03 seconds, 0.9 would have passed and he would stand; his speed must
    // still be 4.
    for (int model = 0; model < 30; ++model) hero.Update();
    EXPECT_EQ(hero.AnimatorHelper()->Animator()->GetFloat(engine::AnimatorHash("Speed")), 4);
}

// Sixty times as long by the game's clock as the soak run is to last: the default is an hour.
class FightsSoak : public FightsTest {
  protected:
    static void Fight(double seconds) {
        // Works in whole minutes: 900 makes fifteen rounds, and 100 would make two full ones.
        for (; seconds > 0; seconds -= 60) {
            WholeGame::Run("many.Fight(true)");  // the player has died, or has walked away
            Play(60);
        }
    }

    // What there is once everybody has rested.
    static std::map<std::string, size_t> Rest() {
        WholeGame::Run("many.Fight(false)");
        Play(90);  // until the last drops have gone
        // Twice, because objects with a finalizer are freed only by the collection after the one
        // that finds them dead.
        WholeGame::Run("collectgarbage() collectgarbage()");
        constexpr engine::Voices::Id voices = 10'000'000;
        size_t sounds = 0;
        // Asks for each possible id in turn and adds up the answers, true counting as one. It
        // costs some time but needs no list of what is playing.
        for (engine::Voices::Id id = 1; id < voices; ++id) sounds += engine::Voices::IsPlaying(id);
        const EntityManager& entities = *EntityManager::Instance();
        // The entries are compared by these names later, and those that begin with "idle" are
        // judged the other way round.
        return {{"KB", mallinfo2().uordblks / 1024},
                {"scripts' KB", WholeGame::Ask<size_t>("collectgarbage 'count'")},
                {"objects", CountObjects(engine::World::Get().Roots())},
                {"components", engine::World::Get().ComponentCount()},
                {"characters", entities.Characters().Size()},
                {"drops", entities.DropItems().Size()},
                {"sounds", sounds},
                {"idle casts", SelfRecycleObjectPool<SkillXContext>::Instance()->ReportSize()},
                {"idle hits", SelfRecycleObjectPool<DamageInfo>::Instance()->ReportSize()},
                {"idle spells", SelfRecycleObjectPool<SpellContext>::Instance()->ReportSize()}};
    }
};

TEST_F(FightsSoak, AnHourOfThemLeavesNothingBehind) {
    RunFile("many", "many_fights.lua");
    // Pools and caches grow to their full size in the first fights. Without this warming up that
    // growth would look like a leak.
    Fight(900);  // until the pools have seen the most that there is at once
    const auto before = Rest();
    Fight(SoakSeconds() * 60);
    for (const auto& [name, count] : Rest()) {
        const size_t first = before.at(name);
        if (name.starts_with("idle")) {
            // What is borrowed and not returned lowers the number that lies idle. More of them is
            // no loss.
            EXPECT_GE(count, first) << name;  // whatever is lost misses in its pool
        } else {
            // A table of the scripts doubles its room when it is full, so their memory moves in
            // larger steps. 200 may become 300 there, but 220 elsewhere. The division drops the
            // rest: from 5 no growth at all is allowed, and what was 0 must stay 0.
            const bool growsByDoubling = name == "scripts' KB";
            EXPECT_LE(count, first * (growsByDoubling ? 15 : 11) / 10) << name;
        }
    }
    // If the fights had come to a halt, nothing would have been left behind either.
    EXPECT_GT(WholeGame::Ask<int>("many.deaths"), 200);
}

}  // namespace
