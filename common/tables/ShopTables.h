// What the shop sells: offers, chests, packages, subscriptions and the store products behind them.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

enum class ShopItemType { Coins, Cash, Box, Package, Material };
enum class HotTag { None, Hot, Recommend };
enum class BoxType { RandomBox, FixedBox, RandomInFixedNumber };

struct ShopData {
    int id = 0;
    std::string name;
    ShopItemType shopItemType{};
    int itemId = 0; // chest or material
    CostType costType{};
    int cost = 0; // for real money an IdentifierData id
    int num = 0;
    HotTag isHot{};
    int tenPrice = 0;
    int adCoolDown = 0; // seconds between two chests opened by video
    std::string resource;
    std::string discount;
    int limitBuyTime = 0; // chests opened by video in one period

    bool IsFreeBox() const { return adCoolDown > 0; }

    FIELDS(id, name, shopItemType, itemId, costType, cost, num, isHot, tenPrice, adCoolDown, resource,
           discount, limitBuyTime)
};

struct BoxData {
    int id = 0;
    std::string name;
    std::vector<int> coinRange; // least and most
    int cashRatio = 0;          // above 0: cash in place of coins
    std::vector<int> cashRange;
    // One entry for each quality; 1 or more when it can drop
    std::vector<int> ballOdds, pinOdds, materialOdds;
    int lucky = 0, luckyMax = 0; // a ball of this class at the latest in so many chests
    std::string description;
    std::string resource, board, box_res, effect_res, boxOpenRes;
    std::vector<int> ballPiecesOdds, ballPiecesNum; // shards: whether they can drop, and how many
    std::vector<int> ballNum;                       // balls in a FixedBox
    BoxType type{};
    int times = 0; // items, except in a FixedBox; at least one

    FIELDS(id, name, coinRange, cashRatio, cashRange, ballOdds, pinOdds, materialOdds, lucky, luckyMax,
           description, resource, board, box_res, effect_res, boxOpenRes, ballPiecesOdds, ballPiecesNum,
           ballNum, type, times)
};

struct ToolItem {
    EPackageToolType toolType{};
    int toolId = 0, toolNum = 0;
    FIELDS(toolType, toolId, toolNum)
};

struct GiftData {
    int id = 0;
    std::string name;
    EPackageType packageType{};
    int coin = 0, cash = 0;
    EPackageToolType toolType{};
    int toolId = 0, toolNum = 0;
    int duration = 0, coolDown = 0; // hours on offer, and until it comes back
    CostType costType{};
    int cost = 0; // for real money an IdentifierData id
    int discount = 0;
    int giftType = 0;
    int giftId = 0;
    int order = 0;
    std::string param; // first part of its template's name
    std::string packName;
    EPackageToolType toolTypePos2{};
    int toolIdPos2 = 0, toolNumPos2 = 0;
    EPackageToolType toolTypePos3{};
    int toolIdPos3 = 0, toolNumPos3 = 0;
    std::vector<ToolItem> tools;

    bool IsActivityPackage() const { return giftType == 5; }
    // Three, unless the row lists them itself; an unused place has the count 0.
    std::vector<ToolItem> GetAllItems() const {
        if (!tools.empty()) return tools;
        return {{toolType, toolId, toolNum},
                {toolTypePos2, toolIdPos2, toolNumPos2},
                {toolTypePos3, toolIdPos3, toolNumPos3}};
    }

    FIELDS(id, name, packageType, coin, cash, toolType, toolId, toolNum, duration, coolDown, costType, cost,
           discount, giftType, giftId, order, param, packName, toolTypePos2, toolIdPos2, toolNumPos2,
           toolTypePos3, toolIdPos3, toolNumPos3, tools)
};

// Products that the game names itself: IdentifierData ids.
inline constexpr int kChallengeTriesProduct = 22, kSeasonPassProduct = 54, kClubChestProduct = 55;

// A product of the app stores.
struct IdentifierData {
    int id = 0;
    std::string price; // US dollars
    std::string cpAndroid, cpIos;

    // By what its name in the stores contains.
    bool IsSubscription() const { return cpAndroid.find("vip") != std::string::npos; }

    FIELDS(id, price, cpAndroid, cpIos)
};

struct LimitedPackData {
    int id = 0;
    int packCash = 0, packCoins = 0;
    int piecesA = 0, piecesS = 0;
    int packBoxId = 0, packBoxNum = 0;
    int limitPurchase = 0; // -1: as often as wanted
    int purchaseId = 0;    // an IdentifierData id, or 0 for a free pack
    int packColor = 0;     // 1 green, 2 blue, others orange
    int discount = 0;
    FIELDS(id, packCash, packCoins, piecesA, piecesS, packBoxId, packBoxNum, limitPurchase, purchaseId,
           packColor, discount)
};

struct SubscriptionData {
    int id = 0;
    int ladderBlueCardAdd = 0, superWheelAdd = 0, ladderWinCoins = 0;
    int freeSPin = 0; // the pins that only subscribers have
    int freeCoins = 0, adCash = 0, adCoins = 0, adBoxAdd = 0;
    int freeDay = 0;
    int basicDiscount = 0, premiumDiscount = 0;
    int basicIdentiferId = 0, premiumIdentiferId = 0;
    FIELDS(id, ladderBlueCardAdd, superWheelAdd, ladderWinCoins, freeSPin, freeCoins, adCash, adCoins,
           adBoxAdd, freeDay, basicDiscount, premiumDiscount, basicIdentiferId, premiumIdentiferId)
};

}
