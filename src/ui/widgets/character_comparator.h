#pragma once
// The order of names in lists: letters, then Chinese by their sound, then digits, then all else. Only the first character
// counts.

#include <cstdint>
#include <string_view>

struct CharacterComparator {
    // Whether A goes before B or with it; so it is no order for std::sort. An empty name goes first.
    static bool CompareString(std::string_view A, std::string_view B);
    static int32_t GetCharFirstPY(char32_t c);  // -1: no place among the words
};
