// Effects from their template to their end, and what the device's power means for them.

#include <gtest/gtest.h>

#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "combat/timeline/timeline_assets.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "effects/parts/curve_util.h"
#include "effects/perf_manager.h"
#include "effects/ui/ui_effect_helper.h"
#include "engine/gfx/quality.h"
#include "engine/scene/world.h"
#include "entity/manager/entity_manager.h"
#include "packed_content.h"
#include "resources/loaders/resource_loader.h"
#include "resources/pool_asset_manager.h"
#include "resources/vosk_bundle_center.h"
#include "start/game_state_manager.h"

namespace {

// Gives each test a loaded bundle centre and the managers an effect needs. The packed files are a
// member, so they are in place before the constructor's body adds the bundle centre, and they go
// only after the destructor has cleared the world.
class EffectsTest : public testing::Test {
  protected:
    EffectsTest() {
        auto* start = engine::SceneObject::Create("Start");
        start->AddComponent<GameStateManager>();
        center = start->AddComponent<VoskBundleCenter>();
        record.prefabPath = "Assets/Effects/Spark.prefab";
        record.method = ControlMethod::TimeLimit;
    }
    ~EffectsTest() override {
        engine::World::Get().Clear();
        Corvel::AbstractResourceLoader::Reset();
    }
    void SetUp() override {
        center->StartRoutine(center->Init());
        ASSERT_TRUE(FramesUntil(
            [this] { return center->InitProgress() == 1 && center->Director().CheckBundleGroup(); }));
        pools = center->Owner()->AddComponent<PoolAssetManager>();
        center->Owner()->AddComponent<EntityManager>();
        effects = center->Owner()->AddComponent<EffectManager>();
    }

    // Null when it couldn't be loaded.
    BaseEffect* Show(SkillXContext* cast = nullptr) {
        // Empty means no answer yet, while a null pointer inside means that the load failed. That
        // is why the wait asks for has_value() and not for the pointer.
        std::optional<BaseEffect*> shown;
        const auto arrived = [&](BaseEffect* effect) { shown = effect; };
        if (cast) {
            effects->OnEffect(&record, cast, nullptr, {}, arrived);
        } else {
            effects->OnEffect(&record, engine::Vec3(0), arrived, SkillPlayMode::InGame);
        }
        EXPECT_TRUE(FramesUntil([&] { return shown.has_value(); }));
        return shown.value_or(nullptr);
    }
    static void Run(float seconds) {
        // Frames are 0.1 s long. Rounding keeps the float error of a value like 0.3f from adding
        // or losing a frame.
        for (int frame = 0; frame < std::lround(seconds * 10); ++frame) engine::RunFrame(0.1);
    }

    const PackedContent content{{{"Assets/Effects/Spark.prefab.json", R"({ "layer": 0 })"},
                                 {"Assets/Effects/Rich.prefab.json",
                                  R"({ "EffectLod": { "lod": 2 },
               "children": [{ "name": "glow", "ParticleSystem": { "rateOverTime": { "constant": 100 } } }] })"}}};
    SEffectItem record;
    VoskBundleCenter* center = nullptr;
    PoolAssetManager* pools = nullptr;
    EffectManager* effects = nullptr;
};

TEST_F(EffectsTest, AnEffectEndsWhenSomebodyElseGivesItsObjectBack) {
    const PoolRef<BaseEffect> first = Show();
    ASSERT_TRUE(first);
    engine::SceneObject* object = first->gameObject();
    // The object goes back to the pool without the effect's doing. The effect lets go of it at
    // once, and when it ends in the frames below, the object already serves the second effect, so
    // it must not be returned or switched off a second time.
    pools->Unload(record.prefabPath, object);
    EXPECT_EQ(first->gameObject(), nullptr);
    const PoolRef<BaseEffect> second = Show();
    ASSERT_TRUE(second);
    EXPECT_EQ(second->gameObject(), object) << "it has another use";
    Run(0.2f);
    EXPECT_FALSE(first);
    EXPECT_EQ(effects->RunningCount(), 1u);
    EXPECT_EQ(second->gameObject(), object);
    EXPECT_TRUE(object->IsActive());
}

TEST_F(EffectsTest, WhatAWindowHasShownIsSeenInTheWorldAgain) {
    const PoolRef<BaseEffect> first = Show();
    ASSERT_TRUE(first);
    const engine::SceneObject* object = first->gameObject();
    const int layer = object->Layer();
    TarnGame::UIEffectHelper::SetParticleLayer(nullptr, first->gameObject());
    EXPECT_NE(object->Layer(), layer);
    first->RecycleMe();
    const PoolRef<BaseEffect> second = Show();
    ASSERT_TRUE(second);
    // Only the same object out of the pool can show that its layer was put back.
    EXPECT_EQ(second->gameObject(), object);
    EXPECT_EQ(object->Layer(), layer);
}

TEST_F(EffectsTest, AnEffectStaysWhileItFades) {
    record.fadeOutTime = 0.5f;
    record.speed = 10;
    const PoolRef<BaseEffect> effect = Show();
    ASSERT_TRUE(effect);
    // From here the effect fades for 0.5 s and no longer moves, though its speed would take it 3
    // units in 0.3 s. It is there after 0.3 s and gone after 0.7 s.
    effect->DeleteEffect(true);
    const engine::Vec3 place = effect->transform()->Position();
    Run(0.3f);
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->transform()->Position(), place);
    Run(0.4f);
    EXPECT_FALSE(effect);
    EXPECT_EQ(effects->RunningCount(), 0u);
}

TEST_F(EffectsTest, AFastMissileDoesntMissItsGoal) {
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Destination = {0, 0, 50};
    record.method = ControlMethod::Translate;
    // At 0.1 s a frame that is 9 units a step. Counted from the origin the missile is at 45, then
    // at 54, and never at 50, so passing the goal has to count as reaching it.
    record.speed = 90;
    const PoolRef<BaseEffect> missile = Show(cast.Get());
    ASSERT_TRUE(missile);
    Run(1);
    EXPECT_FALSE(missile);
    record.prefabPath = "Assets/Effects/Missing.prefab";
    EXPECT_EQ(Show(cast.Get()), nullptr) << "a failed load tells its caller";
}

TEST_F(EffectsTest, AMissileThatCantArriveStrikesAllTheSame) {
    auto* actors = center->Owner()->AddComponent<DressActorManager>();
    actors->StartRoutine(actors->Init());
    Run(0.1f);
    for (const uint32_t uid : {1u, 2u}) {
        auto* proxy = engine::SceneObject::Create("Actor")->AddComponent<DressActorProxy>();
        proxy->GetTransform()->SetPosition({0, 0, 20.0f * static_cast<float>(uid)});
        actors->RegisterProxy(uid, proxy, DressActorManager::DressActorUseType::Normal);
    }
    record.method = ControlMethod::TraceTarget;
    record.place = TakePlace::Sponsor;
    // Fires a missile and tells whether it still flies after the given time. The actors stand 20
    // units apart, which takes 2 s at speed 10: it flies at 1.5 s and has struck by 2.5 s. Neither
    // a speed of 0 nor a curve that falls to 0 within a second may leave it flying for ever.
    const auto fliesAfter = [&](float seconds, float speed, std::vector<engine::CurveKey> curve) {
        const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
        cast->Init(0, 1, 2, 0);
        cast->playMode = SkillPlayMode::InDress;
        record.speed = speed;
        record.speedCurve.keys = std::move(curve);
        const PoolRef<BaseEffect> missile = Show(cast.Get());
        Run(seconds);
        // The missile's end and its strike go together: while it flies, hitFlag must be unset.
        EXPECT_EQ(!missile, cast->hitFlag);
        return static_cast<bool>(missile);
    };
    EXPECT_TRUE(fliesAfter(1.5f, 10, {}));
    EXPECT_FALSE(fliesAfter(2.5f, 10, {}));
    EXPECT_FALSE(fliesAfter(2.5f, 0, {}));
    EXPECT_FALSE(fliesAfter(4, 10, {{0, 1}, {1, 0}}));
}

TEST_F(EffectsTest, AnEffectStopsWithTheBlowThatLands) {
    record.prefabPath = "Assets/Effects/Rich.prefab";
    record.speed = 10;
    record.duration = 1;
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    const PoolRef<BaseEffect> effect = Show(cast.Get());
    cast->OnSkillActionFreezed(true);
    // Started during the freeze, so it has to come up frozen without having heard the call.
    const PoolRef<BaseEffect> late = Show(cast.Get());
    ASSERT_TRUE(effect && late);
    const auto speedOf = [](const PoolRef<BaseEffect>& each) {
        return each->gameObject()->GetComponentInChildren<engine::ParticleSystem>()->simulationSpeed;
    };
    const engine::Vec3 place = effect->transform()->Position();
    // Twice the duration passes, yet both effects stay, because their time stands still too. The
    // 1.5 s after the release are enough to end them.
    Run(2);
    ASSERT_TRUE(effect && late);
    EXPECT_EQ(effect->transform()->Position(), place);
    EXPECT_EQ(speedOf(effect) + speedOf(late), 0);
    cast->OnSkillActionFreezed(false);
    EXPECT_EQ(speedOf(effect) + speedOf(late), 2);
    Run(1.5f);
    EXPECT_FALSE(effect || late);
}

TEST_F(EffectsTest, ParticlesForGoodDevicesStayAwayFromOthers) {
    record.prefabPath = "Assets/Effects/Rich.prefab";
    const auto particles = [&](int quality) {
        engine::Quality::SetLevel(quality);
        const PoolRef<BaseEffect> effect = Show();
        Run(0.5f);
        const int count =
            effect->gameObject()->GetComponentInChildren<engine::ParticleSystem>()->ParticleCount();
        // Gives the object back so that the next call can take it from the pool. The third call
        // shows that the particles of level 2 don't survive there.
        effect->RecycleMe();
        return count;
    };
    EXPECT_EQ(particles(0), 0);
    EXPECT_GT(particles(2), 0);
    EXPECT_EQ(particles(0), 0) << "out of the pool";
}

TEST(PerfManagerTest, TheDeviceTellsWhatItCanDraw) {
    using engine::Vec2;
    // The height is brought down to 1080 or up to 600 and the width follows in proportion, rounded
    // up: 1280 * 600 / 540 = 1422.2 gives 1423. A height of 0 has no proportion and passes
    // unchanged.
    EXPECT_EQ(PerfManager::RestrictResolution({2400, 1200}), Vec2(2160, 1080));
    EXPECT_EQ(PerfManager::RestrictResolution({1280, 540}), Vec2(1423, 600));
    EXPECT_EQ(PerfManager::RestrictResolution({1280, 0}), Vec2(1280, 0));
    // The first four rows each have one weak spot, in processors, memory or clock, and that alone
    // means level 0. The others mark the edges: 2200 MHz is still level 1, 2201 is level 2.
    const struct {
        int megabytes, processors, megahertz, level;
    } devices[] = {{4096, 2, 3000, 0}, {1000, 8, 3000, 0}, {4096, 4, 3000, 0}, {4096, 8, 1800, 0},
                   {4096, 8, 2200, 1}, {4096, 8, 2201, 2}, {4096, 8, 2601, 3}};
    for (const auto& device : devices) {
        EXPECT_EQ(PerfManager::RecommendQuality(device.megabytes, device.processors, device.megahertz),
                  device.level)
            << device.processors << " processors with " << device.megahertz << " MHz";
    }
}

TEST(CurveUtilTest, ForetellsTheMostParticles) {
    engine::ParticleSystem system;
    system.rateOverTime = 10;
    system.startLifetime = 2.5f;
    system.maxParticles = 1000;
    // 10 a second, living 2.5 s, make 25 at once, with two triangles each.
    EXPECT_EQ(TarnGame::CurveUtil::GetForecastParticleCount(system), 25);
    EXPECT_EQ(TarnGame::CurveUtil::GetForecastTrianglesCount(system), 50);
    // A cycleCount of 0 repeats without end. The larger count is taken: 20 / 0.25 = 80, while two
    // cycles give 20, the most of a single burst.
    system.bursts = {{.minCount = 10, .maxCount = 20, .cycleCount = 0, .repeatInterval = 0.25f}};
    EXPECT_EQ(TarnGame::CurveUtil::GetBurstMax(system), 80);
    system.bursts[0].cycleCount = 2;
    EXPECT_EQ(TarnGame::CurveUtil::GetBurstMax(system), 20);
}

}  // namespace
