// The play modes of searches. In a search the player looks for hidden items, some of which the HUD lists by
// name. Most modes make this harder: fog, darkness, reversed names, or many items of the same kind. Props,
// such as a lens cloth, and officers help the player: they have skills.
//
// SearchStage runs the whole client. Enter() starts a search, and Leave() returns to the city.
#include <gmock/gmock.h>

#include "client/services/LocalizeModule.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "effects/BlurEffects.h"
#include "events/UIEvent.h"
#include "events/game/MainGameEvents.h"
#include "events/game/SkillEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameSceneBase.h"
#include "game/search/GameSkills.h"
#include "game/search/ScreenDrawer.h"
#include "game/search/SearchNames.h"
#include "main/FindItem.h"
#include "platform/canvas/Text.h"
#include "support/Receive.h"
#include "support/SearchStage.h"
#include "support/Texts.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

constexpr int listLength = 6;  // the number of items that the HUD lists at a time

// The effect that draws fog: it blurs the view, except where its mask is white. ScreenDrawer draws the
// player's swipes into this mask, to wipe the fog away.
static Weak<BlurWithMask> Fog() { return CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask); }

TEST(Search, TheReadyWindowExplainsTheMode) {
    SearchStage stage;
    const std::string readyWindow = "UI_sence_ready";
    const std::pair<int64_t, const char*> scenes[]{{normalScene, /*textKey=*/""},
                                                   {foggyScene, "ready.fog"},
                                                   {darkScene, "ready.dark"},
                                                   {repeatedItemScene, "ready.many"},
                                                   {reversedNamesScene, "ready.mirrored"}};
    for (auto& [scene, textKey] : scenes) {
        stage.ChooseTeam(scene);
        stage.Tap(entryPanel, startButton);
        stage.WaitFor(readyWindow);
        // The text appears together with the countdown, the effect UI_youxikaishi.
        ASSERT_TRUE(stage.Until([&] { return stage.Find(readyWindow, "UI_youxikaishi")->IsActive(); }));
        auto label = stage.Find(readyWindow, "Image:Text_how");
        auto shownText = label->IsActive() ? label->Get<Text>()->GetText() : "";
        EXPECT_EQ(shownText, *textKey ? LocalizeModule::GetString(textKey) : "") << scene;
        stage.WaitUntilGone(readyWindow);
        stage.Leave();
    }
}

TEST(Search, FogClearsWhereThePlayerSwipes) {
    SearchStage stage;
    stage.Enter(foggyScene);
    EXPECT_TRUE(Fog()->IsApply && Fog()->masked);
    EXPECT_EQ(Fog()->m_MaskTexture, ScreenDrawer::instance()->DrawingTexture());
    // ScreenDrawer adds a child object for the trail of each swipe.
    auto countTrails = [] { return ScreenDrawer::instance()->Owner()->ChildCount(); };
    EXPECT_EQ(countTrails(), 0u);
    stage.Press({300, 300});
    stage.Move({700, 300}, /*seconds=*/0.5f);
    stage.Release();
    EXPECT_EQ(countTrails(), 1u);
}

// Some skills raise the event EnableSceneSpecialEffect, to switch the fog off for a while.
TEST(Search, ASkillCanSwitchTheFogOff) {
    SearchStage stage;
    stage.Enter(foggyScene);
    Weak<Texture> firstMask = ScreenDrawer::instance()->DrawingTexture();
    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(Fog()->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(Fog()->IsApply);
    // ScreenDrawer creates a new texture each time the fog returns.
    EXPECT_NE(Fog()->m_MaskTexture, firstMask);
    EXPECT_EQ(Fog()->m_MaskTexture, ScreenDrawer::instance()->DrawingTexture());
}

// In the city, windows blur the view behind them with the same effect that draws the fog.
TEST(Search, WindowsBlurTheWholeViewAfterAFoggySearch) {
    SearchStage stage;
    stage.Enter(foggyScene);
    stage.Leave();
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(true);
    EXPECT_FALSE(Fog()->masked) << "no part of the view may stay sharp";
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(false);
    EXPECT_FALSE(Fog()->IsApply);
}

TEST(Search, FogReturnsAfterTheLongestOfSeveralSkills) {
    SearchStage stage;
    stage.Enter(foggyScene);
    // Two skills that switch the fog off: that of a prop, the lens cloth, and that of an officer.
    constexpr int64_t clothSkill = 105, officerSkill = 501;
    auto cloth = GameSkillFactory::CreateSkill(clothSkill, {}),
         officer = GameSkillFactory::CreateSkill(officerSkill, {});
    auto secondsWithoutFog = [](int64_t skill) { return static_cast<float>(ConfSkill::Get(skill)->gain); };
    float clothSeconds = secondsWithoutFog(clothSkill), officerSeconds = secondsWithoutFog(officerSkill);
    ASSERT_LT(officerSeconds, clothSeconds);
    officer->OnStart();
    stage.WaitSeconds(2);
    cloth->OnStart();
    stage.WaitSeconds(officerSeconds);
    EXPECT_FALSE(Fog()->IsApply) << "the fog must stay off until the longer skill ends";
    MainGameEvents::SetSearchPaused(PauseReason::PLAYER, true);
    stage.WaitSeconds(30);
    MainGameEvents::SetSearchPaused(PauseReason::PLAYER, false);
    EXPECT_FALSE(Fog()->IsApply) << "the pause must not count";
    stage.WaitSeconds(clothSeconds - officerSeconds + 1);
    EXPECT_TRUE(Fog()->IsApply);
}

// In dark scenes the player has a torch. ScreenDrawer draws its light into the mask of the darkness.
TEST(Search, DarknessUsesTheTorchAsItsMask) {
    SearchStage stage;
    stage.Enter(darkScene);
    auto darkness = CameraManager::GetPostFX<DarkSceneWithMask>(EffectType::DarkSceneWithMask);
    EXPECT_TRUE(darkness->IsApply);
    EXPECT_EQ(darkness->maskTex, ScreenDrawer::instance()->DrawingTexture());
    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(darkness->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(darkness->IsApply);
    EXPECT_EQ(darkness->maskTex, ScreenDrawer::instance()->DrawingTexture());
}

TEST(Search, UnlistedItemsCanBeFoundTooIfAllItemsAreOfOneKind) {
    SearchStage stage;
    stage.Enter(repeatedItemScene);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind([&](float, const Vec2&) { ++misses; });
    auto all = MainGameEvents::GetSceneTaskItemEntityList();
    ASSERT_GT(std::ssize(all), listLength);
    // The first items of `all` are listed, so start with the last one.
    for (size_t i = all.size(); i-- > 0;) {
        auto& item = static_cast<SceneItemEntity&>(*all[i]);
        auto at = BringIntoView(stage, item);  // the point where a tap hits the item
        ASSERT_TRUE(at);
        stage.TapAt(*at);
        EXPECT_TRUE(MainGameEvents::IsSceneItemFound(item.EntityId));
        bool isSecondFind = i == all.size() - 2;
        if (!isSecondFind) continue;
        stage.WaitSeconds(3);  // until two other items have been listed
        EXPECT_EQ(std::ssize(MainGameEvents::GetCurrentFindingEntities()), listLength);
        auto listCentre = stage.CentreOf(*stage.Find(hud, "Panel_3"));
        for (int slot = 0; slot < listLength; ++slot) {
            auto name = "Container[" + std::to_string(slot) + "]";
            // "2 / 11": two of eleven items were found. \u00a0 is a non-breaking space.
            EXPECT_THAT(stage.Text(hud, name + ":Text"), testing::HasSubstr("2\u00a0/"));
            EXPECT_LT(glm::distance(stage.CentreOf(*stage.Find(hud, name)), listCentre), 30)
                << "all names are equal, so they must be shown at the same position";
        }
    }
    EXPECT_EQ(misses, 0);
    stage.WaitFor(resultWindow);
}

// reversedNamesScene lists the names with reversed letters. RevertItemNameToNormal() makes them readable.
TEST(Search, RestoredNamesAreNeverReversedAgain) {
    SearchStage stage;
    stage.Enter(reversedNamesScene);
    auto countNormalNames = [&] {
        int normal = 0, slot = 0;
        for (auto& item : MainGameEvents::GetCurrentFindingEntities()) {
            auto name = LocalizeModule::GetString(Confexhibit::Get(item->ItemInfo()->itemID)->name);
            normal += stage.Text(hud, "Panel_2:Image_" + std::to_string(++slot) + ":Text") == name;
        }
        return normal;
    };
    // Six reversed names are listed. Each call restores up to three.
    for (int expectedCount : {0, 3, 6, 6}) {
        EXPECT_EQ(countNormalNames(), expectedCount);
        MainGameEvents::RevertItemNameToNormal(3);
    }
}

// If all items are of one kind, the list shows the number of found items after each name.
TEST(Search, RestoringANameKeepsTheNumberAfterIt) {
    SearchStage stage;
    constexpr int32_t reversedNames = 2000, repeatedItem = 100;  // Each digit of a playMode is a rule.
    const_cast<ConfScene*>(ConfScene::Get(repeatedItemScene))->playMode = reversedNames + repeatedItem;
    stage.Enter(repeatedItemScene);
    auto item = MainGameEvents::GetCurrentFindingEntities().front()->ItemInfo()->itemID;
    auto name = LocalizeModule::GetString(Confexhibit::Get(item)->name);
    auto countNamesWith = [&](const std::string& text) {
        int slots = 0;
        for (int slot = 0; slot < listLength; ++slot)
            slots += stage.Text(hud, "Container[" + std::to_string(slot) + "]:Text").starts_with(text);
        return slots;
    };
    MainGameEvents::RevertItemNameToNormal(listLength);
    EXPECT_EQ(countNamesWith(name + "  0"), listLength);
    FindItem(stage);
    stage.WaitSeconds(3);  // until another item takes its place in the list, with a reversed name
    EXPECT_EQ(countNamesWith(name + "  1"), listLength - 1);
}

TEST(Search, ItemNamesFitOneLineAndAreLongEnoughToBeReversed) {
    SearchStage stage;
    stage.Enter(reversedNamesScene);
    auto label = stage.Find(hud, "Panel_2:Image_1:Text")->Get<Text>();  // the first listed name
    for (auto* exhibit : Confexhibit::Array())
        for (auto& text : InEachLanguage(exhibit->name)) {
            EXPECT_LE(label->WidthOf(text), label->Owner()->GetRect()->Size().x) << text;
            EXPECT_GE(ToCodePoints(text).size(), 3u) << text << " is easy to read even if it is reversed";
        }
}

TEST(Search, ASkillThatTheServerAllowsDuringAPauseStartsAfterIt) {
    SearchStage stage;
    stage.Enter(foggyScene);
    stage.WaitSeconds(1);
    constexpr int64_t lensCloth = 5;  // a prop that switches the fog off
    auto* skill = ConfSkill::Get(ConfProp::Get(lensCloth)->skillId);
    int coolDownsEnded = 0;
    Skill_Event::OnSkillCDOver += Bind([&](int64_t) { ++coolDownsEnded; });
    MainGameEvents::SetSearchPaused(PauseReason::PLAYER, true);
    SCSkillEmitResponse reply;  // The server allows the prop.
    reply.set_propid(lensCloth);
    reply.set_skillid(skill->id);
    reply.set_result(1);
    Receive(reply);
    stage.WaitSeconds(60);
    EXPECT_EQ(coolDownsEnded, 0);
    MainGameEvents::SetSearchPaused(PauseReason::PLAYER, false);
    auto secondsWithoutFog = static_cast<float>(skill->gain), coolDown = static_cast<float>(skill->cd);
    ASSERT_GT(coolDown, secondsWithoutFog);
    stage.WaitSeconds(secondsWithoutFog - 1);
    EXPECT_FALSE(Fog()->IsApply);
    stage.WaitSeconds(2);
    EXPECT_TRUE(Fog()->IsApply);
    EXPECT_EQ(coolDownsEnded, 0);
    stage.WaitSeconds(coolDown - secondsWithoutFog);
    EXPECT_EQ(coolDownsEnded, 1);
}
