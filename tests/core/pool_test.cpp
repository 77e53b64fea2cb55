/*
 * Follows pooled objects through being handed out, given back and used again, and the references
 * that watch them. The pools are shared by the whole process, so the first test expects that no
 * Spark was given back before it.
 */
#include "core/pool.h"

#include <gtest/gtest.h>

namespace {

struct Spark : SelfRecyleObject {
    void OnResetImp() override { ++resets; }
    // Recycles itself again in the middle of its deletion, which must still count as one.
    void OnDeleteImp() override {
        ++deletions;
        RecycleMe();  // has no owner any more
    }
    int resets = 0, deletions = 0;
};

struct Coin : RenewObject {
    void Reset() override {}
    void OnDelete() override {}
};

TEST(Pool, HandsOutWhatCameBackLast) {
    auto* pool = SelfRecycleObjectPool<Spark>::Instance();
    EXPECT_EQ(pool->ReportSize(), 0);
    Spark* a = pool->SpawnObject();
    Spark* b = pool->SpawnObject();
    EXPECT_FALSE(a->IsDeleted());
    a->RecycleMe();
    b->RecycleMe();
    a->RecycleMe();  // nothing happens
    EXPECT_TRUE(a->IsDeleted());
    EXPECT_EQ(pool->ReportSize(), 2);
    EXPECT_EQ(pool->SpawnObject(), b);
    EXPECT_EQ(pool->SpawnObject(), a);
    EXPECT_EQ(a->resets, 2);
    EXPECT_EQ(a->deletions, 1);
}

TEST(Pool, NeverHandsOutTwiceWhatCameBackTwice) {
    auto* pool = Vosk::ObjectPool<Coin>::Instance();
    Coin* coin = pool->New();
    pool->Delete(coin);
    pool->Delete(coin);
    // If the pool had kept the coin twice, both calls would return it.
    EXPECT_NE(pool->New(), pool->New());

    Coin foreign;
    pool->Delete(&foreign);
    // Taking the local object out again also keeps the pool from holding it after the test.
    EXPECT_EQ(pool->New(), &foreign);
}

TEST(Pool, AReferenceEndsWithTheUseItWasMadeFor) {
    auto* pool = SelfRecycleObjectPool<Spark>::Instance();
    Spark* spark = pool->SpawnObject();
    const PoolRef<Spark> first(spark);
    EXPECT_EQ(first.Get(), spark);
    spark->RecycleMe();
    EXPECT_FALSE(first);
    // Made between two uses, so it belongs to neither and stays empty when the same object is
    // handed out again.
    const PoolRef<Spark> whileIdle(spark);
    ASSERT_EQ(pool->SpawnObject(), spark);
    EXPECT_FALSE(first);
    EXPECT_FALSE(whileIdle);
}

}  // namespace
