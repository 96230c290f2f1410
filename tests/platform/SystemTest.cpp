#include <gtest/gtest.h>
#include <netdb.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/system/Dates.h"
#include "platform/system/Device.h"
#include "platform/system/Digest.h"
#include "platform/system/Files.h"
#include "platform/system/Format.h"
#include "platform/system/NetworkAddress.h"
#include "platform/system/Preferences.h"
#include "platform/system/SharedFolder.h"
#include "platform/system/TemporaryFolder.h"
#include "platform/system/Transfer.h"
#include "platform/system/Workers.h"
#include "support/ErrorLines.h"

using namespace Platform;
namespace fs = std::filesystem;

namespace {

// Replaces the client's folders, such as Folders::Cache(), by empty ones for each test. Several clients can
// use the same folders at once: tests start such clients as processes, with fork(), or as threads.
struct EmptyFolders : testing::Test {
    std::filesystem::path root = std::filesystem::path(testing::TempDir()) / ("files-" + NewGuid());
    EmptyFolders() { Folders::Set(root / "packaged", root / "cache", root / "settings", root / "data"); }
    ~EmptyFolders() override { std::filesystem::remove_all(root); }
};
// Two names for the same fixture, to group the tests.
using Files = EmptyFolders;
using Storage = EmptyFolders;

TEST_F(Files, AcceptPlainNamesOnly) {
    auto& folder = Folders::Cache();
    EXPECT_TRUE(folder.Write("map.txt", "old"));
    EXPECT_EQ(folder.Read("map.txt"), "old");
    for (auto* name : {"", ".", "..", "../settings/secrets", "a/b", "a\\b"}) {
        EXPECT_FALSE(folder.Write(name, "x")) << name;
        EXPECT_FALSE(folder.Read(name)) << name;
    }
    EXPECT_EQ(folder.Files(), std::vector<std::string>{"map.txt"});
}

// Several clients can start at the same moment, and all of them write the same file.
TEST_F(Files, AreCompleteIfSeveralClientsWriteThem) {
    auto& folder = Folders::Cache();
    const std::string content(300'000, 'x');
    std::vector<int> clients;
    for (int i = 0; i < 4; ++i) {
        clients.push_back(fork());
        if (clients.back() != 0) continue;
        bool succeeded = true;
        for (int round = 0; round < 30; ++round)
            succeeded &= folder.Write("tables", content) && folder.Read("tables") == content;
        _exit(succeeded ? 0 : 1);
    }
    for (int client : clients) {
        int result = 1;
        waitpid(client, &result, 0);
        EXPECT_EQ(result, 0) << "each client must always read the complete file";
    }
    EXPECT_EQ(folder.Files(), std::vector<std::string>{"tables"});
}

TEST_F(Files, SharedFolderIsNotTidiedWhileAnotherClientUsesIt) {
    // ShareFolder registers a process as a user of the folder until the process ends. It calls the given
    // function, which may tidy up, only if there is no other user. The other client sends a byte once it uses
    // the folder, and waits for one before it ends.
    int tidyCount = 0, toChild[2], toParent[2];
    char message = 0;
    ASSERT_EQ(pipe(toChild) + pipe(toParent), 0);
    int other = fork();
    if (other == 0) {
        ShareFolder(Folders::Cache(), [] {});
        bool succeeded = write(toParent[1], "!", 1) == 1 && read(toChild[0], &message, 1) == 1;
        _exit(succeeded ? 0 : 1);
    }
    ASSERT_EQ(read(toParent[0], &message, 1), 1);
    ShareFolder(Folders::Cache(), [&] { ++tidyCount; });
    EXPECT_EQ(tidyCount, 0) << "must not tidy up while the other client runs";
    ASSERT_EQ(write(toChild[1], "!", 1), 1);
    waitpid(other, nullptr, 0);
    ShareFolder(Folders::Cache(), [&] { ++tidyCount; });
    EXPECT_EQ(tidyCount, 1) << "must tidy up once the other client has ended";
}

TEST_F(Files, TemporaryFolderOfAKilledProcessIsDeletedByTheNextOne) {
    auto parent = root / "temporary";
    fs::create_directories(parent);
    setenv("TMPDIR", parent.c_str(), 1);
    auto folderCount = [&] {
        return std::distance(fs::directory_iterator(parent), fs::directory_iterator());
    };
    TemporaryFolder running("run-");
    std::ofstream(running.Path() / "file") << "in use";
    int killed = fork();
    if (killed == 0) {
        TemporaryFolder abandoned("run-");
        std::ofstream(abandoned.Path() / "file") << "abandoned";
        raise(SIGKILL);
    }
    waitpid(killed, nullptr, 0);
    ASSERT_EQ(folderCount(), 2);
    {
        TemporaryFolder next("run-");
        EXPECT_EQ(folderCount(), 2) << "must replace the folder of the killed process";
    }
    EXPECT_EQ(folderCount(), 1) << "the destructor must delete its folder";
    EXPECT_TRUE(fs::exists(running.Path() / "file")) << "must keep the folder of a running process";
    unsetenv("TMPDIR");
}

TEST_F(Storage, DistinguishesMissingValuesAndTypes) {
    EXPECT_FALSE(Preferences::Integer("music"));
    Preferences::Set("music", 0);
    Preferences::Set("name", "");
    EXPECT_EQ(Preferences::Integer("music"), 0);
    EXPECT_EQ(Preferences::Text("name"), "");
    EXPECT_FALSE(Preferences::Text("music")) << "an integer must not be readable as a text";
    Preferences::Remove("music");
    EXPECT_FALSE(Preferences::Has("music"));
}

TEST_F(Storage, EncryptsSecrets) {
    ASSERT_TRUE(Secrets::Set("token", "walrus-in-a-hat"));
    EXPECT_EQ(Secrets::Get("token"), "walrus-in-a-hat");
    for (auto& name : Folders::Data().Files()) {
        EXPECT_EQ(Folders::Data().Read(name)->find("walrus"), std::string::npos) << name;
        struct stat info {};
        stat(Folders::Data().PathOf(name).c_str(), &info);
        EXPECT_EQ(info.st_mode & 0777, 0600u) << name;
    }
    Secrets::Remove("token");
    EXPECT_FALSE(Secrets::Get("token"));
}

// The clients are threads here. A badge is the secret that identifies a player's account.
TEST_F(Storage, OnlyOneClientStoresTheFirstSecret) {
    std::atomic<int> storedBadge = 0;
    std::vector<std::thread> clients;
    for (auto* badge : {"1", "2", "3", "4", "5", "6"})
        clients.emplace_back([&storedBadge, badge] {
            // Replace only succeeds if the current value is the given one: here, if there is no badge yet.
            if (Secrets::Replace("badge", /*former=*/{}, badge)) storedBadge = std::atoi(badge);
        });
    for (auto& client : clients) client.join();
    EXPECT_EQ(Secrets::Get("badge"), std::to_string(storedBadge));
    EXPECT_FALSE(Secrets::Replace("badge", /*former=*/"0", "7"));
    EXPECT_TRUE(Secrets::Replace("badge", /*former=*/std::to_string(storedBadge), "7"));
}

// Secrets are encrypted with a key in a second file. The player may lose a file and restore it from a backup.
// So secrets that can't be decoded are kept, even when new ones are stored.
TEST_F(Storage, SecretsAreReadableAgainOnceTheirKeyIsRestored) {
    auto& folder = Folders::Data();
    ASSERT_TRUE(Secrets::Set("badge", "old"));
    auto oldKey = *folder.Read("secrets.key");
    EXPECT_FALSE(Secrets::AreUnreadable());
    AllowErrorLines("secrets can't be decoded");
    auto encrypted = *folder.Read("secrets");
    folder.Write("secrets", "");
    EXPECT_TRUE(Secrets::AreUnreadable()) << "an empty file is treated as damaged";
    folder.Delete("secrets");
    EXPECT_TRUE(Secrets::AreUnreadable()) << "only their key is left";
    folder.Write("secrets", encrypted);
    folder.Delete("secrets.key");
    EXPECT_FALSE(Secrets::Get("badge"));
    EXPECT_TRUE(Secrets::AreUnreadable());

    EXPECT_TRUE(Secrets::Set("badge", "new"));
    EXPECT_EQ(Secrets::Get("badge"), "new");
    EXPECT_FALSE(Secrets::AreUnreadable());
    auto newKey = *folder.Read("secrets.key");
    // Each key brings back the secrets that were encrypted with it.
    for (auto& [key, badge] : {std::pair{oldKey, "old"}, {newKey, "new"}, {oldKey, "old"}}) {
        ASSERT_TRUE(folder.Write("secrets.key", key));
        EXPECT_EQ(Secrets::Get("badge"), badge);
        EXPECT_TRUE(Secrets::Set("token", badge));
        EXPECT_EQ(Secrets::Get("badge"), badge) << "must be kept when another secret is stored";
    }
}

// Earlier versions stored the secrets in the settings folder.
TEST_F(Storage, SecretsMoveOutOfTheSettings) {
    auto &settings = Folders::Settings(), &data = Folders::Data();
    ASSERT_TRUE(Secrets::Set("badge", "old"));
    for (auto* file : {"secrets", "secrets.key"}) {
        ASSERT_TRUE(settings.Write(file, *data.Read(file)));
        data.Delete(file);
    }
    EXPECT_EQ(Secrets::Get("badge"), "old") << "must be readable even before they are moved";
    Secrets::MoveFromSettings();
    EXPECT_TRUE(settings.Files().empty());
    EXPECT_EQ(Secrets::Get("badge"), "old");

    ASSERT_TRUE(settings.Write("secrets", "left by an earlier version"));
    Secrets::MoveFromSettings();
    EXPECT_EQ(Secrets::Get("badge"), "old") << "must not be replaced once they have been moved";
}

// Players can keep their settings in another folder, and link to them.
TEST_F(Storage, WritesToTheTargetsOfLinks) {
    auto& settings = Folders::Settings();
    Folder elsewhere(root / "elsewhere");
    fs::create_directories(elsewhere.Path());
    fs::create_symlink(elsewhere.PathOf("link"), settings.PathOf("preferences.json"));
    fs::create_symlink("file", elsewhere.PathOf("link"));
    for (auto* value : {"first", "second"}) {  // The file doesn't exist before the first one.
        ASSERT_TRUE(Preferences::Set("name", value));
        EXPECT_TRUE(fs::is_symlink(settings.PathOf("preferences.json")));
        EXPECT_NE(elsewhere.Read("file").value_or("").find(value), std::string::npos);
    }
    EXPECT_EQ(Preferences::Text("name"), "second");
}

// Some users link files to /dev/null. Replacing that device would break their system.
TEST_F(Storage, NeverReplacesADevice) {
    auto device = root / "device", link = fs::path(Folders::Settings().PathOf("preferences.json"));
    ASSERT_EQ(mkfifo(device.c_str(), 0600), 0);  // A pipe stands in for the device.
    fs::create_symlink(device, link);
    EXPECT_TRUE(Preferences::Set("name", "value"));
    EXPECT_TRUE(fs::is_fifo(device));
}

TEST_F(Storage, FullDiskLeavesTheOldValue) {
    ASSERT_TRUE(Preferences::Set("case", "the missing teapot"));
    // Simulates the full disk by a limit of 10 bytes for each file. Ignoring the signal makes writes fail
    // instead of ending the process.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit full{10, RLIM_INFINITY}, before{};
    getrlimit(RLIMIT_FSIZE, &before);
    setrlimit(RLIMIT_FSIZE, &full);
    ExpectErrorLine("can't write");
    EXPECT_FALSE(Preferences::Set("case", "the borrowed moustache"));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(Preferences::Text("case"), "the missing teapot");
    EXPECT_NE(Folders::Settings().Read("preferences.json")->find("teapot"), std::string::npos);
}

// Several clients can store their first secret at the same time. The first client must also create the key.
TEST_F(Storage, KeepsTheValuesOfAllClients) {
    std::vector<int> clients;
    for (int i = 0; i < 8; ++i) {
        clients.push_back(fork());
        if (clients.back() == 0) _exit(Secrets::Set("badge " + std::to_string(i), std::to_string(i)) ? 0 : 1);
    }
    for (int client : clients) {
        int result = 1;
        waitpid(client, &result, 0);
        EXPECT_EQ(result, 0);
    }
    for (int i = 0; i < 8; ++i) EXPECT_EQ(Secrets::Get("badge " + std::to_string(i)), std::to_string(i));
}

// A placeholder such as {0:D3} has the index of a value and a format: D3 means at least three digits, 0.00
// two decimals, and N1 one decimal and separators for thousands.
TEST(Format, FillsPlaceholdersAndKeepsThoseWithoutAValue) {
    const struct {
        const char* text;
        std::vector<FormatValue> values;
        const char* result;
    } cases[] = {
        {"{0} of {1}", {int64_t(3), std::string("cups")}, "3 of cups"},
        {"{0:D2}:{1:D2}", {int64_t(7), int64_t(125)}, "07:125"},
        {"{0:D3}", {int64_t(-7)}, "-007"},
        {"{0:0.0} ms ({1:0.} fps)", {16.66, 59.9}, "16.7 ms (60 fps)"},
        {"{0:0.00}", {0.125}, "0.13"},
        {"{0:N1}", {1234567.25}, "1,234,567.3"},
        {"{0:N0}", {int64_t(-999)}, "-999"},
        {"{0}", {0.1}, "0.1"},
        {"{0} {1}", {int64_t(1)}, "1 {1}"},
        {"{ {x} {0", {int64_t(1)}, "{ {x} {0"},
        {"{0}", {}, "{0}"},
    };
    for (auto& c : cases) EXPECT_EQ(Format(c.text, c.values), c.result);
}

TEST(Text, ConvertsBetweenEncodings) {
    EXPECT_EQ(ToUtf16("a猫🕵").size(), 4u);  // the last character takes two UTF-16 units
    EXPECT_EQ(ToUtf8(ToUtf16("a猫🕵")), "a猫🕵");
    // An invalid byte and an incomplete character.
    EXPECT_EQ(ToUtf8(ToCodePoints("x\xFF\xE7\x8C")), "x\uFFFD\uFFFD");
    EXPECT_EQ(ToUpper("case é"), "CASE É");
}

TEST(Text, ParsesIntegers) {
    EXPECT_EQ(ParseInteger("12x"), std::nullopt);
    EXPECT_EQ(ParseIntegerOrZero(" -12 "), -12);
}

TEST(Digest, ConvertsToHexAndBase64) {
    EXPECT_EQ(Md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    for (std::string bytes : {"", "a", "ab", "abc"}) EXPECT_EQ(FromBase64(ToBase64(bytes)), bytes);
    EXPECT_FALSE(FromBase64("a?b="));
    EXPECT_EQ(NewGuid().size(), 36u);
}

TEST(Dates, UseTheTimeZoneRulesOfEachDate) {
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    int64_t winter = 1767265200000;  // 2026-01-01 11:00 UTC
    int64_t summer = 1782900000000;  // 2026-07-01 10:00 UTC
    EXPECT_EQ(FormatDate("yyyy-MM-dd HH:mm:ss", ToLocalDateTime(winter)), "2026-01-01 12:00:00");
    EXPECT_EQ(FormatDate("yyyy.MM.dd", ToLocalDateTime(summer)), "2026.07.01");
    EXPECT_EQ(ToLocalDateTime(summer).hour, 12);
    EXPECT_EQ(ToUniversalMillis(ToLocalDateTime(summer)), summer);
    EXPECT_EQ(FormatDate("HH:ms", {2026, 1, 2, 3, 4, 5}), "03:45");  // minute and second, not milliseconds
}

TEST(Device, FindsTheLanguageOfTheDesktop) {
    const std::pair<const char*, const char*> cases[] = {{"zh_CN.UTF-8", "ChineseSimplified"},
                                                         {"zh_SG", "ChineseSimplified"},
                                                         {"zh_TW.UTF-8", "ChineseTraditional"},
                                                         {"de_AT.UTF-8", "German"},
                                                         {"C", "English"}};
    for (auto& [locale, name] : cases) {
        setenv("LC_ALL", locale, 1);
        EXPECT_EQ(DeviceInfo::Language(), name);
    }
    unsetenv("LC_ALL");
    unsetenv("LC_MESSAGES");
    setenv("LANG", "fr_FR.UTF-8", 1);
    // LANGUAGE lists languages by preference. Those that the game doesn't know are skipped; LANG comes last.
    const std::pair<const char*, const char*> lists[] = {{"zh_CN:en_GB:en", "ChineseSimplified"},
                                                         {"en_GB:zh_CN", "English"},
                                                         {"eo:de", "German"},
                                                         {"eo", "French"}};
    for (auto& [languages, name] : lists) {
        setenv("LANGUAGE", languages, 1);
        EXPECT_EQ(DeviceInfo::Language(), name) << languages;
    }
    // LANGUAGE has no effect in the C locale.
    setenv("LANGUAGE", "zh_CN:zh", 1);
    for (auto* locale : {"C", "C.UTF-8"}) {
        setenv("LANG", locale, 1);
        EXPECT_EQ(DeviceInfo::Language(), "English") << locale;
    }
}

TEST(Device, KeepsItsId) { EXPECT_EQ(DeviceInfo::Id(), DeviceInfo::Id()); }

TEST(NetworkAddress, DistinguishesPublicAndPrivateAddresses) {
    for (auto& [text, isPublic] : {std::pair("8.8.8.8", true),
                                   {"172.32.0.1", true},
                                   {"2606:4700::1111", true},
                                   {"::ffff:8.8.8.8", true},
                                   {"0.0.0.0", false},
                                   {"10.1.2.3", false},
                                   {"127.8.9.1", false},
                                   {"169.254.169.254", false},
                                   {"172.31.255.255", false},
                                   {"192.168.0.1", false},
                                   {"::", false},
                                   {"::1", false},
                                   {"fe80::1", false},
                                   {"fd12::1", false},
                                   {"::ffff:127.0.0.1", false},
                                   {"::127.0.0.1", false},
                                   {"64:ff9b::10.0.0.1", false},    // 10.0.0.1 through NAT64
                                   {"64:ff9b:1::10.0.0.1", false},  // the same through a private gateway
                                   {"2002:808:808::1", true},       // 8.8.8.8 through 6to4
                                   {"2002:a00:1::1", false}}) {     // 10.0.0.1 through 6to4
        addrinfo *found = nullptr, hints{.ai_flags = AI_NUMERICHOST};
        ASSERT_EQ(getaddrinfo(text, nullptr, &hints, &found), 0) << text;
        EXPECT_EQ(IsPublicAddress(*found->ai_addr), isPublic) << text;
        freeaddrinfo(found);
    }
}

TEST(Workers, RunInParallelAndPostTheirResults) {
    // Each item waits until all others have started: if they didn't run in parallel, this would never end.
    constexpr int count = 20;
    std::atomic<int> started = 0;
    int finished = 0;
    for (int i = 0; i < count; ++i)
        Workers::Queue([&] {
            ++started;
            while (started < count) std::this_thread::yield();
            MainThread::Post([&] { ++finished; });
        });
    while (Workers::ActiveCount()) FrameLoop::RunFrame();
    EXPECT_EQ(finished, count);
    Workers::Stop();
}

TEST_F(Files, FailedTransferIsDoneWithAnError) {
    Folders::Cache().Write("a.bundle", "contents");
    auto existing = Transfer::File(Folders::Cache().PathOf("a.bundle"));
    auto missing = Transfer::File(Folders::Cache().PathOf("b.bundle"));
    ExpectErrorLine("transfer: too large");
    // The function gets the contents once they have been read.
    auto failing = Transfer::File(Folders::Cache().PathOf("a.bundle"),
                                  [](std::string&) { throw std::length_error("too large"); });
    while (!existing->IsDone() || !missing->IsDone() || !failing->IsDone()) std::this_thread::yield();
    EXPECT_NE(failing->Error(), "");
    EXPECT_EQ(existing->Bytes(), "contents");
    EXPECT_EQ(existing->Error(), "");
    EXPECT_NE(missing->Error().find("b.bundle"), std::string::npos);
    EXPECT_EQ(missing->Bytes(), "");
}

}  // namespace
