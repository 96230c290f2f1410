#include "platform/system/Digest.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <stdexcept>

namespace Platform {

static std::string Hex(const unsigned char* bytes, size_t count) {
    static const char digits[] = "0123456789abcdef";
    std::string text;
    for (size_t i = 0; i < count; ++i) {
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
    return text;
}

std::string Md5Hex(std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr);
    return Hex(digest, length);
}

std::string ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // EVP_EncodeBlock adds a terminating zero
    int length =
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                        reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<int>(bytes.size()));
    text.resize(length);
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    if (text.size() % 4 != 0) return {};
    std::string bytes(text.size() / 4 * 3 + 1, '\0');
    int length =
        EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    if (length < 0) return {};
    // EVP_DecodeBlock decodes each "=" at the end as a zero byte: remove those.
    for (int i = 0; i < 2 && text.ends_with('='); ++i) {
        text.remove_suffix(1);
        --length;
    }
    bytes.resize(length);
    return bytes;
}

std::string RandomToken(int byteCount) {
    std::string bytes(byteCount, '\0');
    auto* data = reinterpret_cast<unsigned char*>(bytes.data());
    if (RAND_bytes(data, byteCount) != 1) throw std::runtime_error("can't create random bytes");
    return Hex(data, bytes.size());
}

// A random GUID (version 4): "xxxxxxxx-xxxx-4xxx-vxxx-xxxxxxxxxxxx", where v is 8, 9, a or b.
std::string NewGuid() {
    std::string guid = RandomToken(16);  // 32 digits, still without the hyphens
    guid[12] = '4';
    guid[16] = "89ab"[guid[16] % 4];  // a random one of these four
    for (int at : {8, 13, 18, 23}) guid.insert(at, "-");
    return guid;
}

// HMAC-SHA256, as 64 hexadecimal digits.
std::string KeyedHash(std::string_view key, std::string_view text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
         reinterpret_cast<const unsigned char*>(text.data()), text.size(), digest, &length);
    return Hex(digest, length);
}

}  // namespace Platform
