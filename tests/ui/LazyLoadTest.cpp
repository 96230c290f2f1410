#include <gtest/gtest.h>

#include "platform/assets/Prefab.h"
#include "platform/canvas/Font.h"
#include "support/Stage.h"
#include "ui/toolkit/LazyLoad.h"

using namespace Platform;
using namespace KXGUI;

namespace {

Ref<Texture> MakeTexture(const std::string& name) {  // 8 x 4 pixels
    auto texture = Make<Texture>(Pixels{8, 4, std::vector<uint8_t>(8 * 4 * 4)});
    texture->name = name;
    return texture;
}

// Tests components that load their assets by name. "a.png" and "b.png" load within one frame.
class LazyLoadTest : public testing::Test {
protected:
    LazyLoadTest() {
        stage.AddAsset("a.png", a);
        stage.AddAsset("b.png", b);
    }
    // Null if the image has no sprite.
    static Ref<Texture> TextureOf(const Weak<Image>& image) {
        return image->GetSprite() ? image->GetSprite()->texture : Ref<Texture>();
    }

    Stage stage;
    Ref<Texture> a = MakeTexture("a"), b = MakeTexture("b");
    Ref<SceneObject> object = SceneObject::CreateRect("picture");
};

TEST_F(LazyLoadTest, ImagesAreTransparentWhileLoading) {
    auto image = object->Add<LazyLoadImage>();
    image->SetSpriteName("a.png");
    EXPECT_EQ(TextureOf(image), Texture::Transparent());
    image->SetSpriteName("b.png");  // before "a.png" has loaded
    stage.Frame();
    EXPECT_EQ(TextureOf(image), b);
    EXPECT_EQ(stage.assetsInUse, 1) << "the outdated sprite must be released";
}

TEST_F(LazyLoadTest, ImagesReleaseTheirSpriteWhileInactive) {
    auto image = object->Add<LazyLoadImage>();
    image->SetSpriteName("a.png");
    stage.Frame();
    object->SetActive(false);
    EXPECT_EQ(stage.assetsInUse, 0);
    object->SetActive(true);
    stage.Frame();
    EXPECT_EQ(TextureOf(image), a);

    image->SetSpriteName("b.png");
    object->SetActive(false);  // before "b.png" has loaded
    stage.Frame();
    EXPECT_EQ(stage.assetsInUse, 0);
}

TEST_F(LazyLoadTest, ImagesBecomeTransparentWhenTheirSpriteNameIsCleared) {
    auto image = object->Add<LazyLoadImage>();
    EXPECT_FALSE(image->GetSprite()) << "without any sprite name so far, the image must be a plain rectangle";
    image->SetSpriteName("");
    EXPECT_EQ(TextureOf(image), Texture::Transparent());
    image->SetSpriteName("a.png");
    stage.Frame();
    image->SetSpriteName("");
    EXPECT_EQ(TextureOf(image), Texture::Transparent());
    EXPECT_EQ(stage.assetsInUse, 0);
}

TEST_F(LazyLoadTest, ImagesCallBackAgainIfTheirSpriteHasLoadedAlready) {
    auto image = object->Add<LazyLoadImage>();
    int calls = 0;
    image->OnLoaded = Bind([&](const std::string& name) {
        EXPECT_EQ(name, "a.png");
        ++calls;
    });
    image->SetSpriteName("a.png");
    image->SetSpriteName("a.png");  // has no effect while the sprite is loading
    stage.Frame();
    EXPECT_EQ(calls, 1);
    image->SetSpriteName("a.png");
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(stage.assetsInUse, 1);
}

TEST_F(LazyLoadTest, RawImagesCallBackOnlyWhenTheirTextureChanges) {
    auto image = object->Add<RawImage>();
    auto loader = object->Add<LazyImageLoader>();  // loads the texture of the RawImage on the same object
    int calls = 0;
    loader->OnGetRawImageAction = Bind([&](const std::string& name) {
        EXPECT_EQ(name, "a.png");
        ++calls;
    });
    for (int i = 0; i < 2; ++i) {  // The second time, nothing changes.
        loader->SetRawImageName("a.png");
        stage.Frame();
        EXPECT_EQ(image->GetTexture(), a);
        EXPECT_EQ(stage.assetsInUse, 1);
    }
    EXPECT_EQ(calls, 1);
    DestroyNow(object);
    EXPECT_EQ(stage.assetsInUse, 0);
}

TEST_F(LazyLoadTest, AnimationsStartWhenAllSpritesHaveLoaded) {
    auto prefab = ParseSourceJson("film", R"({ "name": "film", "components": [
        { "AnimatedImage": { "fps": 10, "delay": 1 } },
        { "LazyImageLoader": { "animImgNames": ["a.png", "b.png"] } } ] })");
    auto film = Instantiate(*BuildPrefab(*prefab, /*find=*/{}));
    auto image = film->Get<AnimatedImage>();
    EXPECT_EQ(TextureOf(image), Texture::Transparent());
    stage.Frame(0);  // loads the sprites without advancing the time of the animation
    // Each sprite is shown for 0.1 s. After the last one, the animation pauses for 1 s.
    struct Case {
        float seconds;  // since the last case
        Ref<Texture> texture;
    };
    for (auto& [seconds, texture] : {Case{0.05f, a}, {0.1f, b}, {1, b}, {0.1f, a}}) {
        stage.Frame(seconds);
        EXPECT_EQ(TextureOf(image), texture);
    }
    image->playsOnce = true;
    stage.WaitSeconds(0.2f);
    EXPECT_FALSE(image->IsEnabled()) << "with playsOnce, the image must be disabled without a pause";
    EXPECT_EQ(stage.assetsInUse, 2) << "the image must keep both sprites";
    film->SetActive(false);
    film->SetActive(true);
    stage.Frame(0);
    EXPECT_TRUE(image->IsEnabled()) << "the animation must play again when it is shown again";
    DestroyNow(film);
    EXPECT_EQ(stage.assetsInUse, 0);
}

TEST_F(LazyLoadTest, LoadersFillTheComponentsThatTheyReferTo) {
    // An image font contains images that replace symbols such as ":)" in texts.
    auto smiles = SceneObject::CreateTemplate("smiles", /*hasRect=*/false);
    smiles->Add<ImageFont>()->SetSymbolData({{Sprite::Whole(b), ":)"}});
    stage.AddAsset("smiles.prefab", smiles);
    // The loader is on the card. It loads the sprite of "face" and the image font of "words".
    auto prefab = ParseSourceJson("card", R"({ "name": "card",
        "components": [ { "LazyImageLoader": { "spriteName": "a.png", "image": "face",
            "neddSetNativeSize": true, "needSetFillAmmount": 0.25,
            "imgFontName": "smiles.prefab", "advTxt": "words" } } ],
        "children": [ { "name": "face", "components": [ { "Image": {} } ] },
                      { "name": "words", "components": [ { "AdvancedText": {} } ] } ] })");
    auto card = Instantiate(*BuildPrefab(*prefab, /*find=*/{}));
    auto face = card->Find("face")->Get<Image>();
    stage.Frame();
    EXPECT_EQ(face->GetSprite()->texture, a);
    EXPECT_EQ(face->GetFillAmount(), 0.25f);
    EXPECT_TRUE(Near(face->Owner()->GetRect()->SizeDelta(), Vec2(8, 4))) << "must have the size of a.png";
    EXPECT_TRUE(card->Find("words")->Get<AdvancedText>()->HasImageFont());
    card->Get<LazyImageLoader>()->SetSpriteName("b.png");
    stage.Frame();
    EXPECT_EQ(face->GetSprite()->texture, b);

    card->Get<LazyImageLoader>()->SetSpriteName("smiles.prefab");
    stage.Frame();
    EXPECT_EQ(TextureOf(face), Texture::Transparent()) << "must be transparent, since the asset is no sprite";
    EXPECT_EQ(stage.assetsInUse, 2) << "smiles.prefab counts twice: as image font and as sprite";
    DestroyNow(card);
    EXPECT_EQ(stage.assetsInUse, 0);
}

TEST_F(LazyLoadTest, LabelsUseTheirFontWhenItHasLoaded) {
    auto typewriter = Font::Read("typewriter", Font::Find("monospace"));
    stage.AddAsset("typewriter.ttf", typewriter);
    auto label = object->Add<LazyLoadText>();
    label->SetFontName("typewriter.ttf");
    EXPECT_FALSE(label->GetFont()) << "must be null, which means the standard font";
    stage.Frame();
    EXPECT_EQ(label->GetFont(), typewriter);
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(label->GetFont(), typewriter) << "labels must keep their font while inactive";
    DestroyNow(object);
    EXPECT_EQ(stage.assetsInUse, 0);
}

}  // namespace
