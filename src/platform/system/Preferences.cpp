#include "platform/system/Preferences.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <nlohmann/json.hpp>
#include <vector>

#include "platform/Log.h"
#include "platform/system/Digest.h"
#include "platform/system/Files.h"

namespace Platform {

using nlohmann::json;

namespace {

// While this object exists, other instances of the game can't change stored values.
class WriteLock {
public:
    WriteLock() : m_folder(::open(Folders::Data().Path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        while (::flock(m_folder, LOCK_EX) != 0 && errno == EINTR) {
        }
    }
    ~WriteLock() { ::close(m_folder); }
    WriteLock(const WriteLock&) = delete;
    WriteLock& operator=(const WriteLock&) = delete;

private:
    int m_folder;  // file descriptor; closing it releases the lock
};

constexpr const char *secretsFile = "secrets", *keyFile = "secrets.key";

// The folder of the secrets. Earlier versions stored them with the settings: that folder is used until
// MoveFromSettings() has moved them.
const Folder& SecretsFolder() {
    bool areInSettings = !Folders::Data().Has(secretsFile) && Folders::Settings().Has(secretsFile);
    return areInSettings ? Folders::Settings() : Folders::Data();
}

// A file that contains a JSON object. Each access reads it again, since another instance of the game may have
// changed it.
//
// An encrypted file can't be decoded if its key was lost. Storing new values then keeps the old file as a
// backup. Once the player has restored the old key, the backup's values replace the newer ones.
class Store {
public:
    // Converts the JSON text to the bytes in the file, or back. Returns nothing if that fails.
    using Codec = std::optional<std::string> (*)(const std::string& bytes);

    Store(const Folder& (*folder)(), const char* file, Codec encode, Codec decode)
        : m_folder(folder), m_file(file), m_encode(encode), m_decode(decode) {}

    template <class T>
    std::optional<T> Get(const std::string& key) const {
        auto values = Values();
        auto found = values.find(key);
        if (found == values.end()) return {};
        if constexpr (std::is_same_v<T, std::string>) {
            if (!found->is_string()) return {};
        } else if (!found->is_number_integer()) {
            return {};
        }
        return found->get<T>();
    }
    bool Has(const std::string& key) const { return Values().contains(key); }
    bool IsUnreadable() const {
        auto content = Read();
        return !content || (content->undecodable && content->usedBackup.empty());
    }
    // Returns true once the change is on the disk. A null value removes the key. If `expected` is given, the
    // value changes only if it equals *expected, where JSON null stands for a missing key.
    bool Set(const std::string& key, json value, const json* expected = nullptr) const {
        WriteLock lock;
        auto before = Read();
        if (!before) return false;
        auto values = before->values;
        if (expected && values.value(key, json()) != *expected) return false;
        if (value.is_null())
            values.erase(key);
        else
            values[key] = std::move(value);
        if (values == before->values) return true;
        auto& folder = m_folder();
        auto bytes =
            m_encode(values.dump(/*indent=*/-1, ' ', /*ensure_ascii=*/false, json::error_handler_t::replace));
        bool isStored = bytes && BackUp(before->undecodable) && folder.Write(m_file, *bytes);
        // The backup's values are in the file now.
        if (isStored && !before->usedBackup.empty()) folder.Delete(before->usedBackup);
        return isStored;
    }

private:
    struct Content {
        json values = json::object();
        std::optional<std::string> undecodable;  // the bytes of the file, if they can't be decoded
        std::string usedBackup;                  // name of the backup that contains `values`; empty if none
    };
    // Returns nothing if the file exists but can't be opened.
    std::optional<Content> Read() const {
        auto bytes = m_folder().Read(m_file);
        if (!bytes) return m_folder().Has(m_file) ? std::nullopt : std::optional(Content{});
        if (auto values = Decode(*bytes)) return Content{*values};
        for (auto& file : m_folder().Files())
            if (auto backup = file.starts_with(m_backupPrefix) ? m_folder().Read(file) : std::nullopt)
                if (auto values = Decode(*backup)) return Content{*values, *bytes, file};
        DebugUtil::LogError(m_file, " can't be decoded: its values are ignored");
        return Content{json::object(), *bytes};
    }
    json Values() const { return Read().value_or(Content{}).values; }
    std::optional<json> Decode(const std::string& bytes) const {
        auto text = m_decode(bytes);
        auto values = text ? json::parse(*text, nullptr, /*allow_exceptions=*/false) : json();
        return values.is_object() ? std::optional(std::move(values)) : std::nullopt;
    }
    // Also returns true if there is nothing to back up.
    bool BackUp(const std::optional<std::string>& bytes) const {
        return !bytes || bytes->empty() || m_folder().Write(m_backupPrefix + Md5Hex(*bytes), *bytes);
    }

    const Folder& (*m_folder)();
    const char* m_file;
    std::string m_backupPrefix = Join(m_file, ".unreadable.");
    Codec m_encode, m_decode;
};

std::optional<std::string> Unchanged(const std::string& text) { return text; }
const Store preferences(Folders::Settings, "preferences.json", Unchanged, Unchanged);

// AES-256-GCM. The file contains a nonce of 12 bytes, a tag of 16 bytes and the encrypted text.
constexpr int nonceSize = 12, tagSize = 16, keySize = 32;

// Returns nothing if the key can't be read or stored.
std::optional<std::string> LoadOrCreateKey() {
    auto key = SecretsFolder().Read(keyFile);
    if (key && key->size() == keySize) return key;
    if (!key && SecretsFolder().Has(keyFile)) return {};  // It can't be read now, but may still be valid.
    std::string newKey(keySize, '\0');
    bool isStored = RAND_bytes(reinterpret_cast<unsigned char*>(newKey.data()), keySize) == 1 &&
                    SecretsFolder().Write(keyFile, newKey);
    return isStored ? std::optional(newKey) : std::nullopt;
}

// Converts char* to the unsigned char* that OpenSSL takes.
template <class T>
auto* Bytes(T* text) {
    return reinterpret_cast<std::conditional_t<std::is_const_v<T>, const unsigned char*, unsigned char*>>(
        text);
}

std::optional<std::string> Encrypt(const std::string& text) {
    auto key = LoadOrCreateKey();
    if (!key) return {};
    std::string encrypted(nonceSize + tagSize + text.size(), '\0');
    if (RAND_bytes(Bytes(encrypted.data()), nonceSize) != 1) return {};
    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(),
                                                                      EVP_CIPHER_CTX_free);
    int length = 0;
    bool isEncrypted =
        EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key->data()),
                           Bytes(encrypted.data())) &&
        EVP_EncryptUpdate(cipher.get(), Bytes(encrypted.data()) + nonceSize + tagSize, &length,
                          Bytes(text.data()), static_cast<int>(text.size())) &&
        EVP_EncryptFinal_ex(cipher.get(), Bytes(encrypted.data()) + nonceSize + tagSize + length, &length) &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, encrypted.data() + nonceSize);
    return isEncrypted ? std::optional(std::move(encrypted)) : std::nullopt;
}

std::optional<std::string> Decrypt(const std::string& encrypted) {
    auto key = SecretsFolder().Read(keyFile);
    if (!key || key->size() != keySize || encrypted.size() < nonceSize + tagSize) return {};
    std::string text(encrypted.size() - nonceSize - tagSize, '\0'),
        tag = encrypted.substr(nonceSize, tagSize);
    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(),
                                                                      EVP_CIPHER_CTX_free);
    int length = 0;
    bool isValid =
        EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key->data()),
                           Bytes(encrypted.data())) &&
        EVP_DecryptUpdate(cipher.get(), Bytes(text.data()), &length,
                          Bytes(encrypted.data()) + nonceSize + tagSize, static_cast<int>(text.size())) &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) &&
        EVP_DecryptFinal_ex(cipher.get(), Bytes(text.data()) + length, &length) > 0;
    return isValid ? std::optional(std::move(text)) : std::nullopt;
}

const Store secrets(SecretsFolder, secretsFile, Encrypt, Decrypt);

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
bool Secrets::Replace(const std::string& key, const std::optional<std::string>& expected,
                      const std::string& value) {
    auto expectedValue = expected ? json(*expected) : json();
    return secrets.Set(key, value, &expectedValue);
}
bool Secrets::AreUnreadable() {
    // The key is stored just before the first secrets. If it is alone, they have been lost.
    bool isOnlyKeyLeft = !SecretsFolder().Has(secretsFile) && SecretsFolder().Has(keyFile);
    return isOnlyKeyLeft || secrets.IsUnreadable();
}
bool Secrets::Remove(const std::string& key) { return secrets.Set(key, nullptr); }

void Secrets::MoveFromSettings() {
    auto &from = Folders::Settings(), &to = Folders::Data();
    WriteLock lock;
    if (&SecretsFolder() == &to) return;  // already moved, or there are none
    auto copy = [&](const std::string& file) {
        auto bytes = from.Read(file);
        return bytes && to.Write(file, *bytes);
    };
    std::vector<std::string> keyAndBackups;
    for (auto& file : from.Files())
        if (file.starts_with(secretsFile) && file != secretsFile) keyAndBackups.push_back(file);
    // Copy the secrets last: once they are in the new folder, SecretsFolder() returns it, and their key must
    // be there too.
    if (!std::all_of(keyAndBackups.begin(), keyAndBackups.end(), copy) || !copy(secretsFile)) return;
    from.Delete(secretsFile);
    for (auto& file : keyAndBackups) from.Delete(file);
}

}  // namespace Platform
