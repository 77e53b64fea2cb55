/*
 * Checks that the length of a video is read correctly from its file and that a player ends after
 * that time. Small files are put together in memory from nested boxes, measured whole and cut
 * short at each length, and one is then written to disk and played frame by frame.
 */
#include <gtest/gtest.h>

#include "engine/application.h"
#include "engine/base/bytes.h"
#include "engine/base/file.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/video/video_player.h"

namespace {

using namespace engine;

// Writes the highest byte first: 600 in 4 bytes becomes 0, 0, 2, 88. Places beyond the eighth are
// filled with zeros, since shifting a 64-bit value by 64 or more is undefined.
std::string BigEndian(uint64_t value, int bytes) {
    std::string text;
    while (bytes-- > 0) text += static_cast<char>(bytes < 8 ? value >> bytes * 8 : 0);
    return text;
}
// The size counts its own 4 bytes and the 4 of the name, so a content of 4 bytes gives 12.
std::string Box(const std::string& name, const std::string& content) {
    return BigEndian(content.size() + 8, 4) + name + content;
}

TEST(VideoTest, LastsAsLongAsItsFileSays) {
    // A size of 1 means that the real one follows the name in 8 bytes: 16 of header and 4 of
    // content make 20.
    const std::string data = Box("ftyp", "isom") + BigEndian(1, 4) + "mdat" + BigEndian(20, 8) + "abcd";
    const std::string before = BigEndian(0, 12);
    // Units per second, then the duration in these units: 900 / 600 is 1.5 seconds. The precise
    // form begins with version 1 and has an 8-byte duration: 2500 / 1000 is 2.5.
    const std::string brief = Box("mvhd", before + BigEndian(600, 4) + BigEndian(900, 4) + "rest");
    const std::string precise =
        Box("mvhd", BigEndian(1, 1) + BigEndian(0, 19) + BigEndian(1000, 4) + BigEndian(2500, 8) + "rest");
    const auto length = [](const std::string& file) { return VideoLength(AsBytes(file)); };
    EXPECT_EQ(length(data + Box("moov", Box("trak", "") + brief)), 1.5);
    EXPECT_EQ(length(data + Box("moov", precise)), 2.5);
    EXPECT_EQ(length(data), 0);
    EXPECT_EQ(length(BigEndian(3, 4) + "moov" + brief), 0) << "a box smaller than its header";
    const std::string whole = data + Box("moov", brief);
    for (size_t size = 0; size < whole.size(); ++size) {
        // Checked by the sanitizers: nothing is read beyond the end.
        const std::vector<uint8_t> cut(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(size));
        EXPECT_GE(VideoLength(cut), 0);
    }

    Application::SetFolders(testing::TempDir(), testing::TempDir());
    ASSERT_TRUE(ReplaceFile(testing::TempDir() + "/a.mp4", std::string_view(whole)));
    for (const auto& [file, seconds] : {std::pair("a.mp4", 1.5), std::pair("missing.mp4", 0.0)}) {
        auto* player = SceneObject::Create("video")->AddComponent<VideoPlayer>();
        player->file = file;
        int event = 0;
        player->onEvent.Add([&](int type) { event = type; });
        RunFrame(0.1);
        double played = 0;
        // Gives up after 5 seconds if no event comes. A file that is missing has to end at once,
        // and the tolerance leaves room for one frame of 0.1.
        for (; event == 0 && played < 5; played += 0.1) RunFrame(0.1);
        EXPECT_NEAR(played, seconds, 0.11) << file;
        EXPECT_EQ(event, VideoPlayer::finishedPlaying);
        EXPECT_FALSE(player->IsPlaying());
    }
    World::Get().Clear();
}

}  // namespace
