/*
 * Runs the web client against a small server within the test, whose answers Respond chooses by
 * path. Some paths answer properly, others break off, redirect in circles or stay silent. The
 * tests climb through three layers: WebRequest, which is polled until done, HttpClient, which
 * hands blocks to a callback, and Download, which resumes a partial file and checks the result.
 * The fixture has to release silent answers before the server goes.
 */
#include "engine/web/http.h"

#include <gtest/gtest.h>

#include "../http_server.h"
#include "engine/base/clock.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/web/file_download.h"

namespace {

using namespace engine;
using namespace std::string_view_literals;

// The running numbers make a piece from a wrong offset visible. The loop stops after 22221, at
// exactly 100000 bytes.
const std::string content = [] {
    std::string text;
    for (int i = 0; text.size() < 100000; ++i) text += std::to_string(i);
    return text;
}();

std::atomic<bool> isOver = false;  // lets go of those who wait for an answer

std::string Respond(const HttpServer::Request& request) {
    if (request.path == "/file") {
        const size_t range = request.head.find("Range: bytes=");
        if (range == request.head.npos) return HttpServer::Answer(content);
        // 13 is the length of "Range: bytes=", and stoul stops at the dash behind the number.
        const size_t from = std::stoul(request.head.substr(range + 13));
        // Asking from exactly the end is already out of range, which is what resuming a complete
        // file does.
        if (from >= content.size()) return HttpServer::Answer("", "416 Range Not Satisfiable");
        return HttpServer::Answer(content.substr(from), "206 Partial Content");
    }
    if (request.path == "/echo") return HttpServer::Answer(request.method + " " + request.body);
    // The text begins with a UTF-8 byte order mark, which WebRequest::Text is expected to leave
    // out.
    if (request.path == "/mark") return HttpServer::Answer("\xEF\xBB\xBFtext");
    if (request.path == "/moved") return HttpServer::Answer("moved", "302 Found", "Location: /mark\r\n");
    if (request.path == "/round") return HttpServer::Answer("", "302 Found", "Location: /round\r\n");
    if (request.path == "/local")
        return HttpServer::Answer("", "302 Found", "Location: file:///etc/hostname\r\n");
    // Promises 100 bytes and closes after 4, so the client can tell that the body is cut short.
    if (request.path == "/cut")
        return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\nConnection: close\r\n\r\nhalf";
    if (request.path == "/drop") return "";
    if (request.path == "/silent") {
        while (!isOver) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return HttpServer::Answer("no " + request.path, "404 Not Found");
}

// Only silence is to take too long, however busy the machine is.
int PatienceWith(std::string_view path) {
    // Seconds. The short wait makes the silent case quick, the long one keeps a slow machine from
    // failing the others.
    return path == "/silent" ? 1 : 60;
}

class HttpTest : public testing::Test {
  protected:
    HttpTest() { isOver = false; }
    // Runs before the member server is destroyed, so an answer still waiting in Respond can end
    // first.
    ~HttpTest() override { isOver = true; }

    // Polls until the request ends in whatever way, so the callers can look at errors as well as
    // at texts.
    WebRequest Finished(WebRequest request) {
        while (!request.Done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return request;
    }
    WebRequest Get(std::string_view path) { return Finished(WebRequest::Get(server.Address(path))); }

    HttpServer server{Respond};
};

TEST_F(HttpTest, RequestsTellNetworkErrorsFromHttpErrors) {
    const WebRequest file = Get("/file");
    EXPECT_EQ(file.Text(), content);
    EXPECT_EQ(file.Status(), 200);
    EXPECT_EQ(file.Error(), "");
    EXPECT_EQ(file.Progress(), 1);
    EXPECT_EQ(Get("/moved").Text(), "text");
    // The second argument limits the length of the answer. Going over it counts as a network error
    // even though the server replied well.
    const WebRequest tooLong = Finished(WebRequest::Get(server.Address("/file"), 3));
    EXPECT_TRUE(tooLong.IsNetworkError());
    EXPECT_EQ(tooLong.Error(), "the answer is longer than 3 bytes");
    // The blank is sent as %20, as the echoed path shows. An HTTP error keeps the body of its
    // page.
    const WebRequest missing = Get("/a name");
    EXPECT_TRUE(missing.IsHttpError() && !missing.IsNetworkError());
    EXPECT_EQ(missing.Error(), "HTTP 404");
    EXPECT_EQ(missing.Text(), "no /a%20name");
    // None of these yields a usable answer: an endless redirect, one that leads from the web to a
    // local file, a body cut short and no reply at all.
    for (const char* path : {"/round", "/local", "/cut", "/drop"}) {
        const WebRequest failed = Get(path);
        EXPECT_TRUE(failed.IsNetworkError() && !failed.IsHttpError()) << path;
        EXPECT_NE(failed.Error(), "") << path;
    }
    EXPECT_TRUE(Finished(WebRequest::Get("gopher://127.0.0.1/")).IsNetworkError());
    EXPECT_TRUE(Finished(WebRequest::Get("")).IsNetworkError());
}

TEST_F(HttpTest, FormsArePosted) {
    // Without binary data the fields are percent-encoded byte by byte, so the one Chinese
    // character becomes three groups, and an empty field is still sent.
    WebForm form;
    form.AddField("name", "名 &=");
    form.AddField("empty", "");
    EXPECT_EQ(Finished(WebRequest::Post(server.Address("/echo"), form)).Text(),
              "POST name=%E5%90%8D%20%26%3D&empty=");
    // A binary part switches the form to multipart. The explicit length 2 is needed because the
    // data begins with a zero byte, and the sv below keeps that byte in the searched text.
    form.AddBinaryData("picture", std::string("\0\1", 2), "a.png", "image/png");
    const WebRequest answer = Finished(WebRequest::Post(server.Address("/echo"), form));
    EXPECT_NE(answer.Text().find("filename=\"a.png\"\r\nContent-Type: image/png\r\n\r\n\0\1\r\n"sv),
              std::string_view::npos)
        << answer.Text();
}

TEST_F(HttpTest, AbortedAndForgottenRequestsEnd) {
    Stopwatch watch;
    WebRequest request = WebRequest::Get(server.Address("/silent"));
    while (server.ConnectionCount() == 0) std::this_thread::yield();
    // The wait above makes sure that the server has the request, so that a running one is aborted
    // and not one that never set out.
    EXPECT_FALSE(request.Done());
    EXPECT_EQ(request.Text(), "");
    request.Abort();
    EXPECT_TRUE(request.Done() && request.IsNetworkError());
    request = WebRequest::Get(server.Address("/silent"));
    // Overwriting the only handle to a running request drops it without an abort.
    request = WebRequest();
    EXPECT_EQ(Get("/mark").Text(), "text") << "others go on";
    // The silent path would hold on until the fixture ends, so a short total shows that neither
    // ending waited for its answer.
    EXPECT_LT(watch.Seconds(), 20);
}

TEST_F(HttpTest, ReadsPackagedFiles) {
    const std::string path = testing::TempDir() + "packaged.txt";
    ReplaceFile(path, "packaged");
    EXPECT_EQ(Finished(WebRequest::Get("file://" + path)).Text(), "packaged");
    const WebRequest missing = Finished(WebRequest::Get("file://" + path + "x"));
    EXPECT_TRUE(missing.IsNetworkError());
    // The text is the system's own for an absent file, and there is no HTTP status to report.
    EXPECT_EQ(missing.Error(), "No such file or directory");
}

TEST_F(HttpTest, DownloadsResumeStopAndReportWhatIsMissing) {
    HttpClient client;
    std::string body;
    // Collects the blocks; returning true asks for more. The answer's status and length must be
    // known before the first block arrives.
    const auto append = [&](const HttpClient::Answer& answer, std::span<const uint8_t> block) {
        EXPECT_GE(answer.status, 200);
        EXPECT_TRUE(answer.length);
        body.append(block.begin(), block.end());
        return true;
    };
    const auto get = [&](std::string_view path, uint64_t from = 0) {
        // The body is emptied for each request, so an unused callback shows as an empty body.
        body.clear();
        return client.Get(
            {.address = server.Address(path), .from = from, .timeoutSeconds = PatienceWith(path)}, append);
    };
    HttpClient::Answer answer = get("/file");
    EXPECT_EQ(answer.error, "");
    EXPECT_EQ(answer.length, content.size());
    EXPECT_EQ(body, content);
    // The last 1000 of the 100000 bytes.
    answer = get("/file", 99000);
    EXPECT_EQ(answer.status, 206);
    EXPECT_EQ(body, content.substr(99000));
    EXPECT_EQ(get("/file", 1000000).status, 416);
    EXPECT_EQ(get("/none").error, "HTTP 404");
    EXPECT_EQ(body, "") << "an error page is no file";
    EXPECT_NE(get("/cut").error, "");
    // Blocks are handed over as they come, so what arrived before the break has already reached
    // the callback.
    EXPECT_EQ(body, "half");
    EXPECT_NE(get("/silent").error, "") << "nothing comes for a second";

    int blocks = 0;
    // The callback returns true for the first block and false for the second, which ends the
    // download there.
    answer = client.Get({.address = server.Address("/file")},
                        [&](const HttpClient::Answer&, std::span<const uint8_t>) { return ++blocks < 2; });
    EXPECT_EQ(blocks, 2);
    EXPECT_EQ(answer.error, "the download was ended");
    std::stop_source stop;
    // The stop is asked for before the request begins, and the call must still return an error.
    stop.request_stop();
    EXPECT_NE(client.Get({.address = server.Address("/file"), .stop = stop.get_token()}, append).error, "");
}

TEST_F(HttpTest, WhatAFailedDownloadLeaves) {
    const std::string path = testing::TempDir() + "begun.txt";
    // The server answers /cut with status 200 and not 206, so its bytes replace those begun:
    // "half", not "begunhalf". An error page leaves the file alone.
    const std::pair<const char*, const char*> cases[] = {
        {"/cut", "half"}, {"/none", "begun"}, {"/silent", ""}, {"/drop", ""}};
    for (const auto& [address, left] : cases) {
        ReplaceFile(path, "begun");
        HttpClient client;
        EXPECT_NE(Download(client, {.address = server.Address(address),
                                    .path = path,
                                    .deletesBroken = true,
                                    .timeoutSeconds = PatienceWith(address)})
                      .error,
                  "");
        // value_or makes an absent file and an empty one look the same.
        EXPECT_EQ(ReadFile(path).value_or(""), left) << address;
    }
}

TEST_F(HttpTest, ADownloadIsWholeAndTheOneThatWasMeant) {
    const std::string path = testing::TempDir() + "part.txt", target = testing::TempDir() + "whole.txt";
    const std::string half = content.substr(0, 50000), md5 = Md5Hex(content);
    // What lies at the partial path beforehand, the length and checksum the caller demands, and
    // whether the download should succeed.
    struct Case {
        std::string left;
        std::optional<uint64_t> length;
        std::string md5;
        bool isGood;
    };
    // The 50000 wrong bytes are the hard case: the resumed half brings the file to the right
    // length, and only the checksum reveals it. A begun file that is too long must still end well.
    const Case cases[] = {{"", {}, "", true},
                          {half, content.size(), md5, true},
                          {content, content.size(), md5, true},
                          {content, {}, md5, true},  // the server has nothing behind it
                          {content + "more", content.size(), md5, true},
                          {std::string(50000, 'x'), content.size(), md5, false},
                          {"", content.size() - 1, "", false},
                          {"", content.size() + 1, "", false}};
    for (const Case& test : cases) {
        // The distance between the pointers is the index of the case, shown if it fails.
        SCOPED_TRACE(&test - cases);
        // Removes the result of the case before, which would otherwise pass for this one's.
        DeletePath(target);
        ReplaceFile(path, test.left);
        HttpClient client;
        const DownloadResult result = Download(client, {.address = server.Address("/file"),
                                                        .path = path,
                                                        .target = target,
                                                        .length = test.length,
                                                        .md5 = test.md5});
        EXPECT_EQ(result.error.empty(), test.isGood) << result.error;
        // The target appears only after success; a failed check must not leave one.
        EXPECT_EQ(ReadFile(target), test.isGood ? std::optional(content) : std::nullopt);
    }
}

TEST_F(HttpTest, ConnectionsAreKeptWhereAskedFor) {
    const auto ignore = [](const HttpClient::Answer&, std::span<const uint8_t>) { return true; };
    for (const bool keep : {true, false}) {
        const size_t before = server.ConnectionCount();
        // A new client each round starts without open connections: five requests then need one
        // when it is kept and five when not.
        HttpClient client;
        for (int i = 0; i < 5; ++i)
            client.Get({.address = server.Address("/file"), .keepConnection = keep}, ignore);
        EXPECT_EQ(server.ConnectionCount() - before, keep ? 1u : 5u);
    }
}

}  // namespace
