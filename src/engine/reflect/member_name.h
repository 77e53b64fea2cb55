#pragma once
// The names of members and types as the compiler knows them, so that nobody writes them a second time.

#include <string>
#include <string_view>

namespace engine {

namespace detail {

template <auto member>
constexpr std::string_view MemberSignature() {
    return __PRETTY_FUNCTION__;  // "... [with auto member = &TarnGame::Mover::range_; ...]"
}

template <class T>
constexpr std::string_view TypeSignature() {
    return __PRETTY_FUNCTION__;
}

constexpr bool IsPartOfName(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

// What stands between `before` and the end of the first template argument.
constexpr std::string_view CutSignature(std::string_view signature, std::string_view before) {
    signature.remove_prefix(signature.find(before) + before.size());
    return signature.substr(0, signature.find_first_of(";]"));
}

std::string DottedName(std::string_view cppName);

}  // namespace detail

// "range" for &Mover::range_: own private fields end in "_", which nobody else needs to see.
template <auto member>
constexpr std::string_view MemberName() {
    std::string_view name = detail::CutSignature(detail::MemberSignature<member>(), "member = ");
    while (!detail::IsPartOfName(name.back())) name.remove_suffix(1);
    size_t begin = name.size();
    while (begin > 0 && detail::IsPartOfName(name[begin - 1])) --begin;
    name.remove_prefix(begin);
    if (name.size() > 1 && name.back() == '_') name.remove_suffix(1);
    return name;
}

// Whether the member belongs to the engine, whose properties begin with a small letter for the scripts.
template <auto member>
constexpr bool IsEngineMember() {
    std::string_view name = detail::CutSignature(detail::MemberSignature<member>(), "member = ");
    while (!name.empty() && !detail::IsPartOfName(name.front())) name.remove_prefix(1);
    return name.starts_with("engine::");
}

// "TarnGame.SpellKind", as the scripts write it; without the engine's own namespace.
template <class T>
const std::string& TypeName() {
    static const std::string name =
        detail::DottedName(detail::CutSignature(detail::TypeSignature<T>(), "T = "));
    return name;
}

}  // namespace engine
