/*
 * Drives the event centre, its factories, its network protocol and its Lua side through whole
 * frames. The fixture creates the scripts and then an EventManager, after which the tests work
 * with EventCenter::Self. Handlers append to one global string, so its text tells both which of
 * them ran and in what order. For the network a local GameServer sends and receives raw bytes;
 * frames of fixed length move the game time, and FramesUntil also lets real time pass for the
 * sockets.
 */
#include <gtest/gtest.h>

#include "../free_port.h"
#include "../game_server.h"
#include "../hex.h"
#include "../message_scripts.h"
#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/frame.h"
#include "messages/events/c_log.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "messages/events/request_events.h"
#include "messages/events/tcp_client_net.h"
#include "messages/events/time_events.h"
#include "net/network_manager.h"
#include "start/game.h"

namespace {

// Outlives each test, so the fixture empties it before the next one.
std::string happened;

class Noted : public DefaultNetEvent {
  public:
    bool _DoEvent() override {
        // Without a PORT the text ends at the colon, as in "NET_ERROR:".
        happened += engine::Format("{0}:{1} ", GetEventName(), get("PORT").Text());
        return true;
    }
    bool _OnEvent(tEvent& other) override {
        happened += "heard " + other.GetEventName() + " ";
        return true;
    }
    void _OnTimeOver() override { happened += get("name").Text() + " "; }
    bool _OnFinish() override {
        happened += "finished ";
        return true;
    }
};

class Question : public tNetEvent {
  public:
    bool _DoEvent() override { return true; }
    void _OnResp(tEvent& answer) override { happened += answer.get("text").Text() + " "; }
    void _OnTimeOver() override { happened += "late "; }
};

class EventsTest : public testing::Test {
  protected:
    EventsTest() {
        happened.clear();
        engine::SceneObject::Create("events")->AddComponent<TarnGame::EventManager>();
    }

    // As long as they take, since connections run out of game time.
    template <class F>
    static bool FramesUntil(F condition) {
        // Each pass adds 0.001 seconds of game time and sleeps 1 ms, so the game's clock doesn't
        // run ahead of the real one. After 60000 passes, at least 60 real seconds, it gives up and
        // reports what the condition says then.
        for (int i = 0; i < 60000 && !condition(); ++i) {
            engine::RunFrame(0.001);
            usleep(1000);
        }
        return condition();
    }
    // A frame lasts 0.05 seconds, so 20 of them make a second of game time.
    static void Frames(int count) {
        while (count-- > 0) engine::RunFrame(0.05);
    }
    static EventPtr StartNoted(const std::string& name) {
        EventPtr evt = EventCenter::Start("Noted");
        evt->set("name", name);
        return evt;
    }

    // Exists before the constructor's body adds the EventManager, and its destructor clears the
    // world with that object in it.
    MessageScripts scripts;
};

TEST_F(EventsTest, TimeOutsComeInTheirOrderAndOnlyOnce) {
    EventCenter::StaticRegister("Noted", std::make_shared<DefineFactory<Noted>>());
    const EventPtr late = StartNoted("late"), first = StartNoted("first"), second = StartNoted("second"),
                   cancelled = StartNoted("cancelled"), again = StartNoted("again"),
                   over = StartNoted("over");
    late->WaitTime(0.3f);
    first->WaitTime(0.1f);
    // Due at the same time as first, so the two have to come in the order in which they asked.
    second->WaitTime(0.1f);
    cancelled->WaitTime(0.1f);
    cancelled->StopWaitTime();
    again->WaitTime(0.1f);
    // A new wait replaces the one before: again is noted once, at 0.2 seconds, between second at
    // 0.1 and late at 0.3.
    again->WaitTime(0.2f);
    over->WaitTime(0.1f);
    over->Finish();
    // Finishing twice is noted once, and it also drops the wait that was due at 0.1.
    over->Finish();
    Frames(10);
    EXPECT_EQ(happened, "finished first second again late ");

    happened.clear();
    int calls = 0;
    // The exception has to stay with this action; the one after it must still run.
    EventCenter::WaitAction([] { throw std::runtime_error("no"); }, 0);
    EventCenter::WaitAction([] { happened += "action "; }, 0.1f);
    // True asks for another call. The first two return it, the third finds 3 < 3 false and ends
    // the updates, though the 20 frames leave time for more.
    EventCenter::WaitUpdate([&] { return ++calls < 3; }, 0.1f);
    Frames(20);
    EXPECT_EQ(happened, "action ");
    EXPECT_EQ(calls, 3);

    // An update may run the centre itself, and the events may fail.
    happened.clear();
    class Failing : public Noted {
        void _OnTimeOver() override { throw std::runtime_error("no"); }
        bool Update(float) override { throw std::runtime_error("no"); }
    };
    EventCenter::StaticRegister("Failing", std::make_shared<DefineFactory<Failing>>());
    const EventPtr failing = EventCenter::Start("Failing");
    failing->WaitTime(0);
    failing->StartUpdate();
    for (const char* name : {"a ", "b ", "c "}) {
        // Each update calls Process while the centre is still going through its updates, and then
        // ends itself by returning false. Each letter has to appear once: none twice through the
        // inner call, none lost to the event that throws.
        EventCenter::WaitUpdate([name] { return happened += name, EventCenter::Self->Process(0), false; }, 0);
    }
    Frames(3);
    EXPECT_EQ(happened, "a b c ");

    happened.clear();
    first->Wait();
    first->Wait();
    // Two waits and one cancel leave one entry, so the cast below is heard once.
    first->CancelWait();
    late->Cast();
    EXPECT_EQ(happened, "heard Noted ");
}

TEST_F(EventsTest, TheEventProtocolStandsInItsBytes) {
    GameServer server;
    EventCenter& center = *EventCenter::Self;
    center.RegisterEvent("Closed", std::make_shared<DefineFactory<Noted>>());
    EXPECT_FALSE(center.StartDefaultEvent("x")->Send());
    center.InitNet("127.0.0.1", server.Port(), false, nullptr, "Closed", "", 3, 60);
    ASSERT_TRUE(server.Accept());
    const auto send = [&](std::string_view hex) {
        const std::vector<uint8_t> bytes = FromHex(hex);
        server.Send({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    };
    // Holds one field, the name ID with its 2-byte length and the int 7, which mNetID is to take.
    // The whole has 21 bytes, the 15 that the frames below give as their length in hex.
    const std::string notice = "F4 AA 40 91 00 00 01 01 00 00 00 01 02 00 49 44 01 07 00 00 00";
    send("0A 00 00 00 00 07 15 00 00");  // a heartbeat, and a frame in two pieces
    EXPECT_TRUE(FramesUntil([&] { return center.NetTool()->IsOk(); }));
    // The cut falls inside the 4-byte length, so the event must not be handled before the rest has
    // come.
    EXPECT_EQ(center.mNetID, -1);
    send("00 " + notice);
    EXPECT_TRUE(FramesUntil([&] { return center.mNetID == 7; }));
    // Put back, so that the arrival of the next notice can be seen.
    center.mNetID = -1;
    // Packet 3 wraps the same notice. Its 0x24 = 36 bytes are the unpacked size 21 and a zlib
    // stream of 32, which stores the 21 bytes as they are: 15 00 and its complement EA FF stand
    // before them, a 4-byte checksum behind. The frame of packet 5 in front must not get in the
    // way.
    send("05 01 00 00 00 FF 03 24 00 00 00 15 00 00 00 78 01 01 15 00 EA FF " + notice + " 34 44 03 0A");
    EXPECT_TRUE(FramesUntil([&] { return center.mNetID == 7; }));

    // The server gives the name a number; an event for a certain server goes without.
    send("09 08 00 00 00 01 00 2C 01 F4 AA 40 91");
    const FactoryPtr notices = center.StartEvent("NodifyClientConnectOk")->GetEventFactory();
    EXPECT_TRUE(FramesUntil([&] { return notices->mID == 300; }));
    EXPECT_TRUE(center.StartEvent("NodifyClientConnectOk")->Send());
    center.RegisterEvent("NodifyClientConnectOk",
                         std::make_shared<DefineFactory<DefaultEvent>>(eDB_SERVER, false));
    EXPECT_TRUE(center.StartEvent("NodifyClientConnectOk")->Send());
    Frames(2);
    // Both frames have 5 bytes of head, then 12 and 18 of payload. The first has the number 300 as
    // 2C 01 behind the name. The second goes as packet 8, with six more bytes before the event and
    // 00 00 in the number's place.
    const std::string sent = server.Receive(17 + 23);
    EXPECT_EQ(ToHex({reinterpret_cast<const uint8_t*>(sent.data()), sent.size()}),
              "07 0C 00 00 00 F4 AA 40 91 2C 01 01 01 00 00 00 00 "
              "08 12 00 00 00 02 01 00 00 00 07 F4 AA 40 91 00 00 01 01 00 00 00 00");

    server.Leave();
    const std::string closed = engine::Format("Closed:{0} ", server.Port());
    EXPECT_TRUE(FramesUntil([&] { return happened == closed; })) << happened;
}

TEST_F(EventsTest, RequestsAndTheServersOwnAreMatchedByTheirNumbers) {
    GameServer server;
    EventCenter& center = *EventCenter::Self;
    center.RegisterEvent("Question", std::make_shared<DefineFactory<Question>>());
    center.RegisterEvent("SC_Check_C", std::make_shared<SC_Check_C_Factory>());
    center.InitNet("127.0.0.1", server.Port(), false, nullptr, "", "", 3, 60);
    ASSERT_TRUE(server.Accept());
    EXPECT_TRUE(FramesUntil([&] { return center.NetTool()->IsOk(); }));

    const auto ask = [&] {
        const auto question = std::dynamic_pointer_cast<Question>(center.StartEvent("Question"));
        question->DoEvent();
        Frames(1);
        // Compares the first 12 of the 25 bytes, 35 characters of hex, because the question's own
        // number follows and differs from one to the next.
        EXPECT_EQ(ToHex(server.Receive(25)).substr(0, 35), "07 14 00 00 00 B4 28 52 BB 00 00 01");
        return question;
    };
    // "ResponsionC2S" with the question's number and {text: "yes"}
    const auto answer = [&](uint64_t id) {
        DataBuffer bytes;
        const auto evt = std::dynamic_pointer_cast<ResponsionEvent>(center.StartEvent("ResponsionC2S"));
        evt->mID = id;
        evt->set("text", "yes");
        center.SerializeMsg(*evt, bytes);
        const auto size = static_cast<size_t>(bytes.tell());
        // One byte of size and three zeros make the 4-byte length, which holds while the payload
        // is shorter than 256 bytes.
        server.Send(std::string("\x07") + static_cast<char>(size) + std::string(3, 0));
        server.Send({reinterpret_cast<const char*>(bytes.getData().data()), size});
    };
    const auto question = ask();
    answer(question->mID);
    // The question no longer waits when this second answer comes, so yes is noted once.
    answer(question->mID);
    EXPECT_TRUE(FramesUntil([&] { return question->GetFinished(); }));
    const auto late = ask();
    // 29 seconds of game time, after which the question must still be waiting. The two seconds
    // below take it past its limit, so the answer sent then finds nobody.
    Frames(29 * 20);
    EXPECT_EQ(happened, "yes ");
    Frames(2 * 20);
    answer(late->mID);
    Frames(5);
    EXPECT_EQ(happened, "yes late ");

    const auto changed = ask();
    // Changes the number behind the factory's back. The entry is still kept under the old one, and
    // the search has to notice that the event found there says 1.
    const uint64_t before = std::exchange(changed->mID, 1);
    EXPECT_THROW(center.GetResponseEventFactory()->FindWaitRespEvent(before), std::runtime_error);

    // The server's check, number 5, with {ID: 9}: the answer has the number and the hash of the name.
    const std::vector<uint8_t> check = FromHex(
        "07 1D 00 00 00 08 BF 76 5D 00 00 01 05 00 00 00 00 00 00 00 01 00 00 00 "
        "01 02 00 49 44 01 09 00 00 00");
    server.Send({reinterpret_cast<const char*>(check.data()), check.size()});
    EXPECT_TRUE(FramesUntil([&] { return center.mNetID == 9; }));
    Frames(1);
    // 39 is the head of 5 and 0x22 = 34 bytes. The 05 stands where the check had it, and the one
    // field is checkID with 08 BF 76 5D, the bytes with which the check itself began.
    EXPECT_EQ(ToHex(server.Receive(39)),
              "07 22 00 00 00 60 D0 C9 B3 00 00 01 05 00 00 00 00 00 00 00 01 00 00 00 "
              "01 07 00 63 68 65 63 6B 49 44 01 08 BF 76 5D");
}

TEST_F(EventsTest, ConnectingIsTriedAgainAndThenGivenUp) {
    const FreePort free;  // where nobody listens
    const int port = free.Number();
    EventCenter& center = *EventCenter::Self;
    center.RegisterEvent("Failed", std::make_shared<DefineFactory<Noted>>());
    center.RegisterEvent("NET_ERROR", std::make_shared<DefineFactory<Noted>>());
    center.InitNet("127.0.0.1", port, false, nullptr, "Failed", "", 9, 0.1f);
    // A weak pointer, so that looking at the first tool doesn't keep it alive.
    const std::weak_ptr<BaseNetTool> first = center.NetTool();
    // Replaces the connection that is still being tried. If the first one lived on, its nine tries
    // would mix further errors into the text below.
    center.InitNet("127.0.0.1", port, false, nullptr, "", "Failed", 3, 0.1f);
    Frames(1);
    EXPECT_TRUE(first.expired());
    Frames(20);
    // Three tries give three errors without a port, and then the event for the failure comes once
    // with it.
    EXPECT_EQ(happened, engine::Format("NET_ERROR: NET_ERROR: NET_ERROR: Failed:{0} ", port));
}

TEST_F(EventsTest, AnEventFromThePoolHasNothingOfItsFormerUse) {
    const FactoryPtr pool = std::make_shared<DefineEventPoolFactory<Noted>>();
    EventCenter::StaticRegister("Noted", pool);
    const EventPtr first = StartNoted("first");
    first->WaitTime(0.1f);
    pool->FreeEvent(first);
    // Freed twice, yet the pool may hand it out once: the first Start below gets it and the second
    // must get another.
    pool->FreeEvent(first);
    EXPECT_EQ(EventCenter::Start("Noted"), first);
    EXPECT_TRUE(first->get("name").Empty());
    EXPECT_NE(EventCenter::Start("Noted"), first);
    // 0.25 seconds, past the 0.1 for which the event was waiting in its former use.
    Frames(5);
    EXPECT_EQ(happened, "");
}

TEST_F(EventsTest, AFactoryOutlivesItsCentre) {
    auto center = std::make_shared<EventCenter>();
    const auto add = [&] { center->RegisterEvent("Noted", std::make_shared<DefineFactory<Noted>>()); };
    add();
    // The second add replaces the factory that made this event. The event still has to find its
    // centre, and once the centre is gone it has to get null, not a stale pointer.
    const EventPtr replaced = center->StartEvent("Noted");
    add();
    EXPECT_EQ(replaced->GetEventCenter(), center.get());
    center = nullptr;
    EXPECT_EQ(replaced->GetEventCenter(), nullptr);
    EXPECT_FALSE(replaced->Send());

    // Names that nobody has registered take no more room than there are numbers.
    const size_t known = EventCenter::Self->mFactoryMap.size();
    // Each round announces one pair, the number 500 and another name. All ten share that number,
    // so together they may add one entry to the map.
    for (int32_t name = 1; name <= 10; ++name) {
        DataBuffer numbers;
        numbers.write<uint16_t>(1);
        numbers.write<uint16_t>(500);
        numbers.write(name);
        EventCenter::Self->UpdateNetMsgIndex(numbers);
    }
    EXPECT_EQ(EventCenter::Self->mFactoryMap.size(), known + 1);
}

TEST_F(EventsTest, TheFrameworksLogGoesToItsFile) {
    engine::Application::SetFolders("", testing::TempDir());
    EventCenter::Self->SetLog(std::make_shared<CLog>());
    LOG::logError("好");
    EventCenter::Self->SetLog(nullptr);
    // With no log set the call must be harmless, and the file has to keep the line before as its
    // last.
    LOG::logError("lost");
    const std::string bytes = engine::ReadFile(testing::TempDir() + "GameRun.txt").value_or("");
    // FF FE marks UTF-16 with the low byte first, so 好, which is U+597D, stands as 7D 59 before
    // the newline. The view below needs its size of 8, since every second byte of plain text is
    // zero.
    EXPECT_TRUE(bytes.starts_with("\xff\xfe["));
    EXPECT_TRUE(bytes.ends_with(std::string_view("R\0:\0\x7d\x59\n\0", 8))) << bytes;
}

TEST_F(EventsTest, ScriptsDefineEvents) {
    // new returns Count itself, so left lives in that one table. Three updates bring it to 0 and
    // the third returns false, which ends them while the wait of 0.4 seconds goes on. The 12
    // frames last 0.6 seconds, enough for over and then for end, whose error must not get out of
    // the event.
    scripts.Run(R"(
        local Count = {left = 3}
        function Count:_DoEvent(event) event:StartUpdate() event:WaitTime(0.4) Keep("begin" .. event:get("by")) end
        function Count:Update(event, seconds) self.left = self.left - 1 Keep(self.left) return self.left > 0 end
        function Count:_OnTimeOver(event) Keep "over" event:Finish() end
        function Count:_OnFinish(event) Keep "end" error "ignored" end
        function Count:new() return self end
        EventCenter.StaticRegister("Count", LuaEventFactory(Count))
        local event = EventCenter.Start "Count"
        event:set("by", "me")
        assert(event:getString("by") == "me" and event:getData():get("by") == "me")
        assert(EventCenter.Self.mNetTool == nil and EventCenter.Self.mFactoryMap.Count > 6)
        assert(EventCenter.WaitAction(event, "Log", "later", 0.1), "an object's function, not a table's")
        EventCenter.mWaitEventMapList:Clear()
        local same = EventCenter.Self:StartEvent(event:GetEventFactory():GetNameIndex(), true)
        assert(same:GetEventName() == "Count" and event:GetEventCenter():StartEvent("Count"))
        event:DoEvent())");
    Frames(12);
    EXPECT_EQ(scripts.TakeReceived(), "beginme 2 1 0 over end ");

    scripts.Run(R"(
        local Window = {}
        function Window:_DoEvent(event) event:StartUpdate() end
        function Window:Update(event) Keep "update" event:Finish() end
        EventCenter.StaticRegister("Window", LuaWindowEventFactory(Window))
        function Open() EventCenter.Start("Window"):DoEvent() end
        Open())");
    Frames(2);
    // The window finished its event in the first round, so DoEvent has to make a finished event
    // work afresh, with one more update.
    scripts.Run("Open()");
    Frames(2);
    EXPECT_EQ(scripts.Received(), "update update ") << "the same event again";
}

// The nil put into the waiting list must not break the cast after it, and a list read from the map
// has to be one that can be assigned back.
TEST_F(EventsTest, ScriptsChangeAndCallTheirFactoriesAndEvents) {
    // In the update function 0.6 seconds give true, while 2 seconds return nothing, which counts
    // as false, as does the wrong result 1. The failing button gives false from DoEvent and true
    // from NeedLog. ab is the answer a joined with the message b that the request kept.
    scripts.Run(R"(
        local factory = LuaWindowEventFactory {Response = function(_, answer, event) Keep(event:GetEventName()) end}
        EventCenter.StaticRegister("Window", factory)
        local event = EventCenter.Start "Window"
        Keep(tostring(event == EventCenter.Start "Window"))
        event:Wait()
        local everybody = EventCenter.mWaitEventMapList
        local waiting = everybody.Window
        waiting:Add(nil)                                    -- a mistake
        everybody.Window = waiting
        event:Cast()
        everybody:Clear()
        event:_DoEvent()                                    -- answers at once
        factory.mUpdateFun = function(_, _, seconds) if seconds < 1 then return seconds > 0.5 end end
        Keep(tostring(event:Update(0.6)) .. tostring(event:Update(2)))
        factory.mUpdateFun = function() return 1 end        -- a mistake
        Keep(tostring(event:Update(1)))

        local failing = LuaButtonEventFactory({}, function() error "no" end)
        EventCenter.StaticRegister("Button", failing)
        Keep(tostring(EventCenter.Start("Button"):DoEvent()) .. tostring(failing:NeedLog()))

        function PB_FindMsgProtoType(id, isAnswer) return (isAnswer and "answer" or "question") .. id end
        local kind = LuaRequestFactory(300, 301, {}, function(_, answer, question) Keep(answer .. question) end, nil)
        local request = kind:NewEvent()
        request.mRequestMsgData = "b"
        kind:RunRespLua("a", request)
        Keep(kind.mRespProtoType .. kind.mOverTimeSecond)

        local class = {__tostring = function() return "window" end}
        local function KindFor(window) return LuaRequestFactory.Start(300, 301, window):GetEventFactory() end
        local window = setmetatable({}, class)
        Keep(tostring(KindFor(window) == KindFor(window)))
        Keep(tostring(KindFor(window) == KindFor(setmetatable({}, class)))))");
    // answer30110 is the type answer301 followed by a time limit of 10 seconds. The last two words
    // show that a window is known by its identity: the same table finds its factory again, another
    // one doesn't, though both print as window.
    EXPECT_EQ(scripts.Received(), "true Window truefalse false falsetrue ab answer30110 true false ");
}

TEST_F(EventsTest, ScriptsAskAndAreAnswered) {
    auto* manager = engine::SceneObject::Create("net")->AddComponent<TarnGame::NetworkManager>();
    manager->StartRoutine(manager->Init());
    GameServer server;
    manager->SendConnectServer("127.0.0.1", server.Port());
    ASSERT_TRUE(server.Accept());
    // 1021 tells the scripts that the connection stands; it is taken away below so that it doesn't
    // mix with the answers.
    EXPECT_TRUE(FramesUntil([&] { return scripts.Received() == "1021 "; }));
    scripts.TakeReceived();
    // These functions pass the text through unchanged, so the frames can be read as plain letters.
    // decode puts the type in front, which shows that an answer was unpacked as answer301.
    scripts.Run(R"(
        function PB_FindMsgProtoType(id, isAnswer) return (isAnswer and "answer" or "question") .. id end
        protobuf = {
            encode = function(type, message) return message.text end,
            decode = function(type, bytes) return {text = type .. " " .. bytes} end,
        }
        function Ask(text, owner, seconds)
            LuaRequestFactory.StartRequest(300, 301, owner,
                function(self, answer, question) Keep(answer.text .. " to " .. question.text) end,
                function(self, question) Keep("none to " .. question.text) end, seconds, {text = text})
        end
        Ask("abc", {}, 1000))");
    const auto ask = [&] {
        // The texts asked here have three letters, so a frame has 9 bytes: 2 each for id, length
        // and serial, then the text.
        const std::string bytes = server.Receive(9);
        return ToHex({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    };
    EXPECT_EQ(ask(), "2C 01 09 00 01 00 61 62 63");
    // The id is 0, so it is the serial 1 that leads this answer to its request.
    server.Send(std::string_view("\0\0\x09\0\x01\0xyz", 9));
    EXPECT_TRUE(FramesUntil([&] { return scripts.Received() == "answer301 xyz to abc "; }))
        << scripts.Received();

    scripts.TakeReceived();
    scripts.Run("Ask('one', {}, 0.3)");
    EXPECT_EQ(ask(), "2C 01 09 00 01 00 6F 6E 65") << "an answered request's serial is free again";
    EXPECT_TRUE(FramesUntil([&] { return scripts.Received() == "none to one "; })) << scripts.Received();
    scripts.Run("LuaRequestFactory.Start(300, 301, {}, nil, nil):Request {text = 'two'}");
    EXPECT_EQ(ask(), "2C 01 09 00 02 00 74 77 6F") << "an answer to the late one may still come";
    // The finished request has already sent its bytes with serial 3, and its answer may be on the
    // way. The next one therefore has to take 4.
    scripts.Run(R"(
        local closed = LuaRequestFactory.Start(300, 301, {}, nil, nil)
        closed:Request {text = 'bag'}
        closed:Finish()
        LuaRequestFactory.Start(300, 301, {}, nil, nil):Request {text = 'shp'})");
    EXPECT_EQ(ask(), "2C 01 09 00 03 00 62 61 67");
    EXPECT_EQ(ask(), "2C 01 09 00 04 00 73 68 70")
        << "nor does another request get the answer of a given-up one";
}

}  // namespace
