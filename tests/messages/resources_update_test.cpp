/*
 * Runs whole updates in one process, with ResourceServer as both the event center that the client
 * sends through and the server that answers. Update() starts the request for the list, and Serve()
 * answers requests until the client asks nothing more. The tests then compare the names that were
 * fetched and the files in the data folder. Each fixture begins with that folder removed, so a
 * second Update() in a test works on what the first one left.
 */
#include "messages/resources_update.h"

#include <filesystem>
#include <gtest/gtest.h>

#include "engine/application.h"
#include "engine/asset/bundle_file.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "messages/events/event_center.h"
#include "messages/events/tcp_client_net.h"
#include "messages/events/time_events.h"
#include "messages/game_common.h"
#include "messages/net.h"
#include "messages/records/nice_table.h"
#include "messages/zip_tool.h"

namespace {

std::shared_ptr<DataBuffer> BufferOf(std::string_view text) {
    auto buffer = std::make_shared<DataBuffer>(1);
    buffer->_setData({text.begin(), text.end()});
    // The cursor goes behind the text, as it would after writing it.
    buffer->seek(buffer->size());
    return buffer;
}

// The pack is written to a file and read back, so the result is just what a server would hand out
// as that file.
std::string PackOf(const std::map<std::string, std::string>& entries) {
    EasyGenerateResourcesPack writer(false, false);
    for (const auto& [name, text] : entries) writer.AppendResourceData(name, BufferOf(text));
    std::string error;
    std::shared_ptr<DataBuffer> pack;
    EXPECT_TRUE(writer.GeneratePack(testing::TempDir() + "update.pak", error, pack, false)) << error;
    return *engine::ReadFile(testing::TempDir() + "update.pak");
}

// Both ends in one: what the client asks is answered as a server of resources would.
class ResourceServer : public EventCenter {
  public:
    std::map<std::string, std::string> files, entries;  // of the one pack
    std::string asked;                                  // the files and entries that were fetched
    std::string spoilt;                                 // comes with another digest
    bool skipsParts = false;

    // Requests are only queued here, and Serve() answers them later, outside the client's sending
    // call. The shared pointer keeps the event alive until then.
    void OnSendEvent(tEvent& evt) override {
        requests_.push_back(std::dynamic_pointer_cast<tServerEvent>(evt.shared_from_this()));
    }
    void Serve() {
        while (!requests_.empty()) {
            const std::shared_ptr<tServerEvent> request = requests_.front();
            // The request leaves the queue before it is answered, because the answer may make the
            // client send further requests, which join the end of the queue and are served by the
            // same loop.
            requests_.erase(requests_.begin());
            const auto answer =
                std::dynamic_pointer_cast<ResponsionEvent>(Start(ResponsionEvent::RESP_EVENT_NAME));
            // The answer carries the id of its request.
            answer->mID = request->mID;
            Fill(*answer, *request);
            answer->DoEvent();
        }
    }

  private:
    // The digests and sizes are those of the plain texts, not of the zipped bytes that are sent.
    static std::shared_ptr<NiceTable> ListOf(const std::map<std::string, std::string>& all) {
        auto list = std::make_shared<NiceTable>();
        list->SetField("INDEX", FIELD_STRING, 0);
        list->SetField("MD5", FIELD_STRING, 1);
        list->SetField("SIZE", FIELD_INT, 2);
        for (const auto& [name, text] : all) {
            const auto record = list->CreateRecord(name);
            record->set("MD5", engine::Md5Hex(text));
            record->set("SIZE", static_cast<int>(text.size()));
        }
        return list;
    }
    void Fill(tEvent& answer, const tEvent& request) {
        const std::string kind = request.GetEventName(), name = request.get("RES_NAME").ToString();
        if (kind == "CS_RequestResourcesList") answer.set("RES_LIST", ListOf(files));
        if (kind == "CS_RequestPakDataList") answer.set("DATA_LIST", ListOf(entries));
        // The names of the two list requests are spelled otherwise and end here, before the lookup
        // by RES_NAME, which throws for a name that is in neither map.
        if (!kind.starts_with("CS_RequestResoures")) return;
        const std::string& text = files.contains(name) ? files.at(name) : entries.at(name);
        std::span<uint8_t> zipped;
        // ZipData returns the length of the zipped bytes, and only that many are taken from the
        // span.
        const int size = ZipTool::ZipData(engine::AsBytes(text), 0, static_cast<int>(text.size()), zipped);
        const std::string bytes(zipped.begin(), zipped.begin() + size);
        constexpr size_t partSize = 10;
        if (kind == "CS_RequestResouresInfo") {
            // Noted with the info request alone, so a file counts once however many parts it has.
            asked += name + " ";
            // Rounded up: 25 zipped bytes make (25 + 9) / 10 = 3 parts, the last with 5 bytes.
            answer.set("PARTCOUNT", static_cast<int>((bytes.size() + partSize - 1) / partSize));
            answer.set("SCRDATASIZE", static_cast<int>(text.size()));
            answer.set("ZIPSIZE", size);
            // This digest covers the zipped bytes. For the spoilt name it is that of another text,
            // so the transfer can't match it.
            answer.set("CHECKMD5", engine::Md5Hex(spoilt == name ? "else" : bytes));
        }
        if (kind == "CS_RequestResouresPartData") {
            const int part = request.get("PARTINDEX").Int();
            // With skipsParts the answer claims to be the part after the one asked for.
            answer.set("PARTINDEX", skipsParts ? part + 1 : part);
            answer.set("PARTDATA", BufferOf(bytes.substr(static_cast<size_t>(part) * partSize, partSize)));
        }
    }
    std::vector<std::shared_ptr<tServerEvent>> requests_;
};

// A connection to nowhere: it says it is connected and takes all bytes, so sending doesn't fail
// for want of a network.
class Wire : public BaseNetTool {
  public:
    void Process(float) override {}
    bool Connect(const std::string&, int) override { return true; }
    bool ConnectDNS(const std::string&, int) override { return true; }
    void ReConnect() override {}
    void SetOk(bool) override {}
    bool IsOk() const override { return true; }
    void Close(bool) override {}
    size_t tryWrite(std::span<const uint8_t> data) override { return data.size(); }
};

class ResourcesUpdateTest : public testing::Test {
  protected:
    // The server member is ready here although it is declared last, since members are initialized
    // before the constructor's body.
    ResourcesUpdateTest() {
        engine::Application::SetFolders("", testing::TempDir() + "resources_update");
        server->InitSetTimeManager(std::make_unique<WebTimeEventManager>());
        server->SetNetTool(std::make_shared<Wire>());
        EventCenter::Self = server;
        Net::Init();
        std::filesystem::remove_all(testing::TempDir() + "resources_update");
    }
    // Both pointers are static and would otherwise keep this server beyond its test.
    ~ResourcesUpdateTest() override { Net::gNetEventCenter = EventCenter::Self = nullptr; }
    static std::string Path(const std::string& name) { return GameCommon::MakeGamePathFileName(name); }
    // Runs one update to its end and returns the fetched names in order, each followed by a space.
    std::string Update() {
        server->asked.clear();
        ResourcesUpdate::StartEvent("CS_RequestResourcesList")->DoEvent();
        server->Serve();
        return server->asked;
    }
    std::shared_ptr<ResourceServer> server = std::make_shared<ResourceServer>();
};

TEST_F(ResourcesUpdateTest, FetchesWhatDiffersAndIndexesPacks) {
    const std::string longText(5000, 'x');
    server->entries = {{"a.lua", "one"}, {"b.lua", "two"}, {"c.lua", "three"}};
    const std::vector<uint8_t> bundle =
        engine::WriteBundle({{"Assets/Resources/UI/Red.txt", "Text", {'r', 'e', 'd'}}});
    std::string withFooter(bundle.begin(), bundle.end());
    // A footer of only the bundle's size, low byte first. Two bytes are filled in, which is enough
    // for a bundle under 65536 bytes.
    withFooter += std::string{
        static_cast<char>(bundle.size()), static_cast<char>(bundle.size() >> 8), 0, 0, 0, 0, 0, 0};
    server->files = {{"and_ui.bundle", withFooter},
                     {"none.txt", ""},
                     {"note.txt", longText},
                     {"path_ui.pak", PackOf(server->entries)},
                     {"../outside.txt", "no"}};
    EXPECT_EQ(Update(), "and_ui.bundle none.txt note.txt path_ui.pak ")
        << "without an older copy the whole pack comes";
    EXPECT_EQ(engine::ReadFile(Path("note.txt")), longText);
    EXPECT_EQ(Update(), "") << "all of it is there";

    const auto index = std::make_shared<NiceTable>();
    ASSERT_TRUE(index->LoadBinary(Path("_resourceindex.list")));
    // One asset of the bundle and three entries of the pack make 4; the plain text files aren't
    // indexed.
    EXPECT_EQ(index->GetRecordCount(), 4);
    // A bundle asset is indexed in lower case without its folder prefix and extension, while pack
    // entries keep their extension.
    EXPECT_EQ(index->GetData("ui/red", "BUNDLE").ToString(), "and_ui.bundle");
    EXPECT_EQ(index->GetData("b.lua", "BUNDLE").ToString(), "path_ui.pak");
    EXPECT_EQ(index->GetData("b.lua", "TYPE").ToString(), "PAK");

    // Two of the three entries stay the same, so just the changed one is fetched.
    server->entries["b.lua"] = "changed";
    server->files["path_ui.pak"] = PackOf(server->entries);
    EXPECT_EQ(Update(), "b.lua ") << "the pack is built anew around it";
    // The pack built on the client's side has to equal the server's to the byte.
    EXPECT_EQ(engine::ReadFile(Path("path_ui.pak")), server->files["path_ui.pak"]);

    // Now only c.lua is as before, one of three, and the whole pack is fetched instead of its
    // entries.
    server->entries = {{"a.lua", "1"}, {"b.lua", "2"}, {"c.lua", "three"}};
    server->files["path_ui.pak"] = PackOf(server->entries);
    EXPECT_EQ(Update(), "path_ui.pak ") << "too little of it is the same";
}

TEST_F(ResourcesUpdateTest, KeepsTheOlderFileWhenTheTransferIsFaulty) {
    server->files = {{"note.txt", "old"}};
    Update();
    server->files = {{"note.txt", "a newer text"}};
    // The first faulty update fails by its digest, the second by a part with the wrong index.
    // After both, the old text must still be there.
    server->spoilt = "note.txt";
    Update();
    server->spoilt.clear();
    server->skipsParts = true;
    Update();
    EXPECT_EQ(engine::ReadFile(Path("note.txt")), "old");

    server->skipsParts = false;
    server->entries = {{"a.lua", "one"}, {"b.lua", "two"}, {"c.lua", "three"}};
    const std::string pack = PackOf(server->entries);
    server->files = {{"path_ui.pak", pack}};
    Update();
    server->entries["b.lua"] = "changed";
    server->files["path_ui.pak"] = pack + "more";  // isn't what its entries make
    server->spoilt = "path_ui.pak";
    // The client first fetches b.lua and builds the pack anew, but the result doesn't match the
    // listed digest. It then asks for the whole pack, whose transfer is spoilt too, so the older
    // pack stays.
    EXPECT_EQ(Update(), "b.lua path_ui.pak ");
    EXPECT_EQ(engine::ReadFile(Path("path_ui.pak")), pack);
}

TEST_F(ResourcesUpdateTest, AnUpdateWhoseIndexHasNoRoomIsntDone) {
    server->files = {{"note.txt", "text"}};
    // A folder stands where the index file should go, so the index can't be written.
    engine::MakeFolder(Path("_resourceindex.list"));
    Update();
    // The result list marks a finished update, so it must not appear when the index failed. With
    // the folder gone, the next update writes it.
    EXPECT_FALSE(engine::FileExists(Path("_result.list")));
    engine::DeletePath(Path("_resourceindex.list"));
    Update();
    EXPECT_TRUE(engine::FileExists(Path("_result.list")));
}

TEST_F(ResourcesUpdateTest, PartsOfNoFileAreRefused) {
    const EventPtr request = ResourcesUpdate::StartEvent("CS_RequestResouresPartData");
    // The request sets no RES_NAME. The server needs a file under this name, as its lookup throws
    // when it finds none.
    server->files = {{"NONE", "text"}};
    request->DoEvent();
    server->Serve();
    // The request has to end although no transfer is waiting for its part.
    EXPECT_TRUE(request->GetFinished());
}

}  // namespace
