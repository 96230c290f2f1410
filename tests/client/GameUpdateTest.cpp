#include <gmock/gmock.h>

#include "engine/kernel/SysConf.h"
#include "engine/resources/BundleInfoMap.h"
#include "platform/FrameLoop.h"
#include "platform/system/Digest.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/ScriptedServer.h"

using EngineCore::BundleInfoMap;

namespace {

constexpr const char *dialog = "UI_popup_0", *dialogButton = "Panel_use:one:btn0",
                     *loadingScreen = "UI_Loading_1", *loginScreen = "UI_login_1";

// Call before the client starts.
void UseAsResourceServer(const ScriptedServer& server) {
    EngineCore::SysConf::GAME_RES_URL = server.Address();
}

// The client first requests a list of the server's files. This one has a new file with these bytes.
std::string ListWithNewFile(const std::string& bytes) {
    BundleInfoMap list;
    list.Files.push_back({.Name = "new.bundle",
                          .FinalName = "new.1",
                          .Size = static_cast<int32_t>(bytes.size()),
                          .MD5 = Platform::Md5Hex(bytes)});
    return list.ToString();
}
// The client names downloaded files after their MD5 sum.
std::string DownloadedName(const std::string& bytes) { return Platform::Md5Hex(bytes) + ".bundle"; }

TEST(GameUpdate, DownloadsNewAssetsAndRestartsBeforeTheLogin) {
    std::string bytes(2'300'000, 'x');
    ScriptedServer server([&](const ScriptedServer::Request& request) {
        bool isList = request.head.find(EngineCore::SysConf::BUNDLEMAP_FILE_SERVER) != request.head.npos;
        return ScriptedServer::MakeResponse(/*headers=*/"", isList ? ListWithNewFile(bytes) : bytes);
    });
    UseAsResourceServer(server);
    ClientStage stage;
    stage.WaitFor(dialog);  // offers the download
    stage.WaitSeconds(1);   // The login must not start meanwhile.
    EXPECT_THAT(stage.Text(dialog, "Panel_use:content"), testing::HasSubstr("(2.3 MB)"));
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(loginScreen)));
    stage.Tap(dialog, dialogButton);
    stage.WaitFor(loadingScreen);
    EXPECT_TRUE(stage.Until([] { return Platform::FrameLoop::restartRequested; }));
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(loginScreen)));
    EXPECT_TRUE(Platform::Folders::Cache().Has(DownloadedName(bytes)));
}

TEST(GameUpdate, RestartsAtOnceIfThereIsNothingLeftToDownload) {
    const std::string bytes = "downloaded earlier";
    ScriptedServer server([&](auto&) {
        // Adds the file only now, because the client deletes unknown files when it starts.
        Platform::Folders::Cache().Write(DownloadedName(bytes), bytes);
        return ScriptedServer::MakeResponse(/*headers=*/"", ListWithNewFile(bytes));
    });
    UseAsResourceServer(server);
    ClientStage stage;
    EXPECT_TRUE(stage.Until([] { return Platform::FrameLoop::restartRequested; }));
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(loginScreen)));
}

TEST(GameUpdate, ContinuesToTheLoginIfTheServerFails) {
    ScriptedServer server(
        [](auto&) { return ScriptedServer::MakeResponse(/*headers=*/"", /*body=*/"", 500); });
    UseAsResourceServer(server);
    ExpectErrorLine("resource server: status 500");
    ClientStage stage;
    stage.WaitFor(dialog);  // reports the failure
    stage.WaitSeconds(1);   // until the dialog's opening animation has ended
    stage.Tap(dialog, dialogButton);
    stage.EnterCity();
}

}  // namespace
