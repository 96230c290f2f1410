#pragma once

namespace Server {

// The codes that the client has a text for.
enum class Code {
    TooFewCoins = 2,
    TooLittleCash = 3,
    TooFewProps = 4,
    TooLittleEnergy = 7,
    SocialAccountTaken = 8,
    LevelTooLow = 9,
    UnknownAccount = 10,
    NotNow = 12,  // also for what no honest client asks
    BadSocialToken = 21,
    NameTooLong = 30,
    NameEmpty = 31,
    BadReceipt = 41,
    ReceiptUsed = 43,
    CannotWrite = 98,  // the disk is full, for one
    NoBlackMarketRefresh = 101,
    BuyLimitReached = 102,
    MarketChanged = 103,
    OfferEnded = 104,
    StageNotReached = 201,
    StageClaimed = 202,
    NoSuchTitle = 204,
    FriendIsOneself = 300,
    FriendAlready = 301,
    NoSuchPlayer = 302,
    FriendsFull = 303,
    AppliedAlready = 304,
    TheirFriendsFull = 305,
    NoSuchApplication = 306,
    NoSuchFriend = 307,
    GiftSentToday = 308,
    NoGiftsLeftToSend = 310,
    NoGiftsLeftToTake = 311,
    NoSuchGift = 312,
    ApplicationsOff = 313,
    NoSuchScene = 400,
    SceneTimeOut = 402,
    SceneLocked = 403,
    EventNotPassed = 404,
    NoOfficerChosen = 407,
    NoSuchOfficer = 504,
    BuildingTaskUnfinished = 601,
    BuildingUnlockedAlready = 602,
};

// Thrown anywhere in an answer: nothing that it changed is kept, and the reply carries the code.
struct Refusal {
    Code code;
};
inline void Demand(bool met, Code orElse) {
    if (!met) throw Refusal{orElse};
}

}  // namespace Server
