/*
 * Tests of widgets that show pictures and effects: downloads, grey and blurred looks, particle
 * effects and dragging. A test first adds objects to the window prefab, then opens the window,
 * makes the widget on the object with a given name and drives it through names, touches and
 * waiting time. The results are read from the scene: the width or material of the shown texture,
 * layers, positions, callback counts and, for the blur, drawn pixels. The network tests run two
 * local servers, one that the game may use and one that it must never contact.
 */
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

// An empty window, to which each test adds the widgets that it needs.
class TestWindowLogic final : public UILogicBase {};
// CreateWindowPrefab() must get the same name, as must the later lookups with GetFrame().
REGISTER_WINDOW(TestWindowLogic, "test_window.prefab")

constexpr int bytesPerPixel = 4;
// Half of a screen of 1136 x 640 pixels.
const Platform::Vec2 screenCentre{568, 320};

// A black PNG file. The tests tell pictures apart by their widths.
std::string PngFile(int width) {
    // The vector is filled with zeros, four bytes for each pixel of the single row.
    auto file = Platform::EncodePng({width, 1, std::vector<uint8_t>(width * bytesPerPixel)});
    return {file.begin(), file.end()};
}
Ref<Texture> MakeTexture(int width) {
    return Platform::Make<Texture>(Platform::Pixels{width, 1, std::vector<uint8_t>(width * bytesPerPixel)});
}

class PictureWidgetsTest : public testing::Test {
protected:
    // Also shows the window again after it was hidden. Objects must be in windowPrefab before the
    // first call, so that the new window contains them.
    Weak<UILogicBase> Open() {
        UIEvent::ShowUIEvent("test_window");
        stage.WaitFor("test_window");
        stage.Frame();
        return FrameMgr::Instance().GetFrame("test_window.prefab")->LogicHandler();
    }

    // Must be declared before windowPrefab, whose initialiser uses it.
    Stage stage;
    Ref<SceneObject> windowPrefab = stage.CreateWindowPrefab("test_window.prefab", /*order=*/1);
};

// A picture with a web address. Other players choose the address, so it must not give access to files or
// services of this machine. The only exception is the game server.
class NetworkPicture : public PictureWidgetsTest {
protected:
    // The members are already initialised here, so both servers have their addresses. The picture
    // gets a parent, "frame", which a test can hide without touching the picture itself.
    NetworkPicture() {
        // A valid picture, so a widget that did read the file would show width 6. The temporary
        // stream closes the file at the end of this statement.
        std::ofstream(localFile) << PngFile(6);
        // Must be set before the first download, because the tests' game server also runs on this
        // machine and is accepted only as the exception.
        GlobalInfo::SERVER_ADDRESS = gameServer.Address();
        AddObject<Platform::RawImage, KXGUI::LazyImageLoader>(*AddObject(*windowPrefab, "frame"), "picture");
        stage.AddAsset("packed.png", MakeTexture(3));  // an asset of the game, without a download
        picture = Open()->Make<GameNetworkRawImage>("picture");
        picture->OnLoadFinish = Bind([this] { ++shownDownloads; });
    }
    // Chooses the response by the path in the request. Unwanted responses mostly carry a valid
    // picture with a width of its own, so a failing test shows by the width what got through: 5
    // for the error status, 6 for the local file, 8 for the other service.
    std::string Respond(const std::string& requestHead) const {
        auto isFor = [&](const char* path) { return requestHead.find(path) != std::string::npos; };
        auto redirectTo = [](const std::string& address) {
            return ScriptedServer::MakeResponse("Location: " + address + "\r\n", "", /*status=*/302);
        };
        if (isFor("/width7")) return ScriptedServer::MakeResponse("", PngFile(7));
        if (isFor("/width9")) return ScriptedServer::MakeResponse("", PngFile(9));
        // This address is relative, so the client has to complete it with that of the game server.
        if (isFor("/redirect")) return redirectTo("/width9");
        if (isFor("/to-local-file")) return redirectTo("file://" + localFile);
        if (isFor("/to-other-service")) return redirectTo(otherServiceByName);
        if (isFor("/no-picture")) return ScriptedServer::MakeResponse("", "<html>Sorry</html>");
        // The file starts with a valid picture and continues with 5 MiB of filler, so its size is
        // the reason to refuse it.
        if (isFor("/too-many-bytes"))  // The limit is 4 MiB.
            return ScriptedServer::MakeResponse("", PngFile(6) + std::string(5 << 20, '-'));
        // A single row of 3000 pixels stays far below the limit in bytes, so this tests the limit
        // of the width alone.
        if (isFor("/too-wide"))  // The limit is 2048 pixels.
            return ScriptedServer::MakeResponse("", PngFile(3000));
        // The body is a valid picture, so the widget must look at the status to refuse it.
        return ScriptedServer::MakeResponse("", PngFile(5), /*status=*/404);
    }
    // The wait gives a download time to finish, including a redirect. Tests that expect no change
    // rely on it too.
    void Show(const std::string& name) {
        picture->SetTextureName(name);
        stage.WaitSeconds(0.2f);
    }
    int Width() const { return picture->RawImage()->GetTexture()->Width(); }

    const std::string localFile = Platform::Folders::Cache().PathOf("picture.png");
    // Another service of this machine, which must never get a request.
    std::atomic<int> requestsToOtherService = 0;
    // Replies with a valid picture, so a forbidden request would show both in the counter and in
    // the width.
    ScriptedServer otherService{[this](const ScriptedServer::Request&) {
        ++requestsToOtherService;
        return ScriptedServer::MakeResponse("", PngFile(8));
    }};
    // The same service as "localhost" instead of 127.0.0.1.
    const std::string otherServiceByName =
        "http://localhost" + otherService.Address().substr(otherService.Address().rfind(':'));
    // Declared after localFile and otherServiceByName, which Respond() reads, so it is also
    // destroyed before them.
    ScriptedServer gameServer{
        [this](const ScriptedServer::Request& request) { return Respond(request.head); }};
    Weak<GameNetworkRawImage> picture;
    // Counts OnLoadFinish, which is raised for downloads but not for assets of the game.
    int shownDownloads = 0;
};

TEST_F(NetworkPicture, ShowsTheLastPictureThatWasSet) {
    Show("packed.png");
    EXPECT_EQ(Width(), 3);
    EXPECT_EQ(shownDownloads, 0);
    Show(gameServer.Address() + "/width7");
    EXPECT_EQ(Width(), 7);
    EXPECT_EQ(shownDownloads, 1);
    Show(gameServer.Address() + "/redirect");
    EXPECT_EQ(Width(), 9);
    EXPECT_EQ(shownDownloads, 2);

    // Two names within one frame: the first download is cancelled.
    picture->SetTextureName(gameServer.Address() + "/width9");
    // The count rises from 2 to 3, not to 4, because the cancelled download must not report.
    Show(gameServer.Address() + "/width7");
    EXPECT_EQ(Width(), 7);
    EXPECT_EQ(shownDownloads, 3);
    picture->SetTextureName(gameServer.Address() + "/width9");
    // An asset must also replace a pending download, which may neither overwrite it later nor be
    // counted.
    Show("packed.png");
    EXPECT_EQ(Width(), 3);
    EXPECT_EQ(shownDownloads, 3);
}

TEST_F(NetworkPicture, KeepsThePreviousPictureIfTheNewOneCannotBeShown) {
    Show(gameServer.Address() + "/width7");
    for (auto& name : {
             std::string(), gameServer.Address() + "/missing", gameServer.Address() + "/no-picture",
             gameServer.Address() + "/too-many-bytes", gameServer.Address() + "/too-wide",
             gameServer.Address() + "/to-local-file", gameServer.Address() + "/to-other-service",
             otherService.Address(), otherServiceByName,
             "file://" + localFile + "?http://",  // Contains "http://", so it is treated as a web address.
         }) {
        Show(name);
        EXPECT_EQ(Width(), 7) << name;
    }
    // The one download is the first picture. Refused names must not raise OnLoadFinish.
    EXPECT_EQ(shownDownloads, 1);
    // It isn't enough to discard the reply: the request itself must not be sent, neither directly
    // nor after a redirect.
    EXPECT_EQ(requestsToOtherService, 0);
}

TEST_F(NetworkPicture, KeepsDownloadingWhileItIsHidden) {
    // There is no wait before the parent is hidden, so the download is still pending at that
    // moment.
    picture->SetTextureName(gameServer.Address() + "/width7");
    auto parent = picture->gameObject()->Parent();
    parent->SetActive(false);
    stage.Frame();
    parent->SetActive(true);
    stage.WaitSeconds(0.2f);
    EXPECT_EQ(Width(), 7);
}

TEST_F(PictureWidgetsTest, AGreyPictureIsNotBlurred) {
    stage.AddAsset("face.png", MakeTexture(1));
    AddObject<Platform::RawImage, KXGUI::LazyImageLoader>(*windowPrefab, "face");
    auto face = Open()->Make<BlurGrayTexture>("face");
    face->SetBlur(1);  // ignored before InitBlurMaterial()
    face->InitBlurMaterial();
    auto blurMaterial = face->RawImage()->GetMaterial();
    face->SetBlur(2);
    face->SetGray(true);
    face->SetBlur(3);  // ignored while the picture is grey
    EXPECT_NE(face->RawImage()->GetMaterial(), blurMaterial);
    face->SetGray(false);
    EXPECT_EQ(face->RawImage()->GetMaterial(), blurMaterial);
    // Of the radii 1, 2 and 3, only 2 was set while the blur material was in use. Turning grey and
    // back must keep it.
    EXPECT_EQ(blurMaterial->Float("_BlurRadius"), 2);
}

// A texture contains a red picture and, to its right, a blue one. When the red one is blurred, no blue may
// appear at its edges.
TEST(BlurTest, DoesNotMixPicturesOfOneTexture) {
    // This test reads pixels, so unlike the others it needs a stage that draws.
    Stage stage(/*draws=*/true);
    auto windowPrefab = stage.CreateWindowPrefab("test_window.prefab", /*order=*/1);
    constexpr int textureSize = 64;
    Platform::Pixels pixels{textureSize, textureSize, {}};
    // The pixels go row by row, so i % 64 is the column: 0 to 31 are red, 32 to 63 are blue.
    for (int i = 0; i < textureSize * textureSize; ++i)
        for (int byte :
             i % textureSize < textureSize / 2 ? std::array{255, 0, 0, 255} : std::array{0, 0, 255, 255})
            pixels.bytes.push_back(static_cast<uint8_t>(byte));
    auto redHalf = Platform::Make<Platform::Sprite>();
    redHalf->texture = Platform::Make<Texture>(std::move(pixels));
    redHalf->rect = {0, 0, textureSize / 2, textureSize};
    stage.AddAsset("red.png", redHalf);
    constexpr int sizeOnScreen = 400;
    AddObject<Platform::RawImage, KXGUI::LazyImageLoader>(*windowPrefab, "red",
                                                          {0, 0, sizeOnScreen, sizeOnScreen});
    UIEvent::ShowUIEvent("test_window");
    stage.WaitFor("test_window");
    auto red =
        FrameMgr::Instance().GetFrame("test_window.prefab")->LogicHandler()->Make<BlurGrayTexture>("red");
    red->InitBlurMaterial();
    constexpr int blurRadius = 9;
    // Set before the picture is loaded, so the blur must also apply to a texture that arrives
    // later.
    red->SetBlur(blurRadius);
    red->SetTextureName("red.png");
    stage.WaitSeconds(0.1f);

    auto screen = stage.Picture();
    auto centre = static_cast<int>(screenCentre.x), row = static_cast<int>(screenCentre.y);
    constexpr int fromEdge = blurRadius - 1;  // so near to an edge that the blur reaches beyond it
    int left = centre - sizeOnScreen / 2, right = centre + sizeOnScreen / 2;
    // The picture covers x = 368 to 768, so this checks x = 376, 568 and 760. The last is closest
    // to the blue half of the texture.
    for (int x : {left + fromEdge, centre, right - fromEdge}) {
        auto* pixel = &screen.bytes[(row * screen.width + x) * bytesPerPixel];
        EXPECT_EQ(pixel[0], 255) << "must be red at x = " << x;
        EXPECT_EQ(pixel[2], 0) << "must have no blue at x = " << x;
    }
}

TEST_F(PictureWidgetsTest, AnEffectFollowsTheVisibilityAndLifetimeOfItsWindow) {
    auto effectPrefab = SceneObject::CreateTemplate("effect", /*hasRect=*/false);
    effectPrefab->Add<Platform::ParticleSystem>()->startSize = 4;
    stage.AddAsset("effect.prefab", effectPrefab);
    AddObject(*windowPrefab, "holder");
    auto holder = Open()->Make<GameUIEffect>("holder");
    int plays = 0;
    holder->OnPlayEffect = Stage::CountCalls(plays);
    holder->SetScale(2);
    holder->SetEffectPrefabName("effect.prefab");
    // The effect is still loading. It must also finish in a hidden window.
    UIEvent::HideUIEvent("test_window.prefab");
    stage.WaitSeconds(0.1f);
    // The loaded effect becomes a child of the holder. Without it, the lines below would use a
    // null object.
    auto effect = holder->gameObject()->Child(0);
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->Get<Platform::ParticleSystem>()->startSize, 8) << "must be scaled by 2";
    EXPECT_EQ(effect->Layer(), Platform::LayerDefine::UIHideLayer);

    Open();
    EXPECT_EQ(effect->Layer(), Platform::LayerDefine::UIShowLayer);
    EXPECT_TRUE(effect->IsActive());
    // Loading and showing may already have played the effect, so only the difference counts.
    int playsBefore = plays;
    holder->SetEffectPrefabName("effect.prefab");
    // Checked without waiting, as the effect is already loaded and must restart at once.
    EXPECT_EQ(plays, playsBefore + 1) << "setting the same effect must play it again";
    // With a delay of 0 the window is destroyed immediately, so the assets can be counted right
    // after this.
    UIEvent::HideUIWithParamEvent(
        {.UIName = "test_window.prefab", .DestroyFrame = true, .DestoryFrameDelayTime = 0});
    EXPECT_EQ(stage.assetsInUse, 0) << "the assets of the effect must be released";
}

TEST_F(PictureWidgetsTest, ADraggedPictureMovesItsParentToTheFrontAndStaysOnTheScreen) {
    auto parent = AddObject(*windowPrefab, "parent");
    AddObject<Platform::RawImage>(*parent, "picture");
    AddObject(*windowPrefab, "other");  // drawn above the parent at first
    auto picture = Open()->Make<DragDropMoveParentTexture>("parent:picture");
    auto position = [&] {
        return Platform::Vec2(picture->gameObject()->Parent()->GetTransform()->Position());
    };
    std::string events;
    // The callbacks get the parent, which is the object that moves, and not the picture that is
    // touched.
    picture->RegisterMoveBegin(Bind([&](Weak<SceneObject> moved) { events += "begin " + moved->Name(); }));
    picture->ReisterMoveEnd(Bind([&](Weak<SceneObject> moved) { events += ", end " + moved->Name(); }));

    Platform::Vec2 start = position();
    stage.Press(*picture->gameObject());  // in the centre of the screen
    stage.Move(screenCentre + Platform::Vec2(100, 0), /*seconds=*/0.1f);
    EXPECT_NEAR(position().x - start.x, 100, 0.01f)
        << "must include the pixels before the drag was recognised";
    stage.Move(screenCentre + Platform::Vec2(200, 50));
    // Measured from the start of the drag, so both moves together must give exactly the distance
    // of the pointer.
    EXPECT_NEAR(position().x - start.x, 200, 0.01f);
    EXPECT_NEAR(position().y - start.y, 50, 0.01f);
    // The height stays at 370, which is 50 from the centre as before, so only the right edge
    // limits this move.
    stage.Move({5000, 370});  // far outside the window
    // In world coordinates, the centre of the screen is at 0, so its right edge is at screenCentre.x.
    EXPECT_LT(position().x, screenCentre.x) << "must not pass the right edge of the screen";
    stage.Release();
    EXPECT_EQ(events, "begin parent, end parent");
    // The window has two children. The parent began at index 0, below "other", and must end at
    // index 1.
    EXPECT_EQ(picture->gameObject()->Parent()->SiblingIndex(), 1) << "must be drawn above the other object";
}

}  // namespace
