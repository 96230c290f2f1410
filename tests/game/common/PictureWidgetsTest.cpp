#include "game/common/PictureWidgets.h"

#include <gtest/gtest.h>

#include <atomic>
#include <fstream>

#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "platform/render/Material.h"
#include "platform/render/ParticleSystem.h"
#include "platform/system/Files.h"
#include "support/ScriptedServer.h"
#include "support/Stage.h"
#include "ui/windows/GameUIEffect.h"

using namespace QuarinGame;
using namespace EngineCore;
using namespace EngineCoreEvents;
using Platform::Bind;
using Platform::Texture;

namespace {

class WallUILogic final : public UILogicBase {};
REGISTER_WINDOW(WallUILogic, "own_wall.prefab")

class PictureWidgetsTest : public testing::Test {
protected:
    Weak<UILogicBase> Open() {
        UIEvent::ShowUIEvent("own_wall");
        stage.WaitFor("own_wall");
        stage.Frame();
        return FrameMgr::Instance().GetFrame("own_wall.prefab")->LogicHandler();
    }
    static std::string Png(int width) {
        auto file = Platform::EncodePng({width, 1, std::vector<uint8_t>(width * 4)});
        return {file.begin(), file.end()};
    }

    Stage stage;
    Ref<SceneObject> wall = stage.Window("own_wall.prefab", 1);
};

TEST_F(PictureWidgetsTest, KeepsTheOldPictureIfADownloadFails) {
    auto secret = Platform::Folders::Persistent().PathOf("secret.png");
    std::ofstream(secret) << Png(6);
    std::string internal;
    ScriptedServer server([&](const ScriptedServer::Request& request) {
        auto asked = [&](const char* what) { return request.head.find(what) != std::string::npos; };
        if (asked("/face7")) return ScriptedServer::MakeResponse("", Png(7));
        if (asked("/face9")) return ScriptedServer::MakeResponse("", Png(9));
        if (asked("/broken")) return ScriptedServer::MakeResponse("", "<html>Sorry</html>");
        if (asked("/moved")) return ScriptedServer::MakeResponse("Location: /face9\r\n", "", 302);
        if (asked("/spy"))
            return ScriptedServer::MakeResponse("Location: file://" + secret + "\r\n", "", 302);
        if (asked("/inside"))
            return ScriptedServer::MakeResponse("Location: " + internal + "/reboot\r\n", "", 302);
        if (asked("/heavy")) return ScriptedServer::MakeResponse("", Png(6) + std::string(5 << 20, '-'));
        if (asked("/wide")) return ScriptedServer::MakeResponse("", Png(3000));
        return ScriptedServer::MakeResponse("", Png(5), 404);
    });
    std::atomic<int> visits = 0;
    ScriptedServer router([&](const ScriptedServer::Request&) {
        ++visits;
        return ScriptedServer::MakeResponse("", Png(8));
    });
    internal = "http://localhost" + router.Address().substr(router.Address().rfind(':'));
    GlobalInfo::SERVER_ADDRESS = server.Address();
    Put<Platform::RawImage, KXGUI::LazyImageLoader>(*Put(*wall, "frame"), "face");
    auto known = Platform::Make<Texture>(Platform::Pixels{3, 1, std::vector<uint8_t>(12)});
    stage.Serve("known.png", known);
    auto face = Open()->Make<GameNetworkRawImage>("face");
    int loaded = 0;
    face->OnLoadFinish = Bind(nullptr, [&] { ++loaded; });

    struct Case {
        std::vector<std::string> wanted;  // set within one frame
        int width, loaded;
    };
    for (auto& [wanted, width, count] : {
             Case{{"known.png"}, 3, 0},
             {{server.Address() + "/face7"}, 7, 1},
             {{server.Address() + "/broken"}, 7, 1},
             {{server.Address() + "/missing"}, 7, 1},
             {{server.Address() + "/spy"}, 7, 1},
             {{router.Address() + "/reboot"}, 7, 1},  // another service of this machine
             {{internal + "/reboot"}, 7, 1},
             {{server.Address() + "/inside"}, 7, 1},
             {{server.Address() + "/heavy"}, 7, 1},
             {{server.Address() + "/wide"}, 7, 1},
             {{"file:///etc/hostname?http://"}, 7, 1},
             {{""}, 7, 1},
             {{server.Address() + "/face9", server.Address() + "/face7"}, 7, 2},
             {{server.Address() + "/face9", "known.png"}, 3, 2},
             {{server.Address() + "/moved"}, 9, 3},
         }) {
        for (auto& name : wanted) face->SetTextureName(name);
        stage.Run(0.2f);
        EXPECT_EQ(face->RawImage()->GetTexture()->Width(), width) << wanted[0];
        EXPECT_EQ(loaded, count) << wanted[0];
    }
    EXPECT_EQ(visits, 0);
    // Hiding a parent for a moment doesn't cancel the download.
    face->SetTextureName(server.Address() + "/face7");
    auto frame = face->gameObject()->Parent();
    frame->SetActive(false);
    stage.Frame();
    frame->SetActive(true);
    stage.Run(0.2f);
    EXPECT_EQ(face->RawImage()->GetTexture()->Width(), 7);
}

TEST_F(PictureWidgetsTest, AGreyPictureIsNotBlurred) {
    stage.Serve("face.png", Platform::Make<Texture>(Platform::Pixels{1, 1, std::vector<uint8_t>(4)}));
    Put<Platform::RawImage, KXGUI::LazyImageLoader>(*wall, "face");
    auto face = Open()->Make<BlurGrayTexture>("face");
    face->SetBlur(1);  // ignored before InitBlurMaterial()
    face->InitBlurMaterial();
    auto blur = face->RawImage()->GetMaterial();
    face->SetBlur(2);
    face->SetGray(true);
    face->SetBlur(3);
    EXPECT_NE(face->RawImage()->GetMaterial(), blur);
    face->SetGray(false);
    EXPECT_EQ(face->RawImage()->GetMaterial(), blur);
    EXPECT_EQ(blur->Float("_BlurRadius"), 2);
}

// With two pictures side by side on one texture, the blur must not mix them.
TEST(BlurTest, SamplesOnlyItsOwnPicture) {
    Stage stage(true);
    auto wall = stage.Window("own_wall.prefab", 1);
    Platform::Pixels pixels{64, 64, {}};
    for (int i = 0; i < 64 * 64; ++i)
        for (int byte : i % 64 < 32 ? std::array{255, 0, 0, 255} : std::array{0, 0, 255, 255})
            pixels.bytes.push_back(static_cast<uint8_t>(byte));
    auto red = Platform::Make<Platform::Sprite>();
    red->texture = Platform::Make<Texture>(std::move(pixels));
    red->rect = {0, 0, 32, 64};
    stage.Serve("red.png", red);
    Put<Platform::RawImage, KXGUI::LazyImageLoader>(*wall, "face", {0, 0, 400, 400});
    UIEvent::ShowUIEvent("own_wall");
    stage.WaitFor("own_wall");
    auto face =
        FrameMgr::Instance().GetFrame("own_wall.prefab")->LogicHandler()->Make<BlurGrayTexture>("face");
    face->InitBlurMaterial();
    face->SetBlur(9);
    face->SetTextureName("red.png");
    stage.Run(0.1f);
    auto picture = stage.Picture();
    for (int x : {375, 568, 760}) {
        auto* pixel = &picture.bytes[(320 * picture.width + x) * 4];
        EXPECT_EQ(pixel[0], 255) << x;
        EXPECT_EQ(pixel[2], 0) << x;
    }
}

TEST_F(PictureWidgetsTest, AnEffectIsOnlyVisibleWithItsWindow) {
    auto glow = SceneObject::CreateTemplate("glow", false);
    glow->Add<Platform::ParticleSystem>()->startSize = 4;
    stage.Serve("glow.prefab", glow);
    Put(*wall, "shine");
    auto shine = Open()->Make<GameUIEffect>("shine");
    int plays = 0;
    shine->OnPlayEffect = Stage::Count(plays);
    shine->SetScale(2);
    shine->SetEffectPrefabName("glow.prefab");
    UIEvent::HideUIEvent("own_wall.prefab");
    stage.Run(0.1f);
    auto effect = shine->gameObject()->Child(0);
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->Get<Platform::ParticleSystem>()->startSize, 8);
    EXPECT_EQ(effect->Layer(), Platform::LayerDefine::UIHideLayer);

    Open();
    EXPECT_EQ(effect->Layer(), Platform::LayerDefine::UIShowLayer);
    EXPECT_TRUE(effect->IsActive());
    int before = plays;
    shine->SetEffectPrefabName("glow.prefab");
    EXPECT_EQ(plays, before + 1);
    UIEvent::HideUIWithParamEvent(
        {.UIName = "own_wall.prefab", .DestroyFrame = true, .DestoryFrameDelayTime = 0});
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(PictureWidgetsTest, ADraggedPictureMovesItsParentAndStaysOnTheScreen) {
    auto piece = Put(*wall, "piece");
    Put<Platform::RawImage>(*piece, "picture");
    Put(*wall, "other");
    auto picture = Open()->Make<DragDropMoveParentTexture>("piece:picture");
    auto place = [&] { return Platform::Vec2(picture->gameObject()->Parent()->GetTransform()->Position()); };
    std::string heard;
    picture->RegisterMoveBegin(
        Bind(nullptr, [&](Weak<SceneObject> moved) { heard += "take " + moved->Name(); }));
    picture->ReisterMoveEnd(
        Bind(nullptr, [&](Weak<SceneObject> moved) { heard += ", drop " + moved->Name(); }));
    Platform::Vec2 before = place();
    stage.Press(*picture->gameObject());
    stage.Move({668, 320}, 0.1f);
    Platform::Vec2 start = place();
    EXPECT_NEAR(start.x - before.x, 100, 0.01f) << "the whole distance from the press";
    stage.Move({768, 370});
    EXPECT_NEAR(place().x - start.x, 100, 0.01f);
    EXPECT_NEAR(place().y - start.y, 50, 0.01f);
    stage.Move({5000, 370});
    EXPECT_LT(place().x, 568);
    stage.Release();
    EXPECT_EQ(heard, "take piece, drop piece");
    EXPECT_EQ(picture->gameObject()->Parent()->SiblingIndex(), 1);
}

}  // namespace
