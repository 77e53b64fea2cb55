#include <cstdlib>

#include "engine/base/format.h"

// Any text may arrive as a format: from tables, scripts and other players.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    const std::string result = engine::Format(text, -7, UINT64_MAX, 0.1f, -1e300, true, 'c', "text");
    if (text.find_first_of("{}") == std::string_view::npos && result != text) std::abort();
    return 0;
}
