/*
 * Tests small panels and hooks, mostly by what they log or leave behind. The push panel turns its
 * texts into commands, and a captured log shows either the command or the refusal. The chat test
 * stacks bubbles and measures them, the bank test follows a sound bank from loading to release,
 * and the last tests cover a manifest edit and change notices.
 */
#include "data/table_fixture.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/file.h"
#include "engine/frame.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/input_field.h"
#include "packed_content.h"
#include "tools/build/build_hooks.h"
#include "tools/panels/jgts_test.h"
#include "tools/panels/small_tools.h"
#include "tools/panels/sound_tests.h"
#include "tools/panels/ui_demo.h"
#include "ui/text_stage.h"

namespace {

class PushPanelTest : public testing::Test {
  protected:
    ~PushPanelTest() override { engine::World::Get().Clear(); }
    JGTSTest* panel = engine::SceneObject::Create("panel")->AddComponent<JGTSTest>();
    // Declared after the panel, so it starts to listen only when the panel has been made.
    LogLines log;
};

TEST_F(PushPanelTest, EachOperationSendsItsCommandWithItsFields) {
    panel->SetAlias("bob");
    panel->AddTag("red");
    panel->GetAlias();
    // "-1" asks for all notifications to be cleared and leaves the id at 0; any other number names
    // a single one.
    panel->ClearNotifications("-1");
    panel->ClearNotifications("7");
    // The days become bits of one number: 2 + 8 + 32 = 42 for the days 1, 3 and 5.
    panel->SetPushTime("1,3,5|9-21");
    // This text needs no hours; it gives the week -1 and zeros for both hours.
    panel->SetPushTime("-2");
    panel->SetSilenceTime("22:30-7:05");
    panel->SetPowerSaveMode(1);
    // The parts are id, title, content and time. The time is too large for 32 bits, so it has to
    // be kept in a wider number.
    panel->AddLocalNotification("5|Hello|World|1700000000000");
    // The lines are compared in order. Only the alias and tag commands carry a sequence number,
    // which goes up by one with each.
    const std::vector<std::string> expected = {
        R"(jg_setAlias --> {"sequence":1,"alia":"bob"})",
        R"(jg_addAlias --> {"sequence":2,"tag":"red"})",
        R"(jg_getAlias --> {"sequence":3})",
        R"(jg_clearNotifications --> {"clear_all":1,"notificationId":0})",
        R"(jg_clearNotifications --> {"clear_all":0,"notificationId":7})",
        R"(jg_setPushTime --> {"week":42,"startHour":9,"endHour":21})",
        R"(jg_setPushTime --> {"week":-1,"startHour":0,"endHour":0})",
        R"(jg_setSilenceTime --> {"startHour":22,"startMinute":30,"endHour":7,"endMinute":5})",
        "Dropdown value=1",
        R"(jg_setPowerSaveMode --> {"enable":false})",
        "jg_setSilenceTime --> ",
        R"(jg_addLocalNotification --> {"builderId":0,"title":"Hello","content":"World","extras":"",)"
        R"("notificationId":5,"broadCastTime":1700000000000})"};
    EXPECT_EQ(log.lines, expected);
}

TEST_F(PushPanelTest, ATextThatIsntAsItShouldBeSendsNothing) {
    for (const char* text : {"", "x", "1,3", "1,x|9-21", "1|9", "1|9-21-3", "1|9-21|2"})
        panel->SetPushTime(text);
    for (const char* text : {"", "22:30", "22:30-7", "22-30:7:5", "22:30-7:5:1"}) panel->SetSilenceTime(text);
    for (const char* text : {"", "1", "1|a|b", "x|a|b|5", "1|a|b|x", "1|a|b|5|6"})
        panel->AddLocalNotification(text);
    panel->ClearNotifications("all");
    // A whole number, but beyond the range of 32 bits, so it is refused like a text that is no
    // number.
    panel->SetLatestNotificationNumber("99999999999");
    // 7 + 5 + 6 texts from the loops and the two single calls: one line for each refusal.
    EXPECT_EQ(log.lines.size(), 20u);
    for (const std::string& line : log.lines) EXPECT_TRUE(line.ends_with("nothing is sent")) << line;
}

TEST_F(PushPanelTest, AButtonIsFoundByItsNameAndTakesTheTextBelowIt) {
    engine::SceneObject* control = engine::SceneObject::Create("SetTag", panel->Owner());
    auto* button = control->AddComponent<engine::Button>();
    engine::SceneObject::Create("input", control)->AddComponent<engine::InputField>()->SetText("blue");
    // The button and its field are in place before this frame, in which the panel gets its chance
    // to find them by name.
    engine::RunFrame(0.1);
    button->RaiseClick();
    ASSERT_FALSE(log.lines.empty());
    EXPECT_TRUE(log.lines.back().ends_with(R"("tag":"blue"})")) << log.lines.back();
}

// Gives the text stage a name of its own for the test below.
class ChatTestStage : public TextStage {};

TEST_F(ChatTestStage, BubblesGrowWithTheirTextsAndLieBelowEachOther) {
    auto* chat = Add<ChatTest>("chat");
    auto* input = Add<engine::InputField>("input");
    engine::SceneObject* pattern = Object("pattern");
    Object("BG", {0, 0, 1, 1}, pattern);
    // The width of 330 is also the widest a bubble may become.
    Add<RichLinkText>("Text", {0, 0, 330, 500}, pattern)->SetFontSize(14);
    // The pattern is only copied, so it is kept out of sight.
    pattern->SetActive(false);
    chat->_PreChatItem = pattern;
    chat->_ChatParent = canvas;
    chat->_ViewContent = engine::RectOf(Object("content"));
    chat->_InputText = input;

    chat->OnClickSend();  // nothing was typed
    EXPECT_EQ(chat->_ViewHight, 0);
    std::vector<engine::Vec2> sizes;
    float lowest = 0;
    for (const char* text :
         {"hi", "one\ntwo\nthree", "a very long line that certainly doesn't fit into one bubble"}) {
        input->SetText(text);
        chat->OnClickSend();
        // The canvas is the parent of the bubbles, so the newest one is its last child.
        const engine::SceneObject* item = canvas->Children().back();
        EXPECT_EQ(engine::RectOf(item)->AnchoredPosition().y, lowest);
        sizes.push_back(engine::RectOf(item->Find("BG"))->SizeDelta());
        // The next bubble starts 20 below the end of this one: with a height of 26 for the first,
        // the second lies at -46.
        lowest -= 20 + sizes.back().y;
    }
    EXPECT_LT(sizes[0].x, sizes[1].x);
    EXPECT_EQ(sizes[0].y, 26);
    EXPECT_GT(sizes[1].y, 26);
    EXPECT_EQ(sizes[2].x, 330);
    // The content is as high as all bubbles together, including the gap after the last.
    EXPECT_EQ(chat->_ViewContent->SizeDelta().y, -lowest);
}

TEST(SoundTests, ABankIsTakenFromAnyFileAndGivenBack) {
    engine::SoundBankData data;
    data.list.events = {{.name = "Stop_All", .action = engine::SoundAction::StopAll}};
    const std::string path = testing::TempDir() + "test.bnk";
    ASSERT_TRUE(engine::ReplaceFile(path, data.Pack()));
    auto* test = engine::SceneObject::Create("test")->AddComponent<TestLoadBank>();
    test->DoLoadBank("file://" + path);
    FramesUntil([=] { return test->BankId() != 0; });
    // Kept in a variable because the component is gone by the time the bank is asked for.
    const uint32_t bank = test->BankId();
    EXPECT_NE(bank, 0u);
    test->Owner()->DestroyNow();
    // The engine no longer knows the bank, which shows that destroying the component has already
    // unloaded it.
    EXPECT_EQ(engine::SoundEngine::Get().UnloadBank(bank), engine::SoundResult::UnknownBank);
}

TEST(BuildHooks, AnExportedProjectNoLongerSaysThatItCantBeDebugged) {
    const std::string file = testing::TempDir() + "Vireo/AndroidManifest.xml";
    ASSERT_TRUE(engine::ReplaceFile(file, R"(<application android:debuggable="false" android:icon="i"/>)"));
    XCodePostProcess::EditorAndroidCode(testing::TempDir());
    // Just the attribute is cut out, so the spaces on both sides of it remain.
    EXPECT_EQ(engine::ReadFile(file), R"(<application  android:icon="i"/>)");
}

TEST(SmallTools, ASecondChangeToTheSameValuesTellsNobody) {
    struct Counting : TestData {
        void OnDataChanged(const std::string& name) override { changes += name + " "; }
        std::string changes;
    } data;
    data.TestChange();
    data.TestChange();
    // Both names come from the first call. The second sets equal values and adds nothing.
    EXPECT_EQ(data.changes, "Int Array ");
}

}  // namespace
