// The modes of searches: fog, darkness, reversed names, one item many times.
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
    const std::pair<int64_t, const char*> rooms[]{{10101, ""},
                                                  {10102, "ready.fog"},
                                                  {10103, "ready.dark"},
                                                  {10104, "ready.many"},
                                                  {10105, "ready.mirrored"}};
    for (auto& [scene, text] : rooms) {
        stage.ChooseTeam(scene);
        stage.Tap("UI_start_1", "Button_action");
        stage.WaitFor("UI_sence_ready");
        ASSERT_TRUE(stage.Until([&] { return stage.Find("UI_sence_ready", "UI_youxikaishi")->IsActive(); }));
        auto label = stage.Find("UI_sence_ready", "Image:Text_how");
        auto said = label->IsActive() ? label->Get<Text>()->GetText() : "";
        EXPECT_EQ(said, *text ? LocalizeModule::GetString(text) : "") << scene;
        stage.WaitUntilGone("UI_sence_ready");
        stage.Leave();
    }
}

TEST(Search, FogClearsWhereThePlayerSwipesAndIsSwitchedOffByASkill) {
    SearchStage stage;
    stage.Enter(10102);
    auto blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    EXPECT_TRUE(blur->IsApply && blur->masked);
    Weak<Texture> mask = ScreenDrawer::instance()->DrawingTexture();
    EXPECT_EQ(blur->m_MaskTexture, mask);
    EXPECT_EQ(ScreenDrawer::instance()->Owner()->ChildCount(), 0u);
    stage.Press({300, 300});
    stage.Move({700, 300}, 0.5f);
    stage.Release();
    EXPECT_EQ(ScreenDrawer::instance()->Owner()->ChildCount(), 1u);

    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(blur->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_NE(blur->m_MaskTexture, mask);
    EXPECT_EQ(blur->m_MaskTexture, ScreenDrawer::instance()->DrawingTexture());

    // The next scene has no fog.
    stage.Leave();
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(true);
    blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    EXPECT_FALSE(blur->masked);
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(false);
    EXPECT_FALSE(blur->IsApply);
}

TEST(Search, FogReturnsAfterTheLongestOfSeveralSkills) {
    SearchStage stage;
    stage.Enter(10102);
    auto isClear = [] { return !CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply; };
    constexpr int64_t lensCloth = 105, officersLight = 501;
    auto cloth = GameSkillFactory::CreateSkill(lensCloth, {}),
         officer = GameSkillFactory::CreateSkill(officersLight, {});
    auto seconds = [](int64_t skill) { return static_cast<float>(ConfSkill::Get(skill)->gain); };
    ASSERT_LT(seconds(officersLight), seconds(lensCloth));
    officer->OnStart();
    stage.Run(2);
    cloth->OnStart();
    stage.Run(seconds(officersLight));
    EXPECT_TRUE(isClear()) << "only the shorter skill has ended";
    MainGameEvents::OnGameStatusChange(GameStatus::PAUSE);
    stage.Run(30);
    MainGameEvents::OnGameStatusChange(GameStatus::GAMING);
    EXPECT_TRUE(isClear()) << "the pause doesn't count";
    stage.Run(seconds(lensCloth) - seconds(officersLight) + 1);
    EXPECT_FALSE(isClear());
}

TEST(Search, DarknessUsesTheTorchAsItsMaskAndIsSwitchedOffByASkill) {
    SearchStage stage;
    stage.Enter(10103);
    auto darkness = CameraManager::GetPostFX<DarkSceneWithMask>(EffectType::DarkSceneWithMask);
    EXPECT_TRUE(darkness->IsApply);
    EXPECT_EQ(darkness->maskTex, ScreenDrawer::instance()->DrawingTexture());
    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(darkness->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(darkness->IsApply);
    EXPECT_EQ(darkness->maskTex, ScreenDrawer::instance()->DrawingTexture());
}

TEST(Search, InOneItemMultipleTimeUnlistedItemsCanBeFoundToo) {
    SearchStage stage;
    stage.Enter(10104);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind(nullptr, [&](float, const Vec2&) { ++misses; });
    auto all = MainGameEvents::GetSceneTaskItemEntityList();
    ASSERT_GT(all.size(), 6u);
    for (size_t left = all.size(); left-- > 0;) {
        auto& last = static_cast<SceneItemEntity&>(*all[left]);
        auto at = LookFor(stage, last);
        ASSERT_TRUE(at);
        stage.TapAt(*at);
        EXPECT_TRUE(MainGameEvents::IsSceneItemFound(last.EntityId));
        if (left != all.size() - 2) continue;
        stage.Run(3);
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), 6u);
        auto heap = stage.CentreOf(*stage.Find("UI_sence_1", "Panel_3"));
        for (int slot = 0; slot < 6; ++slot) {
            auto chip = "Container[" + std::to_string(slot) + "]";
            EXPECT_THAT(stage.Text("UI_sence_1", chip + ":Text"), testing::HasSubstr("2\u00a0/"));
            EXPECT_LT(glm::distance(stage.CentreOf(*stage.Find("UI_sence_1", chip)), heap), 30);
        }
    }
    EXPECT_EQ(misses, 0);
    stage.WaitFor("UI_sence_win");
}

TEST(Search, RevertingNamesAgainReversesNone) {
    SearchStage stage;
    stage.Enter(10105);
    auto plainNames = [&] {
        int plain = 0, slot = 0;
        for (auto& item : MainGameEvents::GetCurrentFindingEntities()) {
            auto name = LocalizeModule::GetString(Confexhibit::Get(item->ItemInfo()->itemID)->name);
            plain += stage.Text("UI_sence_1", "Panel_2:Image_" + std::to_string(++slot) + ":Text") == name;
        }
        return plain;
    };
    for (int plain : {0, 3, 6, 6}) {
        EXPECT_EQ(plainNames(), plain);
        MainGameEvents::RevertItemNameToNormal(3);
    }
}

TEST(Search, RevertingANameKeepsTheCountBehindIt) {
    SearchStage stage;
    constexpr int64_t many = 10104;
    const_cast<ConfScene*>(ConfScene::Get(many))->playMode = 2100;
    stage.Enter(many);
    auto thing = MainGameEvents::GetCurrentFindingEntities().front()->ItemInfo()->itemID;
    auto name = LocalizeModule::GetString(Confexhibit::Get(thing)->name);
    auto reading = [&](const std::string& text) {
        int slots = 0;
        for (int slot = 0; slot < 6; ++slot)
            slots +=
                stage.Text("UI_sence_1", "Container[" + std::to_string(slot) + "]:Text").starts_with(text);
        return slots;
    };
    MainGameEvents::RevertItemNameToNormal(6);
    EXPECT_EQ(reading(name + "  0"), 6);
    FindItem(stage);
    stage.Run(3);
    EXPECT_EQ(reading(name + "  1"), 5) << "the newly listed item has a reversed name";
}

TEST(Search, ItemNamesFitOneLineInBothLanguages) {
    SearchStage stage;
    stage.Enter(10105);
    auto label = stage.Find("UI_sence_1", "Panel_2:Image_1:Text")->Get<Text>();
    for (auto* exhibit : Confexhibit::Array())
        for (auto& text : InEachLanguage(exhibit->name)) {
            EXPECT_LE(label->WidthOf(text), label->Owner()->GetRect()->Size().x) << text;
            EXPECT_GE(ToCodePoints(text).size(), 3u) << text << " is too short to be reversed";
        }
}

TEST(Search, ASkillAllowedDuringAPauseStartsAfterIt) {
    SearchStage stage;
    stage.Enter(10102);
    stage.Run(1);
    auto isClear = [] { return !CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply; };
    constexpr int64_t cloth = 5;
    auto* skill = ConfSkill::Get(ConfProp::Get(cloth)->skillId);
    int rested = 0;
    Skill_Event::OnSkillCDOver += Bind(nullptr, [&](int64_t) { ++rested; });
    MainGameEvents::SetSearchPaused(PauseReason::PLAYER, true);
    SCSkillEmitResponse reply;
    reply.set_propid(cloth);
    reply.set_skillid(skill->id);
    reply.set_result(1);
    Receive(reply);
    stage.Run(60);
    EXPECT_EQ(rested, 0);
    MainGameEvents::SetSearchPaused(PauseReason::PLAYER, false);
    auto clear = static_cast<float>(skill->gain), rest = static_cast<float>(skill->cd);
    ASSERT_GT(rest, clear);
    stage.Run(clear - 1);
    EXPECT_TRUE(isClear());
    stage.Run(2);
    EXPECT_FALSE(isClear());
    EXPECT_EQ(rested, 0);
    stage.Run(rest - clear);
    EXPECT_EQ(rested, 1);
}
