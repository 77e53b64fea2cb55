#include "engine/base/crypto.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <openssl/evp.h>
#include <stdexcept>

#include "engine/base/bytes.h"
#include "engine/base/file_limits.h"

namespace engine {

namespace {

void Check(int result) {
    if (result != 1) throw std::runtime_error("the crypto library refuses an operation");
}

class Digest {
  public:
    explicit Digest(const EVP_MD* kind) { Check(EVP_DigestInit_ex(context_.get(), kind, nullptr)); }

    void Add(std::span<const uint8_t> bytes) {
        Check(EVP_DigestUpdate(context_.get(), bytes.data(), bytes.size()));
    }

    std::string Hex() {
        uint8_t digest[EVP_MAX_MD_SIZE];
        unsigned size = 0;
        Check(EVP_DigestFinal_ex(context_.get(), digest, &size));
        std::string text;
        for (unsigned i = 0; i < size; ++i) {
            text += "0123456789abcdef"[digest[i] >> 4];
            text += "0123456789abcdef"[digest[i] & 15];
        }
        return text;
    }

  private:
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context_{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

std::string HexOf(const EVP_MD* kind, std::span<const uint8_t> bytes) {
    Digest digest(kind);
    digest.Add(bytes);
    return digest.Hex();
}

std::string ToSixteen(std::string_view text) {
    std::string bytes(text);
    bytes.resize(16);
    return bytes;
}

const unsigned char* Data(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* Data(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

}  // namespace

std::string Md5Hex(std::span<const uint8_t> bytes) {
    return HexOf(EVP_md5(), bytes);
}

std::string Md5Hex(std::string_view text) {
    return Md5Hex(AsBytes(text));
}

std::optional<std::string> Md5HexOfFile(const std::string& path) {
    if (!MayRead(path)) return std::nullopt;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file) return std::nullopt;
    Digest digest(EVP_md5());
    std::array<uint8_t, 65536> block;
    while (const size_t count = std::fread(block.data(), 1, block.size(), file.get())) {
        digest.Add({block.data(), count});
    }
    if (std::ferror(file.get())) return std::nullopt;
    return digest.Hex();
}

std::string Sha256Hex(std::span<const uint8_t> bytes) {
    return HexOf(EVP_sha256(), bytes);
}

std::string EncryptAes128(std::string_view text, std::string_view key, std::string_view startVector) {
    std::string bytes(text);
    bytes.resize((text.size() + 15) / 16 * 16);
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    Check(EVP_EncryptInit_ex(context.get(), EVP_aes_128_cbc(), nullptr,
                             Data(std::string_view(ToSixteen(key))),
                             Data(std::string_view(ToSixteen(startVector)))));
    Check(EVP_CIPHER_CTX_set_padding(context.get(), 0));
    int size = 0;
    Check(EVP_EncryptUpdate(context.get(), Data(bytes), &size, Data(std::string_view(bytes)),
                            static_cast<int>(bytes.size())));
    return bytes;
}

std::string ToBase64(std::span<const uint8_t> bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the library ends it with a zero
    text.resize(
        static_cast<size_t>(EVP_EncodeBlock(Data(text), bytes.data(), static_cast<int>(bytes.size()))));
    return text;
}

std::string ToBase64(std::string_view text) {
    return ToBase64(AsBytes(text));
}

std::optional<std::string> FromBase64(std::string_view text) {
    const size_t digits = std::min(text.find('='), text.size()), filling = text.size() - digits;
    const bool endsWell = filling <= 2 && text.substr(digits) == std::string_view("==").substr(0, filling);
    if (text.size() % 4 != 0 || !endsWell) return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    // The library skips blanks around the text, and then gives fewer bytes.
    const int size = EVP_DecodeBlock(Data(bytes), Data(text), static_cast<int>(text.size()));
    if (size != static_cast<int>(bytes.size())) return std::nullopt;
    bytes.resize(bytes.size() - filling);
    return bytes;
}

}  // namespace engine
