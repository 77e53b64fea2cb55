#include "launcher/platform/plain_page.h"

// A web page as a server sends it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ReadPage({reinterpret_cast<const char*>(data), size});
    return 0;
}
