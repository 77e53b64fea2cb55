#pragma once
// The switches of the message framework.

#include <cstdint>
#include <span>

struct CommonParam {
    static inline bool LogToFile = true;
    static inline bool UseUpdate = false;    // only bundles among the updated resources are loaded
    static inline bool RunOnWindow = false;  // a developer's desktop: longer waits, logs of whole tables

    // Every payload of a resource pack passes through these. Packs are stored in the clear.
    static void encrypt_common(std::span<uint8_t> buffer, int len, int offset, int addr) {}
    static void decrypt_common(std::span<uint8_t> buffer, int len, int offset) {}
};
