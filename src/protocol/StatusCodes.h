#pragma once
#include <cstdint>

// Status codes of the game server's replies. content/tables/MsgCode.csv explains the codes of errors, and has
// the keys of the texts that players see.
namespace QuarinGame::MsgStatusCodeUtil {

// General: the request, the account and the session. PLAYER_BLACK: the player is banned. USER_BIND: the
// account is linked already. REQUEST_FAST: requests come too fast, or the request isn't allowed. FS: the
// login with a social account.
inline constexpr int32_t PLAYER_BLACK = -4, TOKEN_ERROR = -3, USER_ERROR = -2, NOT_SUPPORT = -1, SUCCESS = 0,
                         PARAM_ERROR = 1, UNlOGINED = 5, TIME_OUT = 6, EXISTED_USER = 8, NO_USER = 10,
                         USER_BIND = 11, REQUEST_FAST = 12, FS_ACCESSTOKEN_ERROR = 21,
                         FS_ACCESSTOKEN_TIMEOUT = 22, PLAER_NAME_TOO_LONG = 30, PLAER_NAME_NULL = 31,
                         EXCEPTION = 99;

inline constexpr int32_t CANNOT_WRITE = 98;  // for example because the server's disk is full

// Not enough coins, cash, props ("FREW": few) or energy (VIT), or too low a level.
inline constexpr int32_t COIN_ERROR = 2, CASH_ERROR = 3, PROP_FREW = 4, VIT_OUT = 7, LEVEL_ERROR = 9;

// The shops. GOOGLE_CHARGE: the receipt of a purchase with real money. MARKET_BLACK_LIMIT: no refresh of the
// black market is left today. MARKET_FRESH_CONFLICT: the offers have been renewed since the client read them.
// MARKET_OUT_TIME: the offer is over. MARKET_FRESH isn't used.
inline constexpr int32_t GOOGLE_CHARGE_TOKEN = 41, GOOGLE_CHARGE_NONE = 42, GOOGLE_CHARGE_REPEAT = 43,
                         GOOGLE_CHARGE_STATE = 44, MARKET_BLACK_LIMIT = 101, MARKET_BUY_LIMIT = 102,
                         MARKET_FRESH_CONFLICT = 103, MARKET_OUT_TIME = 104, MARKET_FRESH = 110;

// Achievements and titles. PING_MESSAGE_IS_CLEAR isn't used.
inline constexpr int32_t PING_MESSAGE_IS_CLEAR = 111, ACHIEVEMENT_NOT_FINISH = 201,
                         ACHIEVEMENT_SUBMITTED = 202, TITLE_NONE = 204;

// Friends. FRIEND_SAME: the request names the player who sent it. FRIENDED: both are friends already.
// FRIEND_ADDED: the friend request was sent before. FRIEND_TARGET_LIMIT: the other player's list is full.
// FRIEND_NO: they aren't friends. FRIEND_GIFT_DRAW_LIMIT: no more gifts can be claimed today.
inline constexpr int32_t FRIEND_SAME = 300, FRIENDED = 301, FRIEND_ERROR = 302, FRIEND_LIMIT = 303,
                         FRIEND_ADDED = 304, FRIEND_TARGET_LIMIT = 305, FRIEND_NO_APPLY = 306,
                         FRIEND_NO = 307, FRIEND_GIFT_SENDED = 308, FRIEND_GIFT_LIMIT = 310,
                         FRIEND_GIFT_DRAW_LIMIT = 311, FRIEND_GIFT_NO = 312, FRIEND_ADD_CLOSED = 313;

// Searches (SCENE), incidents (SCENE_EVENT), officers (OFFICE) and buildings. SCENE_NO and OFFICE_NO: there
// is none with this id.
inline constexpr int32_t SCENE_NO = 400, SCENE_NO_TYPE = 401, SCENE_TIMTOUT = 402, SCENE_LOCKED = 403,
                         SCENE_EVENT_NO_PASS = 404, SCENE_EVENT_OFFICE_FULL = 405,
                         SCENE_NOT_SELECT_OFFICER = 407, OFFICE_NO = 504, BUILDING_TASK_UNFINISH = 601,
                         BUILDING_HAS_GOT = 602;

}  // namespace QuarinGame::MsgStatusCodeUtil
