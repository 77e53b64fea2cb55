/*
 * Listens to the console and compares everything written with one expected string. The fixture
 * joins the texts with bars, so a missing, extra or misplaced message shows at once. The switches
 * are static and each stage of a test builds on the one before, so the order of the stages
 * matters.
 */
#include "core/log.h"

#include <gtest/gtest.h>

#include "core/game_const.h"
#include "engine/application.h"

namespace {

class LogTest : public testing::Test {
  protected:
    LogTest() {
        subscription_ = engine::console::Subscribe([this](const engine::LogMessage& message) {
            log += message.text;
            log += '|';
        });
    }
    // The listener holds a pointer to the fixture and must not outlive it.
    ~LogTest() override { engine::console::Unsubscribe(subscription_); }

    std::string WriteAll() {
        log.clear();
        LogMgr::Log("plain");
        LogMgr::LogWarningFormat("warning {0}", 1);
        LogMgr::LogAlert("alert");
        LogMgr::LogParam(LogMgr::Resource, "resource {0}", 2);
        LogMgr::LogError("error");
        // The argument looks like a placeholder itself and must come out unchanged.
        LogMgr::ErrorParam(LogMgr::UI, "{0}", "{1}");
        return log;
    }
    std::string log;

  private:
    int subscription_;
};

TEST_F(LogTest, TheSwitchesDecideWhatIsWritten) {
    // Muting holds back all but the errors, and IsDebug alone doesn't lift it.
    EXPECT_EQ(WriteAll(), "error|{1}|");
    GameConst::IsDebug = true;
    EXPECT_EQ(WriteAll(), "error|{1}|");
    LogMgr::mute = false;
    EXPECT_EQ(WriteAll(), "plain|warning 1|<color=#ff0000ff>alert</color>|error|{1}|");
    LogMgr::loggingSection = LogMgr::Section(LogMgr::Critical | LogMgr::Resource);
    LogMgr::logLevel = 2;
    EXPECT_EQ(WriteAll(), "warning 1|<color=#ff0000ff>alert</color>|resource 2|error|{1}|");
    LogMgr::logLevel = 4;
    // This level drops even the plain error, while messages given with a section still pass.
    EXPECT_EQ(WriteAll(), "resource 2|{1}|");
}

TEST_F(LogTest, ErrorsOfTheMessageFrameworkAlwaysShow) {
    const auto write = [] {
        LOG::log("plain");
        LOG::logWarn("odd");
        LOG::logError("wrong");
    };
    write();
    EXPECT_EQ(log, engine::Application::IsDebugBuild() ? "odd|wrong|" : "wrong|");
    log.clear();
    std::string file;
    LOG::SetSink([&](const std::string& line) { file += line + "|"; });
    write();
    // The sink refers to the local string, so it is taken away before that string ends.
    LOG::SetSink(nullptr);
    EXPECT_EQ(file, "plain|WARN: odd|ERROR:wrong|");
    EXPECT_EQ(log, "wrong|");  // whatever else happens to them, errors show
}

}  // namespace
