/*
 * Lets a careless script loose on the real client, which runs as a process of its own so that its
 * end can't take the test along. The script gets a reference of the bound classes, a diary, a
 * duration and a seed, and is over when the output ends with "done".
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "../process.h"
#include "../sample_content.h"
#include "../soak.h"
#include "engine/base/format.h"
#include "engine/engine_types.h"
#include "engine/script/binder.h"
#include "engine/script/reference.h"

namespace {

TEST(CarelessScriptsSoak, GetAnErrorForEachMistakeAndNeverEndTheClient) {
    using engine::script::BindFound;
    const std::string path = testing::TempDir() + "careless", diary = path + ".diary";
    const auto reference =
        engine::script::MakeReference({BindFound<engine::EngineClasses>, BindFound<ClientClasses>});
    engine::ReplaceFile(path + ".md", reference.guide);
    // Shown with each failure, so that a run can be repeated with the same seed.
    const unsigned seed = SoakSeed();
    SCOPED_TRACE(engine::Format("TARN_SOAK_SEED={0}", seed));
    // Ends in a space and not in a new line, so the script's own line numbers stay right in error
    // messages.
    const std::string begin =
        engine::Format("local referencePath, diary, seconds, seed = '{0}.md', '{1}', {2}, {3} ", path, diary,
                       static_cast<int>(SoakSeconds()), seed);
    engine::ReplaceFile(path + ".lua",
                        begin + engine::ReadFile(SourcePath("tests/script/careless.lua")).value());
    std::filesystem::create_directories(path + "/here");
    std::filesystem::current_path(path + "/here");  // some functions write files
    const Process client({BuiltPath("src/tarn"), "--no-render", "--content", PackedSampleContent(), "--data",
                          path, "--run", path + ".lua"},
                         path + ".txt");
    const auto isOver = [&] { return client.Output().ends_with("done\n"); };
    Eventually(isOver, static_cast<int>(SoakSeconds() / 60) + 30);
    const std::string calls = engine::ReadFile(diary).value_or("");
    // Shows the diary's last 500 characters; the minimum keeps the start from falling below zero
    // when it is shorter.
    EXPECT_TRUE(isOver()) << client.Log() << calls.substr(calls.size() - std::min<size_t>(calls.size(), 500));
    EXPECT_NE(client.Output().find("accepted: 0\n"), std::string::npos) << client.Output();
}

}  // namespace
