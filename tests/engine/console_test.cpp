/*
 * Checks how log messages reach subscribers and the error stream. Messages go to subscribers
 * during the call of Log, on the thread that logs, so a subscriber may log or unsubscribe in the
 * middle of one. The print level and the stack trace switches are global; tests that change them
 * set them back.
 */
#include "engine/base/console.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace engine;

class ConsoleTest : public testing::Test {
  protected:
    ConsoleTest() { console::SetPrinted(LogKind::Exception); }
    ~ConsoleTest() override { console::SetPrinted(LogKind::Log); }
};

TEST_F(ConsoleTest, ASubscriberThatLogsIsHeardByTheOthersOnly) {
    std::vector<std::string> heard;
    const int first = console::Subscribe([&](const LogMessage& message) {
        heard.push_back("1 " + std::string(message.text));
        // The echo doesn't come back to its sender, or this would never end. It reaches the second
        // subscriber before the message that caused it, hence "2 echo of a 1" ahead of "2 a 1".
        LogWarning("echo of {0}", message.text);
    });
    const int second = console::Subscribe(
        [&](const LogMessage& message) { heard.push_back("2 " + std::string(message.text)); });
    Log("a {0}", 1);
    console::Unsubscribe(first);
    // Without arguments the braces are plain text.
    LogError("{0}");
    console::Unsubscribe(second);
    Log("nobody");
    EXPECT_EQ(heard, (std::vector<std::string>{"1 a 1", "2 echo of a 1", "2 a 1", "2 {0}"}));
}

TEST_F(ConsoleTest, UnsubscribingWaitsForRunningCallsExceptItsOwn) {
    for (int round = 0; round < 200; ++round) {
        auto alive = std::make_unique<std::atomic<bool>>(true);
        std::atomic<bool> stop = false, started = false;
        const int subscription = console::Subscribe([flag = alive.get(), &started](const LogMessage&) {
            started = true;
            EXPECT_TRUE(*flag);
        });
        std::thread logger([&] {
            while (!stop) Log("x");
        });
        while (!started) std::this_thread::yield();
        // A call may be running on the other thread right now. Only because this waits for it may
        // the flag be freed just below.
        console::Unsubscribe(subscription);
        *alive = false;
        alive.reset();
        stop = true;
        logger.join();
    }
    int calls = 0, own = 0;
    own = console::Subscribe([&](const LogMessage&) {
        ++calls;
        // Waiting for its own call would block for ever, so here it returns at once, and the
        // second Log finds nobody.
        console::Unsubscribe(own);
    });
    Log("x");
    Log("x");
    EXPECT_EQ(calls, 1);
}

TEST_F(ConsoleTest, StackTracesAreSwitchedByKind) {
    std::string stack;
    const int subscription = console::Subscribe([&](const LogMessage& message) { stack = message.stack; });
    LogError("x");
    EXPECT_EQ(stack, "");
    console::SetStackTrace(LogKind::Error, true);
    LogError("x");
    console::SetStackTrace(LogKind::Error, false);
    EXPECT_NE(stack.find("testing::Test::Run()\n"), std::string::npos) << stack;
    console::Unsubscribe(subscription);
}

TEST_F(ConsoleTest, PrintsWholeLinesFromItsLevelOn) {
    console::SetPrinted(LogKind::Warning);
    testing::internal::CaptureStderr();
    Log("quiet");
    LogWarning("{0} loud", 1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "[Warning] 1 loud\n");
}

TEST(ConsoleDeathTest, ReportsAnExceptionThatNobodyCaught) {
    // The block runs in a child process, so neither the handler nor the crash touches this one;
    // the text is looked for in the child's error stream.
    EXPECT_DEATH(
        {
            console::OnUnhandledException([](std::string_view text) { LogError("lost: {0}", text); });
            std::thread([] { throw std::runtime_error("broken"); }).join();
        },
        "lost: broken");
}

}  // namespace
