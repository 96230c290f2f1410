// The tutorial consists of guides, which belong to numbered groups. Each guide has steps. States of a guide:
//   running   Its preconditions hold, and its steps have started.
//   complete  All its steps are complete, or one of them has completed the whole guide early.
//   ended     All guides of its group are complete. Each of them has saved that the group is done.
//
// stage.Guide(id, group, steps, preconditions) adds a guide, and stage.Load() starts the guides. Functions of
// the stage for steps:
//   Mark(name, next steps)  records the name in stage.marks. Then the next steps start.
//   Wait(name, next steps)  waits for stage.Signal(name), which also records the name.
//   Step(type, parameters)  is any other step of the game, or a precondition.
// Each signal is stored as the status of a "node": None after Load(), Complete after Signal(). So a Wait()
// step that starts after its signal is complete at once.
#include <gmock/gmock.h>

#include "events/UIEvent.h"
#include "events/game/EnterEvents.h"
#include "game/guide/GuideStage.h"
#include "support/ErrorLines.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Guides : testing::Test {
    GuideStage stage;
    std::vector<int64_t> completed;  // guides, in order
    // Each guide that ends reports its nextId, or 0. Only the newcomer comic uses it, to find its next pages.
    std::vector<int64_t> nextIds;

    Guides() {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent = {};  // The guide's window isn't needed.
        UI_Guid_Event::OnGuidNewComplete += Bind([this](int64_t guide) { completed.push_back(guide); });
        UI_Guid_Event::OnGuidNewNext += Bind([this](int64_t nextId) { nextIds.push_back(nextId); });
    }
    // The player's progress has a bit for each group that is done. It is saved as text.
    static int32_t Progress(auto... groups) { return ((1 << groups) | ...); }
    static std::string Saved(auto... groups) { return std::to_string(Progress(groups...)); }

    bool IsDone(int32_t group) const { return GuidNewManager::Instance().GetProgressByIndex(group); }
    // A precondition: the other guide must be complete.
    int64_t AfterGuide(int64_t id) { return stage.Step("PreFuncId", {std::to_string(id)}); }
    void EndSession() { GuidNewGroups::Instance().Abandon(); }
};

TEST_F(Guides, RunTheirStepsDownTheTree) {
    auto c = stage.Mark("c"), d = stage.Mark("d");
    stage.Guide(1, /*group=*/4, {stage.Mark("a", {stage.Wait("go", {c, d})}), stage.Mark("b")});
    stage.Load(Progress(3));
    EXPECT_THAT(stage.marks, ElementsAre("a", "b"));
    EXPECT_THAT(stage.saved, IsEmpty());

    stage.Signal("go");
    EXPECT_THAT(stage.marks, ElementsAre("a", "b", "go", "c", "d"));
    EXPECT_THAT(stage.saved, ElementsAre(Saved(3, 4)));
    EXPECT_THAT(completed, ElementsAre(1));
}

TEST_F(Guides, OfOneGroupEndTogether) {
    // Like stage.Guide(1, 3, {stage.Wait("first")}), but with a nextId.
    stage.Add(ConfGuidNew{.id = 1,
                          .nextId = 2,  // doesn't start guide 2
                          .groupId = 3,
                          .type = Guid_Click,
                          .funcFinsh = true,  // complete when all steps are
                          .funcIds = {stage.Wait("first")}});
    stage.Guide(2, 3, {stage.Wait("second")});
    stage.Guide(3, 5, {stage.Mark("after")}, {AfterGuide(1)});
    stage.Load();
    stage.Signal("first");  // completes guide 1, so that guide 3 starts
    EXPECT_THAT(completed, ElementsAre(1, 3)) << "guide 3 must wait only for guide 1, not for its group";
    EXPECT_FALSE(IsDone(3)) << "guide 2 isn't complete yet";
    EXPECT_THAT(stage.saved, ElementsAre(Saved(5)));
    GuidNewGroups::Instance().ReLoadGuid();  // resets the guides that are running
    stage.TryToStartGuides();
    EXPECT_THAT(completed, ElementsAre(1, 3)) << "a complete guide must not start again";

    stage.Signal("second");  // Now guides 1 and 2 end.
    EXPECT_THAT(stage.saved, ElementsAre(Saved(5), Saved(3, 5), Saved(3, 5)));
    EXPECT_THAT(nextIds, ElementsAre(0, 2, 0)) << "guide 3 ended first, then guides 1 and 2";
}

// Guide 1 completes during Load(), before guide 3 of the same group has been created. If the group ended
// then, guide 3 would be left out.
TEST_F(Guides, EndTheirGroupOnlyWhenAllAreLoaded) {
    stage.Guide(1, 3, {stage.Mark("a")});
    stage.Guide(2, 4, {stage.Wait("go")});
    stage.Guide(3, 3, {stage.Mark("b")});
    stage.Load();
    EXPECT_THAT(stage.marks, ElementsAre("a", "b"));
    EXPECT_THAT(stage.saved, ElementsAre(Saved(3), Saved(3)));
    stage.Signal("go");
    EXPECT_THAT(stage.saved, ElementsAre(Saved(3), Saved(3), Saved(3, 4)));
}

TEST_F(Guides, OfGroupsThatAreDoneArentLoaded) {
    stage.Guide(1, 3, {stage.Mark("done")});
    stage.Guide(2, 4, {stage.Mark("new")});
    stage.Load(Progress(3));
    EXPECT_THAT(stage.marks, ElementsAre("new"));
    EndSession();
    stage.marks.clear();
    constexpr int32_t allGroups = (1 << 17) - 1;  // 0 to 16
    stage.Load(allGroups);
    EXPECT_THAT(stage.marks, IsEmpty());
}

// After a lost search, all guides of its group can start again, even complete ones. Steps of the first
// attempt that are still waiting go on, but must not complete the second attempt.
TEST_F(Guides, StartAgainAfterALostSearch) {
    stage.Guide(1, 3, {stage.Mark("other guide")});  // complete at once
    // Waits for the end of a search. A won search completes guide 2, even if its other steps are waiting.
    auto searchEnd = stage.Step("SceneFindComplete");
    auto more = stage.Wait("more", {stage.Mark("told")});
    stage.Guide(2, 3, {stage.Mark("search", {searchEnd}), stage.Wait("tip", {more})});
    stage.Load();
    UI_Guid_Event::OnFindSceneResult(/*isWon=*/false);
    stage.marks.clear();
    stage.Signal("tip");  // The first attempt now waits for "more".
    EXPECT_THAT(stage.marks, ElementsAre("tip"));

    auto& nodes = GuidNewNodeManager::Instance();
    nodes.SetNodeStatus("tip", NodeStatus::None);  // Takes the signal back: the second attempt must wait.
    stage.marks.clear();
    stage.TryToStartGuides();
    EXPECT_THAT(stage.marks, ElementsAre("other guide", "search"));
    stage.Signal("more");  // This only continues the first attempt.
    EXPECT_THAT(stage.saved, IsEmpty());
    stage.marks.clear();
    stage.Signal("tip");  // The second attempt needn't wait for "more", as that signal is stored.
    EXPECT_THAT(stage.marks, ElementsAre("tip", "told"));
    UI_Guid_Event::OnFindSceneResult(/*isWon=*/true);
    EXPECT_THAT(stage.saved, ElementsAre(Saved(3), Saved(3)));
}

TEST_F(Guides, EndWithTheSession) {
    // When the session ends, these steps are waiting for a signal, a delay and a window.
    stage.Guide(1, 3,
                {stage.Wait("go"), stage.Step("DelayTime", {"1"}), stage.Step("FuncFrameOpen", {"none"})});
    // Steps in initFuncIds start before the guide itself. Without funcFinsh, the guide stays running when all
    // its steps are complete.
    stage.Add(ConfGuidNew{.id = 2,
                          .groupId = 4,
                          .type = Guid_Click,
                          .initFuncIds = {stage.Wait("go", {stage.Mark("init")})},
                          .funcIds = {stage.Step("DelayTime", {"0"})}});
    stage.Load();
    int cleared = 0, officerLimit = -1;
    UI_Guid_Event::OnClearGuid += stage.CountCalls(cleared);
    UIEvents::UI_Enter_Event::OnLimitPoliceNum += Bind([&](int32_t limit) { officerLimit = limit; });
    auto& nodes = GuidNewNodeManager::Instance();
    nodes.first_delta_pos = 1;      // as if a step had moved the officers' carousel
    nodes.sceneShowResult = false;  // as if a step had held back the rewards of a search
    int objectsBefore = Platform::Object::objectCount;

    EndSession();
    EXPECT_EQ(cleared, 1);
    EXPECT_EQ(officerLimit, 0) << "0 means no limit";
    EXPECT_EQ(nodes.first_delta_pos, 0);
    EXPECT_TRUE(nodes.sceneShowResult);
    EXPECT_EQ(nodes.GetNodeStatus("go"), NodeStatus::Complete) << "the default of deleted nodes";

    // Another player logs in, who has only completed group 0.
    GuidNewManager::Instance().SyncProgress(Progress(0));
    stage.marks.clear();
    stage.Signal("go");
    stage.WaitSeconds(2);  // longer than the delays of the old steps
    EXPECT_THAT(stage.marks, ElementsAre("go")) << "the signal must not continue any step";
    EXPECT_THAT(stage.saved, IsEmpty());
    EXPECT_FALSE(IsDone(3));
    EXPECT_LT(Platform::Object::objectCount, objectsBefore) << "the old guides must be deleted";
}

TEST_F(Guides, SkipInvalidGuidesAndSteps) {
    ExpectErrorLine("funcId error 77");
    ExpectErrorLine("funcName error Dance");
    ExpectErrorLine("DelayTime 1002");  // Step() counts the ids from 1001.
    stage.Guide(1, 3, {77, stage.Step("Dance"), stage.Step("DelayTime", {"soon"}), stage.Mark("a")});
    ExpectErrorLine("PrefuncName error DelayTime");  // This is a step, not a precondition.
    ExpectErrorLine("guid 2 is left out");
    stage.Guide(2, 4, {stage.Mark("never")}, {stage.Step("DelayTime", {"0"})});
    ExpectErrorLine("PreFuncId");  // There is no guide 99.
    ExpectErrorLine("guid 3 is left out");
    stage.Guide(3, 5, {stage.Mark("never")}, {AfterGuide(99)});
    ExpectErrorLine("guid 4 has the unknown type 3");
    stage.Add(ConfGuidNew{.id = 4, .groupId = 6, .type = 3, .funcIds = {stage.Mark("never")}});
    stage.Guide(5, 7, {stage.Mark("b")});
    stage.Load();
    EXPECT_THAT(stage.marks, ElementsAre("a", "b"));
    EXPECT_THAT(stage.saved, ElementsAre(Saved(3), Saved(3, 7)));
}

}  // namespace
