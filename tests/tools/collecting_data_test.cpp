/*
 * Runs the component against real files in a temporary folder and a small local HTTP server. The
 * fixture points the application's folders at that folder, so scene records, bundle lists and the
 * expected files share one place. Work that takes several frames is started first and then driven
 * by FramesUntil, which also serves to let time pass when nothing should happen.
 */
#include "tools/collecting_data.h"

#include <gtest/gtest.h>

#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/scene/world.h"
#include "http_server.h"
#include "packed_content.h"

namespace {

class CollectingDataTest : public testing::Test {
  protected:
    // Members are initialised before this body runs, so `folder` already has its value, and the
    // component exists before the folders are set.
    CollectingDataTest() { engine::Application::SetFolders(folder, folder); }
    ~CollectingDataTest() override {
        engine::World::Get().Clear();
        engine::DeletePath(folder);
    }
    using Record = std::vector<std::pair<std::string, std::string>>;
    Record RecordOf(const std::string& scene) {
        data->OnChangeScene(scene);
        return {data->SceneRecord().begin(), data->SceneRecord().end()};
    }

    const std::string folder = testing::TempDir() + "collecting";
    CollectingData* data = engine::SceneObject::Create("data")->AddComponent<CollectingData>();
};

TEST_F(CollectingDataTest, EachSceneHasARecordFile) {
    EXPECT_EQ(RecordOf("Main"), Record());
    EXPECT_EQ(engine::ReadFile(folder + "/collect/Main.txt"), "");
    // The first visit found no file and left an empty one. Reading that gives one empty line,
    // hence one pair of empty texts rather than an empty record.
    EXPECT_EQ(RecordOf("Main"), (Record{{"", ""}}));
    engine::ReplaceFile(folder + "/collect/Town.txt", std::string_view("a\t1\nb\t2\textra\r\nc"));
    // Columns after the second are dropped, and a line without a tab serves as both key and value.
    const Record town{{"a", "1"}, {"b", "2"}, {"c", "c"}};
    EXPECT_EQ(RecordOf("Town"), town);
    EXPECT_EQ(RecordOf("../../Town"), town) << "a name that leads out of the folder changes nothing";
    engine::ReplaceFile(folder + "/collect/Twice.txt", std::string_view("a\t1\na\t2\nb"));
    EXPECT_THROW(data->OnChangeScene("Twice"), std::invalid_argument);
    // The repeated key stops the reading: Town's three entries are gone, the first "a" stays and
    // "b" isn't reached.
    EXPECT_EQ(data->SceneRecord().Size(), 1u);
}

TEST_F(CollectingDataTest, ItBeginsWithTheSizesOfTheBundles) {
    data->StartRoutine(data->LoadFile(folder + "/none.txt"));
    FramesUntil([] { return false; }, 20);
    EXPECT_FALSE(data->isInit);
    engine::ReplaceFile(
        folder + "/all #1.txt",
        std::string_view(R"({"infoArray":[{"name":"ui_main","md5":"ab12","fileSize":4294971392}]})"));
    data->StartRoutine(data->LoadFile(folder + "/all #1.txt"));
    ASSERT_TRUE(FramesUntil([this] { return data->isInit; }));
    // 4294971392 is 2^32 + 4096, and the size kept is the lower 32 bits. The key joins name and
    // md5 with an underscore.
    EXPECT_EQ(data->BundleSizes().at("ui_main_ab12.resource"), 4096);
    EXPECT_EQ(data->identifier, engine::Application::DeviceId());
    EXPECT_EQ(CollectingData::GetTimeStamp(15'000'000), "2");
    // Ten million units count as one, so these are 1.5 and 2.5; both halves round to the even 2.
    EXPECT_EQ(CollectingData::GetTimeStamp(25'000'000), "2");
}

TEST_F(CollectingDataTest, FormsArePostedOnce) {
    // Atomic, so that the handler may count from another thread than the test's.
    std::atomic<int> count = 0;
    HttpServer server([&](const HttpServer::Request& request) {
        count += request.method == "POST" && request.body == "scene=Main";
        return HttpServer::Answer("", "500 Broken");
    });
    engine::WebForm form;
    form.AddField("scene", "Main");
    data->Request(server.Address("/api/syc_files"), form);
    ASSERT_TRUE(FramesUntil([&] { return count == 1; }));
    // The answer was an error, so these extra frames give a repeated request the time to show up.
    FramesUntil([] { return false; }, 20);
    EXPECT_EQ(count, 1);
}

}  // namespace
