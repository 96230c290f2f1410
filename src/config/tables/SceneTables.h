#pragma once
#include <array>

#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

// Scenes are the games that players can play. In a search, they find hidden items ("exhibits") in a room.
// Props are other things: the player owns them, and some can be used in a search.
namespace QuarinGame {

// The type of a scene: its id divided by 10000. Intro comics introduce a case.
enum class SceneKind { Search = 1, Jigsaw, ComicPuzzle, IntroComic };
inline SceneKind KindOf(int64_t sceneId) { return static_cast<SceneKind>(sceneId / 10000); }

// Types of rewards: coins, cash (the currency that is sold for real money), experience, and energy ("VIT").
enum class EUNM_BASE_REWARD { E_COIN, E_CASH, E_EXP, E_VIT, E_INVALID };

// Searches. The room contains exhibitTotal items, of which the player has to find exhibitTask. Not used:
// multiId, playModeIcon, descs.
struct ConfScene : Record<ConfScene> {
    int64_t id, multiId;
    int64_t dropId;  // the row of conf_DropOut2 with the props that the player can get as a reward
    int32_t exhibitTotal, exhibitTask;
    int32_t playMode;                                       // see config/data/PlayMode.h
    int32_t outputVit, outputCash, outputExp, outputMoney;  // energy, cash, experience and coins as rewards
    int32_t difficulty;
    std::string playModeIcon;
    std::string exhibitGroupId;  // the file with the places of the items
    std::string sceneInfo;       // the asset of the room
    std::string name, thumbnail, descs;
    std::vector<int64_t> props;  // those that the player can use in this search
    TABLE(conf_Scene, id, multiId, playModeIcon, props, exhibitTotal, exhibitTask, playMode, exhibitGroupId,
          sceneInfo, dropId, outputVit, outputCash, outputExp, outputMoney, difficulty, name, thumbnail,
          descs)
};

// The items in searches. iconName is the item's picture, and assetName its 3D object; without one, the item
// can't be placed. If isStory is 1, its name has a different background. Not used: icon, model, descs.
struct Confexhibit : Record<Confexhibit> {
    int64_t id;
    int32_t isStory;
    std::string icon, model, name, descs, iconName, assetName;
    float colliderScale;
    TABLE(conf_exhibit, id, icon, model, name, isStory, descs, iconName, assetName, colliderScale)
};

// The searches in the list that is shown at demonstrations.
struct ConfDemoScene : Record<ConfDemoScene> {
    int64_t id, demoSceneID;
    TABLE(conf_DemoScene, id, demoSceneID)
};

// Tips for the player after a lost game. `desc` is the text, and `ui` the window that the tip opens. Not
// used: descchn.
struct Conffailtips : Record<Conffailtips> {
    int64_t id;
    std::string ui, descchn, desc, icon;
    TABLE(conf_failtips, id, ui, descchn, desc, icon)
};

// Jigsaws. For num, type and percent, see TimedRewards(). propId is the row of conf_DropOut2 with the props
// that the player can get in addition. sceneInfoId is the id of the JigsawGameData with the pieces, and desc2
// the description for the player. Not used: taskIds, desc.
struct ConfJigsawScene : Record<ConfJigsawScene> {
    int64_t id;
    int32_t propId, sceneInfoId, num4, type4, percent4, num3, type3, percent3, num2, type2, percent2, num1,
        type1, percent1, difficulty;
    std::string taskIds, thumbnail, name, desc2, desc;
    std::vector<int64_t> costPropIds;
    std::vector<int32_t> costPropNums;

    // A time limit, and the reward for finishing within it.
    struct TimedReward {
        int32_t seconds, kind, amount;  // kind: an EUNM_BASE_REWARD
    };
    std::array<TimedReward, 4> TimedRewards() const {
        return {{{percent1, type1, num1},
                 {percent2, type2, num2},
                 {percent3, type3, num3},
                 {percent4, type4, num4}}};
    }
    ItemCount Ticket() const {  // the prop that a game costs; id 0: free
        auto tickets = PairWithCounts(costPropIds, costPropNums);
        return tickets.empty() ? ItemCount{} : tickets.front();
    }
    TABLE(conf_JigsawScene, id, costPropNums, costPropIds, propId, sceneInfoId, num4, type4, percent4, num3,
          type3, percent3, num2, type2, percent2, num1, type1, percent1, taskIds, difficulty, thumbnail, name,
          desc2, desc)
};

// Comics and intros. Only intros have sceneInfoIds, with a single entry: the prefab with their pages.
struct ConfCartoonScene : Record<ConfCartoonScene> {
    int64_t id;
    int32_t rewardVit, rewardExp, rewardCoin, rewardCash;
    std::string thumbnail, name;
    std::vector<std::string> sceneInfoIds;
    TABLE(conf_CartoonScene, id, rewardVit, rewardExp, rewardCoin, rewardCash, sceneInfoIds, thumbnail, name)
};

// Drop tables: the props that players get for winning a game. fixed2 has those that they always get, merge
// those from which some are drawn, and numRate the number of draws. NumberTexts.h explains the formats.
struct ConfDropOut2 : Record<ConfDropOut2> {
    int64_t id;
    std::string numRate, merge, fixed2;
    TABLE(conf_DropOut2, id, numRate, merge, fixed2)
};

}  // namespace QuarinGame
