// Rows of the design tables about the shop: single offers, chests, packages, subscriptions, and the products
// of app stores by which players pay real money. Texts called name or description are keys of translated
// texts; resource, board and the like name assets.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

enum class ShopItemType { Coins, Cash, Box, Package, Material };
enum class HotTag { None, Hot, Recommend };
// Of chests. A FixedBox has so many balls of each class, and RandomInFixedNumber always as many things.
enum class BoxType { RandomBox, FixedBox, RandomInFixedNumber };

// A single offer.
struct ShopData {
    int id = 0;
    std::string name;
    ShopItemType shopItemType{};
    int itemId = 0; // the chest or material
    CostType costType{};
    int cost = 0;       // for real money an IdentifierData id
    int num = 0;        // how many coins, or how much cash or material
    HotTag isHot{};     // what is written on it
    int tenPrice = 0;   // of ten chests at once
    int adCoolDown = 0; // seconds until a video opens the chest again
    std::string resource;
    std::string discount; // text that is written on it
    int limitBuyTime = 0; // how often videos open the chest in a day

    bool IsFreeBox() const { return adCoolDown > 0; } // a video opens it

    FIELDS(id, name, shopItemType, itemId, costType, cost, num, isHot, tenPrice, adCoolDown, resource,
           discount, limitBuyTime)
};

// A chest. Lists called odds have an entry for each class: how often it is drawn, beside the others.
struct BoxData {
    int id = 0;
    std::string name;
    std::vector<int> coinRange; // least and most
    int cashRatio = 0;          // above 0: there is cash in place of coins
    std::vector<int> cashRange; // least and most
    std::vector<int> ballOdds, pinOdds, materialOdds;
    int lucky = 0, luckyMax = 0; // there is a ball of the class `lucky` in every `luckyMax` chests at least
    std::string description;
    std::string resource, board, box_res, effect_res, boxOpenRes;
    std::vector<int> ballPiecesOdds, ballPiecesNum; // of shards; ballPiecesNum: how many come together
    std::vector<int> ballNum;                       // in a FixedBox: balls of each class
    BoxType type{};
    int times = 0; // how many things are inside, except in a FixedBox; at least one

    FIELDS(id, name, coinRange, cashRatio, cashRange, ballOdds, pinOdds, materialOdds, lucky, luckyMax,
           description, resource, board, box_res, effect_res, boxOpenRes, ballPiecesOdds, ballPiecesNum,
           ballNum, type, times)
};

// A thing in a package, here called tool: its type, its row in that table, and how many.
struct ToolItem {
    EPackageToolType toolType{};
    int toolId = 0, toolNum = 0;
    FIELDS(toolType, toolId, toolNum)
};

// A package: several things for one price, on offer for some time.
struct GiftData {
    int id = 0;
    std::string name;
    EPackageType packageType{};
    int coin = 0, cash = 0; // that are inside
    // The first thing in it; the other two follow below.
    EPackageToolType toolType{};
    int toolId = 0, toolNum = 0;
    int duration = 0, coolDown = 0; // hours on offer, and hours until it comes back
    CostType costType{};
    int cost = 0;      // for real money an IdentifierData id
    int discount = 0;  // percent, written on it
    int giftType = 0;  // 1: for beginners; 5: for an activity
    int giftId = 0;    // nothing reads this
    int order = 0;     // its place in the shop
    std::string param; // first part of its layout's name; empty for the usual layout
    std::string packName;
    EPackageToolType toolTypePos2{};
    int toolIdPos2 = 0, toolNumPos2 = 0;
    EPackageToolType toolTypePos3{};
    int toolIdPos3 = 0, toolNumPos3 = 0;
    std::vector<ToolItem> tools;

    bool IsActivityPackage() const { return giftType == 5; }
    // What is inside, besides coins and cash: `tools`, or else the three single ones, of which some may have
    // the count 0.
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

// A product of the app stores, by which players pay real money.
struct IdentifierData {
    int id = 0;
    std::string price;            // US dollars
    std::string cpAndroid, cpIos; // its name in each store

    bool IsSubscription() const { return cpAndroid.find("vip") != std::string::npos; }

    FIELDS(id, price, cpAndroid, cpIos)
};
// Those that no table names.
inline constexpr int kChallengeTriesProduct = 22, kSeasonPassProduct = 54, kClubChestProduct = 55;

// A gift bag: coins, cash, shards of the classes A and S, and chests. Players can have each a few times a
// day.
struct LimitedPackData {
    int id = 0;
    int packCash = 0, packCoins = 0;
    int piecesA = 0, piecesS = 0;
    int packBoxId = 0, packBoxNum = 0;
    int limitPurchase = 0; // how often; -1: as often as wanted
    int purchaseId = 0;    // an IdentifierData id, or 0 for a free pack
    int packColor = 0;     // 1 green, 2 blue, others orange
    int discount = 0;
    FIELDS(id, packCash, packCoins, piecesA, piecesS, packBoxId, packBoxNum, limitPurchase, purchaseId,
           packColor, discount)
};

// What a subscription brings. "How many more" is meant for each day.
struct SubscriptionData {
    int id = 0;
    int ladderBlueCardAdd = 0; // how many more free reward cards
    int superWheelAdd = 0;     // how many free spins of the super wheel
    int ladderWinCoins = 0;    // percent more coins for victories on the ladder
    int freeSPin = 0;          // the pins that only subscribers have: an EquipmentData id
    // Free gifts of coins, and of cash and coins for a video, in percent of what others get
    int freeCoins = 0, adCash = 0, adCoins = 0;
    int adBoxAdd = 0;                                 // how many more chests for videos
    int freeDay = 0;                                  // days of the first subscription that cost nothing
    int basicDiscount = 0, premiumDiscount = 0;       // percent, written on the two kinds
    int basicIdentiferId = 0, premiumIdentiferId = 0; // their products: IdentifierData ids
    FIELDS(id, ladderBlueCardAdd, superWheelAdd, ladderWinCoins, freeSPin, freeCoins, adCash, adCoins,
           adBoxAdd, freeDay, basicDiscount, premiumDiscount, basicIdentiferId, premiumIdentiferId)
};

}
