/*
 * Runs the main thread's requests in the background. Get and Post fill a Transfer record that the
 * WebRequest shares with whoever does the work: the one WebThread for servers, a background job
 * for files. The web thread takes new records from a locked list, drives them together through a
 * curl multi handle and writes the results before it sets isDone. The main thread reads the
 * results only once isDone is set, so they need no lock; the atomic flags and counters may be read
 * at any time.
 */
#include <atomic>
#include <mutex>

#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/base/worker.h"
#include "engine/web/curl.h"
#include "engine/web/http.h"

namespace engine {

// curl holds plain pointers to this record while the transfer runs, so it must neither move nor
// die before Release has taken the handle away. Shared ownership sees to that even when the
// WebRequest is gone.
struct WebRequest::Transfer {
    std::string address;
    std::optional<WebForm> form;
    size_t longest = longestBody;

    std::atomic<bool> isDone = false, isAborted = false;
    std::atomic<int64_t> received = 0, length = 0;

    // Written by the thread that works on it, read by the main thread once it is done.
    std::string body;
    std::shared_ptr<const FileView> file;  // in place of the body
    std::string error;
    bool isNetworkError = false;
    int status = 0;

    // The web thread's own.
    CURL* curl = nullptr;
    curl_mime* parts = nullptr;
    char errorText[CURL_ERROR_SIZE];

    // isDone comes last, as it lets the main thread read the other two.
    void Fail(std::string reason) {
        error = std::move(reason);
        isNetworkError = true;
        isDone = true;
    }
};

namespace {

constexpr int patienceSeconds = 30;  // some answers take the server a while
constexpr long longestSecondsForShortText = 60;
constexpr long mostConnections = 32;  // to one server; other requests wait

bool IsFile(std::string_view address) {
    return address.starts_with("file:") || address.starts_with("jar:");
}

// Makes a text such as "a=1&b=x%20y". Escaping keeps a "&" or "=" within a value from splitting
// it.
std::string EncodedForm(const WebForm& form) {
    std::string text;
    const auto append = [&text](const std::string& plain) {
        char* escaped = curl_easy_escape(nullptr, plain.data(), static_cast<int>(plain.size()));
        text += escaped;
        curl_free(escaped);
    };
    for (const WebForm::Field& field : form.Fields()) {
        if (!text.empty()) text += '&';
        append(field.name);
        text += '=';
        append(field.content);
    }
    return text;
}

// curl copies names and contents into the parts. The size goes along because a file's bytes may
// include zeros. The caller owns the result, which Release frees.
curl_mime* MimeForm(CURL* curl, const WebForm& form) {
    curl_mime* parts = curl_mime_init(curl);
    for (const WebForm::Field& field : form.Fields()) {
        curl_mimepart* part = curl_mime_addpart(parts);
        curl_mime_name(part, field.name.c_str());
        curl_mime_data(part, field.content.data(), field.content.size());
        if (!field.isFile) continue;
        curl_mime_filename(part, field.fileName.c_str());
        curl_mime_type(part, field.mimeType.c_str());
    }
    return parts;
}

}  // namespace

// One thread moves the bytes of all requests, which so share their connections.
class WebThread {
  public:
    using Transfer = WebRequest::Transfer;

    // Made at the first call, so a program that only reads files never starts the thread.
    static WebThread& Get() {
        static WebThread web;
        return web;
    }

    void Add(std::shared_ptr<Transfer> transfer) {
        {
            const std::lock_guard lock(mutex_);
            added_.push_back(std::move(transfer));
        }
        // After the push, or the thread could wake to an empty list and sleep again.
        Wake();
    }
    // curl allows this call from other threads. A wake-up that comes while the thread is busy
    // makes its next poll return at once, so none is lost.
    void Wake() { curl_multi_wakeup(multi_); }

    ~WebThread() {
        // The loop must be over before active_ is touched here, for that list has no lock. The
        // easy handles then go before the multi handle they belong to.
        thread_.Stop();
        for (const auto& transfer : active_) Release(*transfer);
        curl_multi_cleanup(multi_);
    }

  private:
    WebThread() {
        curl_easy_cleanup(NewCurl());  // the library starts before its first multi handle
        multi_ = curl_multi_init();
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, mostConnections);
        // Started last, as Run uses multi_ right away.
        thread_ = Thread("web", [this](std::stop_token stop) { Run(stop); });
    }

    void Run(const std::stop_token& stop) {
        // Without it a stop might wait for the full second that poll may sleep.
        const std::stop_callback wake(stop, [this] { Wake(); });
        while (!stop.stop_requested()) {
            BeginAdded();
            int running = 0;
            curl_multi_perform(multi_, &running);
            FinishDone();
            // Comes after FinishDone, which has already dropped the finished transfers from
            // active_, so that none of them is released a second time.
            EndAborted();
            // Sleeps until a socket is ready, Wake is called or 1000 ms are over.
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
    }

    void BeginAdded() {
        std::vector<std::shared_ptr<Transfer>> added;
        {
            const std::lock_guard lock(mutex_);
            // The swap keeps the lock short: the main thread needn't wait while handles are set
            // up.
            added.swap(added_);
        }
        for (auto& transfer : added) {
            Begin(*transfer);
            active_.push_back(std::move(transfer));
        }
    }

    void Begin(Transfer& transfer) {
        CURL* curl = transfer.curl = NewCurl();
        PrepareCurl(curl, transfer.address, patienceSeconds, transfer.errorText);
        // FinishDone gets only the easy handle from curl and finds the record through this
        // pointer.
        curl_easy_setopt(curl, CURLOPT_PRIVATE, &transfer);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
        curl_easy_setopt(
            curl, CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t size, void* user) {
                // Any count but size makes curl end the transfer with CURLE_WRITE_ERROR, which
                // FinishDone words as an answer that is too long.
                return TakeBlock(*static_cast<Transfer*>(user), {bytes, size}) ? size : 0;
            });
        if (transfer.form) SetForm(transfer, *transfer.form);
        // A few bytes now and then would keep it going for days.
        if (transfer.longest <= WebRequest::shortText)
            curl_easy_setopt(curl, CURLOPT_TIMEOUT, longestSecondsForShortText);
        curl_multi_add_handle(multi_, curl);
    }

    static bool TakeBlock(Transfer& transfer, std::string_view bytes) {
        // With a longest of 10 and 8 bytes in the body, a block of 2 still fits; one of 3 ends the
        // transfer.
        if (transfer.body.size() + bytes.size() > transfer.longest) return false;
        curl_off_t length = 0;
        curl_easy_getinfo(transfer.curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        transfer.body += bytes;
        transfer.length = length;
        transfer.received = static_cast<int64_t>(transfer.body.size());
        return true;
    }

    static void SetForm(Transfer& transfer, const WebForm& form) {
        const auto& fields = form.Fields();
        // Only a form with a file needs the multipart format; any other goes as one short text.
        if (std::any_of(fields.begin(), fields.end(), [](const auto& field) { return field.isFile; })) {
            transfer.parts = MimeForm(transfer.curl, form);
            curl_easy_setopt(transfer.curl, CURLOPT_MIMEPOST, transfer.parts);
        } else {
            const std::string text = EncodedForm(form);
            // The size has to be set first, since COPYPOSTFIELDS copies that many bytes at once.
            // The copy is needed because text ends with this block.
            curl_easy_setopt(transfer.curl, CURLOPT_POSTFIELDSIZE_LARGE,
                             static_cast<curl_off_t>(text.size()));
            curl_easy_setopt(transfer.curl, CURLOPT_COPYPOSTFIELDS, text.c_str());
        }
    }

    void FinishDone() {
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            // Read before Release, as the message doesn't outlive the removal of its handle.
            const CURLcode result = message->data.result;
            transfer->status = StatusOf(transfer->curl);
            transfer->isNetworkError = result != CURLE_OK;
            transfer->error = result == CURLE_WRITE_ERROR
                                  ? Format("the answer is longer than {0} bytes", transfer->longest)
                                  : ErrorOf(transfer->curl, result, transfer->errorText, 400);
            Release(*transfer);
            transfer->isDone = true;
        }
        std::erase_if(active_, [](const auto& transfer) { return !transfer->curl; });
    }

    void EndAborted() {
        std::erase_if(active_, [this](const auto& transfer) {
            if (transfer->isAborted) Release(*transfer);
            return transfer->isAborted.load();
        });
    }

    // Leaves curl null, by which FinishDone knows what to erase from active_. The parts go after
    // the handle that used them.
    void Release(Transfer& transfer) {
        curl_multi_remove_handle(multi_, transfer.curl);
        curl_easy_cleanup(std::exchange(transfer.curl, nullptr));
        curl_mime_free(std::exchange(transfer.parts, nullptr));
    }

    CURLM* multi_ = nullptr;
    std::mutex mutex_;
    std::vector<std::shared_ptr<Transfer>> added_;
    std::vector<std::shared_ptr<Transfer>> active_;  // the thread's own
    Thread thread_;
};

WebRequest::WebRequest() = default;
WebRequest::WebRequest(std::shared_ptr<Transfer> transfer) : transfer_(std::move(transfer)) {}
WebRequest::WebRequest(WebRequest&&) noexcept = default;

WebRequest& WebRequest::operator=(WebRequest&& other) noexcept {
    // The former request moves to other and ends when that is destroyed; for a temporary, at the
    // end of the statement.
    std::swap(transfer_, other.transfer_);
    return *this;
}

WebRequest::~WebRequest() {
    End();
}

WebRequest WebRequest::Get(std::string address, size_t longest) {
    auto transfer = std::make_shared<Transfer>();
    transfer->longest = longest;
    transfer->address = std::move(address);
    if (!IsFile(transfer->address)) {
        WebThread::Get().Add(transfer);
        return WebRequest(std::move(transfer));
    }
    // The job's own copy of the pointer keeps the record alive when the WebRequest goes first.
    RunInBackground([transfer] {
        std::string error;
        transfer->file = FileView::Open(transfer->address, error);
        if (!transfer->file) return transfer->Fail(std::move(error));
        transfer->status = 200;
        transfer->isDone = true;
    });
    return WebRequest(std::move(transfer));
}

WebRequest WebRequest::Post(std::string address, WebForm form, size_t longest) {
    auto transfer = std::make_shared<Transfer>();
    transfer->address = std::move(address);
    transfer->form = std::move(form);
    transfer->longest = longest;
    WebThread::Get().Add(transfer);
    return WebRequest(std::move(transfer));
}

void WebRequest::End() {
    if (Done()) return;
    transfer_->isAborted = true;
    // A file's job runs to its end, so there is no one to wake.
    if (!IsFile(transfer_->address)) WebThread::Get().Wake();
}

void WebRequest::Abort() {
    if (Done()) return;
    End();
    // The thread may still write to the old record.
    transfer_ = std::make_shared<Transfer>();
    transfer_->Fail("the request was ended");
}

bool WebRequest::Done() const {
    return !transfer_ || transfer_->isDone;
}

float WebRequest::Progress() const {
    if (Done()) return 1;
    const int64_t length = transfer_->length;
    // 300 of 1200 bytes give 0.25. An unknown length is -1 from curl and gives 0.
    return length > 0 ? static_cast<float>(transfer_->received) / static_cast<float>(length) : 0;
}

bool WebRequest::IsNetworkError() const {
    return transfer_ && Done() && transfer_->isNetworkError;
}

bool WebRequest::IsHttpError() const {
    // The network error wins: a 404 whose body broke off counts as that alone.
    return !IsNetworkError() && Status() >= 400;
}

std::string WebRequest::Error() const {
    return transfer_ && Done() ? transfer_->error : std::string();
}

int WebRequest::Status() const {
    return transfer_ && Done() ? transfer_->status : 0;
}

std::string_view WebRequest::Text() const {
    const std::span<const uint8_t> bytes = Bytes();
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}

// The view points into the record or its file, so it must not be used after the request is
// destroyed or assigned to.
std::span<const uint8_t> WebRequest::Bytes() const {
    if (!transfer_ || !Done()) return {};
    if (transfer_->file) return transfer_->file->Bytes();
    return {reinterpret_cast<const uint8_t*>(transfer_->body.data()), transfer_->body.size()};
}

}  // namespace engine
