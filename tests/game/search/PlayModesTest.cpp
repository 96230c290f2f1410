// The play modes of searches: fog, darkness, reversed names, and many items of the same kind.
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

TEST(Search, TheReadyWindowExplainsTheMode) {
    SearchStage stage;
    const std::pair<int64_t, const char*> scenes[]{{normalScene, /*textKey=*/""},
                                                   {foggyScene, "ready.fog"},
                                                   {darkScene, "ready.dark"},
                                                   {repeatedItemScene, "ready.many"},
                                                   {reversedNamesScene, "ready.mirrored"}};
    for (auto& [scene, textKey] : scenes) {
        stage.ChooseTeam(scene);
        stage.Tap(entryPanel, startButton);
        stage.WaitFor("UI_sence_ready");
        // The text appears together with the countdown, which is this effect.
        ASSERT_TRUE(stage.Until([&] { return stage.Find("UI_sence_ready", "UI_youxikaishi")->IsActive(); }));
        auto label = stage.Find("UI_sence_ready", "Image:Text_how");
        auto shownText = label->IsActive() ? label->Get<Text>()->GetText() : "";
        EXPECT_EQ(shownText, *textKey ? LocalizeModule::GetString(textKey) : "") << scene;
        stage.WaitUntilGone("UI_sence_ready");
        stage.Leave();
    }
}

TEST(Search, FogClearsWhereThePlayerSwipes) {
    SearchStage stage;
    stage.Enter(foggyScene);
    auto blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    EXPECT_TRUE(blur->IsApply && blur->masked);
    EXPECT_EQ(blur->m_MaskTexture, ScreenDrawer::instance()->DrawingTexture());
    auto countTrails = [] { return ScreenDrawer::instance()->Owner()->ChildCount(); };
    EXPECT_EQ(countTrails(), 0u);
    stage.Press({300, 300});
    stage.Move({700, 300}, 0.5f);
    stage.Release();
    EXPECT_EQ(countTrails(), 1u);
}

// Some skills raise the event EnableSceneSpecialEffect, to switch the fog off for a while.
TEST(Search, ASkillCanSwitchTheFogOff) {
    SearchStage stage;
    stage.Enter(foggyScene);
    auto blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    Weak<Texture> mask = ScreenDrawer::instance()->DrawingTexture();
    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(blur->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(blur->IsApply);
    // ScreenDrawer creates a new texture each time the fog returns.
    EXPECT_NE(blur->m_MaskTexture, mask);
    EXPECT_EQ(blur->m_MaskTexture, ScreenDrawer::instance()->DrawingTexture());
}

TEST(Search, FogLeavesNoMaskInTheCity) {
    SearchStage stage;
    stage.Enter(foggyScene);
    stage.Leave();
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(true);  // as windows do
    auto blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    EXPECT_FALSE(blur->masked) << "a window must blur the whole city";
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(false);
    EXPECT_FALSE(blur->IsApply);
}

TEST(Search, FogReturnsAfterTheLongestOfSeveralSkills) {
    SearchStage stage;
    stage.Enter(foggyScene);
    auto isClear = [] { return !CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply; };
    // Both skills switch the fog off. The first is that of a prop, the lens cloth.
    constexpr int64_t clothSkill = 105, officerSkill = 501;
    auto cloth = GameSkillFactory::CreateSkill(clothSkill, {}),
         officer = GameSkillFactory::CreateSkill(officerSkill, {});
    auto seconds = [](int64_t skill) { return static_cast<float>(ConfSkill::Get(skill)->gain); };
    ASSERT_LT(seconds(officerSkill), seconds(clothSkill));
    officer->OnStart();
    stage.WaitSeconds(2);
    cloth->OnStart();
    stage.WaitSeconds(seconds(officerSkill));
    EXPECT_TRUE(isClear()) << "must stay clear until the longer skill ends";
    MainGameEvents::OnGameStatusChange(GameStatus::PAUSE);
    stage.WaitSeconds(30);
    MainGameEvents::OnGameStatusChange(GameStatus::GAMING);
    EXPECT_TRUE(isClear()) << "the pause must not count";
    stage.WaitSeconds(seconds(clothSkill) - seconds(officerSkill) + 1);
    EXPECT_FALSE(isClear());
}

// In dark scenes, ScreenDrawer draws the light of the player's torch into its texture.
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
    ASSERT_GT(all.size(), 6u);
    // The first six items are listed, so start with the last one.
    for (size_t i = all.size(); i-- > 0;) {
        auto& item = static_cast<SceneItemEntity&>(*all[i]);
        auto at = BringIntoView(stage, item);
        ASSERT_TRUE(at);
        stage.TapAt(*at);
        EXPECT_TRUE(MainGameEvents::IsSceneItemFound(item.EntityId));
        bool isSecondFind = i == all.size() - 2;
        if (!isSecondFind) continue;
        stage.WaitSeconds(3);
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), 6u);
        auto listCentre = stage.CentreOf(*stage.Find(hud, "Panel_3"));
        for (int slot = 0; slot < 6; ++slot) {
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

// This scene lists the items' names with reversed letters. RevertItemNameToNormal() makes them readable.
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

TEST(Search, RestoringANameKeepsTheCountBehindIt) {
    SearchStage stage;
    constexpr int32_t reversedNamesAndRepeatedItem = 2100;  // a playMode: one digit for each rule
    const_cast<ConfScene*>(ConfScene::Get(repeatedItemScene))->playMode = reversedNamesAndRepeatedItem;
    stage.Enter(repeatedItemScene);
    auto item = MainGameEvents::GetCurrentFindingEntities().front()->ItemInfo()->itemID;
    auto name = LocalizeModule::GetString(Confexhibit::Get(item)->name);
    auto countNamesWith = [&](const std::string& text) {
        int slots = 0;
        for (int slot = 0; slot < 6; ++slot)
            slots += stage.Text(hud, "Container[" + std::to_string(slot) + "]:Text").starts_with(text);
        return slots;
    };
    MainGameEvents::RevertItemNameToNormal(6);
    // The number of found items follows after two spaces.
    EXPECT_EQ(countNamesWith(name + "  0"), 6);
    FindItem(stage);
    stage.WaitSeconds(3);
    EXPECT_EQ(countNamesWith(name + "  1"), 5) << "the newly listed item must have a reversed name";
}

TEST(Search, ItemNamesFitOneLineAndAreLongEnoughToBeReversed) {
    SearchStage stage;
    stage.Enter(reversedNamesScene);
    auto label = stage.Find(hud, "Panel_2:Image_1:Text")->Get<Text>();
    for (auto* exhibit : Confexhibit::Array())
        for (auto& text : InEachLanguage(exhibit->name)) {
            EXPECT_LE(label->WidthOf(text), label->Owner()->GetRect()->Size().x) << text;
            EXPECT_GE(ToCodePoints(text).size(), 3u) << text << " is too short to be reversed";
        }
}

TEST(Search, ASkillThatTheServerAllowsDuringAPauseStartsAfterIt) {
    SearchStage stage;
    stage.Enter(foggyScene);
    stage.WaitSeconds(1);
    auto isClear = [] { return !CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply; };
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
    auto clearSeconds = static_cast<float>(skill->gain), coolDown = static_cast<float>(skill->cd);
    ASSERT_GT(coolDown, clearSeconds);
    stage.WaitSeconds(clearSeconds - 1);
    EXPECT_TRUE(isClear());
    stage.WaitSeconds(2);
    EXPECT_FALSE(isClear());
    EXPECT_EQ(coolDownsEnded, 0);
    stage.WaitSeconds(coolDown - clearSeconds);
    EXPECT_EQ(coolDownsEnded, 1);
}
