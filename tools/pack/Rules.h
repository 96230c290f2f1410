#pragma once
#include <string_view>

// Rules for the columns of the game's tables, checked by Tables.cpp. The structs in src/config/tables/
// explain the columns and their values. A string with several names separates them by spaces.
//
// The names of some tables differ from the words in the errors: Chapter has the cases, Npc the people in
// them, Event the incidents, CartoonScene the comics and intros, Chat the dialogues, ChatItem their lines,
// etl the players' levels (ExpToLevel isn't used), GuidNew the guides of the tutorial (Guid and GuidArt
// aren't used), DropOut2 the drop tables, and Language all texts.
namespace Pack {

// Foreign keys: each text key or id in these columns, except 0 (none), must have a row in a target table.
struct ForeignKey {
    const char *table, *columns, *targets;
};
constexpr ForeignKey foreignKeys[] = {
    {"Achievement", "info name", "Language"},
    {"Achievement", "nobility", "Title"},
    {"ActiveDrop", "tips sceneDes collectDes description name", "Language"},
    {"ActiveDrop", "sceneids", "Scene JigsawScene CartoonScene"},
    {"ActiveDrop", "propids rewardid", "Prop"},
    {"ActivityBase", "descs", "Language"},
    {"ActivityBase", "activeId", "ActiveDrop"},
    {"Building", "descs name", "Language"},
    {"Building", "unlockTask", "Task"},
    {"Building", "propId", "Prop"},
    {"CartoonScene", "name", "Language"},
    {"Chapter", "document name", "Language"},
    {"Chapter", "building", "Building"},
    {"Chapter", "taskIds clueUnlockTaskIds actorUnlockTaskIds sceneUnlockTaskIds", "Task"},
    {"Chapter", "actorIds", "Npc"},
    {"Chapter", "endSceneId", "Scene"},
    {"Chapter", "startSceneId", "CartoonScene"},
    {"Chapter", "scenceIds", "Scene JigsawScene CartoonScene"},
    {"Chapter", "nextChapterId", "Chapter"},
    {"Charge", "desc", "Language"},
    {"Chat", "rewards", "exhibit"},
    {"ChatItem", "chatId", "Chat"},
    {"ChatItem", "content", "Language"},
    {"ChatItem", "jumpids", "ChatItem"},
    {"ChatItem", "propids", "Prop"},
    {"CheckIn", "reward1 reward2 reward3 reward4 reward5 reward6 reward7", "Prop"},
    {"CombineFormula", "outputId", "Prop"},
    {"CombineFormula", "propId1 propId2 propId3 propId4 propId5", "Prop"},
    {"CombineFormula", "specialPropId1 specialPropId2 specialPropId3 specialPropId4", "Prop"},
    {"DemoScene", "demoSceneID", "Scene"},
    {"DropOut2", "merge fixed2", "Prop"},  // merge: props that can drop; fixed2: props that always drop
    {"etl", "rewardIds", "Prop"},
    {"etl", "building", "Building"},
    {"Event", "conclusion conclusionFail descs name", "Language"},
    {"Event", "perfectDropId normalDropId", "DropOut2"},
    {"Event", "phases", "EventPhase"},
    {"Event", "type", "EventAttribute"},
    {"EventAttribute", "name", "Language"},
    {"EventPhase", "normalDialogue successDialogue normaFeedback successFeedback descs", "Language"},
    {"EventPhase", "keyWords", "KeyWords"},
    {"exhibit", "name", "Language"},
    {"ExpToLevel", "rewardIds", "Prop"},
    {"failtips", "desc", "Language"},
    {"Guid", "nextId", "Guid"},
    {"Guid", "artIDs", "GuidArt"},
    {"GuidNew", "nextId", "GuidNew"},
    {"GuidNew", "initFuncIds preFuncId funcIds", "GuidNewFunction"},
    {"GuidNewFunction", "nextFuncID", "GuidNewFunction"},
    {"inapppurchase", "gameid desc", "Language"},
    {"JigsawScene", "costPropIds", "Prop"},
    {"JigsawScene", "propId", "DropOut2"},  // the id of a drop table, despite its name
    {"JigsawScene", "name desc2", "Language"},
    {"KeyWords", "word", "Language"},
    {"MsgCode", "popStr", "Language"},
    {"Notice", "content title", "Language"},
    {"Npc", "horoscope background caseDescs branchDescs otherFeatures race profession name identity",
     "Language"},
    {"Npc", "unlockTaskId backgroundUnlockTaskId caseDescsUnlockTaskId branchDescsUnlockTaskId", "Task"},
    {"Npc", "dialogueId dialogueId2 dialogueId3 dialogueId4", "Chat"},
    {"Officer", "descs name", "Language"},
    {"Officer", "features", "KeyWords"},
    {"Officer",
     "skillId level2SkillId level3SkillId level4SkillId level5SkillId level6SkillId level7SkillId "
     "level8SkillId level9SkillId level10SkillId",
     "Skill"},
    {"Officer",
     "unlockFormula up2Formula up3Formula up4Formula up5Formula up6Formula up7Formula up8Formula up9Formula "
     "up10Formula",
     "CombineFormula"},
    {"Prop", "address description name", "Language"},
    {"Prop", "dropout", "DropOut2"},
    {"Prop", "skillId", "Skill"},
    {"PropGift", "id", "Prop"},
    {"PropGift", "description name", "Language"},
    {"PropGiftItem0", "propGiftId", "PropGift"},
    {"PropGiftItem1", "propGiftId", "PropGift"},
    {"PropGiftItem1", "value", "Prop"},
    {"PropGiftItem2", "propGiftId", "PropGift"},
    {"PropGiftItem2", "value", "Prop"},
    {"Scene", "props", "Prop"},
    {"Scene", "dropId", "DropOut2"},
    {"Scene", "name", "Language"},
    {"Skill", "descs", "Language"},
    {"Task", "building", "Building"},
    {"Task", "nextTaskId", "Task"},
    {"Task", "rewardTitleId", "Title"},
    {"Task", "rewardPropIds conditionPropIds", "Prop"},
    {"Task", "conditionExhibits", "exhibit"},
    {"Task", "conditionSceneId", "Scene JigsawScene CartoonScene"},
    {"Task", "conditionJigsaw", "JigsawScene"},
    {"Task", "conditionCartoon", "CartoonScene"},
    {"Task", "conditionEventId", "Event"},
    {"Task", "conditionDialogueId", "Chat"},
    {"Task", "descs name", "Language"},
    {"Title", "source name", "Language"},
};

// Columns with names of assets, even if they are called ids, such as clueIds.
struct AssetColumns {
    const char *table, *columns;
};
constexpr AssetColumns assetColumns[] = {
    {"Achievement", "rewardicon1 rewardicon2 rewardicon3"},
    {"ActiveDrop", "warmupSource backgroundSource rewardSource"},
    {"ActivityBase", "icon targetPrefab"},
    {"Building", "stateName"},
    {"CartoonScene", "sceneInfoIds thumbnail"},
    {"Chapter", "clueIds cover"},
    {"Charge", "discountIcon icon"},
    {"Chat", "sceanid"},
    {"ChatItem", "icon"},
    {"CheckIn", "picture"},
    {"Event", "sceneInfo"},
    {"EventAttribute", "icon"},
    {"exhibit", "iconName assetName"},
    {"failtips", "ui icon"},
    {"JigsawScene", "thumbnail"},
    {"Notice", "picture"},
    {"Npc", "icon"},
    {"Officer", "hollowPortrait icon portrait"},
    {"PoliceRankIcon", "icon"},
    {"Prop", "icon"},
    {"Scene", "exhibitGroupId sceneInfo thumbnail"},
    {"Skill", "icon"},
    {"Sound", "SoundPath"},
    {"Task", "backgroundIcon"},
    {"Title", "icon"},
};

// Cells that refer to texts or assets must not be empty, except in these columns.
constexpr std::string_view mayBeEmpty[] = {"CartoonScene.sceneInfoIds",
                                           "Chapter.clueIds",
                                           "Charge.discountIcon",
                                           "Notice.content",
                                           "Notice.picture",
                                           "Notice.title",
                                           "Npc.background",
                                           "Npc.branchDescs",
                                           "Npc.caseDescs"};

// Numbers must not be below 0, except in these columns and in the keys of tables.
constexpr std::string_view mayBeNegative[] = {"ChatItem.jumpids", "Officer.upGainSceneVit"};

// Players must be able to reach all content. So each row of `table` needs a reference to it in one of the
// columns. `exceptions` is an SQL condition for rows that need none; it can be empty.
//
// A Prop's type is 0 (food, which needs a skill to have an effect), 1 (tool for searches), 2 (part for
// officers), 3 (gift box) or 4 (others). Its address lists where players get it, as text keys such as
// where.search. Lists are stored as blobs, so the keys are cast to blobs to find them there.
struct Reachability {
    const char *table, *columns, *exceptions, *error;
};
constexpr Reachability reachabilities[] = {
    {"ActiveDrop", "ActivityBase.activeId", "", "no activity uses this drop"},
    {"CartoonScene", "Task.conditionSceneId Task.conditionCartoon Chapter.scenceIds Chapter.startSceneId", "",
     "no task or case leads to this comic"},
    {"Chapter", "Chapter.nextChapterId", "id = (select id from conf_Chapter limit 1)",
     "no other case has this one as its nextChapterId"},
    {"Chat", "Task.conditionDialogueId Npc.dialogueId Npc.dialogueId2 Npc.dialogueId3 Npc.dialogueId4", "",
     "no task and no person of a case starts this dialogue"},
    {"DropOut2", "Scene.dropId JigsawScene.propId Event.perfectDropId Event.normalDropId Prop.dropout", "",
     "no scene, jigsaw, incident or prop uses this drop table"},
    {"Event", "Task.conditionEventId", "", "no task leads to this incident"},
    {"EventPhase", "Event.phases", "", "no incident has this phase"},
    {"JigsawScene", "Task.conditionSceneId Task.conditionJigsaw Chapter.scenceIds", "",
     "no task or case leads to this jigsaw"},
    {"Npc", "Chapter.actorIds", "", "this person is in no case"},
    // The market sells the exceptions: coins, food with a skill, and other props with a price.
    {"Prop",
     "DropOut2.merge DropOut2.fixed2 Task.rewardPropIds etl.rewardIds PropGiftItem1.value "
     "PropGiftItem2.value CheckIn.reward1 CheckIn.reward2 CheckIn.reward3 CheckIn.reward4 CheckIn.reward5 "
     "CheckIn.reward6 CheckIn.reward7 ActiveDrop.propids ActiveDrop.rewardid ChatItem.propids",
     "discriminator = 'coin' or (type = 0 and skillId > 0) or (type in (1, 2, 3) and price > 0)",
     "players can't get this prop: it is never dropped, given as a reward or sold"},
    // Props of type 4 need no drop table: searches can drop them as part of an activity.
    {"Prop", "DropOut2.merge DropOut2.fixed2", "type = 4 or instr(address, cast('where.search' as blob)) = 0",
     "address has where.search, but no search drops this prop"},
    {"Prop",
     "CheckIn.reward1 CheckIn.reward2 CheckIn.reward3 CheckIn.reward4 CheckIn.reward5 CheckIn.reward6 "
     "CheckIn.reward7",
     "instr(address, cast('where.daily' as blob)) = 0",
     "address has where.daily, but this prop is no reward for signing in"},
    {"Prop", "Scene.props", "type <> 1", "no search scene offers this tool"},
    {"Scene", "Task.conditionSceneId Chapter.scenceIds Chapter.endSceneId", "",
     "no task or case leads to this scene"},
    {"Skill",
     "Prop.skillId Officer.skillId Officer.level2SkillId Officer.level3SkillId Officer.level4SkillId "
     "Officer.level5SkillId Officer.level6SkillId Officer.level7SkillId Officer.level8SkillId "
     "Officer.level9SkillId Officer.level10SkillId",
     "", "no officer or prop has this skill"},
    {"Title", "Task.rewardTitleId Achievement.nobility", "id = 1",  // Players start with this title.
     "no task or achievement awards this title"},
};

// Rows that match the SQL condition are invalid. The error is logged after the name of the column.
struct InvalidRowRule {
    const char *table, *column, *condition, *error;
};
#define NEEDS_COUNTS(list) "needs one number for each item of " list
#define HAS_NO_TEXT " not in (select id from conf_Language)"
// The blob of a list starts with the number of items: 4 bytes, the lowest first.
#define EMPTY_LIST "x'00000000'"
#define LENGTHS_DIFFER(list, other) "substr(" list ", 1, 4) <> substr(" other ", 1, 4)"
// Some lists are stored as texts, with commas between the items.
#define COMMAS(list) "length(" list ") - length(replace(" list ", ',', ''))"
// Both lists are texts. True if their lengths differ, or if `counts` contains anything but numbers.
#define COUNTS_INVALID(list, counts)                                                            \
    "(" counts " = '') <> (" list " = '') or " COMMAS(counts) " <> " COMMAS(list) " or " counts \
                                                                                  " glob '*[^0-9,]*'"
// Adding 0 days turns 31 June into 1 July, and other invalid dates into null, which only "is" can compare.
#define IS_DATE(column) "datetime(" column ", '+0 days') is " column
#define NEEDS_DATE "must be a date such as 2026-12-24 18:00:00"
// True if the chances of a gift box don't add up to 1000. A box has several rows in the table. Only the first
// of them matches, so that the box is reported once.
#define CHANCES_INVALID(table)                                                       \
    "rowid = (select min(rowid) from " table " as box where box.propGiftId = " table \
    ".propGiftId) and "                                                              \
    "(select sum(rate) from " table " as box where box.propGiftId = " table ".propGiftId) <> 1000"
#define NEEDS_CHANCES "the chances of a gift box must add up to 1000"
constexpr InvalidRowRule invalidRowRules[] = {
    {"Achievement", "progress1", "not (0 < progress1 and progress1 < progress2 and progress2 < progress3)",
     "must have 0 < progress1 < progress2 < progress3"},
    {"Achievement", "type", "'Achievement_' || type" HAS_NO_TEXT,
     "unknown type: it has no text such as Achievement_1"},
    {"ActiveDrop", "nums", LENGTHS_DIFFER("nums", "propids"), NEEDS_COUNTS("propids")},
    {"ActiveDrop", "rate", LENGTHS_DIFFER("rate", "propids"), "needs one chance for each item of propids"},
    {"ActivityBase", "startTime", "not " IS_DATE("startTime"), NEEDS_DATE},
    {"ActivityBase", "endTime", "not " IS_DATE("endTime"), NEEDS_DATE},
    {"ActivityBase", "warmupTime", "not " IS_DATE("warmupTime"), NEEDS_DATE},
    {"ActivityBase", "endTime", IS_DATE("startTime") " and " IS_DATE("endTime") " and endTime <= startTime",
     "must be after startTime"},
    {"ActivityBase", "warmupTime",
     IS_DATE("startTime") " and " IS_DATE("warmupTime") " and warmupTime > startTime",
     "must not be after startTime"},
    {"ActivityBase", "activeId",
     "activeId <> 0 and exists (select 1 from conf_ActivityBase as other where other.rowid < "
     "conf_ActivityBase.rowid and other.activeId = conf_ActivityBase.activeId and other.startTime < "
     "conf_ActivityBase.endTime and conf_ActivityBase.startTime < other.endTime)",
     "another activity with the same activeId runs at that time"},
    {"Building", "unlockMaterial", LENGTHS_DIFFER("unlockMaterial", "unlockResource"),
     "needs one material for each unlockResource"},
    {"CartoonScene", "id", "id / 10000 not in (3, 4)", "comics and intros have ids from 30000 to 49999"},
    {"CartoonScene", "sceneInfoIds", "id / 10000 = 4 and sceneInfoIds = " EMPTY_LIST,
     "an intro needs its prefab"},
    {"CartoonScene", "name", "id / 10000 = 3 and name || '.story'" HAS_NO_TEXT,
     "needs another text with \".story\" after its key, which introduces the comic to the player"},
    {"Chapter", "startSceneId", "startSceneId / 10000 <> 4",
     "the id of an intro must be from 40000 to 49999"},
    {"Chapter", "clueUnlockTaskIds", LENGTHS_DIFFER("clueUnlockTaskIds", "clueIds"),
     "needs one task for each clue"},
    {"Chapter", "actorUnlockTaskIds", LENGTHS_DIFFER("actorUnlockTaskIds", "actorIds"),
     "needs one task for each person"},
    {"Chapter", "sceneUnlockTaskIds", LENGTHS_DIFFER("sceneUnlockTaskIds", "scenceIds"),
     "needs one task for each scene"},
    {"Chapter", "endSceneId", "endSceneId = 0", "a case needs a final search that opens with the last clue"},
    {"Chapter", "taskIds", "taskIds = " EMPTY_LIST, "a case needs at least one task"},
    {"Chat", "id", "id not in (select chatId from conf_ChatItem)",
     "this dialogue has no line in ChatItem.csv"},
    {"Chat", "rewards",
     "rewards <> " EMPTY_LIST
     " and id in (select dialogueId from conf_Npc union select dialogueId2 from conf_Npc union select "
     "dialogueId3 from conf_Npc union select dialogueId4 from conf_Npc)",
     "a person's dialogue can't give rewards, because players can repeat it"},
    {"ChatItem", "chatId", "chatId = 0", "this line needs a dialogue"},
    // jumpcontens has the answers to a question, and jumpids the next line for each.
    {"ChatItem", "jumpids", LENGTHS_DIFFER("jumpids", "jumpcontens"), "needs one line for each answer"},
    {"ChatItem", "jumpcontens", "(jumptype = 0) <> (jumpcontens = " EMPTY_LIST ")",
     "must have answers if jumptype is 1 or 2, and none if it is 0"},
    // If jumptype is 0, the rule above reports the answers already.
    {"ChatItem", "jumpcontens", "substr(jumpcontens, 1, 4) > x'04000000' and jumptype <> 0",
     "can't have more than four answers"},
    {"CombineFormula", "propId1",
     "0 in (propId1, propId2, propId3, propId4, propId5, specialPropId1, specialPropId2, specialPropId3, "
     "specialPropId4)",
     "needs five tools and four parts: propId1 to propId5 and specialPropId1 to specialPropId4"},
    {"Event", "perfectMark", "perfectMark <= 0", "must be above 0"},
    {"etl", "exp", "exp <= 0", "must be above 0"},
    {"etl", "rewardNums", LENGTHS_DIFFER("rewardNums", "rewardIds"), NEEDS_COUNTS("rewardIds")},
    {"exhibit", "id", "id < 9999", "must be at least 9999: lower ids are props"},
    {"GuidNew", "funcIds", "funcIds = " EMPTY_LIST, "a guide needs at least one step"},
    {"JigsawScene", "id", "id / 10000 <> 2", "the id of a jigsaw must be from 20000 to 29999"},
    {"JigsawScene", "percent1",
     "not (0 < percent1 and percent1 <= percent2 and percent2 <= percent3 and percent3 <= percent4)",
     "must have 0 < percent1 <= percent2 <= percent3 <= percent4"},
    {"JigsawScene", "type1", "max(type1, type2, type3, type4) > 3",
     "type1 to type4 must be 0 (coins), 1 (diamonds), 2 (experience) or 3 (energy)"},
    {"JigsawScene", "costPropNums", LENGTHS_DIFFER("costPropNums", "costPropIds"),
     NEEDS_COUNTS("costPropIds")},
    {"Language", "id", "'' in (Chinese, English)",
     "needs a Chinese and an English text; copy one to the other until it is translated"},
    {"MsgCode", "id", "id = 0", "must not be 0, which means success"},
    {"Notice", "picture", "(picture = '') = ('' in (title, content))",
     "a notice needs either a picture, or a title and a content"},
    {"Notice", "startTime", "not " IS_DATE("startTime"), NEEDS_DATE},
    {"Npc", "age", "age <= 0", "must be above 0"},
    {"Npc", "height", "height = ''", "is empty"},
    // Each dialogue after the first adds one of these texts to the person's description in the case file.
    {"Npc", "background", "background = '' and (dialogueId2 <> 0 or dialogueId3 <> 0 or dialogueId4 <> 0)",
     "is needed for dialogueId2, dialogueId3 and dialogueId4"},
    {"Npc", "caseDescs", "caseDescs = '' and (dialogueId3 <> 0 or dialogueId4 <> 0)",
     "is needed for dialogueId3 and dialogueId4"},
    {"Npc", "branchDescs", "branchDescs = '' and dialogueId4 <> 0", "is needed for dialogueId4"},
    {"Npc", "dialogueId", "dialogueId = 0", "this person needs a dialogue"},
    {"Npc", "dialogueId2",
     "(dialogueId2 <> 0 and dialogueId2 in (dialogueId3, dialogueId4)) or "
     "(dialogueId3 <> 0 and dialogueId3 = dialogueId4)",
     "dialogueId2, dialogueId3 and dialogueId4 must differ"},
    {"Officer", "profession", "profession not between 0 and 5",
     "must be from 0 to 5, a page of the officers' window"},
    {"Officer", "quality", "quality not between 1 and 4", "must be from 1 (the rarity N) to 4 (SSR)"},
    {"Officer", "skillId", "skillId = 0", "this officer needs a skill"},
    {"Officer", "vitConsume", "vitConsume = 0", "must be above 0"},
    {"Officer", "unlockFormula", "unlockFormula = 0", "players can't employ this officer without a formula"},
    {"Prop", "id", "id >= 9999", "must be below 9999: higher ids are exhibits"},
    {"Prop", "address",
     "instr(address, cast('where.friends' as blob)) > 0 and id <> (select id from conf_Prop where type = 0 "
     "and skillId > 0 limit 1)",
     "has where.friends, but friends only give the first food in this table"},
    {"Prop", "type",
     "type = 3 and id not in (select propGiftId from conf_PropGiftItem1 union select propGiftId from "
     "conf_PropGiftItem2)",
     "a gift box needs a row in PropGiftItem1.csv or PropGiftItem2.csv"},
    // PropGiftItem0 has the possible numbers of draws from a box, and PropGiftItem1 the props to draw. The
    // props in PropGiftItem2 are always in the box, so they need no chances.
    {"PropGiftItem0", "rate", CHANCES_INVALID("conf_PropGiftItem0"), NEEDS_CHANCES},
    {"PropGiftItem1", "rate", CHANCES_INVALID("conf_PropGiftItem1"), NEEDS_CHANCES},
    {"Scene", "id", "id / 10000 <> 1", "the id of a search scene must be from 10000 to 19999"},
    {"Scene", "exhibitTask", "exhibitTask not between 1 and exhibitTotal", "must be from 1 to exhibitTotal"},
    {"Scene", "playMode", "playMode / 10000 > 2 or playMode / 1000 % 10 not in (1, 2)",
     "unknown mode: src/config/data/PlayMode.h explains the digits"},
    {"Skill", "phase",
     "(phase = 2) <> exists (select 1 from conf_Officer where conf_Skill.id in (skillId, level2SkillId, "
     "level3SkillId, level4SkillId, level5SkillId, level6SkillId, level7SkillId, level8SkillId, "
     "level9SkillId, level10SkillId))",
     "must be 2 for skills of officers, and only for these"},
    // etl has the experience needed to leave each level, so it has no row for the highest one.
    {"Task", "conditionLevel", "conditionLevel > (select max(level) + 1 from conf_etl)",
     "is above the highest level"},
    {"Task", "conditionCartoon", "conditionCartoon <> 0",
     "isn't supported: write the comic in conditionSceneId"},
    {"Task", "conditionJigsaw", "conditionJigsaw <> 0",
     "isn't supported: write the jigsaw in conditionSceneId"},
    {"Task", "conditionSceneId",
     "conditionSceneId = 0 and conditionCartoon = 0 and conditionJigsaw = 0 and conditionEventId = 0 and "
     "conditionDialogueId = 0 and conditionLevel = 0 and conditionPropIds = '' and conditionExhibits = ''",
     "the task has no goal: all condition columns are empty"},
    {"Task", "name", "name || '.found'" HAS_NO_TEXT,
     "needs another text with \".found\" after its key, which the reward panel shows"},
    {"Task", "conditionExhibitsNum", COUNTS_INVALID("conditionExhibits", "conditionExhibitsNum"),
     NEEDS_COUNTS("conditionExhibits")},
    {"Task", "conditionPropNums", COUNTS_INVALID("conditionPropIds", "conditionPropNums"),
     NEEDS_COUNTS("conditionPropIds")},
    {"Task", "rewardPropNums", COUNTS_INVALID("rewardPropIds", "rewardPropNums"),
     NEEDS_COUNTS("rewardPropIds")},
    {"Task", "type", "type not in (1, 2, 3)",
     "must be 1 (main task), or 2 or 3 (side tasks with different icons)"},
    {"Task", "triggerValue", "triggerValue glob '*[^0-9,]*'", "must consist of numbers"},
    {"Task", "type",
     "type = 1 and exists (select 1 from conf_Task first where first.type = 1 and first.id < conf_Task.id "
     "and first.triggerKey = conf_Task.triggerKey and first.triggerValue = conf_Task.triggerValue)",
     "another main task (type 1) has the same trigger"},
    {"Task", "triggerKey", "triggerKey not in (1, 2, 4, 5, 6, 9, 10)",
     "unknown trigger: src/config/tables/StoryTables.h lists them as TaskTriggerMode"},
};
#undef EMPTY_LIST
#undef NEEDS_COUNTS
#undef HAS_NO_TEXT
#undef LENGTHS_DIFFER
#undef COMMAS
#undef COUNTS_INVALID
#undef IS_DATE
#undef NEEDS_DATE
#undef CHANCES_INVALID
#undef NEEDS_CHANCES

}  // namespace Pack
