#pragma once
#include <array>

#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

namespace QuarinGame {
// Tables of the shop, of rewards for signing in, and of activities. Props are items that players can own.

// Cash (diamonds) that is sold for real money. Each product has a row for Google Play (source 0) and one for
// the App Store (1). chargeSouceId is its id there. Buyers get cashCount + addCount. Not used: plusPercent.
struct ConfCharge : Record<ConfCharge> {
    int64_t id;
    int32_t source, plusPercent, addCount, cashCount;
    std::string discountIcon, chargeSouceId, icon, desc;
    TABLE(conf_Charge, id, discountIcon, source, chargeSouceId, plusPercent, addCount, cashCount, icon, desc)
};

// Rewards for seven daily sign-ins: reward1 to reward7 are ids of props. After these, the next row follows.
// Not used: startTime, picture, descs.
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

// Activities: seasonal events, which are announced from warmupTime on. They repeat every year; the times are
// those of the first year, such as "2027-02-01 12:00:00". Not used: activeType.
struct ConfActivityBase : Record<ConfActivityBase> {
    int64_t id;
    int64_t activeId;    // the row of ConfActiveDrop; 0 if the player collects nothing
    int32_t targetType;  // 0: a tap on the activity opens targetPrefab; otherwise it opens nothing
    int32_t type;        // selects the label on the icon
    int32_t activeType;
    std::string endTime, startTime, warmupTime;
    std::string targetPrefab;  // the window; or two, separated by a comma: before and after startTime
    std::string descs, icon;
    TABLE(conf_ActivityBase, id, endTime, startTime, warmupTime, targetPrefab, targetType, descs, type,
          activeId, activeType, icon)
};

// Activities in which the player collects props in searches, and exchanges them for another one. "Source"
// columns are pictures. sceneDes is the heading of the scenes, collectDes that of the props to find,
// `description` the introduction, and `tips` the help text.
struct ConfActiveDrop : Record<ConfActiveDrop> {
    int64_t id;
    int64_t rewardid;  // the prop that the player gets in exchange
    std::string warmupSource, backgroundSource, tips, rewardSource, sceneDes, collectDes, description, name;
    std::vector<int64_t> sceneids;  // the searches that can drop the props
    std::vector<int64_t> propids;   // the props to collect
    std::vector<int32_t> rate;      // for each of them: the chance that a search drops it, in thousandths
    std::vector<int32_t> nums;      // for each of them: how many are needed

    std::vector<ItemCount> Wanted() const { return PairWithCounts(propids, nums); }
    TABLE(conf_ActiveDrop, id, sceneids, rate, nums, propids, rewardid, warmupSource, backgroundSource, tips,
          rewardSource, sceneDes, collectDes, description, name)
};

}  // namespace QuarinGame
