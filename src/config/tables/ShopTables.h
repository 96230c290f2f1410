#pragma once
#include <array>

#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

namespace QuarinGame {
// Tables of the shop, of rewards for signing in, and of activities.

// Cash (diamonds) that is sold for real money. Each product has a row for Google Play (source 0) and one for
// the App Store (1), where its id is chargeSouceId. addCount is a bonus on cashCount. Not used: plusPercent.
struct ConfCharge : Record<ConfCharge> {
    int64_t id;
    int32_t source, plusPercent, addCount, cashCount;
    std::string discountIcon, chargeSouceId, icon, desc;
    TABLE(conf_Charge, id, discountIcon, source, chargeSouceId, plusPercent, addCount, cashCount, icon, desc)
};

// Rewards for signing in on seven days. The reward columns are ids of props.
struct ConfCheckIn : Record<ConfCheckIn> {
    int64_t id, reward7, reward6, reward5, reward4, reward3, reward2, reward1;
    int32_t count7, count6, count5, count4, count3, count2, count1;
    std::string startTime, picture, descs;

    std::array<ItemCount, 7> Days() const {
        return {{{reward1, count1},
                 {reward2, count2},
                 {reward3, count3},
                 {reward4, count4},
                 {reward5, count5},
                 {reward6, count6},
                 {reward7, count7}}};
    }
    TABLE(conf_CheckIn, id, startTime, picture, count7, reward7, count6, reward6, count5, reward5, count4,
          reward4, count3, reward3, count2, reward2, count1, reward1, descs)
};

// Not used: ConfCharge has the products.
struct Confinapppurchase : Record<Confinapppurchase> {
    int64_t id;
    int32_t type;
    std::string gameid, googleid, appleid, desc;
    TABLE(conf_inapppurchase, id, gameid, googleid, appleid, desc, type)
};

// Activities: the player collects the props propids in searches, and exchanges them for the prop rewardid.
// "Source" columns are pictures. sceneDes is the heading of the scenes, collectDes that of the props to find,
// `description` the introduction, and `tips` the help text.
struct ConfActiveDrop : Record<ConfActiveDrop> {
    int64_t id, rewardid;
    std::string warmupSource, backgroundSource, tips, rewardSource, sceneDes, collectDes, description, name;
    std::vector<int64_t> sceneids;  // Each of the propids can drop in each of them.
    std::vector<int64_t> propids;
    // For each of the propids: the chance that a search drops it, in thousandths, and how many are needed.
    std::vector<int32_t> rate, nums;

    std::vector<ItemCount> Wanted() const { return PairWithCounts(propids, nums); }
    TABLE(conf_ActiveDrop, id, sceneids, rate, nums, propids, rewardid, warmupSource, backgroundSource, tips,
          rewardSource, sceneDes, collectDes, description, name)
};

// All activities. Each repeats every year, and is announced from warmupTime on. Not used: activeType.
struct ConfActivityBase : Record<ConfActivityBase> {
    int64_t id;
    int64_t activeId;    // a row of conf_ActiveDrop, or 0
    int32_t targetType;  // 0: a tap on the activity opens targetPrefab; otherwise it opens nothing
    int32_t type;        // selects the label on the icon
    int32_t activeType;
    std::string endTime, startTime, warmupTime;
    // The activity's window, or two names separated by a comma: the first window is then only for the time
    // before startTime.
    std::string targetPrefab;
    std::string descs, icon;
    TABLE(conf_ActivityBase, id, endTime, startTime, warmupTime, targetPrefab, targetType, descs, type,
          activeId, activeType, icon)
};

}  // namespace QuarinGame
