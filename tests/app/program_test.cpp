#include <gtest/gtest.h>
#include <sys/wait.h>

#include "../sample_content.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"

namespace {

struct Outcome {
    int exitCode;
    std::string output;
};

Outcome Tarn(const std::string& options, const std::string& errors = "&1") {
    std::FILE* program =
        popen(("'" + BuiltPath("src/tarn") + "' --no-render " + options + " 2>" + errors).c_str(), "r");
    Outcome run{};
    char bytes[4096];
    while (const size_t count = fread(bytes, 1, sizeof bytes, program)) run.output.append(bytes, count);
    run.exitCode = WEXITSTATUS(pclose(program));
    return run;
}

class ProgramTest : public testing::Test {
  protected:
    const std::string folder = testing::TempDir() + "program";
    const std::string folders = " --content " + PackedSampleContent() + " --data " + folder + "/data ";
};

TEST_F(ProgramTest, RunsToTheLogInAndKeepsItsLog) {
    const Outcome run = Tarn(folders + "--log all --fixed-step 0.03 --frames 600");
    EXPECT_EQ(run.exitCode, 0);
    EXPECT_NE(run.output.find("Game State:LoginState on enter"), std::string::npos) << run.output;
    const std::vector<std::string> logs = engine::ListFiles(folder + "/data/Log");
    ASSERT_EQ(logs.size(), 1u);
    const std::string log = engine::ReadFile(logs[0]).value();
    EXPECT_NE(log.find("[Log]Game State:LoginState on enter"), std::string::npos) << log;
}

TEST_F(ProgramTest, RunsAScriptOnceTheGamesOwnAreUp) {
    const std::string script = folder + "/run.lua";
    engine::ReplaceFile(script,
                        "print('states', GameStateManager.Instance ~= nil, nil)\n"
                        "debug.traceback = error GameStateManager.Instance:SwitchTo('nowhere')\n"
                        "error('enough')");
    const Outcome run = Tarn(folders + "--fixed-step 0.03 --frames 600 --run " + script, folder + "/log");
    EXPECT_EQ(run.exitCode, 1);
    EXPECT_EQ(run.output, "states\ttrue\tnil\n");
    const std::string log = engine::ReadFile(folder + "/log").value();
    EXPECT_NE(log.find("run.lua:3: enough"), std::string::npos) << log;

    const std::string kept = engine::ReadFile(engine::ListFiles(folder + "/data/Log").back()).value();
    EXPECT_NE(kept.find("[Error]GameStateManager: cannot find state nowhere\nstack traceback:\n"
                        "\t[C]: in function 'SwitchTo'"),
              std::string::npos)
        << kept;

    EXPECT_EQ(Tarn(folders + "--frames 1 --run " + script).exitCode, 1) << "it never ran";
}

TEST_F(ProgramTest, TellsAMistakeInOneLine) {
    for (const std::string options :
         {"--sound", "--frames many", "--frames -1", "--screenshot", "--set x", "--screenshot x.png",
          "--run /nowhere.lua", "--log loud", "--content /nowhere", "--data /proc/nowhere"}) {
        const Outcome run = Tarn(folders + options);
        EXPECT_EQ(run.exitCode, 2) << options;
        EXPECT_EQ(std::count(run.output.begin(), run.output.end(), '\n'), 1) << run.output;
    }
}

TEST_F(ProgramTest, RefusesADataFolderInUse) {
    engine::FolderLock lock;
    std::string error;
    ASSERT_TRUE(lock.Take(folder + "/data", error));
    const Outcome run = Tarn(folders + "--frames 1");
    EXPECT_EQ(run.exitCode, 2);
    EXPECT_EQ(run.output,
              "tarn: The data folder " + folder + "/data can't be used: another copy of the game uses it\n");
}

}  // namespace
