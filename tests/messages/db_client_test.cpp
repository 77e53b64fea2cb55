/*
 * Runs a DBClient against a small database server that has its own thread and speaks the same
 * packets over a local socket. The server reads a packet byte and a 4-byte length, then answers
 * from its table: packet 7 carries the events that load, 14 is a save, and other numbers are taken
 * as function calls. Tests steer it through atomic members and read the last save under a mutex.
 * The client's calls wait for their answers up to a given time, so each test reads as a plain
 * sequence.
 */
#include "messages/db_client.h"

#include <gtest/gtest.h>
#include <mutex>
#include <thread>

#include "../game_server.h"
#include "engine/base/time.h"
#include "messages/events/event_center.h"
#include "messages/events/tcp_client_net.h"
#include "messages/records/static_define.h"

namespace {

// Knows the table "player" with the columns id, name and gold, and two players.
class DatabaseServer {
  public:
    // The thread already runs while this fills the table. That works because Run touches the table
    // when a request has come, and a client learns the port from the finished object.
    DatabaseServer() {
        table_->SetField("id", FIELD_INT, 0);
        table_->SetField("name", FIELD_STRING, 1);
        table_->SetField("gold", FIELD_INT, 2);
        for (const char* name : {"Ann", "Bob"}) {
            // The key is the count before the new row plus one, so Ann gets id 1 and Bob id 2.
            const auto player = table_->CreateRecord(table_->GetRecordCount() + 1);
            player->set("name", std::string(name));
            player->set("gold", 10);
        }
    }
    int Port() const { return server_.Port(); }
    std::string Saved() {  // the last one's name, flags and gold
        const std::lock_guard lock(mutex_);
        return saved_;
    }
    // Without answers the server still reads requests, so the client's wait runs out; with leaves
    // set it goes away at the next request.
    std::atomic<bool> answers = true, leaves = false;
    std::atomic<uint8_t> saveAnswer = 15;  // the packet that answers a save

  private:
    void Run(const std::stop_token& stop) {
        while (!stop.stop_requested() && !server_.Accept()) continue;
        while (!stop.stop_requested()) {
            const std::string head = server_.Receive(5);
            // Ends the thread when no whole head comes; the copy below would otherwise read past
            // the end of the string.
            if (head.size() < 5) return;
            uint32_t length = 0;
            // Copies the length in the machine's own byte order, which fits where the low byte
            // comes first, as DataBuffer writes it.
            std::memcpy(&length, head.data() + 1, 4);
            const std::string payload = server_.Receive(length);
            DataBuffer request;
            request._setData({payload.begin(), payload.end()});
            if (leaves) return server_.Leave();
            if (answers) Answer(head[0], request);
        }
    }

    void Answer(char packet, DataBuffer& request) {
        uint64_t id = 0;
        std::string table, key, function;
        // An event has a different head from the other packets, so it has to branch off before the
        // id, table and key are read.
        if (packet == 7) return AnswerEvent(request);
        request.read(id);
        request.readString(table);
        request.readString(key);
        // A save goes on with its code and flags where a function call has the function's name.
        if (packet == 14) return Save(id, key, request);
        request.readString(function);
        DataBuffer answer;
        answer.write(id);
        // The client has to turn an unknown function's error code into an empty result, though the
        // answer has a result attached.
        answer.write<int32_t>(function == "count" ? eNoneError : eDBOperateNoExist);
        answer.writeString("");
        ExNiceData result;
        result.set("count", table_->GetRecordCount());
        result.serialize(answer);
        Send(13, answer);
    }

    void Save(uint64_t id, const std::string& key, DataBuffer& request) {
        int32_t code = 0;
        uint8_t flags[4];
        DataBuffer data;
        request.read(code);
        // flags[0] asks for a new row and flags[3] for an answer; the two between them are just
        // noted in the saved text.
        for (uint8_t& flag : flags) request.read(flag);
        request.readData(data);
        data.seek(0);
        const auto player = flags[0] ? table_->CreateRecord(key) : table_->GetRecord(std::stoi(key));
        flags[0] ? player->restore(data) : player->restoreUpdate(data);
        // The text is set before the answer goes out, so a test that has waited for its answer
        // reads the new one. The table needs no lock, as this thread alone uses it once requests
        // come.
        const std::lock_guard lock(mutex_);
        saved_ = engine::Format("{0} {1}{2}{3}{4} {5}", player->getString("name"), flags[0], flags[1],
                                flags[2], flags[3], player->getInt("gold"));
        if (!flags[3]) return;
        DataBuffer answer;
        answer.write(id);
        // The code sent with the row has to equal that of this table's fields, or the save is
        // answered as failed.
        answer.write<int32_t>(code == table_->GetField()->GetCheckCode() ? eNoneError : eFieldCheckFail);
        answer.writeString("");
        ExNiceData().serialize(answer);
        Send(saveAnswer, answer);
    }

    void AnswerEvent(DataBuffer& request) {
        int32_t name = 0, version = 0;
        uint16_t number = 0;
        uint8_t type = 0;
        uint64_t id = 0;
        ExNiceData parameters, result;
        std::string table, key;
        request.read(name);
        request.read(number);
        request.read(type);
        request.read(id);
        request.read(version);
        parameters.restore(request);
        request.readString(table);
        request.readString(key);
        if (table != "player") {
            result.set("RESULT", int32_t(eTableNoExist));
        } else if (name == StaticDefine::StringID("DB_LoadTableField")) {
            const auto fields = std::make_shared<DataBuffer>(), rows = std::make_shared<DataBuffer>();
            table_->GetField()->Save(*fields);
            // Packs every row into one buffer whatever LOAD_COUNT says, and the count is merely
            // sent back. A client that asked for 1 row has to stop there itself.
            for (const auto& [index, player] : table_->GetAllRecord()) rows->saveRecord(*player);
            result.set("FIELD_CODE", table_->GetField()->GetCheckCode());
            result.set("FIELD_DATA", fields);
            result.set("RECORD_DATA", rows);
            result.set("LOAD_COUNT", parameters.getInt("LOAD_COUNT"));
        } else if (const auto player = table_->GetRecord(std::stoi(key))) {
            const auto row = std::make_shared<DataBuffer>();
            row->saveRecord(*player);
            result.set("RECORD_DATA", row);
        } else {
            result.set("RESULT", int32_t(eRecordNoExist));
        }
        DataBuffer answer;
        answer.write(StaticDefine::StringID("ResponsionC2S"));
        answer.write<uint16_t>(0);
        answer.write<uint8_t>(NICEDATA);
        // The request's id goes back unchanged, since it is what ties an answer to the call that
        // waits for it.
        answer.write(id);
        answer.write<int32_t>(1);
        result.serialize(answer);
        Send(7, answer);
    }

    void Send(uint8_t packet, DataBuffer& payload) {
        DataBuffer frame;
        frame.write(packet);
        // The length is the position, not the size, which would count the spare room behind the
        // payload.
        frame.write(static_cast<uint32_t>(payload.tell()));
        frame.write(payload.getData(), payload.tell());
        server_.Send(
            {reinterpret_cast<const char*>(frame.getData().data()), static_cast<size_t>(frame.tell())});
    }

    std::mutex mutex_;
    std::string saved_;
    const std::shared_ptr<NiceTable> table_ = std::make_shared<NiceTable>();
    GameServer server_;
    // Has to stay the last member. It starts when the mutex, table and socket exist, and it is
    // destroyed first, which asks Run to stop and waits for it before they go.
    std::jthread thread_{[this](const std::stop_token& stop) { Run(stop); }};
};

constexpr float patience = 60;  // seconds

TEST(DBClientTest, LoadsChangesAndSavesRecords) {
    DatabaseServer server;
    DBClient client;
    EXPECT_FALSE(client.LoadTable("player", 1)) << "there is no connection";
    ASSERT_TRUE(client.ConnectDB("127.0.0.1", server.Port(), patience));
    EXPECT_FALSE(client.LoadTable("nothing", patience));
    EXPECT_FALSE(client.LoadRecord("player", "1", patience)) << "the table isn't known yet";

    const auto table = client.LoadTable("player", patience, 1);
    ASSERT_TRUE(table);
    EXPECT_EQ(table->GetRecordCount(), 1);
    EXPECT_EQ(table->GetRecord(1)->getString("name"), "Ann");
    const auto bob = client.LoadRecord("player", "2", patience);
    ASSERT_TRUE(bob);
    EXPECT_FALSE(client.LoadRecord("player", "3", patience));

    EXPECT_TRUE(client.SaveRecord(bob, false, false, true, patience));
    // A record without changes counts as saved but isn't sent, so the server has noted nothing.
    EXPECT_EQ(server.Saved(), "") << "nothing had changed";
    bob->set("gold", 50);
    EXPECT_TRUE(client.SaveRecord(bob, false, false, true, patience));
    // Of the flags 0001 the last is the wish for an answer, the third bool of SaveRecord.
    EXPECT_EQ(server.Saved(), "Bob 0001 50");
    EXPECT_FALSE(bob->NeedUpdate());

    const auto count = client.ExeFunction("player", "", "count", nullptr, patience);
    ASSERT_TRUE(count);
    EXPECT_EQ(count->getInt("count"), 2);
    EXPECT_FALSE(client.ExeFunction("player", "", "unknown", nullptr, patience));

    server.answers = false;
    bob->set("gold", 60);
    // The wait ends after 0.1 seconds without an answer, and the record has to stay marked so that
    // a later call sends it again.
    EXPECT_FALSE(client.SaveRecord(bob, false, false, true, 0.1f));
    EXPECT_TRUE(bob->NeedUpdate()) << "nobody knows whether it was saved";

    server.leaves = true;
    const double begin = engine::Time::RealNow();
    // The call may wait 120 seconds; returning before 60 shows that it noticed the closed
    // connection.
    EXPECT_FALSE(client.SaveRecord(bob, false, false, true, 2 * patience));
    EXPECT_LT(engine::Time::RealNow() - begin, patience) << "who has left won't answer";
}

TEST(DBClientTest, WhatWasNotSavedIsNotCalledSaved) {
    DatabaseServer server;
    DBClient client;
    ASSERT_TRUE(client.ConnectDB("127.0.0.1", server.Port(), patience));
    const auto table = client.LoadTable("player", patience, 2);
    EXPECT_TRUE(client.SaveRecord(table->CreateRecord(55), true, false, true, patience));
    // The name is empty, flags[0] asks for a new row and the gold is 0.
    EXPECT_EQ(server.Saved(), " 1001 0") << "a new row that has only its key";

    const auto ann = table->GetRecord(1);
    client.LoadTable("player", patience);  // the row belongs to the table before
    const std::string longName(60'000, 'x');
    // Ten names of 60001 characters make over 600000 bytes. As no answer is asked for, SaveRecord
    // itself has to see to it that they leave, which HasSentAll checks afterwards.
    for (int i = 0; i < 10; ++i) {  // more than a socket takes at once
        ann->set("name", longName + std::to_string(i));
        EXPECT_TRUE(client.SaveRecord(ann, false, false, false, patience));
    }
    EXPECT_TRUE(client.Transport().HasSentAll());

    ann->set("gold", 1);
    // 13 answers function calls. Though the id in it matches, a save must not take it for its own
    // answer.
    server.saveAnswer = 13;
    EXPECT_FALSE(client.SaveRecord(ann, false, false, true, patience)) << "another request's kind of answer";
    EXPECT_TRUE(ann->NeedUpdate());
    // 70000 characters exceed the 65535 that a string's 2-byte length can say. The call has to
    // fail here with the long key, and below with the long name in column 1.
    EXPECT_FALSE(client.ExeFunction("player", std::string(70'000, 'x'), "count", nullptr, patience));
    ann->_set(1, std::string(70'000, 'x'));
    ann->NotifyChanged(1);
    EXPECT_FALSE(client.SaveRecord(ann, false, false, true, patience)) << "too long to travel";
}

TEST(DBClientTest, OutlivesAnotherClient) {
    DatabaseServer server;
    DBClient client;
    ASSERT_TRUE(client.ConnectDB("127.0.0.1", server.Port(), patience));
    { DBClient other; }
    // The end of a client that never connected must not take away anything that this one still
    // uses.
    EXPECT_TRUE(client.LoadTable("player", patience));
}

}  // namespace
