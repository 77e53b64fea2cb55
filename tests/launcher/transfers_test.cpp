// Downloads and unpackings that scripts begin while the game runs.

#include <gtest/gtest.h>
#include <mutex>
#include <random>
#include <sys/wait.h>

#include "../http_server.h"
#include "../packed_content.h"
#include "../zip_archive.h"
#include "engine/base/crypto.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "engine/web/http.h"
#include "script/bindings.h"

namespace {

// Runs transfers from scripts against a local server. The server is declared last and so destroyed
// first, before the mutex and the texts that its handler uses.
class TransfersTest : public testing::Test {
  protected:
    const std::string folder = testing::TempDir() + "transfers";
    // Two different letters, so that a download continued at the wrong place doesn't give the same
    // text.
    std::string text = std::string(600, 'a') + std::string(400, 'b');
    engine::script::State scripts;
    std::mutex mutex;
    std::string answer;              // to every request, instead of the text
    std::vector<std::string> heads;  // of all requests
    HttpServer server{[this](const HttpServer::Request& request) {
        const std::lock_guard lock(mutex);
        heads.push_back(request.path + " " + request.head);
        if (!answer.empty()) return answer;
        const size_t range = request.head.find("Range: bytes=");
        if (range == request.head.npos) return HttpServer::Answer(text);
        // The searched text has 13 characters, so the number starts right after it, and stoul
        // stops at the dash: "Range: bytes=400-" gives 400 and the last 600 characters.
        return HttpServer::Answer(text.substr(std::stoul(request.head.substr(range + 13))),
                                  "206 Partial Content");
    }};

    TransfersTest() {
        RegisterClientTypes();
        BindAll(scripts);
        // The callback writes to own, while reports is merely the list of the latest transfer. An
        // earlier transfer thus keeps its list when begin is called again, but a test that wants
        // to read it has to save reports first.
        scripts.RunText(R"(
            function begin(class, fields)
                local own = {}
                reports = own
                local component = SceneObject.Create("transfer"):AddComponent(class)
                for name, value in pairs(fields) do component[name] = value end
                component.m_luaCallback = function(text) own[#own + 1] = text end
                return component
            end)",
                        "=test");
    }
    // The world goes first, so that the transfers' objects are gone before their folder is
    // deleted.
    ~TransfersTest() override {
        engine::World::Get().Clear();
        engine::DeletePath(folder);
    }

    // Until the scene object has gone. What the scripts heard first and last, and how often they heard of an end.
    std::string Run(const std::string& begin) {
        scripts.RunText(begin, "=test");
        EXPECT_TRUE(FramesUntil([] { return !engine::World::Get().FindObject("transfer"); }));
        // A report without onProgress counts as an end, and there has to be exactly one.
        return scripts.RunText<std::string>(R"(
            local ends = 0
            for _, text in ipairs(reports) do ends = ends + (text:find("onProgress") and 0 or 1) end
            assert(ends == 1, "heard " .. ends .. " times of the end")
            return reports[#reports])",
                                            "=test");
    }
    std::string Download(const std::string& more) {
        return Run("begin(TarnGame.AsyncHttpDownload, { m_downUrl = '" + server.Address("/files") +
                   "', m_downFileName = 'a b.txt', m_downDir = '" + folder + "/', " + more + " })");
    }
    std::string Unpack() {
        return Run("begin(TarnGame.AsyncUnCompress, { m_filePath = '" + folder +
                   "/pack.zip', m_outDirPath = '" + folder + "/out' })");
    }
    size_t FileCount() const { return engine::ListFiles(folder).size(); }
};

// The 400 bytes in the .temp file are kept and only the rest is requested. The digest covers the
// whole text, so it also proves that the two parts fit. Afterwards the .temp file has taken the
// place of the older one, which leaves a single file.
TEST_F(TransfersTest, ADownloadGoesOnWhereItWas) {
    engine::ReplaceFile(folder + "/a b.txt", std::string("an older one"));
    engine::ReplaceFile(folder + "/a b.txt.temp", text.substr(0, 400));
    const std::string digest = engine::Md5Hex(text);
    EXPECT_EQ(Download("m_downFileSize = 1000, m_md5 = '" + digest + "'"),
              R"({"state":"finish","fpercent":100,"nstate":30000,"allLength":1000,"nowLength":1000,)"
              R"("errorCode":0,"errorMessage":""})");
    ASSERT_EQ(heads.size(), 1u);
    EXPECT_TRUE(heads[0].starts_with("/files/a%20b.txt ")) << heads[0];
    EXPECT_NE(heads[0].find("Range: bytes=400-"), heads[0].npos);
    EXPECT_EQ(engine::ReadFile(folder + "/a b.txt"), text);
    EXPECT_EQ(FileCount(), 1u);

    // With all 1000 bytes in the .temp file, the download finishes without a request.
    engine::ReplaceFile(folder + "/a b.txt.temp", text);
    EXPECT_NE(Download("m_downFileSize = 1000").find("finish"), std::string::npos);
    EXPECT_EQ(heads.size(), 1u) << "all of it was there";
}

TEST_F(TransfersTest, AFailedDownloadIsToldOnceAndLeavesWhatWasThere) {
    engine::ReplaceFile(folder + "/a b.txt", std::string("an older one"));
    // Lowered to 3 MiB so that the endless answers are cut off soon. The former value is put back
    // at the end.
    const size_t longestBody = engine::WebRequest::longestBody.exchange(3 << 20);
    const std::string endless = "HTTP/1.1 200 OK\r\nEndless: yes\r\n\r\n" + std::string(1 << 20, 'x');
    // Loses its last 500 bytes below, so the connection closes with only half of the text
    // delivered.
    const std::string cut = HttpServer::Answer(text, "200 OK", "Connection: close\r\n");
    struct Case {
        std::string answer, fields, end;
        size_t files;  // a part of the right one stays for the next try
    } cases[] = {
        {HttpServer::Answer("", "503 Busy"), "m_downFileSize = 1000", R"("nstate":-10000)", 2},
        {cut.substr(0, cut.size() - 500), "m_downFileSize = 1000", R"("errorCode":1)", 2},
        {endless, "m_downFileSize = 1000", R"("nstate":-10000)", 1},
        {endless, "m_downFileSize = 0", R"("nstate":-10000)", 1},
        {HttpServer::Answer(text), "m_md5 = '" + engine::Md5Hex("another") + "'", R"("nstate":30000)", 1},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.answer.substr(0, 50) + one.fields);
        answer = one.answer;
        const std::string last = Download(one.fields);
        EXPECT_TRUE(last.starts_with(R"({"state":"error")")) << last;
        EXPECT_NE(last.find(one.end), last.npos) << last;
        EXPECT_EQ(FileCount(), one.files);
        EXPECT_EQ(engine::ReadFile(folder + "/a b.txt"), "an older one");
        // Otherwise the next case would begin with the leftovers of this one.
        engine::DeletePath(folder + "/a b.txt.temp");
    }
    engine::WebRequest::longestBody = longestBody;
}

TEST_F(TransfersTest, TwoDownloadsOfOneFileDontDisturbEachOther) {
    const std::string fields = "{ m_downUrl = '" + server.Address("/files") +
                               "', m_downFileName = 'a', m_downDir = '" + folder +
                               "', m_downFileSize = 1000, m_md5 = '" + engine::Md5Hex(text) + "' }";
    // Both begin within one script run, before a frame passes. The first list is saved in all
    // because the second begin replaces reports.
    scripts.RunText("begin(TarnGame.AsyncHttpDownload, " + fields +
                        ") all = reports second = begin(TarnGame.AsyncHttpDownload, " + fields + ")",
                    "=test");
    EXPECT_TRUE(FramesUntil([] { return !engine::World::Get().FindObject("transfer"); }));
    EXPECT_TRUE(scripts.RunText<bool>(
        "return all[#all]:find('finish') ~= nil and reports[#reports]:find('finish') ~= nil", "=test"));
    EXPECT_EQ(engine::ReadFile(folder + "/a"), text);
}

// While the first object is inactive, a second transfer of the same file must be able to finish.
// The first then has to finish too once it is active again, although its file is already there.
TEST_F(TransfersTest, AnInactiveObjectLeavesItsFileToOthersAndGoesOnLater) {
    WriteZip(folder + "/pack.zip", {{"a.txt", "new"}});
    for (const std::string& transfer :
         {"begin(TarnGame.AsyncHttpDownload, { m_downUrl = '" + server.Address("/files") +
              "', m_downFileName = 'a', m_downDir = '" + folder + "', m_downFileSize = 1000 })",
          "begin(TarnGame.AsyncUnCompress, { m_filePath = '" + folder + "/pack.zip', m_outDirPath = '" +
              folder + "/out' })"}) {
        SCOPED_TRACE(transfer);
        // Keeps the scene object, which can be switched off and on, and the list of the first
        // transfer before the second one replaces reports.
        scripts.RunText("first = " + transfer + ".sceneObject firstReports = reports", "=test");
        int frames = 0;
        FramesUntil([&] { return ++frames > 1; });  // it has begun
        scripts.RunText("first:SetActive(false) second = " + transfer, "=test");
        EXPECT_TRUE(FramesUntil([&] { return scripts.RunText<bool>("return IsNull(second)", "=test"); }));
        EXPECT_TRUE(scripts.RunText<bool>("return reports[#reports]:find 'finish' ~= nil", "=test"));
        scripts.RunText("first:SetActive(true)", "=test");
        EXPECT_TRUE(FramesUntil([&] { return scripts.RunText<bool>("return IsNull(first)", "=test"); }));
        EXPECT_TRUE(
            scripts.RunText<bool>("return firstReports[#firstReports]:find 'finish' ~= nil", "=test"));
    }
}

// The folder entry b/ counts as a file in the totals. The .uncompress file marks the archive as
// done: the second Unpack reports success without writing, so the deleted a.txt stays away.
TEST_F(TransfersTest, AnArchiveIsUnpackedOnce) {
    WriteZip(folder + "/pack.zip", {{"a.txt", "new"}, {"b/", ""}});
    EXPECT_EQ(
        Unpack(),
        R"({"state":"finish","totalFileNum":2,"uncompressFileCount":2,"errorCode":0,"errorMessage":""})");
    EXPECT_EQ(engine::ReadFile(folder + "/out/a.txt"), "new");
    EXPECT_EQ(engine::ReadFile(folder + "/out/pack.zip.uncompress"), "\1");
    engine::DeletePath(folder + "/out/a.txt");
    EXPECT_NE(Unpack().find("finish"), std::string::npos);
    EXPECT_FALSE(engine::FileExists(folder + "/out/a.txt"));
}

TEST_F(TransfersTest, AnArchiveThatCantBeUnpackedIsToldOnce) {
    EXPECT_NE(Unpack().find(R"("errorCode":4,"errorMessage":""})"), std::string::npos) << "there is none";
    engine::ReplaceFile(folder + "/out/a.txt", std::string("old"));
    // The second entry leads out of the target folder. It spoils the whole archive: not even the
    // sound entry before it may replace the old file.
    WriteZip(folder + "/pack.zip", {{"a.txt", "new"}, {"../b.txt", "outside"}});
    // The second try must fail like the first, so a failure may not leave the mark of a finished
    // archive. The two files at the end are the archive and the old a.txt.
    for (int i = 0; i < 2; ++i) {
        const std::string last = Unpack();
        EXPECT_TRUE(last.starts_with(R"({"state":"error")")) << last;
        EXPECT_NE(last.find(R"("errorCode":5)"), last.npos) << last;
    }
    EXPECT_EQ(engine::ReadFile(folder + "/out/a.txt"), "old");
    EXPECT_EQ(FileCount(), 2u);
}

// Kills a download and its unpacking again and again, and checks after each kill that the unpacked
// files are whole.
class TransfersSoak : public TransfersTest {
  protected:
    // In a process of its own, so that it can be killed.
    pid_t FetchAndUnpack(const std::string& name) {
        // fork copies only the calling thread, so the server goes on in the parent. It answers the
        // child from there, and heads fills up where the test can read it.
        const pid_t child = fork();
        if (child != 0) return child;
        const std::string archive = folder + "/" + name;
        Run("begin(TarnGame.AsyncHttpDownload, { m_downUrl = '" + server.Address("") +
            "', m_downFileName = '" + name + "', m_downDir = '" + folder + "', m_downFileSize = " +
            std::to_string(text.size()) + ", m_md5 = '" + engine::Md5Hex(text) + "' })");
        Run("begin(TarnGame.AsyncUnCompress, { m_filePath = '" + archive + "', m_outDirPath = '" + folder +
            "/out' })");
        // _exit skips the destructors, which would delete the folder that the parent still uses.
        // Failed expectations in the child don't reach the parent either, so the exit status has
        // to carry the result.
        _exit(engine::FileExists(folder + "/out/" + name + ".uncompress") ? 0 : 1);
    }
    bool HasResumed() {
        const std::lock_guard lock(mutex);
        return std::ranges::any_of(heads,
                                   [](const std::string& head) { return head.find("Range: ") != head.npos; });
    }
};

TEST_F(TransfersSoak, AnAddOnThatIsKilledAtAnyMomentArrivesWhole) {
    constexpr size_t files = 20, length = 50000;
    std::mt19937 random(1);
    // There are at least 200 rounds of killing. After that the loop goes on only until a request
    // with a Range has been seen, and ends at 5000 in any case.
    int kills = 0;
    // Few of them meet the download itself, which is short.
    for (int round = 1; kills < 200 || (kills < 5000 && !HasResumed()); ++round) {
        // Neighbouring rounds have different letters: round 19 gives 't', round 20 'a'. What is
        // left of the round before can thus be told from the new content.
        const char version = static_cast<char>('a' + round % 20);
        std::vector<std::pair<std::string, std::string>> content;
        for (size_t i = 0; i < files; ++i) {
            std::string noise(length, version);  // its ends tell the version
            // Random bytes hardly compress, so the archive stays near a million bytes and takes a
            // while to fetch and unpack.
            for (size_t at = 1; at + 1 < length; ++at) noise[at] = static_cast<char>(random());
            content.emplace_back("file" + std::to_string(i), noise);
        }
        const std::string name = "pack" + std::to_string(round) + ".zip";
        WriteZip(folder + "/server/" + name, content);
        {
            const std::lock_guard lock(mutex);
            text = *engine::ReadFile(folder + "/server/" + name);
        }
        // A status of -1 doesn't count as an exit, so the loop is entered. It repeats with the
        // same archive until a child ends by itself before the signal.
        for (int status = -1; !WIFEXITED(status);) {
            const pid_t child = FetchAndUnpack(name);
            usleep(random() % 200000);
            // A child that has already ended keeps its process id until waitpid, so the signal
            // can't hit another process, and its exit status is kept.
            kill(child, SIGKILL);
            waitpid(child, &status, 0);
            EXPECT_TRUE(!WIFEXITED(status) || WEXITSTATUS(status) == 0);
            ++kills;
            // After a kill a file may be missing, old or new, but not a mixture: it needs its full
            // length and the same letter at both ends.
            for (size_t i = 0; i < files; ++i) {
                const auto file = engine::ReadFile(folder + "/out/file" + std::to_string(i));
                if (!file) continue;
                ASSERT_EQ(file->size(), length);
                ASSERT_EQ(file->front(), file->back());
            }
        }
        // Once a child has finished, old files no longer pass: the content has to be that of this
        // round.
        for (const auto& [path, bytes] : content) ASSERT_EQ(engine::ReadFile(folder + "/out/" + path), bytes);
        engine::DeletePath(folder + "/" + name);
    }
    EXPECT_TRUE(HasResumed());
}

}  // namespace
