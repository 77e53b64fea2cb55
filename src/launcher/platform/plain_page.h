#pragma once
// What a web page says and shows, one below the other, for devices without a browser.

#include <string>
#include <string_view>
#include <vector>

struct PagePart {
    enum class Kind { Title, Heading, Text, Picture };
    Kind kind;
    std::string content;  // the words, or the picture's address as the page has it
    friend bool operator==(const PagePart&, const PagePart&) = default;
};

// No more than anybody reads: a longer page ends early.
std::vector<PagePart> ReadPage(std::string_view html);
