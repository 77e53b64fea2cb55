#pragma once
// INI documents: "[section]", "key = value", and comments that begin a line with ";" or "#". Sections and
// keys keep the order in which they first came; names are taken as they are written.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"

namespace engine {

class Ini {
  public:
    using Section = OrderedMap<std::string, std::string>;

    Ini() = default;
    explicit Ini(std::string_view text);  // lines that are none of these are skipped

    const OrderedMap<std::string, Section>& Sections() const { return sections_; }
    const std::string* Find(std::string_view section, std::string_view key) const;  // null when there is none
    void Set(std::string_view section, std::string_view key, std::string_view value);
    void Merge(const Ini& other);  // its values replace ours or are added
    std::string ToText() const;

  private:
    OrderedMap<std::string, Section> sections_;
};

}  // namespace engine
