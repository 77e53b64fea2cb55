/*
 * Checks that a map hands out its entries in the order they were added, and that a loop over it
 * may add and remove entries. Both tests write the keys they meet into a text and compare it with
 * the expected one.
 */
#include "engine/base/ordered_map.h"

#include <gtest/gtest.h>
#include <string_view>

// Small and large maps are searched in different ways.
TEST(OrderedMap, KeepsItsOrderAtEverySize) {
    for (int count : {3, 8, 9, 40}) {
        engine::OrderedMap<std::string, int> map;
        for (int i = 0; i < count; ++i) map.Set("key " + std::to_string(i), i);
        map.Set("key 1", 100);  // keeps its place
        EXPECT_FALSE(map.Add("key 2", 5));
        EXPECT_TRUE(map.Remove(std::string_view("key 0")));
        EXPECT_FALSE(map.Remove("key 0"));
        // The key was removed above, so it counts as new and goes to the end, while "key 1" kept
        // its place in front when its value changed.
        map.Set("key 0", 200);

        std::string order;
        for (const auto& [key, value] : map) {
            EXPECT_EQ(*map.Find(key), value);
            order += key.substr(4) + " ";
        }
        std::string expected;
        for (int i = 1; i < count; ++i) expected += std::to_string(i) + " ";
        EXPECT_EQ(order, expected + "0 ");
        EXPECT_EQ(map.begin()->second, 100);
        map.Clear();
        EXPECT_FALSE(map.Contains("key 1"));
    }
}

TEST(OrderedMap, ALoopMayAddAndRemove) {
    for (int count : {4, 100}) {
        engine::OrderedMap<int, std::string> map;
        for (int i = 0; i < count; ++i) map.Set(i, "old");
        std::string met;
        for (const auto& [key, value] : map) {
            // A copy, because key refers to an entry that the lines below remove.
            const int at = key;
            met += std::to_string(at) + " ";
            if (at == 0) map.Set(count, "new");
            if (at < count) map.Remove(at);              // itself
            if (at % 2 == 0) map.Remove(at + 1);         // the next
            if (at == count / 2) map.Remove(count / 4);  // one that is gone
        }
        // With 4 entries the loop meets 0, adds 4 and removes 0 and 1, meets 2 and removes 2 and
        // 3, then meets the added 4, which stays: "0 2 4 ".
        std::string expected;
        for (int i = 0; i <= count; i += 2) expected += std::to_string(i) + " ";
        EXPECT_EQ(met, expected);
        EXPECT_EQ(map.Size(), 1u);
        EXPECT_EQ(map.begin()->second, "new");
    }
}
