#pragma once
#include <array>

#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

namespace QuarinGame {

// Cash (the diamonds) that is sold for real money. Each product has a row for each app store: source 0 is
// Google Play, 1 the App Store. chargeSouceId is the product's id there, and addCount a bonus on top of
// cashCount. Not used: plusPercent.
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

// Activities in which the player collects props in searches. Each of the propids drops in the scenes sceneids
// with its rate, in thousandths. The player exchanges the wanted numbers of them for the prop rewardid.
struct ConfActiveDrop : Record<ConfActiveDrop> {
    int64_t id, rewardid;
    std::string warmupSource, backgroundSource, tips, rewardSource, sceneDes, collectDes, description, name;
    std::vector<int64_t> sceneids, propids;
    std::vector<int32_t> rate, nums;

    std::vector<ItemCount> Wanted() const { return PairWithCounts(propids, nums); }
    TABLE(conf_ActiveDrop, id, sceneids, rate, nums, propids, rewardid, warmupSource, backgroundSource, tips,
          rewardSource, sceneDes, collectDes, description, name)
};

// All activities. Each repeats every year, and is announced from warmupTime on. activeId is a row of
// conf_ActiveDrop, or 0. targetPrefab names the activity's window, which only opens if targetType is 0. If
// there are two names, the first window is for the time before the start. type selects the label on the icon.
// Not used: activeType.
struct ConfActivityBase : Record<ConfActivityBase> {
    int64_t id, activeId;
    int32_t targetType, type, activeType;
    std::string endTime, startTime, warmupTime, targetPrefab, descs, icon;
    TABLE(conf_ActivityBase, id, endTime, startTime, warmupTime, targetPrefab, targetType, descs, type,
          activeId, activeType, icon)
};

}  // namespace QuarinGame
