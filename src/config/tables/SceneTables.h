#pragma once
#include <array>

#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

namespace QuarinGame {

// The type of a scene: its id divided by 10000.
enum class SceneKind { Search = 1, Jigsaw, Comic, Intro };
inline SceneKind KindOf(int64_t sceneId) { return static_cast<SceneKind>(sceneId / 10000); }

// Types of rewards. ConfJigsawScene uses the first four.
enum class EUNM_BASE_REWARD { E_COIN, E_CASH, E_EXP, E_VIT, E_INVALID };  // VIT: energy

// Search scenes. The scene shows exhibitTotal items, of which the player has to find exhibitTask. Not used:
// multiId, playModeIcon, descs.
struct ConfScene : Record<ConfScene> {
    int64_t id, multiId;
    int64_t dropId;  // the row of conf_DropOut2 with the props that the player can get as a reward
    int32_t exhibitTotal, exhibitTask;
    int32_t playMode;  // see config/data/PlayMode.h
    // The other rewards: energy, cash (the currency that is sold for real money), experience and coins.
    int32_t outputVit, outputCash, outputExp, outputMoney;
    int32_t difficulty;
    std::string playModeIcon;
    std::string exhibitGroupId;  // the file with the places of the items
    std::string sceneInfo;       // the asset of the room
    std::string name, thumbnail, descs;
    std::vector<int64_t> props;  // the tools that the player can use
    TABLE(conf_Scene, id, multiId, playModeIcon, props, exhibitTotal, exhibitTask, playMode, exhibitGroupId,
          sceneInfo, dropId, outputVit, outputCash, outputExp, outputMoney, difficulty, name, thumbnail,
          descs)
};

// Exhibits, the items in search scenes. Those without an assetName can't be placed. If isStory is 1, the
// item's name has a different background during the search. Not used: icon, model, descs.
struct Confexhibit : Record<Confexhibit> {
    int64_t id;
    int32_t isStory;
    std::string icon, model, name, descs, iconName, assetName;
    float colliderScale;
    TABLE(conf_exhibit, id, icon, model, name, isStory, descs, iconName, assetName, colliderScale)
};

// Scenes that the scene list for demonstrations offers.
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

// Jigsaws. percent1 to percent4 are times in seconds, despite their names. propId is a row of conf_DropOut2,
// sceneInfoId the id of the JigsawGameData with the pieces, and desc2 the description for the player. Not
// used: taskIds, desc.
struct ConfJigsawScene : Record<ConfJigsawScene> {
    int64_t id;
    int32_t propId, sceneInfoId, num4, type4, percent4, num3, type3, percent3, num2, type2, percent2, num1,
        type1, percent1, difficulty;
    std::string taskIds, thumbnail, name, desc2, desc;
    std::vector<int64_t> costPropIds;
    std::vector<int32_t> costPropNums;

    // A mark on the game's dial: a time limit, and the reward for players who finish within it. kind is an
    // EUNM_BASE_REWARD.
    struct Mark {
        int32_t seconds, kind, amount;
    };
    std::array<Mark, 4> Marks() const {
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

// Comics. Ids from 40000 on are the intros of chapters: sceneInfoIds[0] is the prefab with an intro's pages.
struct ConfCartoonScene : Record<ConfCartoonScene> {
    int64_t id;
    int32_t rewardVit, rewardExp, rewardCoin, rewardCash;
    std::string thumbnail, name;
    std::vector<std::string> sceneInfoIds;
    TABLE(conf_CartoonScene, id, rewardVit, rewardExp, rewardCoin, rewardCash, sceneInfoIds, thumbnail, name)
};

// Drop tables: the props that a game can drop (merge), how many of them are drawn (numRate), and those that
// it always drops (fixed2). config/data/NumberTexts.h explains the formats.
struct ConfDropOut2 : Record<ConfDropOut2> {
    int64_t id;
    std::string numRate, merge, fixed2;
    TABLE(conf_DropOut2, id, numRate, merge, fixed2)
};

}  // namespace QuarinGame
