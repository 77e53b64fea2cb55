#pragma once

#include <optional>

// Of what stays with its table, which scripts may build again or empty; or none.
template <class T>
std::optional<T> CopyForScripts(const T* part) {
    return part ? std::optional(*part) : std::nullopt;
}
