// The guides of the tutorial, from loading to the saved progress. A complete guide ends once its whole group
// is complete. Each guide that ends saves the progress: a bit mask of the groups that are done, with 8 for
// group 3, 16 for group 4 and 32 for group 5.
//
// stage.Guide(id, group, steps, preconditions) sets funcFinsh: the guide is complete when all its steps are.
// The step Mark(name, next steps) records its name in stage.marks. Wait(name, next steps) ends after
// stage.Signal(name), which also records the name, and is remembered as the status of a "node".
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
    std::vector<int64_t> nextIds;    // nextId of each guide that has ended; 0 if it has none

    Guides() {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent = {};  // The guide's window isn't needed.
        UI_Guid_Event::OnGuidNewComplete += Bind([this](int64_t guide) { completed.push_back(guide); });
        UI_Guid_Event::OnGuidNewNext += Bind([this](int64_t guide) { nextIds.push_back(guide); });
    }
    bool IsDone(int32_t group) const { return GuidNewManager::Instance().GetProgressByIndex(group); }
};

TEST_F(Guides, RunTheirStepsDownTheTree) {
    auto c = stage.Mark("c"), d = stage.Mark("d");
    stage.Guide(1, 4, {stage.Mark("a", {stage.Wait("go", {c, d})}), stage.Mark("b")});
    stage.Load(8);  // group 3 is done
    EXPECT_THAT(stage.marks, ElementsAre("a", "b"));
    EXPECT_THAT(stage.saved, IsEmpty());

    stage.Signal("go");
    EXPECT_THAT(stage.marks, ElementsAre("a", "b", "go", "c", "d"));
    EXPECT_THAT(stage.saved, ElementsAre("24"));
    EXPECT_THAT(completed, ElementsAre(1));
}

TEST_F(Guides, OfOneGroupEndTogether) {
    stage.Add(ConfGuidNew{.id = 1,
                          .nextId = 2,
                          .groupId = 3,
                          .type = Guid_Click,
                          .funcFinsh = true,  // The guide is complete when all its steps are.
                          .funcIds = {stage.Wait("first")}});
    stage.Guide(2, 3, {stage.Wait("second")});
    stage.Guide(3, 5, {stage.Mark("after")}, {stage.Step("PreFuncId", {"1"})});
    stage.Load();
    stage.Signal("first");
    EXPECT_FALSE(IsDone(3));
    EXPECT_THAT(completed, ElementsAre(1, 3));
    EXPECT_THAT(stage.saved, ElementsAre("32")) << "guide 3 must wait only for guide 1, not for its group";
    GuidNewGroups::Instance().ReLoadGuid();  // stops the running guides, so that they can restart
    stage.TryToStartGuides();
    EXPECT_THAT(completed, ElementsAre(1, 3)) << "a completed guide must not restart";

    stage.Signal("second");
    EXPECT_THAT(stage.saved, ElementsAre("32", "40", "40"));
    EXPECT_THAT(nextIds, ElementsAre(0, 2, 0));
}

// Some guides complete before the others of their group have been created.
TEST_F(Guides, ThatCompleteWhileLoadingEndTheirGroupAfterwards) {
    stage.Guide(1, 3, {stage.Mark("a")});
    stage.Guide(2, 4, {stage.Wait("go")});
    stage.Guide(3, 3, {stage.Mark("b")});
    stage.Load();
    EXPECT_THAT(stage.marks, ElementsAre("a", "b"));
    EXPECT_THAT(stage.saved, ElementsAre("8", "8"));
    stage.Signal("go");
    EXPECT_THAT(stage.saved, ElementsAre("8", "8", "24"));
}

TEST_F(Guides, ThatAreDoneArentLoaded) {
    stage.Guide(1, 3, {stage.Mark("done")});
    stage.Guide(2, 4, {stage.Mark("new")});
    stage.Load(8);
    EXPECT_THAT(stage.marks, ElementsAre("new"));
    GuidNewGroups::Instance().Abandon();  // removes all guides, as at the end of a session
    stage.marks.clear();
    constexpr int32_t allGroups = (1 << 17) - 1;
    stage.Load(allGroups);
    EXPECT_THAT(stage.marks, IsEmpty());
}

// A lost search resets its group. Steps of the old run that end afterwards must not affect the new run.
TEST_F(Guides, RestartAfterALostSearch) {
    auto searchEnd = stage.Step("SceneFindComplete");
    stage.Guide(1, 3, {stage.Mark("done before")});
    stage.Guide(
        2, 3,
        {stage.Mark("search", {searchEnd}), stage.Wait("tip", {stage.Wait("more", {stage.Mark("told")})})});
    stage.Load();
    UI_Guid_Event::OnFindSceneResult(/*isWon=*/false);
    stage.marks.clear();
    stage.Signal("tip");  // The search is already lost: this ends a step of the old run.
    EXPECT_THAT(stage.marks, ElementsAre("tip"));

    auto& nodes = GuidNewNodeManager::Instance();
    nodes.SetNodeStatus("tip", NodeStatus::None);  // forgets the signal, so that the new run waits for it
    stage.marks.clear();
    stage.TryToStartGuides();
    EXPECT_THAT(stage.marks, ElementsAre("done before", "search"));
    stage.Signal("more");  // ends a step of the old run
    EXPECT_THAT(stage.saved, IsEmpty());
    stage.Signal("tip");  // The new run continues. Its step "more" ends at once.
    stage.marks.clear();
    UI_Guid_Event::OnFindSceneResult(/*isWon=*/true);
    EXPECT_THAT(stage.saved, ElementsAre("8", "8"));
}

TEST_F(Guides, EndWithTheSession) {
    auto& nodes = GuidNewNodeManager::Instance();
    // These steps are still waiting when the session ends.
    stage.Guide(1, 3,
                {stage.Wait("go"), stage.Step("DelayTime", {"1"}), stage.Step("FuncFrameOpen", {"none"})});
    // This guide never completes by itself, as funcFinsh isn't set.
    stage.Add(ConfGuidNew{.id = 2,
                          .groupId = 4,
                          .type = Guid_Click,
                          .initFuncIds = {stage.Wait("go", {stage.Mark("init")})},  // start while it loads
                          .funcIds = {stage.Step("DelayTime", {"0"})}});
    stage.Load();
    int cleared = 0, officerLimit = -1;
    UI_Guid_Event::OnClearGuid += stage.CountCalls(cleared);
    UIEvents::UI_Enter_Event::OnLimitPoliceNum += Bind([&](int32_t limit) { officerLimit = limit; });
    // Steps may have moved the officers' carousel, and held back the rewards of a search.
    nodes.first_delta_pos = 1;
    nodes.sceneShowResult = false;
    int before = Platform::Object::objectCount;

    GuidNewGroups::Instance().Abandon();
    EXPECT_EQ(cleared, 1);
    EXPECT_EQ(officerLimit, 0) << "0 means no limit";
    EXPECT_EQ(nodes.first_delta_pos, 0);
    EXPECT_TRUE(nodes.sceneShowResult);
    EXPECT_EQ(nodes.GetNodeStatus("go"), NodeStatus::Complete) << "this is the status of unknown nodes";

    // Another player logs in, who has only completed group 0.
    GuidNewManager::Instance().SyncProgress(1);
    stage.marks.clear();
    stage.Signal("go");
    stage.WaitSeconds(2);  // longer than the delays of the old steps
    EXPECT_THAT(stage.marks, ElementsAre("go")) << "the signal must not continue any step";
    EXPECT_THAT(stage.saved, IsEmpty());
    EXPECT_FALSE(IsDone(3));
    EXPECT_LT(Platform::Object::objectCount, before) << "the old guides must be deleted";
}

TEST_F(Guides, SkipInvalidRows) {
    ExpectErrorLine("funcId error 77");
    ExpectErrorLine("funcName error Dance");
    ExpectErrorLine("DelayTime 1002");  // Step() counts the ids from 1001.
    stage.Guide(1, 3, {77, stage.Step("Dance"), stage.Step("DelayTime", {"soon"}), stage.Mark("a")});
    ExpectErrorLine("PrefuncName error DelayTime");
    ExpectErrorLine("guid 2 is left out");
    stage.Guide(2, 4, {stage.Mark("never")}, {stage.Step("DelayTime", {"0"})});
    ExpectErrorLine("PreFuncId");
    ExpectErrorLine("guid 3 is left out");
    stage.Guide(3, 5, {stage.Mark("never")}, {stage.Step("PreFuncId", {"99"})});
    ExpectErrorLine("guid 4 has the unknown type 3");
    stage.Add(ConfGuidNew{.id = 4, .groupId = 6, .type = 3, .funcIds = {stage.Mark("never")}});
    stage.Guide(5, 7, {stage.Mark("b")});
    stage.Load();
    EXPECT_THAT(stage.marks, ElementsAre("a", "b"));
    EXPECT_THAT(stage.saved, ElementsAre("8", "136"));
}

}  // namespace
