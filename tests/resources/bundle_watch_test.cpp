/*
 * Checks the cost watch that reports load times and the manifest that answers about bundles and
 * their dependencies. Costs go into separate queues; one call reports averages and peaks, and
 * another tells listeners which names were slow. The manifest tests build a VoskManifest from a
 * small list, take it through its stored bytes, feed it damaged ones and merge a newer manifest
 * into it.
 */
#include <cmath>
#include <gtest/gtest.h>

#include "resources/bundle_cost_watch.h"
#include "resources/vosk_manifest.h"

namespace {

struct Watch : BundleCostWatch {
    // The length of the name serves as the number, so the report for abc must say 3.
    int CountDirectDependencies(const std::string& bundle) const override {
        return static_cast<int>(bundle.size());
    }
};

class BundleWatchTest : public testing::Test {
  protected:
    // The events are static and the listeners point into the test, so they must go with it.
    ~BundleWatchTest() override {
        BundleCostWatch::bundlerWatcherEvent.Clear();
        BundleCostWatch::bundlePeekCostWarningEvent.Clear();
    }
    void Listen() {
        BundleCostWatch::bundlePeekCostWarningEvent.Add(
            [this](BundleCostWatch&, const CostArgs& warning) { warned.push_back(warning.name); });
    }
    using Names = std::vector<std::string>;

    Watch watch;
    Names warned;
};

TEST_F(BundleWatchTest, AReportHasTheAverageAndThePeakOfTheLastThirtyLoads) {
    BundlerWatcherArgs report;
    BundleCostWatch::bundlerWatcherEvent.Add(
        [&](BundleCostWatch&, const BundlerWatcherArgs& args) { report = args; });
    // The thirty loads that follow push this one out: (1 + ... + 30) / 30 is 15.5 and the peak is
    // 30, not 1000.
    watch.AddToLoadBundleCostQueue("first", 1000);
    for (int i = 1; i <= 30; ++i) watch.AddToLoadBundleCostQueue("next", i);
    watch.AddToLoadAssetCostQueue("asset", 0.123456);
    watch.DispatchBundlerWatcherEvent(7, "abc");
    EXPECT_EQ(report.loadBundleCost, "15.5    30");
    EXPECT_EQ(report.loadAssetCost, "0.12346    0.12346");
    // A queue without costs has no average, hence NaN, but a peak of 0.
    EXPECT_TRUE(std::isnan(BundleCostWatch::GetQueueCostAverage(watch.OnLoadCosts())));
    EXPECT_EQ(watch.GetQueueCostPeek(watch.OnLoadCosts()), 0);
    EXPECT_EQ(report.loadingTaskCount, 7);
    EXPECT_EQ(report.bundleName, "abc");
    EXPECT_EQ(report.depandenceCount, 3);
}

TEST_F(BundleWatchTest, APeakIsToldOnceByNameWhileSomebodyListens) {
    // Noted before anybody listens, and still told once a listener is there.
    watch.AddToLoadAssetCostQueue("unheard", 50);
    watch.DispatchBundlerWatcherEvent(0, "");
    Listen();
    watch.AddToLoadBundleCostQueue("quick", 9.99);
    // A cost of 10 is already a peak, 9.99 isn't.
    watch.AddToOnLoadCostQueue("slow", 10, 2);
    watch.DispatchBundlerWatcherEvent(0, "");
    EXPECT_TRUE(warned.empty()) << "not before the frame's call";
    watch.DispatchPeekCostWaringEvent();
    EXPECT_EQ(warned, (Names{"unheard", "slow"}));
    // A name is told once; even a higher cost doesn't bring it up again.
    watch.AddToOnLoadCostQueue("slow", 99, 2);
    watch.DispatchBundlerWatcherEvent(0, "");
    watch.DispatchPeekCostWaringEvent();
    EXPECT_EQ(warned.size(), 2u);
}

// Three bundles in a chain. Dependencies are positions in the list, so d needs c directly and a_b
// through it. FieldsLoaded comes after the list is filled, and again after the last test changes
// it.
struct Built : engine::AssetBundleManifest {
    Built() {
        bundles = {{"a_b_00000000000000000000000000000001.resource", {0, 1}, {}, false},
                   {"c_00000000000000000000000000000002.resource", {0, 2}, {0}, true},
                   {"d_00000000000000000000000000000003.resource", {0, 3}, {1}, false}};
        FieldsLoaded();
    }
};

TEST(VoskManifestTest, AnswersLikeTheListItWasMadeOfAlsoWhenItWasStored) {
    const Built built;
    const auto read = VoskManifest::CreateManifest(VoskManifest(built).GetBytes());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetAllAssetBundles(), built.GetAllAssetBundles());
    EXPECT_EQ(read->GetAllAssetBundlesWithVariant(), built.GetAllAssetBundlesWithVariant());
    for (const engine::AssetBundleManifest::Bundle& bundle : built.bundles) {
        EXPECT_EQ(read->GetAllDependencies(bundle.name), built.GetAllDependencies(bundle.name));
        EXPECT_EQ(read->GetDirectDependencies(bundle.name), built.GetDirectDependencies(bundle.name));
        EXPECT_EQ(read->GetAssetBundleHash(bundle.name), bundle.hash);
    }
    EXPECT_EQ(read->GetNameFromMd5(""), built.bundles[0].name);
    // An unknown hash gives nothing, but an unknown bundle name throws.
    EXPECT_EQ(read->GetNameFromMd5("x"), std::nullopt);
    EXPECT_THROW(read->GetAllDependencies("x"), std::out_of_range);
    EXPECT_THROW(read->GetAssetBundleHash("x"), std::out_of_range);
}

TEST(VoskManifestTest, BytesOfSomethingElseGiveNone) {
    const auto read = [](std::string_view text) {
        return VoskManifest::CreateManifest({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    };
    const std::string good =
        R"({"allAssetBundles":["a"],"allDdependencies":[[]],"directDependencies":[[0]],"variantlist":[],)"
        R"("hashlist":["00000000000000000000000000000001"]})";
    EXPECT_TRUE(read(good));
    // In turn: a position past the one bundle, a negative one, a list shorter than the names, a
    // hash that isn't hexadecimal, and a name twice, which also leaves the other lists one short.
    const std::pair<const char*, const char*> changes[] = {
        {"[0]", "[1]"}, {"[0]", "[-1]"}, {"[[]]", "[]"}, {"\"0", "\"x"}, {"\"a\"", "\"a\",\"a\""}};
    for (const auto& [from, to] : changes) {
        std::string bad = good;
        EXPECT_FALSE(read(bad.replace(bad.find(from), strlen(from), to))) << to;
    }
    // JSON without the lists gives none; text that isn't JSON and a file that isn't there throw.
    EXPECT_FALSE(read("{}"));
    EXPECT_THROW(read(good.substr(9)), std::runtime_error);
    EXPECT_THROW(VoskManifest::CreateManifest(std::string_view("/nowhere")), std::runtime_error);
}

TEST(VoskManifestTest, TakesOverTheNamesOfChangedBundles) {
    VoskManifest present{Built()};
    Built update;
    update.bundles[0] = {"a_b_0000000000000000000000000000000f.resource", {0, 15}, {}, false};
    update.bundles[1].name = "c_0000000000000000000000000000000e.resource";
    update.FieldsLoaded();
    // The update renames c too, but c isn't among the names given here, so it keeps its old name
    // while d comes to depend on the new a_b.
    const auto hashes = present.ModifyManifest(VoskManifest(update), {{"a_b", ""}, {"d", ""}});
    EXPECT_EQ(hashes.Size(), 2u);
    EXPECT_EQ(*hashes.Find("a_b"), "0000000000000000000000000000000f");
    const auto& last = present.GetAllAssetBundles()[2];
    EXPECT_EQ(present.GetAllDependencies(last),
              (std::vector{update.bundles[0].name, Built().bundles[1].name}));
    EXPECT_EQ(present.GetAssetBundleHash(update.bundles[0].name).low, 15u);
}

}  // namespace
