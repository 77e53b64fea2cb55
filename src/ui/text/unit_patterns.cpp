/*
 * Compiles regular expressions with PCRE2 and tests single UTF-16 units against them. Each
 * compiled pattern sits in a shared pointer that frees it with its last copy.
 */
#include "ui/text/unit_patterns.h"

// PCRE2 demands this before its header; it selects the functions for 16-bit units.
#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include "engine/base/console.h"
#include "engine/base/text.h"

void UnitPatterns::Add(const std::string& pattern) {
    const std::u16string text = engine::ToUtf16(pattern);
    int error = 0;
    size_t place = 0;
    pcre2_code* code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(),
                                     PCRE2_ALT_BSUX | PCRE2_UCP, &error, &place, nullptr);
    if (!code) {
        engine::LogError("{0} is no pattern for characters", pattern);
        return;
    }
    compiled_.push_back({code, [](void* used) { pcre2_code_free(static_cast<pcre2_code*>(used)); }});
}

bool UnitPatterns::Match(char16_t unit) const {
    // There is room for one pair of offsets only, so a pattern with groups that matches returns 0,
    // which counts as well.
    static pcre2_match_data* result = pcre2_match_data_create(1, nullptr);
    for (const std::shared_ptr<const void>& code : compiled_) {
        if (pcre2_match(static_cast<const pcre2_code*>(code.get()), reinterpret_cast<PCRE2_SPTR>(&unit), 1, 0,
                        0, result, nullptr) >= 0)
            return true;
    }
    return false;
}
