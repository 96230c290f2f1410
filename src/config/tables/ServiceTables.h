#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// Sounds and music, by the name under which the game asks for them.
struct ConfSound : Record<ConfSound, std::string> {
    std::string id, SoundPath;
    TABLE(conf_Sound, id, SoundPath)
};

// Traits of officers, and what a phase of an incident calls for.
struct ConfKeyWords : Record<ConfKeyWords, int32_t> {
    int32_t id;
    std::string word;
    TABLE(conf_KeyWords, id, word)
};

// Every text that the player sees.
struct ConfLanguage : Record<ConfLanguage, std::string> {
    std::string id, Chinese, English;
    TABLE(conf_Language, id, Chinese, English)
};

// What the server's codes mean. One with an errorStr is an error; popStr is the key of what the player reads.
struct ConfMsgCode : Record<ConfMsgCode> {
    int64_t id;
    std::string errorStr, popStr;
    TABLE(conf_MsgCode, id, errorStr, popStr)
};

// Settings that the server shares. 7: price of a new name; 22: number of open chapters.
struct ConfServiceConfig : Record<ConfServiceConfig> {
    int64_t id;
    std::string editLog, filedValuePre, filedComment, fieldValue, fieldName;
    TABLE(conf_ServiceConfig, id, editLog, filedValuePre, filedComment, fieldValue, fieldName)
};

// The experience that each level takes. The highest has no row.
struct Confetl : Record<Confetl> {
    int64_t id, building;
    int32_t exp, level;
    std::vector<int64_t> rewardIds;
    std::vector<int32_t> rewardNums;
    TABLE(conf_etl, id, building, rewardNums, rewardIds, exp, level)
};

struct ConfFeedback : Record<ConfFeedback> {
    int64_t id, playerId;
    int32_t status, type;
    std::string thirdToken, thirdInfo, release, platform, content;
    TABLE(conf_Feedback, id, status, thirdToken, thirdInfo, release, platform, type, content, playerId)
};

// Commands for developers.
struct ConfGMCMD : Record<ConfGMCMD, int32_t> {
    int32_t id;
    std::string messageName, messageDesc, messageFormat;
    TABLE(conf_GMCMD, id, messageName, messageDesc, messageFormat)
};

}  // namespace QuarinGame
