#include "platform/assets/Prefab.h"

#include <gtest/gtest.h>

#include <map>

#include "platform/Asset.h"
#include "platform/Curve.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

enum class Mood { Calm, Angry };
constexpr std::array<const char*, 2> NamesOf(Mood) { return {"calm", "angry"}; }

// A component with fields of many kinds.
struct Suspect : Component {
    std::string alias = "default";
    int height = 170;
    Mood mood = Mood::Calm;
    Colour coat{1, 1, 1, 1};
    LayerMask seenOn;
    Curve pulse;
    Weak<SceneObject> hideout;
    Weak<Suspect> partner;
    Ref<TextAsset> letter;
    std::vector<Vec2> steps;

    void VisitFields(FieldVisitor& fields) override {
        fields("alias", alias);
        fields("height", height);
        fields("mood", mood);
        fields("coat", coat);
        fields("seenOn", seenOn);
        fields("pulse", pulse);
        fields("hideout", hideout);
        fields("partner", partner);
        fields("letter", letter);
        fields("steps", steps);
    }
};
REGISTER_COMPONENT(Suspect)

// Builds a prefab from JSON; null if the JSON is invalid. By default no assets are found.
Ref<SceneObject> Build(
    const std::string& json, const AssetFinder& find = [](auto&) { return Ref<Object>(); }) {
    auto file = ParseSourceJson("den.prefab", json);
    return file ? BuildPrefab(*file, find) : Ref<SceneObject>();
}

TEST(Prefab, FillsObjectsAndFields) {
    auto letter = Make<TextAsset>();
    auto den = Build(R"({ "name": "den", "tag": "sceneRoot", "layer": "UI", "active": false,
        "rect": { "sizeDelta": [520, 48], "anchorMin": [0, 0.5] }, "children": [
        { "name": "cellar", "children": [ { "name": "chest" } ] },
        { "name": "sofa", "components": [ { "Suspect": {
            "alias": "Red", "height": 181, "mood": "angry", "coat": "#ff000080", "seenOn": ["UI", 11],
            "pulse": { "keys": [ { "time": 1, "value": 2 } ] }, "steps": [[1, 2], [3, 4]],
            "hideout": "../cellar/chest", "partner": "../attic", "letter": "letter.txt" } } ] },
        { "name": "attic", "transform": { "position": [1, 2, 3] },
          "components": [ { "Suspect": {}, "enabled": false } ] } ] })",
                     [&](const std::string& name) { return name == "letter.txt" ? letter : Ref<Object>(); });

    EXPECT_EQ(den->Tag(), "sceneRoot");
    EXPECT_EQ(den->Layer(), LayerDefine::UIShowLayer);
    EXPECT_FALSE(den->IsActiveSelf());
    EXPECT_EQ(den->GetRect()->SizeDelta(), Vec2(520, 48));
    EXPECT_EQ(den->GetRect()->AnchorMax(), Vec2(0.5f)) << "a field that the JSON omits must keep its default";

    auto red = den->Find("sofa")->Get<Suspect>();
    EXPECT_EQ(red->alias, "Red");
    EXPECT_EQ(red->height, 181);
    EXPECT_EQ(red->mood, Mood::Angry);
    EXPECT_NEAR(red->coat.a, 0.5f, 0.01f);
    EXPECT_EQ(red->seenOn.bits, 1u << LayerDefine::UIShowLayer | 1u << 11);
    EXPECT_EQ(red->pulse.At(5), 2) << "a curve must keep its value after its last key";
    EXPECT_EQ(red->steps, (std::vector<Vec2>{{1, 2}, {3, 4}}));
    EXPECT_EQ(red->hideout, den->Find("cellar/chest"));
    EXPECT_EQ(red->partner, den->Find("attic")->Get<Suspect>());
    EXPECT_EQ(red->letter, letter);

    auto attic = den->Find("attic");
    EXPECT_FALSE(attic->GetRect()) << "\"transform\" must replace the rectangle";
    EXPECT_EQ(attic->GetTransform()->LocalPosition(), Vec3(1, 2, 3));
    EXPECT_FALSE(attic->Get<Suspect>()->IsEnabled());
    EXPECT_EQ(attic->Get<Suspect>()->alias, "default");
}

// Each error is logged once, and the rest is still built.
TEST(Prefab, LogsFileAndLineOfEachError) {
    struct {
        const char *field, *line;
    } const errors[]{
        {R"("hight": 1)", "den.prefab:3: Suspect has no field \"hight\""},
        {R"("height": "tall")", "den.prefab:3: expected a number"},
        {R"("mood": "sad")", "den.prefab:3: \"sad\" isn't an allowed value"},
        {R"("coat": "reddish")", "den.prefab:3: invalid colour \"reddish\""},
        {R"("seenOn": ["Moon"])", "den.prefab:3: unknown layer \"Moon\""},
        {R"("hideout": "../moon")", "den.prefab:3: no object or component of the right type at \"../moon\""},
        {R"("partner": "..")", "den.prefab:3: no object or component of the right type at \"..\""},
        {R"("letter": "lost.txt")", "den.prefab:3: unknown asset \"lost.txt\""},
        {R"("steps": [[1, 2, 3]])", "den.prefab:3: expected 2 numbers"},
    };
    for (auto& [field, line] : errors) {
        ExpectErrorLine(line);
        auto den =
            Build(std::string("{ \"name\": \"den\", \"children\": [ { \"name\": \"sofa\", \"components\": [\n"
                              "{ \"Suspect\": {\n") +
                  field + ",\n\"alias\": \"Red\" } } ] } ] }");
        EXPECT_EQ(den->Find("sofa")->Get<Suspect>()->alias, "Red") << field;
    }

    ExpectErrorLine("den.prefab:2: unknown component Suspekt");
    ExpectErrorLine("den.prefab:4: objects have no field \"colour\"");
    EXPECT_TRUE(Build("{ \"components\": [\n{ \"Suspekt\": {} },\n{ \"Suspect\": {} } ],\n\"colour\": 1 }")
                    ->Get<Suspect>());

    ExpectErrorLine("den.prefab:3: ");  // a syntax error, in the words of the JSON parser
    EXPECT_FALSE(Build("{ \"name\": \"den\",\n\"children\": [\n} ] }"));
}

// An object with "include" gets the content of another file. The fields next to it change the root object of
// that content, and "at" changes descendants, by path. Components can stand in the list "components" or
// directly next to the other fields.
TEST(Prefab, IncludesAreMergedWithTheFieldsNextToThem) {
    std::map<std::string, std::string> files{
        {"button.prefab", R"({ "name": "button", "rect": { "sizeDelta": [200, 60], "pivot": [0, 0] },
            "components": [ { "Suspect": { "alias": "button", "height": 9 } } ],
            "children": [ { "name": "label", "components": [ { "Suspect": { "alias": "?" }, "enabled": false } ] } ] })"},
        {"ok.prefab", R"({ "include": "button.prefab", "name": "ok",
            "at": { "label": { "Suspect": { "alias": "OK" } } } })"},
        {"endless.prefab", R"({ "name": "endless", "children": [ { "include": "endless.prefab" } ] })"},
    };
    auto read = [&](const std::string& name) {
        return files.contains(name) ? ParseSourceJson(name, files[name]) : std::nullopt;
    };
    auto file = ParseSourceJson("den.prefab", R"({ "name": "den", "children": [
        { "include": "ok.prefab", "rect": { "anchoredPosition": [7, 8] },
          "Suspect": { "height": 10 },
          "at": { "label": { "components": [ { "Suspect": { "height": 3 }, "enabled": true } ],
                             "children": [ { "name": "star" } ] } } },
        { "include": "endless.prefab",
          "at": { "moon": {} } },
        { "include": "moon.prefab" } ] })");

    ExpectErrorLine("endless.prefab:1: can't include \"endless.prefab\"");
    ExpectErrorLine("den.prefab:7: \"endless.prefab\" has no object \"moon\"");
    ExpectErrorLine("den.prefab:8: can't include \"moon.prefab\"");
    ResolveIncludes(*file, read);
    // The packing tool writes the merged file into a bundle, from which the game reads it.
    auto den = Build(file->Write());

    auto ok = den->Find("ok");
    EXPECT_EQ(ok->GetRect()->SizeDelta(), Vec2(200, 60));
    EXPECT_EQ(ok->GetRect()->AnchoredPosition(), Vec2(7, 8));
    ASSERT_EQ(ok->Components().size(), 1u) << "components of the same class must be merged";
    EXPECT_EQ(ok->Get<Suspect>()->alias, "button");
    EXPECT_EQ(ok->Get<Suspect>()->height, 10);
    auto label = ok->Find("label")->Get<Suspect>();
    EXPECT_EQ(label->alias, "OK");
    EXPECT_EQ(label->height, 3);
    EXPECT_TRUE(label->IsEnabled());
    EXPECT_TRUE(ok->Find("label/star"));
}

TEST(Prefab, BuildsRootsAndLightmapsOfScenes) {
    auto file = ParseSourceJson("Pier.scene", R"({ "lightmaps": ["dusk.png", "dawn.png"], "roots": [
        { "name": "boat", "transform": { "position": [0, 0, 5] } },
        { "name": "UIRoot", "rect": {}, "children": [ { "name": "window" } ] } ] })");
    ExpectErrorLine("Pier.scene:1: unknown lightmap \"dawn.png\"");
    auto scene = BuildScene(*file, [](const std::string& name) {
        return name == "dusk.png" ? Texture::Black() : Ref<Texture>();
    });
    ASSERT_EQ(scene.roots.size(), 2u);
    EXPECT_FALSE(scene.roots[0]->GetRect());
    EXPECT_TRUE(scene.roots[1]->Find("window")->GetRect()) << "must get the same kind as its parent";
    EXPECT_EQ(scene.lightmaps, std::vector{Texture::Black()});
}

TEST(Prefab, ComponentsAreDescribedForThePacker) {
    auto classes = DescribeComponents();
    auto* suspect = classes.Find("Suspect");
    ASSERT_TRUE(suspect);
    EXPECT_EQ(suspect->Find("alias")->TextOf("kind"), "text");
    EXPECT_EQ(suspect->Find("mood")->Find("names")->items[1].text, "angry");
    EXPECT_EQ(suspect->Find("steps")->Find("item")->TextOf("kind"), "floats");
    EXPECT_EQ(suspect->Find("pulse")->Find("fields")->Find("keys")->TextOf("kind"), "list");
    EXPECT_TRUE(classes.Find("rect")->Find("sizeDelta"));
}

}  // namespace
