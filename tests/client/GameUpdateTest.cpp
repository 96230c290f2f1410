#include <gmock/gmock.h>

#include "engine/kernel/SysConf.h"
#include "engine/resources/BundleInfoMap.h"
#include "platform/system/Digest.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/ScriptedServer.h"

using EngineCore::BundleInfoMap;

namespace {

// Call before the client starts.
void UseAsResourceServer(const ScriptedServer& server) {
    EngineCore::SysConf::GAME_RES_URL = server.Address();
}

TEST(GameUpdate, DownloadsNewAssetsBeforeTheLogin) {
    // The server has one new file, and a list of its files.
    std::string bytes(2'300'000, 'x');
    ScriptedServer server([&](const ScriptedServer::Request& request) {
        BundleInfoMap list;
        list.Items = {{"new.bundle", "new.1", static_cast<int32_t>(bytes.size()), Platform::Md5Hex(bytes)}};
        bool isList = request.head.find(EngineCore::SysConf::BUNDLEMAP_FILE_SERVER) != request.head.npos;
        return ScriptedServer::MakeResponse("", isList ? list.ToString() : bytes);
    });
    UseAsResourceServer(server);
    ClientStage stage;
    stage.WaitFor("UI_popup_0");
    stage.Run(1);
    EXPECT_THAT(stage.Text("UI_popup_0", "Panel_use:content"), testing::HasSubstr("(2.3 MB)"));
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains("UI_login_1")));
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.WaitFor("UI_Loading_1");
    stage.WaitUntilGone("UI_Loading_1", 10);
    stage.WaitFor("UI_login_1");
    EXPECT_TRUE(Platform::Folders::Persistent().Has(Platform::Md5Hex(bytes) + ".bundle"));
}

TEST(GameUpdate, ContinuesToTheLoginIfTheServerFails) {
    ScriptedServer server([](auto&) { return ScriptedServer::MakeResponse("", "", 500); });
    UseAsResourceServer(server);
    ExpectErrorLine("resource server: status 500");
    ClientStage stage;
    stage.WaitFor("UI_popup_0");
    stage.Run(1);
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.EnterCity();
}

}  // namespace
