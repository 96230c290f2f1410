#pragma once
#include "config/tables/AchievementTables.h"
#include "config/tables/CityTables.h"
#include "config/tables/GuidTables.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/ServiceTables.h"
#include "config/tables/ShopTables.h"
#include "config/tables/StoryTables.h"

namespace QuarinGame {

// Calls visit.operator()<R>() for the record class of each table.
template <class Visit>
void ForEachTable(Visit visit) {
    auto all = [&]<class... R>() { (visit.template operator()<R>(), ...); };
    all.template operator()<
        ConfAchievement, ConfActiveDrop, ConfActivityBase, ConfBuilding, ConfCartoonScene, ConfChapter,
        ConfCharge, ConfChat, ConfChatItem, ConfCheckIn, ConfCombineFormula, ConfDemoScene, ConfDropOut2,
        Confetl, ConfEvent, ConfEventAttribute, ConfEventPhase, Confexhibit, ConfExpToLevel, Conffailtips,
        ConfFeedback, ConfGMCMD, ConfGuid, ConfGuidArt, ConfGuidNew, ConfGuidNewFunction, Confinapppurchase,
        ConfJigsawScene, ConfKeyWords, ConfLanguage, ConfMsgCode, ConfNotice, ConfNpc, ConfOfficer,
        ConfPoliceRankIcon, ConfProp, ConfPropGift, ConfPropGiftItem0, ConfPropGiftItem1, ConfPropGiftItem2,
        ConfScene, ConfServiceConfig, ConfSkill, ConfSound, ConfTask, ConfTitle>();
}

}  // namespace QuarinGame
