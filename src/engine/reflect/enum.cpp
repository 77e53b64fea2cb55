/*
 * Builds an enumeration's description from two sources that run in step: the list function yields
 * the values, the members' text yields the names, and the nth of one belongs to the nth of the
 * other.
 */
#include "engine/reflect/enum.h"

namespace engine {

namespace detail {

// Points to MakeEnum's local vector while the list runs, and is null otherwise.
thread_local std::vector<int64_t>* EnumValue::values = nullptr;
thread_local int64_t EnumValue::next = 0;

// "engine::Canvas::Mode" becomes "Canvas.Mode".
std::string DottedName(std::string_view cppName) {
    std::string name;
    for (size_t i = 0; i < cppName.size(); ++i) {
        if (cppName.substr(i, 2) == "::") {
            name += '.';
            ++i;
        } else {
            name += cppName[i];
        }
    }
    return name.starts_with("engine.") ? name.substr(7) : name;
}

// The members' text, such as "Fire, Ice = Max(1, 4), Storm", gives the names; the list, run, their values.
EnumInfo MakeEnum(std::string_view name, std::string_view members, void (*list)()) {
    std::vector<int64_t> values;
    EnumValue::values = &values;
    EnumValue::next = 0;
    list();
    EnumValue::values = nullptr;

    EnumInfo info{name, {}};
    size_t begin = 0;
    int depth = 0;
    for (size_t i = 0; i <= members.size(); ++i) {
        // The end counts as a comma, which closes the last member.
        const char c = i < members.size() ? members[i] : ',';
        // In "Ice = Max(1, 4)" the comma stands at depth 1 and separates nothing.
        depth += c == '(' || c == '{' ? 1 : c == ')' || c == '}' ? -1 : 0;
        if (c != ',' || depth > 0) continue;
        while (!IsPartOfName(members[begin])) ++begin;
        size_t end = begin;
        while (end < members.size() && IsPartOfName(members[end])) ++end;
        info.members.push_back({members.substr(begin, end - begin), values[info.members.size()]});
        begin = i + 1;
    }
    return info;
}

}  // namespace detail

const EnumInfo::Member* EnumInfo::Find(std::string_view memberName) const {
    for (const Member& member : members) {
        if (member.name == memberName) return &member;
    }
    return nullptr;
}

// Of several members with the same value, the first declared gives the name.
std::string_view EnumInfo::NameOf(int64_t value) const {
    for (const Member& member : members) {
        if (member.value == value) return member.name;
    }
    return {};
}

}  // namespace engine
