#pragma once
// Digests, the cipher of signed web requests, and Base64. Everything may run on any thread.

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace engine {

// Digests read as lower-case hexadecimal digits.
std::string Md5Hex(std::span<const uint8_t> bytes);
std::string Md5Hex(std::string_view text);
std::optional<std::string> Md5HexOfFile(const std::string& path);  // none when it can't be read to its end
std::string Sha256Hex(std::span<const uint8_t> bytes);

// AES-128 in CBC mode. The last block is filled up with zero bytes; a text of whole blocks gets no filling.
// Key and start vector are cut or filled up with zero bytes to 16 bytes.
std::string EncryptAes128(std::string_view text, std::string_view key, std::string_view startVector);

std::string ToBase64(std::span<const uint8_t> bytes);
std::string ToBase64(std::string_view text);
std::optional<std::string> FromBase64(std::string_view text);  // none for anything but whole groups of four

}  // namespace engine
