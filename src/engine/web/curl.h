#pragma once
// What all web requests have in common. Included by web sources only.

#include <curl/curl.h>
#include <string>

namespace engine {

// Made ready for one http or https request, but for what becomes of the body. `errorText` has
// CURL_ERROR_SIZE bytes and outlives the request.
void PrepareCurl(CURL* curl, const std::string& address, int timeoutSeconds, char* errorText);

CURL* NewCurl();  // never null

// Why the request failed, or empty.
std::string ErrorOf(CURL* curl, CURLcode result, const char* errorText, int firstBadStatus);

int StatusOf(CURL* curl);

}  // namespace engine
