#pragma once
// Requests to web servers. WebRequest is for the main thread, which starts it and looks in once a frame:
//     const engine::WebRequest answer = co_await engine::WebRequest::Get(address);
// HttpClient is for a thread of one's own that waits for its downloads. Both follow redirects, but
// not from https to http, check the certificates of https servers, and give up on a server from which nothing comes for a
// while.

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The fields of a form to post.
class WebForm {
  public:
    struct Field {
        std::string name, content;
        bool isFile;
        std::string fileName, mimeType;
    };

    void AddField(std::string name, std::string value) {
        fields_.push_back({std::move(name), std::move(value), false, {}, {}});
    }
    void AddBinaryData(std::string name, std::string bytes, std::string fileName = "file",
                       std::string mimeType = "application/octet-stream") {
        fields_.push_back(
            {std::move(name), std::move(bytes), true, std::move(fileName), std::move(mimeType)});
    }
    const std::vector<Field>& Fields() const { return fields_; }

  private:
    std::vector<Field> fields_;
};

// A file's path as a part of an address, in which "#", "?" and "%" would mean something else.
std::string EscapePath(std::string_view path);

// An address as the log may show it: without its query, which may hold signatures and what is known of a player.
std::string_view WithoutQuery(std::string_view address);

// Where a link on the page at `base` leads, such as "news.html" or "//host/news"; empty when it is no address.
std::string LinkedAddress(const std::string& base, const std::string& link);

class WebRequest {
  public:
    // Answers are kept in memory. A longer one counts as a network error.
    static inline std::atomic<size_t> longestBody = size_t{256} << 20;
    // Long enough for an address, a notice or a list of servers. What is no longer comes within a minute or
    // counts as a network error, too.
    static constexpr size_t shortText = 1 << 20;
    // Besides http and https, "file://..." and "jar:file://<package>!assets/<name>" read files in the
    // background.
    static WebRequest Get(std::string address, size_t longest = longestBody);
    static WebRequest Post(std::string address, WebForm form, size_t longest = longestBody);

    WebRequest();  // done, without a result
    WebRequest(WebRequest&&) noexcept;
    WebRequest& operator=(WebRequest&&) noexcept;
    ~WebRequest();  // ends a request that still runs

    void Abort();  // done at once, with a network error

    bool Done() const;
    float Progress() const;  // 0 to 1; stays 0 while the server hasn't told the length

    // What follows is neutral until the request is done.
    bool IsNetworkError() const;    // no answer, or only a part of it
    bool IsHttpError() const;       // the server answered with a status of 400 or more
    std::string Error() const;      // of either kind, such as "HTTP 404"; empty when all went well
    int Status() const;             // 0 without an answer; 200 for a file
    std::string_view Text() const;  // without the mark that may begin a UTF-8 text
    std::span<const uint8_t> Bytes() const;

  private:
    struct Transfer;
    friend class WebThread;
    explicit WebRequest(std::shared_ptr<Transfer> transfer);
    void End();

    std::shared_ptr<Transfer> transfer_;  // shared with the thread that works on it
};

// Used by one thread at a time. Keep a client for several files from one server: with keepConnection they
// come over one connection, which is many times as fast for small ones.
class HttpClient {
  public:
    struct Request {
        std::string address;  // http or https
        uint64_t from =
            0;  // asks for the bytes from here on; the status tells whether the server agreed (206)
        bool keepConnection = false;
        int timeoutSeconds = 10;  // to connect, and then for each time nothing comes
        std::stop_token stop = {};
        std::string contentType = {};  // goes with the question, for servers that look at it
    };
    struct Answer {
        int status = 0;                  // 0 when there was none
        std::optional<uint64_t> length;  // of the body, as announced; of a range, only its own
        std::string error;               // empty when the whole body arrived with a status below 300
        // The connection failed or stood still. An answer that the server cut off is no such failure.
        bool isBroken = false;
    };
    // Takes the body in blocks of at most 16 KB; the answer holds status and length already. False ends the
    // download. What comes with a status of 300 or more is not handed over.
    using Receive = std::function<bool(const Answer& answer, std::span<const uint8_t> block)>;

    HttpClient();
    ~HttpClient();
    HttpClient(const HttpClient&) = delete;

    Answer Get(const Request& request, const Receive& receive);

  private:
    void* curl_;
};

}  // namespace engine
