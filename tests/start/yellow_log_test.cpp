/*
 * Checks what YellowLog leaves in its files: messages from several threads, the exception that
 * ends a program, and what happens when the folder can't be used. A test starts the log by adding
 * the component and stops it by clearing the world, which has to come before the files are read,
 * because messages are queued before they are written.
 */
#include "start/yellow_log.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/text.h"
#include "engine/scene/world.h"

namespace {

class YellowLogTest : public testing::Test {
  protected:
    YellowLogTest() { engine::Application::SetFolders(folder, folder); }
    ~YellowLogTest() override { engine::World::Get().Clear(); }

    static void Open() { engine::SceneObject::Create("log")->AddComponent<YellowLog>(); }
    // Joins all files of the log folder, so a test needn't know their names.
    std::string Written() const {
        std::string text;
        for (const std::string& file : engine::ListFiles(folder + "/Log"))
            text += engine::ReadFile(file).value();
        return text;
    }
    // Initialised before the constructor's body runs, which already uses it.
    const std::string folder = testing::TempDir() + "yellow";
};

TEST_F(YellowLogTest, KeepsEveryMessageWholeAndInOrder) {
    Open();
    std::vector<std::thread> threads;
    // Four threads with 250 messages each make the 1000 expected below. A single digit is enough
    // for the thread's number, and the parsing relies on that.
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([thread] {
            for (int i = 0; i < 250; ++i) engine::Log("<{0}:{1}>", thread, i);
        });
    }
    for (std::thread& thread : threads) thread.join();
    engine::World::Get().Clear();  // what is still queued gets written

    const std::string text = Written();
    size_t whole = 0;
    int next[4] = {};
    for (const std::string_view line : engine::Split(text, '\n')) {
        // In "[Log]<2:17>" the thread stands 6 characters after the begin and its count 8 after
        // it, so "17>" is compared with next[2]. Order is checked within a thread, as the threads
        // may mix freely.
        const size_t begin = line.find("[Log]<");
        if (begin == line.npos || !line.ends_with('>')) continue;
        ++whole;
        const int thread = line[begin + 6] - '0';
        EXPECT_EQ(line.substr(begin + 8), std::to_string(next[thread]++) + ">");
    }
    // Lines that were torn were skipped above, so a message that is lost or broken shows up here.
    EXPECT_EQ(whole, 1000u);
    const std::string_view first = std::string_view(text).substr(0, text.find('\n'));
    EXPECT_NE(first.find(" < YellowLog::Created"), first.npos) << first;
}

TEST_F(YellowLogTest, TheExceptionThatEndsTheProgramIsInTheFile) {
    // The statement runs in a child process. The exception leaves its thread and terminates that
    // process without clearing the world, so the text must reach the file on the way down for the
    // parent to find it.
    EXPECT_DEATH(
        {
            Open();
            std::thread([] { throw std::runtime_error("the last words"); }).join();
        },
        "the last words");
    EXPECT_NE(Written().find("[Exception]the last words\n"), std::string::npos) << Written();
}

TEST_F(YellowLogTest, AFolderThatCantBeWrittenToIsToldOnce) {
    // A plain file where a folder is expected makes writing fail.
    engine::ReplaceFile(folder + "/file", "");
    engine::Application::SetFolders(folder, folder + "/file");
    // Atomic, so the count also holds if a message reaches the subscriber on another thread.
    std::atomic<int> errors = 0;
    const int subscription = engine::console::Subscribe([&](const engine::LogMessage& message) {
        errors += message.text.find("can't be written") != std::string::npos;
    });
    Open();
    for (int i = 0; i < 10; ++i) engine::Log("message");
    // Clearing first lets errors that come up while the log closes count, too.
    engine::World::Get().Clear();
    engine::console::Unsubscribe(subscription);
    EXPECT_EQ(errors, 1);
}

}  // namespace
