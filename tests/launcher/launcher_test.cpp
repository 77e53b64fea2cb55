/*
 * Runs the launcher against a small packed program and a local update server that can spoil its
 * answers, up to the moment the game starts. A test usually offers a version, lets a launcher
 * start, then compares the update folder with the offer and counts the requests. Further tests
 * interrupt that way with a full disk, a jumping clock, a newer version or a killed process. The
 * server answers on its own thread, so what it shares with the tests is guarded by a mutex.
 */
#include <gtest/gtest.h>
#include <mutex>
#include <random>
#include <sys/resource.h>

#include "../data/table_fixture.h"
#include "../http_server.h"
#include "../packed_content.h"
#include "../process.h"
#include "engine/base/crypto.h"
#include "engine/base/settings.h"
#include "engine/base/time.h"
#include "engine/reflect/json.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "engine/web/http.h"
#include "launcher/addon_http_download.h"
#include "launcher/launcher_update.h"
#include "paths.h"
#include "resources/loaders/asset_file_loader.h"
#include "resources/vosk_bundle_center.h"
#include "script/bindings.h"
#include "start/game_start.h"
#include "wall_clock.h"

namespace {

using TarnGame::Launcher::GameConfig;
using TarnGame::Launcher::LauncherUpdate;

// The program's content and an update server with another version of it.
class LauncherTest : public testing::Test {
  protected:
    // How the server spoils an answer.
    enum class Fault { None, ShortBody, CutUnnoticed, Altered, Misspelt, TooLong, Endless, Refused, Silence };

    HttpServer server{[this](const HttpServer::Request& request) { return Serve(request); }};
    // Built after the server, because Sources writes the server's address into the configuration.
    PackedContent content{Sources("v1.0", "return 1")};
    // Where the launcher puts what it copies and downloads, apart from the program's own content.
    const std::string updates = content.Data() + "/upd/";

    // Lowered to 4 MiB (4 << 20 bytes), so that a body without end is given up soon. The old limit
    // is kept for the destructor, as it holds for the whole process.
    const size_t longestBody = engine::WebRequest::longestBody.exchange(4 << 20);

    LauncherTest() { engine::Settings::Set("ipEchoUrl", server.Address("/ip")); }
    // The body runs before the members are destroyed, so the launcher and its downloads are gone
    // while the server and the folders still exist.
    ~LauncherTest() override {
        engine::World::Get().Clear();
        engine::WebRequest::longestBody = longestBody;
    }

    std::vector<PackedContent::Source> Sources(const std::string& version, const std::string& script) const {
        const std::string address = server.Address("").substr(7);
        // The version stands in config.json and notes.txt, and the script decides the content of
        // the Lua bundle. The rest stays the same between versions, so an update has little to
        // fetch. The manual's 200000 bytes are more than the tests with a full disk let a file
        // have.
        return {{"config.json",
                 R"({"pf":"p","version":")" + version + R"(","resurl":"http://)" + address + "/\"}"},
                {"ip_config.json", R"({"webUrl":")" + address + "\"}"},
                {"notes.txt", version},
                {"manual.txt", std::string(200000, 'm')},
                {"Assets/Lua/main.lua", script},
                {"Assets/GameRoot/Map/1001.bytes", "a bundle with a dot in its name"},
                {"Assets/Words/a.txt", "the same in every version"}};
    }

    // What the server offers from now on.
    void Offer(const std::string& version, const std::string& script,
               const std::vector<PackedContent::Source>& more = {}) {
        // Clears what an earlier offer left, then packs from "in" to "out" and lets the server use
        // the result.
        const std::string in = content.Data() + "/../next", out = in + "/out";
        engine::DeletePath(in);
        std::vector<PackedContent::Source> sources = Sources(version, script);
        sources.insert(sources.end(), more.begin(), more.end());
        for (const auto& source : sources) engine::ReplaceFile(in + "/in/" + source.path, source.text);
        EXPECT_TRUE(Pack({in + "/in", out, false, ""}).mistakes.empty());
        OfferFolder(out);
    }
    void OfferFolder(const std::string& folder) {
        // Folder and version change together under the lock, so no request sees the files of one
        // with the number of the other.
        const std::lock_guard lock(mutex_);
        offered_ = folder;
        version_ = VersionIn(folder);
    }

    static std::string VersionIn(const std::string& folder) {
        // A missing file reads as an empty object, and errors in the text are dropped, so the
        // caller gets whatever version the configuration then holds instead of an exception.
        GameConfig config;
        std::string error;
        engine::FromJson(engine::ReadFile(folder + "/config.json").value_or("{}"), config, error);
        return config.version;
    }

    // Until the game begins.
    static LauncherUpdate* Start() {
        // Ends the launcher and game of an earlier start, as if the program had been closed. The
        // game has begun when GameStart appears on the launcher's object.
        engine::World::Get().Clear();
        auto* launcher = engine::SceneObject::Create("launcher")->AddComponent<LauncherUpdate>();
        EXPECT_TRUE(FramesUntil([=] { return launcher->GetComponent<GameStart>() != nullptr; }));
        return launcher;
    }

    // Counts since the beginning of the test, refused and spoilt requests included. Tests that
    // want to know what a step cost remember the number from before it.
    int Requests(const std::string& part) {
        const std::lock_guard lock(mutex_);
        return static_cast<int>(std::count_if(paths_.begin(), paths_.end(), [&](const std::string& path) {
            return path.find(part) != path.npos;
        }));
    }

    std::string Version() {
        const std::lock_guard lock(mutex_);
        return version_;
    }

    // Goes through the update folder and looks each file up in the offer, so leftovers that the
    // offer doesn't have are found. A file that is only in the offer isn't looked for here, as it
    // may have come with the program.
    void ExpectInstalled() {
        EXPECT_EQ(VersionIn(updates), version_);
        // The temporary list and files ending in .tarn belong to an update on its way, and none
        // may be left at the end.
        EXPECT_FALSE(engine::FileExists(updates + "files.tmp"));
        for (const std::string& path : engine::ListFiles(updates)) {
            EXPECT_FALSE(path.ends_with(".tarn")) << path;
            const std::string offered = offered_ + "/" + path.substr(updates.size());
            // Which came with the program, and which tells of add-ons
            if (path.ends_with("files.txt") || path.ends_with("isDownAddonPackages.txt")) continue;
            EXPECT_EQ(engine::ReadFile(path), engine::ReadFile(offered)) << path;
        }
    }

    // The next one whose address ends like this.
    void Spoil(Fault how, const std::string& address = ".resource") {
        // Holds for one answer: Serve takes the fault back as soon as it has used it.
        const std::lock_guard lock(mutex_);
        fault_ = how;
        spoilt_ = address;
    }
    // Shows that the fault has really been served, without which a test of it would prove nothing.
    bool HasSpoilt() {
        const std::lock_guard lock(mutex_);
        return fault_ == Fault::None;
    }

    // What stands before everybody's version in the answer to who asks for it.
    void SetTestVersion(const std::string& version) {
        // The answer lists the versions with a comma between: "soon" gives "soon,v1.0.2", and an
        // empty text gives ",v1.0.1".
        const std::lock_guard lock(mutex_);
        testVersion_ = version + ",";
    }

  private:
    static std::string Unescaped(const std::string& address) {
        std::string path;
        // Ends at the first "?" or "#" that isn't written as a code. "%23" becomes "#" and stays
        // part of the name, and the two digits after the "%" are skipped.
        for (size_t i = 0; i < address.size() && address[i] != '?' && address[i] != '#'; ++i) {
            const bool isCode = address[i] == '%';
            path += isCode ? static_cast<char>(std::stoi(address.substr(i + 1, 2), nullptr, 16)) : address[i];
            if (isCode) i += 2;
        }
        return path;
    }

    std::string Serve(const HttpServer::Request& request) {
        const std::lock_guard lock(mutex_);
        // Noted as it was sent, before anything is decided, so that Requests counts answers of any
        // kind.
        paths_.push_back(request.path);
        const std::string path = Unescaped(request.path);
        const auto body = Body(path);
        // Comes before the switch, so a file that the server lacks doesn't use up the fault.
        if (!body) return HttpServer::Answer("", "404 Not Found");

        // The exchange makes the fault single: the same address gets a sound answer the next time.
        switch (path.ends_with(spoilt_) ? std::exchange(fault_, Fault::None) : Fault::None) {
            case Fault::None:
                break;
            // The headers are made for the whole body and then half of it is left off, so that the
            // loss can be told from the length: of 101 bytes, 101 / 2 = 50 are missing.
            case Fault::ShortBody: {
                const std::string whole = HttpServer::Answer(*body, "200 OK", "Connection: close\r\n");
                return whole.substr(0, whole.size() - body->size() / 2);
            }
            // No length is given, so the closed connection looks like the proper end. Without a
            // line break in the first half rfind gives npos, and npos + 1 is 0, which leaves an
            // empty body.
            case Fault::CutUnnoticed:
                return "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" +
                       body->substr(0, body->rfind('\n', body->size() / 2) + 1);  // whole lines
            // The right size with other bytes, so the length tells nothing and the content has to
            // be checked.
            case Fault::Altered:
                return HttpServer::Answer(std::string(body->size(), 'x'));
            // Needs a text in which ".resource" occurs, because the result of find is used as an
            // index. The list then names one file that doesn't exist.
            case Fault::Misspelt: {
                std::string text = *body;
                text[text.find(".resource")] = '_';
                return HttpServer::Answer(text);
            }
            case Fault::TooLong:
                return HttpServer::Answer(*body + "more");
            case Fault::Endless:
                return "HTTP/1.1 200 OK\r\nEndless: yes\r\n\r\n" + std::string(1 << 20, 'x');
            case Fault::Refused:
                return HttpServer::Answer("busy", "503 Service Unavailable");
            case Fault::Silence:
                return "";
        }
        // Without a range the whole body goes out.
        const size_t range = request.head.find("Range: bytes=");
        if (range == request.head.npos) return HttpServer::Answer(*body);
        // Every second request for a range is honoured. The first gets the whole body with 200
        // instead, so a client that goes on with a partial file must cope with both.
        knowsRanges_ = !knowsRanges_;
        if (!knowsRanges_) return HttpServer::Answer(*body);
        // 13 is the length of "Range: bytes=", and stoul stops at the dash behind the number.
        // "Range: bytes=100-" gives the body from byte 100 on.
        return HttpServer::Answer(body->substr(std::stoul(request.head.substr(range + 13))),
                                  "206 Partial Content");
    }

    std::optional<std::string> Body(const std::string& path) const {
        if (path == "/ip") return "you are <b>203.0.113.9</b>";
        if (path == "/tarn/api") return R"({"version":")" + testVersion_ + version_ + "\"}";
        // Only the version on offer is there, such as "/p/v1.0.1/files.txt". Whoever still asks
        // for an older one gets 404, as when a new version comes out during an update.
        const std::string base = "/p/" + version_;
        return path.starts_with(base) ? engine::ReadFile(offered_ + path.substr(base.size())) : std::nullopt;
    }

    // Guards the fields below, which the server's thread reads and changes in Serve.
    std::mutex mutex_;
    std::vector<std::string> paths_;
    std::string offered_, version_, testVersion_, spoilt_;
    Fault fault_ = Fault::None;
    bool knowsRanges_ = true;
};

TEST_F(LauncherTest, TheFirstStartCopiesWhatUpdatesMayReplace) {
    Offer("v1.0", "return 1");
    const LauncherUpdate* launcher = Start();
    // Taken out of the sentence and the tags around it.
    EXPECT_EQ(LauncherUpdate::loginIp, "203.0.113.9");
    EXPECT_TRUE(launcher->AddonIsComplete());
    EXPECT_EQ(engine::ReadFile(updates + "notes.txt"), "v1.0");
    // Bundles are read from the program's content and not copied, and as the versions are equal
    // nothing is downloaded.
    for (const std::string& path : engine::ListFiles(updates))
        EXPECT_FALSE(path.ends_with(".resource")) << path;
    EXPECT_EQ(Requests("/p/"), 0);
}

TEST_F(LauncherTest, AnUpdateBringsJustWhatHasChanged) {
    Offer("v1.0.1", "return 2");
    Start();
    ExpectInstalled();
    // Only the script has changed, so one bundle is fetched.
    EXPECT_EQ(Requests(".resource"), 1);
    Offer("v1.0.2", "return 3");
    // Neither leftover is in the new offer, so ExpectInstalled finds them if the update doesn't
    // remove them. They must not stop the bundle from being fetched either, which makes the second
    // request.
    engine::ReplaceFile(updates + "lua_0.resource", std::string("left by an update that was cut short"));
    engine::ReplaceFile(updates + "lua_1.resource.tarn", std::string("by one that never arrived"));
    Start();
    ExpectInstalled();
    EXPECT_EQ(Requests(".resource"), 2);
    const std::vector<std::string> files = engine::ListFiles(updates);
    EXPECT_EQ(std::count_if(files.begin(), files.end(),
                            [](const auto& path) { return path.ends_with(".resource"); }),
              1)
        << "the replaced bundle has gone";
}

TEST_F(LauncherTest, WhatTheServerSpoilsIsFetchedAgain) {
    int number = 1;
    // Three addresses with seven faults make 21 rounds, each with a version and a script of its
    // own so that there is something to fetch. They cover the steps of an update: the version, the
    // list of files and a bundle.
    for (const std::string address : {"/tarn/api", "/files.txt", ".resource"}) {
        for (const Fault how : {Fault::ShortBody, Fault::CutUnnoticed, Fault::Altered, Fault::TooLong,
                                Fault::Endless, Fault::Refused, Fault::Silence}) {
            SCOPED_TRACE(address + " " + std::to_string(static_cast<int>(how)));
            Spoil(how, address);
            const std::string next = std::to_string(++number);
            Offer("v1.0." + next, "return " + next);
            Start();
            EXPECT_TRUE(HasSpoilt());
            ExpectInstalled();
        }
    }
}

TEST_F(LauncherTest, AFileThatIsDamagedOnTheServerIsntFetchedWithoutEnd) {
    Offer("v1.0.1", "return 2");
    std::string path, text;
    // Finds the one bundle that the update needs, then fills it with other bytes of the same size,
    // so that each download of it fails its check.
    for (const std::string& file : engine::ListFiles(content.Data() + "/../next/out")) {
        if (file.ends_with(".resource") && file.find("lua") != file.npos) path = file;
    }
    text = engine::ReadFile(path).value();
    engine::ReplaceFile(path, std::string(text.size(), 'x'));
    // Made by hand, because Start waits for the game and that can't begin yet.
    auto* launcher = engine::SceneObject::Create("launcher")->AddComponent<LauncherUpdate>();
    EXPECT_TRUE(FramesUntil([&] { return Requests("/files.txt") == 2; })) << "it asks, then begins anew";
    // Three tries for the bundle, then the launcher fetches the list once more.
    EXPECT_EQ(Requests(".resource"), 3);
    // The same launcher has to finish by itself as soon as the file is sound again.
    engine::ReplaceFile(path, text);
    EXPECT_TRUE(FramesUntil([=] { return launcher->GetComponent<GameStart>() != nullptr; }));
    ExpectInstalled();
}

TEST_F(LauncherTest, WhoTriesAgainDoesntKeepADamagedList) {
    Offer("v1.0.1", "return 1");
    // The server answers 404 for the misspelt name, so trying again with the same list wouldn't
    // help. The list itself has to be fetched anew.
    Spoil(Fault::Misspelt, "/files.txt");
    Start();
    EXPECT_TRUE(HasSpoilt());
    ExpectInstalled();
}

TEST_F(LauncherTest, TheRunningGameCanBeBroughtUpToDate) {
    Offer("v1.0.1", "return 0");
    LauncherUpdate* launcher = Start();
    // Names relative to the update folder, whose path ends in a slash.
    const auto bundles = [&] {
        std::vector<std::string> names;
        for (const std::string& path : engine::ListFiles(updates)) {
            if (path.ends_with(".resource")) names.push_back(path.substr(updates.size()));
        }
        return names;
    };
    const std::vector<std::string> before = bundles();
    ASSERT_EQ(before.size(), 1u);

    // Another version comes out while one is on its way.
    const LogLines log;
    // The first check is under way when the offer changes, and its files are answered with 404
    // from then on.
    Offer("v1.0.2", "return 2");
    int requests = Requests(".resource");
    launcher->CheckUpdate();
    EXPECT_TRUE(FramesUntil([&] { return Requests(".resource") > requests; }));
    Offer("v1.0.3", "return 3");
    // The second check falls into the running update and must not be lost: the version is asked
    // for twice more, and the newest is what gets installed.
    requests = Requests("/tarn/api");
    launcher->CheckUpdate();
    EXPECT_TRUE(FramesUntil([&] { return Requests("/tarn/api") == requests + 2; }))
        << "it asks again at the end";
    EXPECT_EQ(VersionIn(updates), Version());

    const std::vector<std::string> after = bundles();
    // The bundle whose name is in the present offer. The result is used without a check, so there
    // must be one.
    const std::string newest = *std::find_if(after.begin(), after.end(), [&](const std::string& name) {
        return engine::FileExists(content.Data() + "/../next/out/" + name);
    });
    EXPECT_TRUE(FramesUntil([&] {  // until the new lists are read
        return std::ranges::any_of(log.lines,
                                   [](const auto& line) { return line.starts_with("读取文件:priority"); });
    }));
    // A bundle that is already there is still answered, through the first callback.
    bool isThere = false;
    launcher->AddUpdateAddonResource(
        newest, LauncherUpdate::AddonAnswer([&](const std::string&) { isThere = true; }), nullptr);
    EXPECT_TRUE(FramesUntil([&] { return isThere; }));
    // The bundle from before the update stays while the game runs and goes at the next start,
    // which leaves one.
    EXPECT_EQ(std::ranges::count(bundles(), before[0]), 1) << "the game may still open it";
    Start();
    ExpectInstalled();
    EXPECT_EQ(bundles().size(), 1u);
}

TEST_F(LauncherTest, FilesMayBecomeFoldersAndHaveAnyName) {
    Offer("v1.0.1", "return 1", {{"plan", "a file"}, {"shape/a.txt", "in a folder"}});
    // A plain file takes the place of the update folder. The last slash is cut off, so that the
    // path names a file.
    engine::DeletePath(updates);
    engine::ReplaceFile(updates.substr(0, updates.size() - 1), "in the way");
    Start();
    ExpectInstalled();
    // The two names change roles: the file "plan" must make way for a folder, and the folder
    // "shape" for a file. The new name holds characters that have a meaning in addresses and must
    // be sent as codes.
    Offer("v1.0.2", "return 1", {{"plan/100% #1?.txt", "in a folder"}, {"shape", "a file"}});
    // A folder stands where the partial download of "shape" would be written.
    engine::ReplaceFile(updates + "shape.tarn/in.txt", "in the way");
    Start();
    EXPECT_EQ(engine::ReadFile(updates + "plan/100% #1?.txt"), "in a folder");
    EXPECT_EQ(engine::ReadFile(updates + "shape"), "a file");
}

TEST_F(LauncherTest, DamageInTheUpdateFolderIsRepaired) {
    Offer("v1.0.1", "return 0");
    Start();
    // Each kind of file is cut to its first 40 bytes, and one start must put it right.
    for (const std::string end : {"StreamingAssets", ".resource", "bundlefiles.txt"}) {
        for (const std::string& path : engine::ListFiles(updates)) {
            if (path.ends_with(end)) engine::ReplaceFile(path, engine::ReadFile(path)->substr(0, 40));
        }
        Start();
        ExpectInstalled();
    }
    for (const std::string end : {"StreamingAssets", ".resource"}) {
        for (const std::string& path : engine::ListFiles(updates)) {
            if (!path.ends_with(end)) continue;
            std::string text = engine::ReadFile(path).value();
            // One flipped bit keeps the size, so the damage shows only when the content is
            // checked.
            text[text.size() - 16] ^= 1;  // the last ones may be of no asset
            engine::ReplaceFile(path, text);
        }
        Start();
        ExpectInstalled();
    }
}

TEST_F(LauncherTest, OnlyTheVersionThatAPlayerGetsMustBeSound) {
    int number = 0;
    // The version for testers stands first in the answer and is none that could be installed. The
    // launcher has to pass it over and take the one after the comma.
    for (const std::string test : {"", "soon"}) {
        SetTestVersion(test);
        Offer("v1.0." + std::to_string(++number), "return 1");
        Start();
        ExpectInstalled();
    }
}

TEST_F(LauncherTest, AnOlderUpdateFolderOrAFaultyConfigurationBeginsAnew) {
    Offer("v1.0", "return 1");
    // A version with a negative part, a text that breaks off and an object without a version. In
    // each case the folder goes back to the program's version, and the bundle that doesn't belong
    // to it is removed.
    for (const std::string config : {R"({"pf":"p","version":"v2.-1"})", R"({"pf":"p","vers)", "{}"}) {
        engine::ReplaceFile(updates + "config.json", config);
        engine::ReplaceFile(updates + "old.resource", config);
        Start();
        EXPECT_EQ(VersionIn(updates), VersionIn(content.Content())) << config;
        EXPECT_FALSE(engine::FileExists(updates + "old.resource")) << config;
    }
}

TEST_F(LauncherTest, TheClockMayJump) {
    // As int64_t, so the number of seconds is computed in 64 bits.
    constexpr int64_t years = 5 * 365 * 24 * 60 * 60;
    int number = 1;
    for (const int64_t during : {years, -years}) {
        const std::string next = std::to_string(++number);
        SCOPED_TRACE(next);
        Offer("v1.0." + next, "return " + next);
        // The first download breaks off, so the launcher is still busy with the bundle when the
        // clock jumps. Neither direction may leave it waiting for years.
        Spoil(Fault::ShortBody);
        const int before = Requests(".resource");
        auto* launcher = engine::SceneObject::Create("launcher")->AddComponent<LauncherUpdate>();
        EXPECT_TRUE(FramesUntil([&] { return Requests(".resource") > before; }));
        const WallClock jump(during);
        EXPECT_TRUE(FramesUntil([&] { return launcher->GetComponent<GameStart>() != nullptr; }));
        ExpectInstalled();
        // Moves the clock to the other side of the real time, so the next start sees files whose
        // dates lie far off. Nothing may be fetched because of that.
        WallClock::shift = -during;
        const int requests = Requests("/p/");
        Start();
        EXPECT_EQ(Requests("/p/"), requests) << "nothing has changed but the time";
        // The next round makes its launcher without Start, which would otherwise clear the world.
        engine::World::Get().Clear();
    }
}

TEST_F(LauncherTest, AnotherMajorVersionNeedsAnotherProgram) {
    Offer("v1.0", "return 1");
    LauncherUpdate* launcher = Start();
    // The second number differs here, where other tests change the third.
    Offer("v1.1", "return 2");
    launcher->CheckUpdate();
    EXPECT_FALSE(FramesUntil([] { return engine::Application::WantsToQuit(); }, 300))
        << "the running game goes on";
    engine::World::Get().Clear();
    // A leftover from an update must not lead the start past the question of the version. It ends
    // the program and downloads nothing, neither now nor earlier in this test.
    engine::ReplaceFile(updates + "files.tmp", std::string("left by an update"));
    engine::SceneObject::Create("launcher")->AddComponent<LauncherUpdate>();
    EXPECT_TRUE(FramesUntil([] { return engine::Application::WantsToQuit(); }));
    EXPECT_EQ(Requests("/p/"), 0);
}

// One whose bundle isn't small either.
std::string LongScript() {
    // The seed is fixed, so each call gives the same text. Random letters hold about 4.7 bits
    // each, so 300000 of them can't be packed much below 176000 bytes, more than the 100000 that
    // FullDisk allows in its tests.
    std::string script = "return [[";
    std::mt19937 random(1);
    for (int i = 0; i < 300000; ++i) script += static_cast<char>('a' + random() % 26);
    return script + "]]";
}

// The scripts' own way to fetch what belongs to the version that runs.
TEST_F(LauncherTest, ScriptsFetchAddOnsFromTheListOfFiles) {
    Offer("v1.0.1", "return 1", {{"hat.txt", LongScript()}, {"Assets/Far/a.txt", "far"}});
    const LauncherUpdate* launcher = Start();
    const std::string offered = content.Data() + "/../next/out/", hat = updates + "hat.txt";
    engine::script::State scripts;
    BindAll(scripts);
    // The callback keeps the state and the share as one word, so "finish1" means finished with a
    // share of 1. Each fetch begins with an empty table, and the list goes in as lines.
    scripts.RunText(R"lua(
        addon = SceneObject.Create("addon"):AddComponent(TarnGame.AddonHttpDownload)
        function addon.m_luaCallback(text, share) told[#told + 1] = text:match('"state":"(%a+)"') .. share end
        function fetch(list)
            told = {}
            local lines = {}
            for line in list:gmatch("[^\n]+") do lines[#lines + 1] = line end
            addon:SetFiles(lines)
            addon:RequestDownloadFiles()
        end)lua",
                    "=test");
    // Hands over the list as the server has it now and waits for a last word of either kind.
    const auto fetch = [&] {
        scripts.FindFunction("fetch").Call(*engine::ReadFile(offered + "files.txt"));
        const auto last = [&] { return scripts.RunText<std::string>("return told[#told] or ''", "=test"); };
        EXPECT_TRUE(FramesUntil([&] { return last().starts_with("finish") || last().starts_with("error"); }));
        return last();
    };

    // Takes away the plain file and the bundle of the far folder, so both kinds of add-on are
    // missing. The first answer for the hat then breaks off and must be made good.
    engine::DeletePath(hat);
    for (const std::string& path : engine::ListFiles(updates)) {
        if (path.find("far") != path.npos) engine::DeletePath(path);
    }
    Spoil(Fault::ShortBody, "hat.txt");
    EXPECT_EQ(fetch(), "finish1");
    EXPECT_TRUE(HasSpoilt());
    EXPECT_EQ(launcher->addonProgress, 1);
    ExpectInstalled();
    const int requests = Requests("/p/");
    EXPECT_EQ(fetch(), "finish1");
    EXPECT_EQ(Requests("/p/"), requests) << "all of it is there";

    // The list still has the checksum of the real hat, so neither the installed file nor the
    // offered one fits it. The fetch has to fail with the installed file untouched.
    engine::ReplaceFile(hat, std::string("an older one"));
    engine::ReplaceFile(offered + "hat.txt", std::string("damaged"));
    EXPECT_EQ(fetch(), "error0");
    // Gives late messages time to arrive: the failure is told once.
    FramesUntil([] { return false; }, 100);
    EXPECT_EQ(scripts.RunText<int>("return #told", "=test"), 1);
    EXPECT_EQ(engine::ReadFile(hat), "an older one");
    engine::World::Get().Clear();
}

TEST_F(LauncherTest, AnAddOnWhoseObjectIsInactiveLeavesTheFolderToOthers) {
    Offer("v1.0.1", "return 1", {{"hat.txt", "hat"}});
    Start();
    engine::DeletePath(updates + "hat.txt");
    const auto list = engine::ReadFile(content.Data() + "/../next/out/files.txt");
    // Each call makes an add-on of its own. The whole list goes in as one string here, not line by
    // line.
    const auto fetch = [&] {
        auto* addon = engine::SceneObject::Create("addon")->AddComponent<TarnGame::AddonHttpDownload>();
        addon->SetFiles({*list});
        addon->RequestDownloadFiles();
        return addon;
    };
    // Compares with >=, so a state that is passed between two frames still counts.
    const auto reaches = [](const TarnGame::AddonHttpDownload* addon, int state) {
        return FramesUntil([=] { return addon->m_asyncData.nstate >= state; });
    };
    // Switched off during the search, the first one must still get as far as its download.
    // Switched off again during that, it must not keep a second add-on from finishing, and once it
    // is back on it finishes too.
    auto* first = fetch();
    first->Owner()->SetActive(false);  // while it looks for what is missing
    engine::RunFrame(0.01);
    first->Owner()->SetActive(true);
    EXPECT_TRUE(reaches(first, first->UPDATE_STATE_START_DOWNLOAD));
    engine::RunFrame(0.01);
    first->Owner()->SetActive(false);
    EXPECT_TRUE(reaches(fetch(), first->UPDATE_STATE_FINISH_UNCMP));
    EXPECT_EQ(engine::ReadFile(updates + "hat.txt"), "hat");
    first->Owner()->SetActive(true);
    EXPECT_TRUE(reaches(first, first->UPDATE_STATE_FINISH_UNCMP));
    engine::World::Get().Clear();
}

// The disk holds no file larger than that, until it is destroyed.
class FullDisk {
  public:
    explicit FullDisk(rlim_t bytes) {
        // Writing past the limit raises this signal, which would end the process. Ignored, it lets
        // the write fail with an error, as on a full disk.
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        rlimit limit = before_;
        // Just the soft limit is lowered. The hard one stays, so the destructor may raise it again
        // without special rights.
        limit.rlim_cur = bytes;
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

  private:
    rlimit before_;
};

TEST_F(LauncherTest, AStartAfterAFullDiskMakesUpForIt) {
    Offer("v1.0", "return 1");
    {
        // The manual has 200000 bytes and doesn't fit, while the smaller files do. The game begins
        // all the same, and the next start with room copies what is missing.
        const FullDisk disk(100000);
        Start();
        EXPECT_FALSE(engine::FileExists(updates + "manual.txt"));
    }
    Start();
    EXPECT_TRUE(engine::FileExists(updates + "manual.txt"));

    Offer("v1.0.1", LongScript());
    {
        // The bundle is asked for but can't be stored, and the launcher is cleared away in the
        // middle of it. The start after that has to finish the update from whatever was left.
        const FullDisk disk(100000);
        engine::World::Get().Clear();
        engine::SceneObject::Create("launcher")->AddComponent<LauncherUpdate>();
        EXPECT_TRUE(FramesUntil([&] { return Requests(".resource") > 0; }));
    }
    engine::World::Get().Clear();
    Start();
    ExpectInstalled();
}

TEST_F(LauncherTest, AFullDiskKeepsTheGameAsItIsUntilThereIsRoom) {
    Offer("v1.0", "return 1");
    Start();
    Offer("v1.0.1", LongScript());
    engine::World::Get().Clear();
    // Kept outside the block, because the same launcher has to go on once the limit is lifted.
    engine::Ref<LauncherUpdate> launcher;
    {
        const FullDisk disk(100000);
        launcher = engine::SceneObject::Create("launcher")->AddComponent<LauncherUpdate>();
        // A second request shows that it tries again, and the version shows that nothing half done
        // is taken for installed.
        EXPECT_TRUE(FramesUntil([&] { return Requests(".resource") > 1; }));
        EXPECT_EQ(VersionIn(updates), VersionIn(content.Content()));
    }
    EXPECT_TRUE(FramesUntil([&] { return launcher->GetComponent<GameStart>() != nullptr; }));
    ExpectInstalled();
}

// An install package without some bundles, which come while the game runs.
class SmallPackageTest : public LauncherTest {
  protected:
    // Packs a complete program, offers it on the server, and takes the bundles marked as add-ons
    // out of the installed copy. What is missing there can thus be fetched at the same version.
    SmallPackageTest() {
        const std::string in = content.Data() + "/../small";
        std::vector<PackedContent::Source> sources = Sources("v1.0", "return 1");
        // Puts the two entries right behind the opening brace, which needs config.json to be the
        // first source.
        sources[0].text.insert(1, R"("pack":"small","miniState":1,)");
        // Each folder makes a bundle of its own. addon.txt names all three, mustAddon.txt just the
        // third.
        for (const std::string name : {"first", "second", "third"}) {
            sources.push_back({"Assets/GameRoot/Far/" + name + "/a.txt", name});
            addons_ += "Assets/GameRoot/Far/" + name + "\n";
        }
        sources.push_back({"addon.txt", addons_});
        sources.push_back({"mustAddon.txt", "Assets/GameRoot/Far/third"});
        for (const auto& source : sources) engine::ReplaceFile(in + "/in/" + source.path, source.text);
        EXPECT_TRUE(Pack({in + "/in", in + "/out", false, ""}).mistakes.empty());
        OfferFolder(in + "/out");
        engine::DeletePath(content.Content());
        for (const std::string& path : engine::ListFiles(in + "/out")) {
            engine::CopyFileTo(path, content.Content() + path.substr((in + "/out").size()));
        }
        std::string error;
        const auto text = engine::ReadFile(in + "/out/files.txt");
        const auto list = TarnGame::Launcher::ReadFileList(*text, error);
        // The list comes from the packed folder, so the names are those that the launcher will ask
        // for.
        for (const auto& file : *list) {
            if (!file.isAddon) continue;
            missing.push_back(file.path);
            engine::DeletePath(content.Content() + "/" + file.path);
        }
        // On a local network the launcher fetches missing bundles unasked. Tests that don't want
        // that set "mobile" before they start it.
        engine::Settings::Set("network", "local");
    }
    std::vector<std::string> missing;

  private:
    std::string addons_;
};

TEST_F(SmallPackageTest, WhatIsMissingComesWhileTheGameRuns) {
    ASSERT_EQ(missing.size(), 3u);
    Spoil(Fault::Altered);  // the first answer has the right size and other bytes
    LauncherUpdate* launcher = Start();
    EXPECT_FALSE(launcher->AddonIsComplete());
    EXPECT_TRUE(launcher->IsMiniState());
    std::string told;
    // A name that is in no list is refused through the second callback during the call itself,
    // which is why the text can be compared at once.
    launcher->AddUpdateAddonResource(
        "nothing_0.resource", nullptr,
        LauncherUpdate::AddonAnswer([&](const std::string& text) { told = text; }));
    EXPECT_EQ(told, "资源不存在");
    bool isAnswered = false;
    // The callback throws on purpose: the mistake of one asker must not stop the other downloads.
    launcher->AddUpdateAddonResource(missing[0], LauncherUpdate::AddonAnswer([&](const std::string&) {
                                         isAnswered = true;
                                         throw std::runtime_error("the asker's mistake");
                                     }),
                                     nullptr);
    EXPECT_TRUE(FramesInRealTimeUntil([&] { return HasSpoilt(); }));
    // A second fault, for whichever bundle is asked for next.
    Spoil(Fault::Endless);
    EXPECT_TRUE(FramesInRealTimeUntil([&] { return launcher->AddonIsComplete(); }));
    EXPECT_TRUE(isAnswered);
    for (const std::string& path : missing) {
        const auto fetched = engine::ReadFile(updates + path);
        EXPECT_TRUE(fetched && *fetched == *engine::ReadFile(content.Data() + "/../small/out/" + path))
            << path;
    }
    GameConfig config;
    std::string error;
    engine::FromJson(*engine::ReadFile(updates + "config.json"), config, error);
    // With the last bundle there, the installed configuration no longer says that the package is
    // small.
    EXPECT_EQ(config.pack, "");
    EXPECT_EQ(config.miniState, 0);
    EXPECT_EQ(launcher->downNowSize, launcher->downAllSize);
    const int requests = Requests(".resource");
    // Three bundles and one more try for each of the two faults.
    EXPECT_EQ(requests, 5);
    Start();
    EXPECT_TRUE(FramesInRealTimeUntil([] { return LauncherUpdate::GetInstance()->AddonIsComplete(); }));
    EXPECT_EQ(Requests(".resource"), requests) << "the next start knows that they are there";
}

TEST_F(SmallPackageTest, TheSamplesScriptsFetchItWhenThePlayerWantsIt) {
    engine::Settings::Set("network", "mobile");  // nothing comes unasked
    Start();
    // One partial file belongs to a bundle that is still missing, the other to none that is known.
    // A start keeps the first and deletes the second.
    const std::string begun = updates + missing[0] + ".tarn", old = updates + "old_1.resource.tarn";
    const auto whole = engine::ReadFile(content.Data() + "/../small/out/" + missing[0]);
    // These are the first 100 bytes of the real bundle, so a download may go on from there.
    for (const std::string& path : {begun, old}) engine::ReplaceFile(path, whole->substr(0, 100));
    const LauncherUpdate* launcher = Start();
    EXPECT_TRUE(engine::FileExists(begun)) << "the next try goes on with it";
    EXPECT_FALSE(engine::FileExists(old));
    EXPECT_TRUE(launcher->isNeedAddonPrompt());
    engine::script::State scripts;
    BindAll(scripts);
    for (const std::string name : {"Game/Event", "Game/Addons"}) {
        const std::string path = SourcePath("sample/content/Assets/Lua/" + name + ".lua");
        // The script becomes the body of a loader, so that require finds it by its name. The line
        // break keeps a comment at its end from swallowing the "end".
        scripts.RunText("package.preload['" + name + "'] = function() " + *engine::ReadFile(path) + "\nend",
                        path);
    }
    scripts.RunText("Addons = require 'Game/Addons' assert(not Addons.AreHere()) Addons.Fetch()", "=test");
    EXPECT_TRUE(FramesUntil(
        [&] { return scripts.RunText<std::string>("return Addons.state", "=test") != "onProgress"; }));
    EXPECT_TRUE(scripts.RunText<bool>("return Addons.state == 'finish' and Addons.AreHere()", "=test"));
    for (const std::string& path : missing) EXPECT_TRUE(engine::FileExists(updates + path)) << path;
    // One request for each bundle, the one already begun included.
    EXPECT_EQ(Requests(".resource"), 3);
    engine::World::Get().Clear();
}

TEST_F(SmallPackageTest, WhatTheServerLacksHoldsNobodyUp) {
    const std::string offered = content.Data() + "/../small/out/";
    for (const std::string& path : missing) {
        // The first and the third are hidden under another name and give 404 until they are moved
        // back. The second stays available.
        if (path.find("second") == path.npos) engine::MoveFileTo(offered + path, offered + path + ".later");
    }
    LauncherUpdate* launcher = Start();
    // Assets can be asked for by path once the bundle centre has read its lists.
    EXPECT_TRUE(FramesInRealTimeUntil([] {
        VoskBundleCenter* bundles = VoskBundleCenter::Instance();
        return bundles && bundles->InitProgress() >= 1 && bundles->Director().CheckBundleGroup();
    }));
    std::vector<std::shared_ptr<Corvel::AssetFileLoader>> waiting;
    // For each hidden bundle, one asset that will come and one whose name is in no bundle. Both
    // kinds are waiting while the others load.
    for (const std::string name : {"first/a.txt", "third/a.txt"}) {
        waiting.push_back(Corvel::AssetFileLoader::Load("Assets/GameRoot/Far/" + name));
        waiting.push_back(Corvel::AssetFileLoader::Load("Assets/GameRoot/Far/" + name + "x"));
    }
    // One asset came with the program and the other is in the bundle that the server has. Neither
    // may be held up by those that wait.
    const auto other = Corvel::AssetFileLoader::Load("Assets/Words/a.txt");
    const auto second = Corvel::AssetFileLoader::Load("Assets/GameRoot/Far/second/a.txt");
    EXPECT_TRUE(FramesInRealTimeUntil([&] { return other->IsSuccess() && second->IsSuccess(); }));
    EXPECT_FALSE(launcher->AddonIsComplete());
    // A try in each frame would make hundreds of requests out of these 300.
    const int before = Requests(".resource");
    FramesUntil([] { return false; }, 300);
    EXPECT_LT(Requests(".resource") - before, 14) << "it isn't asked for without a pause";
    for (const std::string& path : missing) {
        if (engine::FileExists(offered + path + ".later"))
            engine::MoveFileTo(offered + path + ".later", offered + path);
    }
    // No one asks again: the load from before has to succeed once its bundle is there.
    EXPECT_TRUE(FramesUntil([&] { return launcher->AddonIsComplete() && waiting[0]->IsSuccess(); }));
}

TEST_F(SmallPackageTest, WhoeverAsksForAMissingAssetWaitsForItsBundleAlone) {
    engine::Settings::Set("network", "mobile");  // nothing comes unasked
    Start();
    EXPECT_TRUE(FramesInRealTimeUntil([] {
        VoskBundleCenter* bundles = VoskBundleCenter::Instance();
        return bundles && bundles->InitProgress() >= 1 && bundles->Director().CheckBundleGroup();
    }));
    // At scale 0 the game's time stands still, so the download and the load must not wait for it.
    // That is why the loop counts in real time.
    engine::Time::SetScale(0);  // as a script may do while it loads
    const auto loader = Corvel::AssetFileLoader::Load("Assets/GameRoot/Far/second/a.txt");
    ASSERT_TRUE(FramesInRealTimeUntil([&] { return loader->IsCompleted(); }));
    ASSERT_TRUE(loader->IsSuccess());
    EXPECT_EQ(loader->Asset<engine::TextAsset>()->Text(), "second");
    // The other two bundles are still missing, and nobody has asked for them.
    EXPECT_EQ(Requests(".resource"), 1);
    loader->Release();
    engine::Time::SetScale(1);

    // The others come by another way.
    for (const std::string& path : missing) {
        engine::CopyFileTo(content.Data() + "/../small/out/" + path, updates + path);
    }
    // The files were put there without the launcher, which has to notice that they are complete.
    engine::Settings::Set("network", "local");
    EXPECT_TRUE(FramesUntil([] { return LauncherUpdate::GetInstance()->AddonIsComplete(); }));
}

TEST_F(SmallPackageTest, WhoeverWaitsForABundleThatAnUpdateReplacesIsAnswered) {
    engine::Settings::Set("network", "mobile");
    LauncherUpdate* launcher = Start();
    EXPECT_TRUE(FramesInRealTimeUntil([] { return VoskBundleCenter::IsInstanceExist(); }));
    // The request gets 404, so the asker is still waiting when the update comes.
    engine::DeletePath(content.Data() + "/../small/out/" + missing[0]);
    bool isAnswered = false;
    launcher->AddUpdateAddonResource(
        missing[0], LauncherUpdate::AddonAnswer([&](const std::string&) { isAnswered = true; }), nullptr);
    EXPECT_TRUE(FramesInRealTimeUntil([&] { return Requests(missing[0]) > 0; }));
    // The new version has other content in the first folder. The answer must come through the
    // first callback, as there is no second.
    Offer("v1.0.1", "return 1", {{"Assets/GameRoot/Far/first/a.txt", "newer"}});
    launcher->CheckUpdate();
    EXPECT_TRUE(FramesInRealTimeUntil([&] { return isAnswered; }));
}

TEST_F(LauncherTest, ListsThatCantBeTrustedAreRefused) {
    // 32 characters that are hexadecimal digits, so it passes for a checksum.
    const std::string md5(32, 'a');
    std::string error;
    const auto isRead = [&](const std::string& text) {
        return TarnGame::Launcher::ReadFileList(text, error).has_value();
    };
    // Empty lines, a fourth column and a carriage return at the end are allowed. A path that leads
    // out of the folder doesn't spoil the list around it, but a list of nothing else is refused
    // below.
    EXPECT_TRUE(
        isRead("a/b.txt|" + md5 + "|12\n../left_out|" + md5 + "|1\n\nc.resource|" + md5 + "|0|1\r\n"));
    // Each text stands as a whole list: an empty one, paths that lead outside, a negative size, a
    // checksum of 31 digits, a missing size and one of ten digits.
    for (const std::string& line :
         std::vector<std::string>{"", "../a.txt|" + md5 + "|1", "/etc/a|" + md5 + "|1", "a|" + md5 + "|-1",
                                  "a|" + md5.substr(1) + "|1", "a|" + md5, "a.txt|" + md5 + "|9999999999"}) {
        EXPECT_FALSE(isRead(line)) << line;
    }
}

// A suite of its own, so that a filter by name can run it alone or leave it out.
class LauncherSoak : public LauncherTest {};

TEST_F(LauncherSoak, AnUpdateThatIsKilledAtAnyMomentIsFinishedLater) {
    std::mt19937 random(1);
    // The real program runs as a process of its own, since a launcher inside the test couldn't be
    // killed at any moment.
    const std::vector<std::string> program{BuiltPath("src/tarn"),
                                           "--no-render",
                                           "--content",
                                           content.Content(),
                                           "--data",
                                           content.Data(),
                                           "--set",
                                           "ipEchoUrl=" + server.Address("/ip")};
    // Those before go when it is all there.
    const auto countScripts = [&] {
        const std::vector<std::string> files = engine::ListFiles(updates);
        return std::ranges::count_if(files, [](const auto& path) { return path.find("/lua_") != path.npos; });
    };
    // Each round is another version with a new bundle of random letters, big enough that a kill
    // may fall into its download. The seed is fixed, so texts and pauses repeat.
    for (int round = 1; round <= 20; ++round) {
        SCOPED_TRACE(round);
        std::string script = "return [[";
        for (int i = 0; i < 400000; ++i) script += static_cast<char>('a' + random() % 26);
        Offer("v1.0." + std::to_string(round), script + "]]");
        for (int kills = 0; kills < 6; ++kills) {
            // Ends with the block, after a pause of less than 0.4 seconds. Each of the six runs
            // finds what the one before left behind.
            const Process killed(program, testing::TempDir() + "killed.txt");
            usleep(random() % 400000);
        }
        const Process last(program, testing::TempDir() + "last.txt");
        // The version alone doesn't prove that the update is finished: the temporary list and the
        // old Lua bundles must be gone too, and the log must show that the game has come to load
        // its resources.
        EXPECT_TRUE(Eventually([&] {
            return VersionIn(updates) == Version() && !engine::FileExists(updates + "files.tmp") &&
                   countScripts() == 1 && last.Log().find("director.initResources") != std::string::npos;
        })) << last.Log();
        ExpectInstalled();
    }
}

}  // namespace
