// What the client asks of the operator's web services.

#include <gtest/gtest.h>

#include "../data/table_fixture.h"
#include "../http_server.h"
#include "../packed_content.h"
#include "../playthrough/whole_game.h"
#include "core/app_const.h"
#include "engine/base/clock.h"
#include "engine/base/crypto.h"
#include "engine/base/settings.h"
#include "engine/gfx/texture.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "launcher/action_record_manager.h"
#include "launcher/crash_bugly_manager.h"
#include "launcher/platform/crash_reports.h"
#include "launcher/platform/operation_tools.h"
#include "launcher/platform/plain_page.h"
#include "script/bindings.h"
#include "wall_clock.h"

namespace {

using engine::SceneObject;
using engine::Settings;

// --- Reports and signatures

constexpr int64_t may6th2024 = 1'714'996'800;  // at noon

// The expected digests are constants, so they match only while the time zone, the clock and the
// salt are pinned as here.
TEST(ActionRecords, SignaturesHoldForTheDayAndNeedTheSalt) {
    setenv("TZ", "UTC", 1);  // they have the local date
    tzset();
    // WallClock takes a distance from the real time: the wanted second minus the present one. Noon
    // leaves about twelve hours on either side before the date changes.
    const WallClock day(may6th2024 - engine::UtcSeconds());
    using Records = ActionRecordManager;
    EXPECT_EQ(Records::GetTimeMD5With(7, 1002), "");
    Settings::Set("dataCheckSalt", "abc1234");
    EXPECT_EQ(Records::GetTimeMD5With(7, 1002), "14561343e47bde366c939c8149df2940");
    // The same digest with the arguments the other way round: here texts with 1002 first, above
    // numbers with 7 first.
    EXPECT_EQ(Records::GetMD5WithFacility("1002", "7"), "14561343e47bde366c939c8149df2940");
    EXPECT_EQ(Records::GetCDKMD5Sign(100, "CODE"), "1cd8f365b79b6f04f6a10e1c35695c09");
}

// Once a report has gone out, a new ActionRecordManager sends no other, although the server
// answers with a 500. A failed attempt counts too.
TEST(ActionRecords, OnlyTheFirstStartIsReported) {
    const WallClock day(may6th2024 - engine::UtcSeconds());  // it doesn't end while the test runs
    std::mutex mutex;
    std::vector<std::string> paths;
    HttpServer server([&](const HttpServer::Request& request) {
        const std::lock_guard lock(mutex);
        paths.push_back(request.path);
        return HttpServer::Answer("ok", "500 Broken");
    });
    const auto count = [&] {
        const std::lock_guard lock(mutex);
        return paths.size();
    };
    const LogLines log;
    Velder::AppConst::dataCheckUrl = server.Address("").substr(strlen("http://"));
    auto* launcher = SceneObject::Create("l")->AddComponent<TarnGame::Launcher::LauncherUpdate>();
    // The condition of the first wait never holds, so it lasts to its limit and a report too many
    // has time to arrive. The second wait is for a slow one.
    const auto start = [&](size_t reports) {
        SceneObject* object = SceneObject::Create("records");
        object->AddComponent<ActionRecordManager>();
        FramesUntil([] { return false; }, 100);
        EXPECT_TRUE(FramesUntil([&] { return count() >= reports; }));
        object->DestroyNow();
    };
    launcher->SetEnabled(false);
    launcher->sdkConfig = {"1002", "7", ""};
    start(0);
    EXPECT_EQ(count(), 0u) << "nothing to sign with, so this wasn't the attempt";
    Settings::Set("dataCheckSalt", "abc1234");
    start(1);
    // The count is already 1 here, so only the comparison of the paths below would show a second
    // report.
    start(1);
    EXPECT_EQ(paths, std::vector{"/network_access/ActivateInfo?&pid=7&gid=1002&sign=" +
                                 ActionRecordManager::GetTimeMD5With(7, 1002)});
    for (const std::string& line : log.lines) EXPECT_EQ(line.find("sign="), line.npos) << line;
    engine::World::Get().Clear();
}

// HttpGet gives back the body or, for the failures tried here, an empty text, so a caller can't
// tell an error from an empty answer.
TEST(ActionRecords, WaitingForAnAnswerEnds) {
    HttpServer server([](const HttpServer::Request& request) {
        const std::string type = "Content-Type: text/html;charset=UTF-8\r\n";
        if (request.path == "/type") return HttpServer::Answer(request.Has(type) ? "有" : "none");
        if (request.path == "/bad") return HttpServer::Answer("text", "404 Not Found");
        // Without a Content-Length nothing tells the client where the body ends. It has to give up
        // by itself, and the characters that did come aren't handed out as a result.
        return "HTTP/1.1 200 OK\r\nEndless: yes\r\n\r\n" + std::string(60000, 'a');
    });
    EXPECT_EQ(ActionRecordManager::HttpGet(server.Address("/type")), "有");
    EXPECT_EQ(ActionRecordManager::HttpGet(server.Address("/bad")), "");
    EXPECT_EQ(ActionRecordManager::HttpGet(server.Address("/endless")), "");
}

TEST(CrashReportsTest, AreOnBeforeAnythingIsSaid) {
    struct Recorded final : CrashReports {
        // One text for the four calls, so that the comparison covers their order as well: debug
        // mode, the start with the id, the handler, then the first line.
        std::string calls;
        void SetDebugMode(bool on) override { calls += on ? "debug " : ""; }
        void Start(const std::string& id) override { calls += id + " "; }
        void HandleExceptions() override { calls += "handler "; }
        void Log(std::string_view) override { calls += "line"; }
    } service;
    // The service is a local of this test, so the former pointer has to be put back before the
    // test returns.
    CrashReports* const before = std::exchange(CrashReports::service, &service);
    Settings::Set("crashReportId", "0123456789");
    auto* manager = SceneObject::Create("c")->AddComponent<Vosk::Manager::CrashBuglyManager>();
    manager->StartRoutine(manager->Init());
    EXPECT_EQ(service.calls, "debug 0123456789 handler line");
    EXPECT_EQ(manager->InitProgress(), 100);
    CrashReports::service = before;
    engine::World::Get().Clear();
}

// --- Forms and pictures

class Operations : public testing::Test {
  protected:
    Operations() {
        RegisterClientTypes();
        BindAll(script);
        ctrl = script.RunText<engine::script::Table>("ctrl = {} return ctrl", "=test");
        // Writes down what a callback brings, after checking that ctrl comes first: the length of
        // a text, QQ, user, width and height run together for a table, or 'done' for nothing. A
        // picture 3 wide and 2 high thus ends in 32.
        note = script.RunText<engine::script::Function>(
            "heard = '' return function(c, a, b, s) assert(c == ctrl)"
            " heard = heard .. (type(a) == 'string' and #a or a and a.QQ .. a.user .. b.width .. b.height or "
            "'done') .. ' ' end",
            "=test");
    }
    // The body runs before the members are destroyed, so the world is emptied while the script
    // state still exists.
    ~Operations() override { engine::World::Get().Clear(); }
    std::string Heard() { return script.RunText<std::string>("return heard", "=test"); }

    engine::script::State script;
    engine::script::Table ctrl;
    engine::script::Function note;
    OperationTools* tools = SceneObject::Create("tools")->AddComponent<OperationTools>();
};

std::vector<uint8_t> SmallPng() {
    return engine::EncodePng({3, 2, std::vector<uint8_t>(3 * 2 * 4, 200)});
}

// GetVipGiftInfo calls back for JSON whose picture can be read or is empty, and stays silent
// otherwise. An empty one gets the size that was asked for, hence 5040.
TEST_F(Operations, AnswersToFormsComeOnceAndOnlyWhenSound) {
    const std::string picture = engine::ToBase64(SmallPng());
    HttpServer server([&](const HttpServer::Request& request) {
        if (request.body != "id=7") return HttpServer::Answer("", "400 Bad Request");
        // 3000000000 is above 2147483647, the largest signed 32-bit number, and has to reach the
        // script unchanged.
        if (request.path == "/gift")
            return HttpServer::Answer(R"({"user": "Ann", "QQ": 3000000000, "img": ")" + picture + "\"}");
        if (request.path == "/blank") return HttpServer::Answer(R"({"user": "Bo", "QQ": 1, "img": ""})");
        if (request.path == "/odd") return HttpServer::Answer(R"({"user": "Bo", "QQ": 1, "img": "a"})");
        return HttpServer::Answer("thanks");
    });
    engine::WebForm form;
    form.AddField("id", "7");
    const auto ask = [&](const char* path) {
        tools->GetVipGiftInfo(server.Address(path), form, 50, 40, ctrl, note);
    };
    // Asked first and not waited for: a callback from either would turn up in the comparisons
    // below.
    for (const char* unsound : {"/odd", "/text"}) ask(unsound);
    for (const char* path : {"/gift", "/blank"}) {
        const std::string before = Heard();
        ask(path);
        EXPECT_TRUE(FramesUntil([&] { return Heard() != before; })) << path;
    }
    EXPECT_EQ(Heard(), "3000000000Ann32 1Bo5040 ");
    tools->InformCommit(server.Address("/refused"), {}, ctrl, note);
    tools->InformCommit(server.Address("/taken"), form, ctrl, note);
    FramesUntil([&] { return Heard().ends_with("done "); });
    FramesUntil([] { return false; }, 50);
    EXPECT_EQ(Heard(), "3000000000Ann32 1Bo5040 done ");
}

// The limit is in bytes and includes its own value: a file of exactly that size is taken, while
// one that is a byte larger is refused with a text.
TEST_F(Operations, PicturesOfTheDeviceHaveALimit) {
    const auto png = SmallPng();
    const std::string path = testing::TempDir() + "picked.png";
    engine::ReplaceFile(path, png);
    SceneObject* target = SceneObject::Create("target");
    auto* image = target->AddComponent<engine::RawImage>();
    const int size = static_cast<int>(png.size());
    const auto load = [&](std::string picked, int limit) {
        OperationTools::pickImage = [=](const OperationTools::Picked& answer) { answer(picked); };
        tools->LoadImgFromPhone(*target, limit, ctrl, note);
        FramesUntil([] { return false; }, 5);  // each of which lets the workers finish
    };
    // An empty path and a file that doesn't exist both stay silent. The first comparison proves
    // it, as it holds nothing but the 15 characters of the refusal.
    load("", size);
    load(testing::TempDir() + "none.png", size);
    load(path, size - 1);
    EXPECT_EQ(Heard(), std::to_string(strlen("Beyond the size")) + " ");
    EXPECT_FALSE(image->MainTexture());
    load(path, size);
    EXPECT_TRUE(Heard().ends_with(" " + std::to_string(size) + " "));
    EXPECT_TRUE(image->MainTexture());
}

// One corner pixel has an alpha of 51 of 255, which is 0.2. Two of its neighbours are checked too,
// so a copy that is mirrored or upside down fails.
TEST_F(Operations, ACopiedTextureHasThePixelsOfItsPattern) {
    ASSERT_TRUE(engine::Window::Open({.width = 10, .height = 10, .isHeadless = true}));
    std::vector<uint8_t> pixels(2 * 2 * 4, 255);
    pixels[3] = 51;  // at the lower left
    const auto source = engine::Texture::Create(2, 2);
    source->Update(0, 0, 2, 2, pixels.data());
    const auto copy = OperationTools::duplicateTexture(source);
    EXPECT_EQ(copy->Size(), source->Size());
    EXPECT_FLOAT_EQ(copy->AlphaAt(0, 0), 0.2f);
    EXPECT_FLOAT_EQ(copy->AlphaAt(0, 1), 1);
    EXPECT_FLOAT_EQ(copy->AlphaAt(1, 0), 1);
}

// --- Web pages

TEST(PlainPage, KeepsWhatIsSaidAndShown) {
    using Kind = PagePart::Kind;
    // Tag names may have either case, and the contents of style, script and comments are dropped
    // even where they look like tags. A > inside a quoted attribute doesn't end the tag. Line
    // breaks and indents shrink to one space, and b and a don't split a text, but br does. Unknown
    // entities and a lone & stay as written. The Title comes from h1, not from the title tag, and
    // the h2 counts although the page breaks off inside it.
    const std::vector<PagePart> parts = ReadPage(R"(<!DOCTYPE html><html><head><title>tab</title>
        <style>p > b { color: red }</style><SCRIPT>if (a < b) document.write("<p>no</p>")</Script></head>
        <body class="a>b"><!-- <p>no</p> --><H1>News &amp;
          <b>more</b></H1><img alt = 'a' src='/a.png?x=1&amp;y=2'><p>1 &lt; 2&nbsp;&#33; &odd; & so<br/>on</p>
        <ul><li>first<li>second</ul> the <a href="x">end</a> <h2>cut)");
    EXPECT_EQ(parts, (std::vector<PagePart>{{Kind::Title, "News & more"},
                                            {Kind::Picture, "/a.png?x=1&y=2"},
                                            {Kind::Text, "1 < 2 ! &odd; & so"},
                                            {Kind::Text, "on"},
                                            {Kind::Text, "· first"},
                                            {Kind::Text, "· second"},
                                            {Kind::Text, "the end"},
                                            {Kind::Heading, "cut"}}));
    // Pages that are empty or break off inside a tag, a quote, a comment or an entity. Reading
    // must still come to an end.
    for (const char* odd :
         {"", "<", "<!--", "<p", "<script>", "<img src=", "<img src=\"", "<a b='", "&", "&;", "</"}) {
        EXPECT_TRUE(ReadPage(odd).size() <= 1) << odd;
    }
    // The piece has 18 characters and holds a text and a picture, so a million characters would
    // give over 110000 parts. ReadPage has to stop far earlier.
    std::string endless;
    while (endless.size() < 1'000'000) endless += "<p>word<img src=a>";
    EXPECT_LT(ReadPage(endless).size(), 300u);
}

TEST(WebPages, TellTheScriptsOnceHowTheyBeginAndEnd) {
    HttpServer server([](const HttpServer::Request& request) {
        if (request.path == "/page") {
            return HttpServer::Answer("<p>words</p><img src='none.png'><img src='vast.png'>");
        }
        if (request.path == "/vast.png") {
            // 8000 by 2 pixels of four bytes each make the 64000 bytes.
            const std::vector<uint8_t> vast = engine::EncodePng({8000, 2, std::vector<uint8_t>(64000)});
            return HttpServer::Answer({reinterpret_cast<const char*>(vast.data()), vast.size()});
        }
        if (request.path == "/endless")
            return "HTTP/1.1 200 OK\r\nEndless: yes\r\n\r\n" + std::string(60000, 'a');
        return HttpServer::Answer("text", "404 Not Found");
    });
    const WholeGame game;
    game.Run(
        "told, web = '', UniWebManager.Instance\n"
        "function Open(url)\n"
        "    web:OpenUrl(url, 0, 0, 0, 0, function(is) told = told .. tostring(is) .. ' ' end,\n"
        "        function() told = told .. 'closed ' end)\n"
        "end");
    // Waits until told is as long as expected, then a little more, so that a surplus callback
    // shows in the exact comparison. Where nothing is expected, the second wait is the only one
    // that takes time.
    const auto hears = [&](std::string_view what, const char* script) {
        game.Run("told = ''");
        game.Run(script);
        game.FramesUntil([&] { return game.Ask<std::string>("told").size() >= what.size(); });
        game.FramesUntil([] { return false; }, 0.1);
        EXPECT_EQ(game.Ask<std::string>("told"), what) << script;
    };
    const auto isShown = [&] { return game.Ask<bool>("SceneObject.FindByName 'UrlWin' ~= nil"); };
    const auto open = [&](const char* path) { return "Open '" + server.Address(path) + "'"; };

    hears("false closed ", open("/missing").c_str());
    hears("false closed ", open("/endless").c_str());
    EXPECT_FALSE(game.Ask<bool>("web:UrlIsOpen()") || isShown());
    hears("true ", open("/page").c_str());
    EXPECT_TRUE(game.Ask<bool>("web:UrlIsOpen()") && isShown());
    // The vast picture ends the page, so it belongs to the last child of content. The width stays
    // 0 until that child has an image.
    const auto shownWidth = [] {
        const SceneObject* content = engine::World::Get().FindObject("WebPage")->FindDeep("content");
        auto* image = content->Children().back()->GetComponent<engine::Image>();
        return image ? image->GetSprite()->texture->Width() : 0;
    };
    game.FramesUntil([&] { return shownWidth() > 0; });
    EXPECT_EQ(shownWidth(), 2000) << "of a picture that would hold up the game";
    hears("", open("/missing").c_str());  // one at a time
    hears("true ", "web:UrlReload()");
    hears("closed ", "SceneObject.FindByName 'UrlWin':Find 'bg/BtnBack':GetComponent(Button):Click()");
    EXPECT_FALSE(game.Ask<bool>("web:UrlIsOpen()") || isShown());
    hears("", "web:CloseUrl()");

    // Switches the window's parent off and on with no frame in between, which must neither lose a
    // callback nor repeat one.
    const std::string hideAndShow =
        "local window = SceneObject.FindByName 'UrlWin'.parent window:SetActive(false) "
        "window:SetActive(true)";
    hears("true ", (open("/page") + " " + hideAndShow).c_str());
    engine::Input::Get().Inject({.kind = engine::InputEvent::Kind::KeyDown, .key = engine::Key::Escape});
    hears("closed ", "");
    // WebPage is destroyed right after the opening, yet the script has to hear true. The routine
    // waits for that first callback before it closes the page, which fixes the order.
    hears("true closed ",
          (open("/page") + " SceneObject.FindByName 'WebPage':DestroyNow() " + hideAndShow +
           " StartRoutine(function() repeat WaitFrames(1) until told ~= '' web:CloseUrl() end)")
              .c_str());
    EXPECT_FALSE(game.Ask<bool>("require 'Game/Game'.sdk.ExitOk ~= nil")) << "the game goes on";
}

}  // namespace
