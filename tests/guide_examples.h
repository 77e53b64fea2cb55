#pragma once
// Examples out of the project's guides. What a script prints stands behind the arrows in its comments.

#include <string>
#include <vector>

inline std::vector<std::string> Examples(const std::string& guide, const std::string& language) {
    std::vector<std::string> examples;
    const std::string begin = "```" + language + "\n", end = "```\n";
    for (size_t at = guide.find(begin); at != std::string::npos; at = guide.find(begin, at)) {
        at += begin.size();
        examples.push_back(guide.substr(at, guide.find(end, at) - at));
    }
    return examples;
}

inline std::string Expected(const std::string& example) {
    std::string lines;
    for (size_t at = example.find("--> "); at != std::string::npos; at = example.find("--> ", at)) {
        at += 4;
        lines += example.substr(at, example.find('\n', at) + 1 - at);
    }
    return lines;
}
