/*
 * Reads INI text line by line into ordered maps of sections and keys, and writes them back as
 * text. Parsing, setting and merging all assign by key, so a later value replaces an earlier one.
 */
#include "engine/base/ini.h"

#include "engine/base/text.h"

namespace engine {

Ini::Ini(std::string_view text) {
    // A UTF-8 byte order mark would otherwise stick to the first line and hide its bracket.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    std::string_view section;
    for (std::string_view line : Split(text, '\n')) {
        line = Trim(line);
        if (line.empty() || line[0] == ';' || line[0] == '#') continue;
        // Only the first equals sign splits the line: "a = b=c" gives the value "b=c".
        const size_t equals = line.find('=');
        if (line[0] == '[' && line.back() == ']') {
            section = Trim(line.substr(1, line.size() - 2));
            // The bare lookup creates the section, so one without keys is kept.
            sections_[std::string(section)];
        } else if (equals != line.npos) {
            Set(section, Trim(line.substr(0, equals)), Trim(line.substr(equals + 1)));
        }
    }
}

const std::string* Ini::Find(std::string_view section, std::string_view key) const {
    const Section* values = sections_.Find(section);
    return values ? values->Find(key) : nullptr;
}

void Ini::Set(std::string_view section, std::string_view key, std::string_view value) {
    sections_[std::string(section)][std::string(key)] = value;
}

void Ini::Merge(const Ini& other) {
    for (const auto& [section, values] : other.sections_) {
        Section& own = sections_[section];
        for (const auto& [key, value] : values) own[key] = value;
    }
}

std::string Ini::ToText() const {
    std::string text;
    for (const auto& [section, values] : sections_) {
        if (!text.empty()) text += '\n';
        if (!section.empty()) text += "[" + section + "]\n";
        for (const auto& [key, value] : values) text += key + " = " + value + "\n";
    }
    return text;
}

}  // namespace engine
