#include <cstdlib>

#include "engine/reflect/json.h"
#include "stored_types.h"

// Lists and configurations come from servers as JSON. What was read reads the same again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    StoredRecord record, again;
    std::string error;
    if (!engine::FromJson({reinterpret_cast<const char*>(data), size}, record, error)) {
        if (error.empty()) std::abort();
        return 0;
    }
    const std::string text = engine::ToJson(record);
    if (!engine::FromJson(text, again, error) || engine::ToJson(again) != text) std::abort();
    return 0;
}
