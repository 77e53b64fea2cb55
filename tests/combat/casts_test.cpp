// Casts, their damages and the requests that play them, without anybody who fights.

#include <climits>
#include <gtest/gtest.h>

#include "combat/skills/skill_manager.h"
#include "combat/skills/spell_cache_com.h"
#include "combat/timeline/skill_timeline_request.h"
#include "combat/timeline/timeline_items.h"
#include "engine/scene/world.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"

namespace {

// Each test gets a fresh cast from the pool, made by 20 against 30 with the series number 4, and
// holds it until the fixture ends.
class CastTest : public testing::Test {
  protected:
    CastTest() {
        engine::SceneObject* managers = engine::SceneObject::Create("managers");
        managers->AddComponent<EntityManager>();
        managers->AddComponent<SkillManager>();
        cast = Hold(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
        cast->Init(1, caster, mainTarget, 4);
    }
    ~CastTest() override {
        // Members are destroyed only after this body. The cast is therefore let go by hand, while
        // the world with its managers still stands.
        cast = {};
        engine::World::Get().Clear();
    }

    static constexpr uint32_t caster = 20, mainTarget = 30;
    Hold<SkillXContext> cast;
};

// The product is rounded down, not towards zero: 7 * 0.5 is 3.5 and shows 3, and -100 * 0.3f is a
// little below -30 and shows -31. Results beyond the range of int stay at its ends: INT_MAX as a
// float is already 2^31, one too many, and INT_MIN * 7 remains INT_MIN. A share below zero shows
// 0.
TEST(DamageInfoTest, ShowsItsShareAtBothEndsOfTheRange) {
    constexpr struct {
        int value;
        float share;
        int shown;
    } cases[] = {{7, 0.5f, 3},          {-100, 0.3f, -31},     {100, 0.7f, 70}, {INT_MAX, 1, INT_MAX},
                 {INT_MIN, 1, INT_MIN}, {INT_MIN, 7, INT_MIN}, {5, -0.2f, 0}};
    for (const auto& [value, share, shown] : cases) {
        DamageInfo damage;
        damage.value = value;
        damage.Report(share);
        EXPECT_EQ(damage.DamageValue(), shown) << value << " * " << share;
    }
}

// Damages arrive for 31, 30 and 30. The first one for the main target moves ahead of 31, the
// second keeps its place behind it, which gives 30, 31, 30.
TEST_F(CastTest, TheFirstHitIsTheMainTargets) {
    for (const uint32_t target : {mainTarget + 1, mainTarget, mainTarget}) {
        DamageInfo* damage = SelfRecycleObjectPool<DamageInfo>::Instance()->SpawnObject();
        damage->targetId = target;
        cast->AddDamage(damage, false);
    }
    std::vector<uint32_t> order;
    // The first target is current before Next is called, so it is read before moving on.
    do {
        order.push_back(cast->CurrentHitTarget());
    } while (cast->Next());
    EXPECT_EQ(order, (std::vector<uint32_t>{mainTarget, mainTarget + 1, mainTarget}));
}

TEST_F(CastTest, TheLastHitShowsWhatTheOthersLeave) {
    STimelineTrack track;
    // Sorted by time the shares are 0.1, 0.2 and 0.5. The last hit must show 1 - 0.1 - 0.2 = 0.7
    // instead of the 0.5 written for it, so that the shares make a whole.
    for (const float time : {0.5f, 0.1f, 0.2f}) {
        auto hit = std::make_shared<SOnHitEvent>();
        hit->fireTime = time;
        hit->percent = time;
        track.timelineItems.push_back(hit);
    }
    track.FieldsLoaded();  // counts and sorts them
    ASSERT_EQ(track.hitItems.size(), 3u);
    // Both plays use the same track. The second one shows that the share of the last hit stays 0.7
    // and is not worked out again from a changed value.
    for (int time = 0; time < 2; ++time) {
        BaseSkillRequest request;
        request.Assign(&track, cast.Get(), nullptr);
        DamageInfo damage;
        for (const auto& hit : track.hitItems) {
            // The damage may not count as used up before its last hit, and must do so right after
            // it.
            EXPECT_FALSE(damage.UseOut());
            request.DoHit(hit.get());
            damage.Report(hit->percent);
        }
        EXPECT_TRUE(damage.UseOut());
        EXPECT_FLOAT_EQ(track.hitItems[2]->percent, 0.7f);
        request.Null();
    }
}

// Records each share of health that it is told, so a test can check the order and also that
// nothing more came.
struct Struck : Actor {
    std::vector<float> health;
    void UpdateHpPercent(float share) override { health.push_back(share); }
};

// The result that the server told last counts, whichever blow lands first.
TEST_F(CastTest, LifeDoesntGoBackWhenTwoBlowsCross) {
    Struck* struck = SelfRecycleObjectPool<Struck>::Instance()->SpawnObject();
    const Hold<SkillXContext> later(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    later->Init(1, caster + 1, mainTarget, cast->SeriesId() + 1);
    int64_t left = 100;
    // The first round leaves 75 of 100 and the second 50, so the older cast carries a share of
    // 0.75 and the later one 0.5.
    for (const SkillXContext* each : {cast.Get(), later.Get()}) {
        SpellCacheItem blow = SpellCacheItem::AssignDamage(each->SponsorId(), -30, each->SeriesId());
        SpellCacheItem health = SpellCacheItem::AssignHpChange(mainTarget, left -= 25, 100);
        struck->PushSpellCacheItem(&blow);
        struck->PushSpellCacheItem(&health);
    }
    // The later cast lands first and shows 0.5. When the older one follows, its 0.75 would raise
    // the health again, so it must not be shown.
    struck->CheckoutSpellCacheItem(later.Get(), true);
    struck->CheckoutSpellCacheItem(cast.Get(), true);
    EXPECT_EQ(struck->health, std::vector{0.5f});
    struck->RecycleMe();
}

// An actor that goes in the middle of a skill gives its request back unfinished.
TEST_F(CastTest, ARequestThatIsCutOffLetsGoOfTheCast) {
    std::string notices;
    cast->onSkillFreezed.Add([&](bool isFrozen) { notices += isFrozen ? "frozen " : "free "; });
    cast->onSkillTerminated.Add([&](uint32_t) { notices += "over"; });
    STimelineTrack track;
    BaseSkillRequest first, second;
    first.Assign(&track, cast.Get(), nullptr);
    second.Assign(&track, cast.Get(), nullptr);
    first.OnStart();
    // The request is cut off while it is frozen, so its end has to release the freeze first and
    // then tell that the skill is over.
    first.DoFreeze(1);
    first.OnDelete();
    EXPECT_EQ(notices, "frozen free over");
    // The second request still has the cast, which is played out only when both have let go.
    EXPECT_FALSE(cast->IsPlayedOut());
    second.OnDelete();  // it never began, so it has nothing to tell
    EXPECT_EQ(notices, "frozen free over");
    EXPECT_TRUE(cast->IsPlayedOut());
}

// A designer may want a pause and write a speed of 0.
TEST_F(CastTest, WrongNumbersInATimelineDontHoldItsActorForEver) {
    Struck* actor = SelfRecycleObjectPool<Struck>::Instance()->SpawnObject();
    // Plays a track of duration 1 with one number replaced and returns the time at which the
    // request finished. Only the first letter of the name is looked at: d is the duration, s the
    // speed of the hit, and anything else the time of the freeze.
    const auto secondsOf = [&](const char* fault, float number) {
        STimelineTrack track;
        track.duration = 1;
        auto hit = std::make_shared<SOnHitEvent>();
        auto freeze = std::make_shared<SOnFreezeEvent>();
        freeze->ignoreHit = true;
        (fault[0] == 'd' ? track.duration : fault[0] == 's' ? hit->speed : freeze->freezeTime) = number;
        track.timelineItems = {hit, freeze};
        track.FieldsLoaded();
        SkillTimelineRequest request;
        request.Assign(&track, cast.Get(), nullptr);
        request.actor = actor;
        request.OnStart();
        // The limit of 1000 turns a request that never finishes into a failed check instead of a
        // test that hangs.
        float seconds = 0;
        while (seconds < 1000 && !request.IsFinishedOnUpdate(seconds, 0.1f)) seconds += 0.1f;
        request.OnFinished(caster);
        request.Null();
        return seconds;
    };
    EXPECT_NEAR(secondsOf("speed", 1), 1, 0.2);
    // Speeds of 0 and -3 must take as long as a speed of 1.
    EXPECT_NEAR(secondsOf("speed", 0), 1, 0.2);
    EXPECT_NEAR(secondsOf("speed", -3), 1, 0.2);
    // A sensible freeze is kept in full: 1 for the track and 2 for the freeze make 3. The huge
    // values below must be cut instead.
    EXPECT_NEAR(secondsOf("freeze", 2), 3, 0.3);
    EXPECT_LT(secondsOf("freeze", 100000), 10);
    EXPECT_LT(secondsOf("duration", 1e30f), 120);
    actor->RecycleMe();
}

}  // namespace
