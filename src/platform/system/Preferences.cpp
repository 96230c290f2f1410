#include "platform/system/Preferences.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <nlohmann/json.hpp>

#include "platform/Log.h"
#include "platform/system/Files.h"

namespace Platform {

using nlohmann::json;

namespace {

// One JSON object in one file. It is written whole, so a value is either the old or the new one.
class Store {
public:
    using Seal = std::optional<std::string> (*)(const std::string& bytes);

    Store(const char* file, Seal close, Seal open) : m_file(file), m_close(close), m_open(open) {}

    template <class T>
    std::optional<T> Get(const std::string& key) {
        Read();
        auto found = m_values.find(key);
        if (found == m_values.end()) return {};
        if constexpr (std::is_same_v<T, std::string>) {
            if (!found->is_string()) return {};
        } else if (!found->is_number_integer()) {
            return {};
        }
        return found->get<T>();
    }
    bool Has(const std::string& key) {
        Read();
        return m_values.contains(key);
    }
    bool Set(const std::string& key, json value) {
        Read();
        auto changed = m_values;
        if (value.is_null())
            changed.erase(key);
        else
            changed[key] = std::move(value);
        if (changed == m_values) return true;
        auto bytes = m_close(changed.dump(-1, ' ', false, json::error_handler_t::replace));
        if (!bytes || !Folders::Settings().Write(m_file, *bytes)) return false;
        m_values = std::move(changed);
        return true;
    }

private:
    void Read() {
        if (m_read) return;
        m_read = true;
        auto bytes = Folders::Settings().Read(m_file);
        if (!bytes) return;
        auto text = m_open(*bytes);
        auto values = text ? json::parse(*text, nullptr, false) : json();
        if (values.is_object())
            m_values = std::move(values);
        else
            Log::Error(m_file, " can't be read; it begins anew");
    }

    const char* m_file;
    Seal m_close, m_open;
    json m_values = json::object();
    bool m_read = false;
};

Store preferences(
    "preferences.json", [](const std::string& s) { return std::optional(s); },
    [](const std::string& s) { return std::optional(s); });

// AES-256-GCM: 12 bytes nonce, 16 bytes tag, then the text.
constexpr int nonceSize = 12, tagSize = 16, keySize = 32;

std::optional<std::string> Key() {
    static std::optional<std::string> key = [] {
        auto& folder = Folders::Settings();
        auto kept = folder.Read("secrets.key");
        if (kept && kept->size() == keySize) return kept;
        std::string fresh(keySize, '\0');
        if (RAND_bytes(reinterpret_cast<unsigned char*>(fresh.data()), keySize) != 1 ||
            !folder.Write("secrets.key", fresh))
            return std::optional<std::string>();
        return std::optional(fresh);
    }();
    return key;
}

template <class T>
auto* Bytes(T* text) {
    return reinterpret_cast<std::conditional_t<std::is_const_v<T>, const unsigned char*, unsigned char*>>(
        text);
}

std::optional<std::string> Encrypt(const std::string& text) {
    auto key = Key();
    if (!key) return {};
    std::string sealed(nonceSize + tagSize + text.size(), '\0');
    if (RAND_bytes(Bytes(sealed.data()), nonceSize) != 1) return {};
    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> c(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    bool done =
        EVP_EncryptInit_ex(c.get(), EVP_aes_256_gcm(), nullptr, Bytes(key->data()), Bytes(sealed.data())) &&
        EVP_EncryptUpdate(c.get(), Bytes(sealed.data()) + nonceSize + tagSize, &length, Bytes(text.data()),
                          static_cast<int>(text.size())) &&
        EVP_EncryptFinal_ex(c.get(), Bytes(sealed.data()) + nonceSize + tagSize + length, &length) &&
        EVP_CIPHER_CTX_ctrl(c.get(), EVP_CTRL_GCM_GET_TAG, tagSize, sealed.data() + nonceSize);
    return done ? std::optional(std::move(sealed)) : std::nullopt;
}

std::optional<std::string> Decrypt(const std::string& sealed) {
    auto key = Key();
    if (!key || sealed.size() < nonceSize + tagSize) return {};
    std::string text(sealed.size() - nonceSize - tagSize, '\0'), tag = sealed.substr(nonceSize, tagSize);
    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> c(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    bool whole =
        EVP_DecryptInit_ex(c.get(), EVP_aes_256_gcm(), nullptr, Bytes(key->data()), Bytes(sealed.data())) &&
        EVP_DecryptUpdate(c.get(), Bytes(text.data()), &length, Bytes(sealed.data()) + nonceSize + tagSize,
                          static_cast<int>(text.size())) &&
        EVP_CIPHER_CTX_ctrl(c.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) &&
        EVP_DecryptFinal_ex(c.get(), Bytes(text.data()) + length, &length) > 0;
    return whole ? std::optional(std::move(text)) : std::nullopt;
}

Store secrets("secrets", Encrypt, Decrypt);

}  // namespace

bool Preferences::Has(const std::string& key) { return preferences.Has(key); }
std::optional<int32_t> Preferences::Integer(const std::string& key) { return preferences.Get<int32_t>(key); }
std::optional<std::string> Preferences::Text(const std::string& key) {
    return preferences.Get<std::string>(key);
}
bool Preferences::Set(const std::string& key, int32_t value) { return preferences.Set(key, value); }
bool Preferences::Set(const std::string& key, const std::string& value) {
    return preferences.Set(key, value);
}
bool Preferences::Remove(const std::string& key) { return preferences.Set(key, nullptr); }

std::optional<std::string> Secrets::Get(const std::string& key) { return secrets.Get<std::string>(key); }
bool Secrets::Set(const std::string& key, const std::string& value) { return secrets.Set(key, value); }
bool Secrets::Remove(const std::string& key) { return secrets.Set(key, nullptr); }

}  // namespace Platform
