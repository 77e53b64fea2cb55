/*
 * Sets up libcurl handles under common rules, reads how a request ended, and helps with addresses.
 * A request takes its handle from NewCurl, passes it through PrepareCurl, and after the transfer
 * asks ErrorOf or StatusOf. PrepareCurl and ErrorOf must be given the same error buffer, since
 * libcurl writes its message there in between.
 */
#include "engine/web/curl.h"

#include <mutex>
#include <stdexcept>

#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/web/http.h"

namespace engine {

namespace {

constexpr long slowestBytesASecond = 100;  // with less even a small file would take for ever

// Some addresses are put together from names and texts as they are; what no address may hold is escaped.
std::string Escaped(const std::string& address) {
    // A space becomes %20, and each byte of a UTF-8 letter is escaped by itself. A percent sign
    // stays, so escapes that are already there aren't doubled.
    std::string escaped;
    for (const char c : address) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte > ' ' && byte < 0x7F) {
            escaped += c;
        } else {
            escaped += Format("%{0:X2}", byte);
        }
    }
    return escaped;
}

}  // namespace

// For a bare path, where these three signs belong to names and would otherwise end the path or
// begin an escape. The rest is left to Escaped: "a#b c" becomes "a%23b c" here and "a%23b%20c"
// there. A path that is already escaped would be escaped twice.
std::string EscapePath(std::string_view path) {
    std::string escaped;
    for (const char c : path) {
        if (c == '#' || c == '?' || c == '%') {
            escaped += Format("%{0:X2}", static_cast<unsigned char>(c));
        } else {
            escaped += c;
        }
    }
    return escaped;
}

// Without a question mark the whole address comes back. The result points into the caller's text
// and must not outlive it.
std::string_view WithoutQuery(std::string_view address) {
    return address.substr(0, address.find('?'));
}

std::string LinkedAddress(const std::string& base, const std::string& link) {
    CURLU* address = curl_url();
    char* whole = nullptr;
    // Setting a second URL on the same handle resolves it against the first: from /a/b.html the
    // link c.png leads to /a/c.png. If any step fails, the result is empty.
    const bool isSound = curl_url_set(address, CURLUPART_URL, Escaped(base).c_str(), 0) == CURLUE_OK &&
                         curl_url_set(address, CURLUPART_URL, Escaped(link).c_str(), 0) == CURLUE_OK &&
                         curl_url_get(address, CURLUPART_URL, &whole, 0) == CURLUE_OK;
    std::string linked = isSound ? whole : "";
    curl_free(whole);
    curl_url_cleanup(address);
    return linked;
}

CURL* NewCurl() {
    static std::once_flag once;
    // Several threads may ask for their first handle at once, but the global setup must run only
    // once.
    std::call_once(once, [] { curl_global_init(CURL_GLOBAL_DEFAULT); });
    CURL* curl = curl_easy_init();
    if (!curl) throw std::runtime_error("web requests are not available");
    return curl;
}

void PrepareCurl(CURL* curl, const std::string& address, int timeoutSeconds, char* errorText) {
    // Cleared so that ErrorOf can't take up the message of an earlier request.
    errorText[0] = 0;
    // libcurl copies this string, so the temporary may go; the error buffer below it keeps only as
    // a pointer.
    curl_easy_setopt(curl, CURLOPT_URL, Escaped(address).c_str());
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, errorText);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_USERAGENT, "Tarn");
    // An answer must not lead to files of this device, nor away from a server that has shown who it is.
    const bool isSecure = ToLower(address).starts_with("https:");
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, static_cast<long>(timeoutSeconds));
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, slowestBytesASecond);
    // The time limits connecting and stalling, not the whole transfer: with 10, a transfer ends
    // after 10 seconds below the lowest speed, but a steady one may take hours.
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, static_cast<long>(timeoutSeconds));
}

int StatusOf(CURL* curl) {
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

std::string ErrorOf(CURL* curl, CURLcode result, const char* errorText, int firstBadStatus) {
    // A failed transfer comes before any status, and libcurl's detailed message before its general
    // one. With a firstBadStatus of 400, a 404 gives "HTTP 404" and a 304 nothing.
    if (result != CURLE_OK) return errorText[0] ? errorText : curl_easy_strerror(result);
    const int status = StatusOf(curl);
    return status >= firstBadStatus ? Format("HTTP {0}", status) : std::string();
}

}  // namespace engine
