#pragma once
#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

namespace QuarinGame {

// Sounds and music. The id is the name that the code uses.
struct ConfSound : Record<ConfSound, std::string> {
    std::string id, SoundPath;
    TABLE(conf_Sound, id, SoundPath)
};

// Traits of officers. In an incident, one of the games, officers with the right traits score more.
struct ConfKeyWords : Record<ConfKeyWords, int32_t> {
    int32_t id;
    std::string word;
    TABLE(conf_KeyWords, id, word)
};

// All texts that players see. Other tables and the code refer to them by id.
struct ConfLanguage : Record<ConfLanguage, std::string> {
    std::string id, Chinese, English;
    TABLE(conf_Language, id, Chinese, English)
};

// The status codes of the server's replies. A code with an errorStr is an error, and errorStr is logged.
// popStr is the key of the text for the player.
struct ConfMsgCode : Record<ConfMsgCode> {
    int64_t id;
    std::string errorStr, popStr;
    TABLE(conf_MsgCode, id, errorStr, popStr)
};

// The settings in conf_ServiceConfig, as X(name, id). Both the client and the server use them.
#define QUARIN_SETTINGS(X)                                                             \
    X(RENAME_PRICE, 7)            /* price of a new player name, in cash (diamonds) */ \
    X(OPEN_CHAPTERS, 22)          /* number of published cases ("chapters") */         \
    X(WHEEL_COINS, 31)            /* price of a spin on the wheel of fortune */        \
    X(WHEEL_CASH, 32)             /* the same for the second wheel, in cash */         \
    X(BLACK_MARKET_CASH, 33)      /* price of replacing the items on offer, in cash */ \
    X(BLACK_MARKET_REFRESHES, 34) /* how often a player can do this in a day */        \
    X(SEARCH_SECONDS, 35)         /* time for a search, without bonuses */
#define QUARIN_SETTING(name, id) name = id,
enum class ServiceSetting : int64_t { QUARIN_SETTINGS(QUARIN_SETTING) };
#undef QUARIN_SETTING
int32_t ValueOf(ServiceSetting setting);  // throws if the setting is missing

// fieldValue is the value of the setting, a whole number. The other columns only describe the setting.
struct ConfServiceConfig : Record<ConfServiceConfig> {
    int64_t id;
    std::string editLog, filedValuePre, filedComment, fieldValue, fieldName;
    TABLE(conf_ServiceConfig, id, editLog, filedValuePre, filedComment, fieldValue, fieldName)
};

// The experience ("etl": experience to level) that the player needs on each level to reach the next one.
// Reaching the next level gives the rewards and unlocks `building` (0: none). The highest level has no row.
struct Confetl : Record<Confetl> {
    int64_t id, building;
    int32_t exp, level;
    std::vector<int64_t> rewardIds;
    std::vector<int32_t> rewardNums;

    static const Confetl* OfLevel(int32_t level);
    std::vector<ItemCount> Rewards() const { return PairWithCounts(rewardIds, rewardNums); }
    TABLE(conf_etl, id, building, rewardNums, rewardIds, exp, level)
};

// Notices on the notice board: texts, and on the login screen also pictures. Rows with a picture are shown
// without a text. A picture has 464 x 176 units, but in a narrow frame only its middle 292 are visible.
struct ConfNotice : Record<ConfNotice> {
    int64_t id;
    std::string startTime, picture, content, title;
    TABLE(conf_Notice, id, startTime, picture, content, title)
};

// Not used.
struct ConfFeedback : Record<ConfFeedback> {
    int64_t id, playerId;
    int32_t status, type;
    std::string thirdToken, thirdInfo, release, platform, content;
    TABLE(conf_Feedback, id, status, thirdToken, thirdInfo, release, platform, type, content, playerId)
};

// Commands for developers ("GM": game master). Not used.
struct ConfGMCMD : Record<ConfGMCMD, int32_t> {
    int32_t id;
    std::string messageName, messageDesc, messageFormat;
    TABLE(conf_GMCMD, id, messageName, messageDesc, messageFormat)
};

}  // namespace QuarinGame
