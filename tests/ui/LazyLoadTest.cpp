#include <gtest/gtest.h>

#include "platform/assets/Prefab.h"
#include "platform/canvas/Font.h"
#include "support/Stage.h"
#include "ui/toolkit/LazyLoad.h"

using namespace Platform;
using namespace KXGUI;

namespace {

Ref<Texture> Picture(const std::string& name) {
    auto texture = Make<Texture>(Pixels{8, 4, std::vector<uint8_t>(8 * 4 * 4)});
    texture->name = name;
    return texture;
}

class LazyLoadTest : public testing::Test {
protected:
    LazyLoadTest() {
        stage.Serve("a.png", a);
        stage.Serve("b.png", b);
    }
    Stage stage;
    Ref<Texture> a = Picture("a"), b = Picture("b");
    Ref<SceneObject> object = SceneObject::CreateRect("picture");
};

TEST_F(LazyLoadTest, ImagesAreTransparentWhileLoadingAndReleaseTheirSprites) {
    auto image = object->Add<LazyLoadImage>();
    auto shown = [&] { return image->GetSprite() ? image->GetSprite()->texture : Ref<Texture>(); };
    image->SetSpriteName("a.png");
    EXPECT_TRUE(shown() && shown() != a);
    image->SetSpriteName("b.png");
    stage.Frame();
    EXPECT_EQ(shown(), b);
    EXPECT_EQ(stage.uses, 1);

    image->SetSpriteName("b.png");
    stage.Frame();
    EXPECT_EQ(shown(), b);
    EXPECT_EQ(stage.uses, 1);

    object->SetActive(false);
    EXPECT_EQ(stage.uses, 0);
    object->SetActive(true);
    stage.Frame();
    EXPECT_EQ(shown(), b);
    auto plain = SceneObject::CreateRect("plain")->Add<LazyLoadImage>();
    EXPECT_FALSE(plain->GetSprite()) << "an image that never had a name is a plain rectangle";
    for (auto& emptied : {image, plain}) {
        emptied->SetSpriteName("");
        ASSERT_TRUE(emptied->GetSprite());
        EXPECT_EQ(emptied->GetSprite()->texture, Texture::Transparent());
    }
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(LazyLoadTest, LoadsTheTextureOfTheRawImageOnItsObject) {
    auto image = object->Add<RawImage>();
    auto loader = object->Add<LazyImageLoader>();
    std::string loaded;
    loader->OnGetRawImageAction = Bind(nullptr, [&](const std::string& name) { loaded += name; });
    for (int i = 0; i < 2; ++i) {
        loader->SetRawImageName("a.png");
        stage.Frame();
        EXPECT_EQ(image->GetTexture(), a);
        EXPECT_EQ(stage.uses, 1);
    }
    EXPECT_EQ(loaded, "a.png");
    DestroyNow(object);
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(LazyLoadTest, CallsBackAgainIfTheSameSpriteIsSet) {
    auto image = object->Add<LazyLoadImage>();
    std::string loaded;
    image->OnLoaded = Bind(nullptr, [&](const std::string& name) { loaded += name + " "; });
    image->SetSpriteName("a.png");
    image->SetSpriteName("a.png");
    stage.Frame();
    image->SetSpriteName("a.png");
    EXPECT_EQ(loaded, "a.png a.png ");
}

TEST_F(LazyLoadTest, AnimationsStartWhenAllSpritesHaveLoaded) {
    auto prefab = ParseSourceJson("film", R"({ "name": "film", "components": [
        { "AnimatedImage": { "fps": 10, "delay": 1 } },
        { "LazyImageLoader": { "animImgNames": ["a.png", "b.png"] } } ] })");
    auto film = Instantiate(*BuildPrefab(*prefab, {}));
    auto image = film->Get<AnimatedImage>();
    auto shown = [&] { return image->GetSprite()->texture; };
    EXPECT_NE(shown(), a);
    stage.Frame(0);
    struct Case {
        float seconds;  // since the last case
        Ref<Texture> texture;
    };
    for (auto& [seconds, texture] : {Case{0.05f, a}, {0.1f, b}, {1, b}, {0.1f, a}}) {
        stage.Frame(seconds);
        EXPECT_EQ(shown(), texture);
    }
    image->isPlayOnce = true;
    stage.Run(1.2f);
    EXPECT_FALSE(image->IsEnabled());
    EXPECT_EQ(stage.uses, 2);
    DestroyNow(film);
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(LazyLoadTest, LoadsSpritesAndFontsForOtherObjects) {
    auto smiles = SceneObject::CreateTemplate("smiles", false);
    smiles->Add<ImageFont>()->SetSymbolData({{Sprite::Whole(b), ":)"}});
    stage.Serve("smiles.prefab", smiles);
    auto prefab = ParseSourceJson("card", R"({ "name": "card",
        "components": [ { "LazyImageLoader": { "spriteName": "a.png", "image": "face",
            "neddSetNativeSize": true, "needSetFillAmmount": 0.25,
            "imgFontName": "smiles.prefab", "advTxt": "words" } } ],
        "children": [ { "name": "face", "components": [ { "Image": {} } ] },
                      { "name": "words", "components": [ { "AdvancedText": {} } ] } ] })");
    auto card = Instantiate(*BuildPrefab(*prefab, {}));
    auto face = card->Find("face")->Get<Image>();
    stage.Frame(0);
    EXPECT_EQ(face->GetSprite()->texture, a);
    EXPECT_EQ(face->GetFillAmount(), 0.25f);
    EXPECT_TRUE(Near(face->Owner()->GetRect()->SizeDelta(), Vec2(8, 4)));
    EXPECT_TRUE(card->Find("words")->Get<AdvancedText>()->HasImageFont());
    card->Get<LazyImageLoader>()->SetSpriteName("b.png");
    stage.Frame(0);
    EXPECT_EQ(face->GetSprite()->texture, b);
    card->Get<LazyImageLoader>()->SetSpriteName("smiles.prefab");
    stage.Frame(0);
    ASSERT_TRUE(face->GetSprite()) << "without a sprite, the image would be a white box";
    EXPECT_EQ(face->GetSprite()->texture, Texture::Transparent());
    EXPECT_EQ(stage.uses, 2);
    DestroyNow(card);
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(LazyLoadTest, LabelsUseTheirFontWhenItHasLoaded) {
    auto typewriter = Font::Read("typewriter", Font::Find("monospace"));
    stage.Serve("typewriter.ttf", typewriter);
    auto label = object->Add<LazyLoadText>();
    label->SetFontName("typewriter.ttf");
    EXPECT_FALSE(label->GetFont());
    stage.Frame();
    EXPECT_EQ(label->GetFont(), typewriter);
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(label->GetFont(), typewriter);
    DestroyNow(object);
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(LazyLoadTest, ReleasesAssetsThatLoadAfterItWasDisabled) {
    auto image = object->Add<LazyLoadImage>();
    image->SetSpriteName("a.png");
    object->SetActive(false);
    stage.Frame();
    EXPECT_EQ(stage.uses, 0);
}

}  // namespace
