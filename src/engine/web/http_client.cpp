/*
 * Downloads one address on the calling thread and hands the body over block by block. Get prepares
 * the client's curl handle and a Transfer on its own stack; while curl_easy_perform blocks,
 * TakeBlock and AskWhetherToStop reach that Transfer through curl's user pointers. The handle
 * outlives each call, so a kept connection can serve the next one.
 */
#include "engine/web/curl.h"
#include "engine/web/http.h"

namespace engine {

namespace {

constexpr int firstWithoutBody = 300;

struct Transfer {
    CURL* curl;
    const HttpClient::Request& request;
    const HttpClient::Receive& receive;
    HttpClient::Answer answer = {};
    bool isRefused = false;

    // Runs at the first block, and again after the transfer, so that an answer without a body gets
    // its status, too.
    void ReadHead() {
        answer.status = StatusOf(curl);
        curl_off_t length = -1;
        curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        if (length >= 0) answer.length = static_cast<uint64_t>(length);
    }
};

size_t TakeBlock(char* bytes, size_t, size_t size, void* user) {
    auto& download = *static_cast<Transfer*>(user);
    if (download.answer.status == 0) download.ReadHead();
    // Claiming the bytes lets curl read the page of a 404 to its end without a write error.
    if (download.answer.status >= firstWithoutBody) return size;
    download.isRefused = !download.receive(download.answer, {reinterpret_cast<const uint8_t*>(bytes), size});
    return download.isRefused ? 0 : size;
}

int AskWhetherToStop(void* user, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return static_cast<Transfer*>(user)->request.stop.stop_requested();
}

}  // namespace

HttpClient::HttpClient() : curl_(NewCurl()) {}

HttpClient::~HttpClient() {
    curl_easy_cleanup(curl_);
}

HttpClient::Answer HttpClient::Get(const Request& request, const Receive& receive) {
    char errorText[CURL_ERROR_SIZE];
    Transfer download{curl_, request, receive};
    curl_easy_reset(curl_);  // keeps the connection
    PrepareCurl(curl_, request.address, request.timeoutSeconds, errorText);
    curl_easy_setopt(curl_, CURLOPT_WRITEFUNCTION, TakeBlock);
    curl_easy_setopt(curl_, CURLOPT_WRITEDATA, &download);
    curl_easy_setopt(curl_, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl_, CURLOPT_XFERINFOFUNCTION, AskWhetherToStop);
    curl_easy_setopt(curl_, CURLOPT_XFERINFODATA, &download);
    // From 1000 on, the range reads "1000-", with no end.
    if (request.from > 0)
        curl_easy_setopt(curl_, CURLOPT_RANGE, (std::to_string(request.from) + "-").c_str());
    curl_slist* headers = nullptr;
    if (!request.keepConnection) {
        headers = curl_slist_append(headers, "Connection: close");
        curl_easy_setopt(curl_, CURLOPT_FORBID_REUSE, 1L);
    }
    if (!request.contentType.empty())
        headers = curl_slist_append(headers, ("Content-Type: " + request.contentType).c_str());
    curl_easy_setopt(curl_, CURLOPT_HTTPHEADER, headers);
    const CURLcode result = curl_easy_perform(curl_);
    // curl doesn't copy the list, so it has to last until the transfer is over.
    curl_slist_free_all(headers);
    download.ReadHead();
    // A stop, a refusal by receive and a body cut short are left out; a timeout counts.
    download.answer.isBroken = result != CURLE_OK && result != CURLE_PARTIAL_FILE &&
                               result != CURLE_ABORTED_BY_CALLBACK && !download.isRefused;
    download.answer.error =
        download.isRefused ? "the download was ended" : ErrorOf(curl_, result, errorText, firstWithoutBody);
    return download.answer;
}

}  // namespace engine
