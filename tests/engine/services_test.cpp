/*
 * Checks the engine's base services one by one: digests and encryption, dates, random numbers, ini
 * text, settings and background threads. Results are compared with fixed values or taken through a
 * full round trip, such as saving settings and opening them with a second object. Log lines are
 * caught by subscribing to the console, and each subscription ends before the variables it writes
 * to do. Settings, workers and the time zone belong to the whole process, so tests stop or reset
 * what they started.
 */
#include <cstdlib>
#include <ctime>
#include <gtest/gtest.h>
#include <set>

#include "engine/base/bytes.h"
#include "engine/base/clock.h"
#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/ini.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/base/worker.h"

namespace {

using namespace engine;

TEST(Crypto, MatchesPublishedExamples) {
    EXPECT_EQ(Md5Hex("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    EXPECT_EQ(Sha256Hex(AsBytes("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    const std::string path = testing::TempDir() + "digest";
    ReplaceFile(path, std::string(200000, 'a'));
    // The digest of a file must equal that of the same 200000 bytes given in one piece; a folder
    // has none.
    EXPECT_EQ(Md5HexOfFile(path), Md5Hex(std::string(200000, 'a')));
    EXPECT_EQ(Md5HexOfFile(testing::TempDir()), std::nullopt);
    // openssl enc -aes-128-cbc -nopad
    const std::string key = "0123456789abcdef", start = "fedcba9876543210";
    EXPECT_EQ(ToBase64(EncryptAes128("exactly 16 bytes", key, start)), "hjqFD1yw96tQhBT7srvC0g==");
    // 21 bytes come out as 32, the next multiple of 16, while the 16 bytes above stay 16 and gain
    // no extra block.
    EXPECT_EQ(ToBase64(EncryptAes128("a=1&b=2 and more text", key, start)),
              "71r31MqRv0JQ9d0bHO7rmh0iWCtWWvY2+b5yWYKx/qo=");
    EXPECT_EQ(EncryptAes128("", key, start), "");
}

TEST(Crypto, Base64RefusesWhatItDidNotWrite) {
    for (const char* text : {"", "a", "ab", "abc", "abcd"}) EXPECT_EQ(FromBase64(ToBase64(text)), text);
    // Refused are missing, misplaced or surplus padding, blanks, line breaks and the sign '-',
    // which belongs to the URL alphabet.
    for (const char* text :
         {"a", "YWI", "YW=I", "YW I", "    ", "====", "YQ==YQ==", "Y===", "YWJ-", "\nYWI"}) {
        EXPECT_EQ(FromBase64(text), std::nullopt) << text;
    }
}

TEST(Clock, WritesDates) {
    // POSIX counts the offset westwards, so "UTC-8" lies eight hours east of UTC. The C library
    // takes up the change with tzset.
    setenv("TZ", "UTC-8", 1);
    tzset();
    // The moment is 22:13:20 UTC. Small hh counts to twelve and gives 10; eight hours further east
    // it is already 06:13 of the next day.
    EXPECT_EQ(UtcDateText("yyyy-MM-dd-hh-mm-ss", 1700000000), "2023-11-14-10-13-20");
    EXPECT_EQ(LocalDateText("yyyy/MM/dd HH:mm", 1700000000), "2023/11/15 06:13");
    EXPECT_EQ(UtcDateText("hh HH", 0), "12 00");
    unsetenv("TZ");
    tzset();
}

TEST(RandomNumbers, StayInTheirRanges) {
    Random random(1), same(1);
    std::set<int> seen;
    for (int i = 0; i < 1000; ++i) {
        seen.insert(random.Range(-1, 2));
        const float value = random.Range(2.0f, 1.0f);
        EXPECT_TRUE(value >= 1 && value <= 2);
    }
    // Whole numbers leave out the upper bound, so 2 is not among them; an empty or reversed range
    // gives its first number.
    EXPECT_EQ(seen, (std::set<int>{-1, 0, 1}));
    EXPECT_EQ(random.Range(3, 3), 3);
    EXPECT_EQ(random.Range(3, 1), 3);
    // The width of this range doesn't fit into an int.
    random.Range(INT32_MIN, INT32_MAX);
    random.Seed(1);
    EXPECT_EQ(random.Value(), same.Value());
}

TEST(IniText, MergesAndComesBackAsItWas) {
    Ini ini("top = 1\n[A]\r\n ; note\nkey = a = b \nnoise\nother=\n");
    // Merging replaces the value of a key that exists and appends new sections, so [A] stays ahead
    // of [B] although the merged text names it last.
    ini.Merge(Ini("[B]\nkey=2\n[A]\nkey = new"));
    EXPECT_EQ(*ini.Find("A", "key"), "new");
    EXPECT_EQ(*ini.Find("A", "other"), "");
    EXPECT_EQ(ini.Find("A", "noise"), nullptr);
    EXPECT_EQ(ini.Find("C", "key"), nullptr);
    EXPECT_EQ(ini.ToText(), "top = 1\n\n[A]\nkey = new\nother = \n\n[B]\nkey = 2\n");
    EXPECT_EQ(Ini(ini.ToText()).ToText(), ini.ToText());
}

TEST(RunSettings, ABadValueGivesTheDefault) {
    EXPECT_FALSE(Settings::SetFromOption("name"));
    EXPECT_FALSE(Settings::SetFromOption("=1"));
    EXPECT_TRUE(Settings::SetFromOption("test.text=a=b"));
    EXPECT_EQ(Settings::Text("test.text"), "a=b");
    int lines = 0;
    const int subscription = console::Subscribe([&](const LogMessage&) { ++lines; });
    EXPECT_EQ(Settings::Int("test.text", 7), 7);
    // The second question gives the default again but adds no second log line.
    EXPECT_EQ(Settings::Int("test.text", 7), 7);
    console::Unsubscribe(subscription);
    EXPECT_EQ(lines, 1);
    Settings::Set("test.switch", "On");
    EXPECT_TRUE(Settings::Bool("test.switch"));
}

TEST(SavedSettingsFile, KeepsValuesAndSurvivesDamage) {
    const std::string path = testing::TempDir() + "saved/settings.json";
    DeletePath(path);
    // Creating a file below the path turns the path itself into a folder, which saving has to
    // replace.
    ReplaceFile(path + "/in/the/way", "");
    SavedSettings settings;
    settings.Open(path);
    settings.SetInt("count", -5);
    settings.SetFloat("volume", 0.1f);
    settings.SetFloat("whole", 1);
    settings.SetString("name", "名字\xFF");
    settings.SetInt("gone", 1);
    settings.DeleteKey("gone");
    // The file is read again after the workers have stopped, so that no saving is still under way.
    StopWorkers();

    SavedSettings again;
    again.Open(path);
    EXPECT_EQ(again.GetInt("count"), -5);
    EXPECT_EQ(again.GetFloat("volume"), 0.1f);
    EXPECT_EQ(again.GetInt("whole", 9), 9) << "a float is no whole number";
    EXPECT_EQ(again.GetString("name"), "名字\uFFFD");
    EXPECT_FALSE(again.HasKey("gone"));

    // A parser that calls itself for each bracket would run out of stack on a million of them.
    const std::string deep = "{\"deep\":" + std::string(1000000, '[') + std::string(1000000, ']') + "}";
    for (const std::string& damaged : {std::string("{\"count\":"), std::string("[1]"), std::string(), deep}) {
        ReplaceFile(path, damaged);
        again.Open(path);
        EXPECT_EQ(again.GetInt("count", 3), 3) << damaged.substr(0, 20);
    }
    again.SetInt("count", 4);
    StopWorkers();
    settings.Open(path);
    EXPECT_EQ(settings.GetInt("count"), 4);
}

TEST(Worker, ThreadsEndWhenAskedAndTheirExceptionsAreLogged) {
    Stopwatch watch;
    std::string logged;
    const int subscription = console::Subscribe([&](const LogMessage& message) { logged = message.text; });
    std::atomic<bool> ended = false;
    Thread thread("sleeper", [&](std::stop_token stop) {
        EXPECT_FALSE(IsMainThread());
        // Each sleep lasts a minute unless it is stopped, so ending within 30 seconds shows that
        // Stop cut it short.
        while (SleepUnlessStopped(stop, 60)) {
        }
        ended = true;
        throw std::runtime_error("broken");
    });
    thread.Stop();
    console::Unsubscribe(subscription);
    EXPECT_TRUE(ended);
    EXPECT_LT(watch.Seconds(), 30);
    EXPECT_EQ(logged, "sleeper: broken");
}

TEST(Worker, StoppingWaitsForJobsThatJobsGive) {
    std::atomic<int> jobs = 0;
    RunInBackground([&] {
        // Given while the workers are being stopped.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        RunInBackground([&] { ++jobs; });
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    });
    StopWorkers();
    EXPECT_EQ(jobs, 1);
    // Stopping isn't final: a job given afterwards still runs.
    RunInBackground([&] { ++jobs; });
    FinishBackgroundWork();
    EXPECT_EQ(jobs, 2);
}

}  // namespace
