// Checks what is sold: the shop's offers, chests, packages, and products for real money.
#include "common/tables/EquipmentChest.h"
#include "engine/base/Text.h"
#include "engine/scene/Layout.h"
#include "game/data/check/ContentChecker.h"

namespace game {

namespace {

// Rows that the code names.
constexpr int kTenPackChest = 20; // in the table Shop
constexpr int kVideoChest = 1;    // in the table Box

void CheckPrice(ContentChecker& check, CostType type, int cost) {
    // This holds for products as well: their ids are stored in cost, so a product with id 0 would
    // count as having no price.
    check.Expect(cost > 0, "it has no price");
    if (type == CostType::CP) check.Row<IdentifierData>(cost); // for real money, it is a product's id
}

void CheckDiscount(ContentChecker& check, int percent) {
    // 0 means no discount, and 100 is refused because nothing would be left to pay.
    check.Expect(percent >= 0 && percent < 100, "a discount must be 0 to 99");
}

// A "tool" is something in a package.
void CheckTool(ContentChecker& check, const ToolItem& tool) {
    // A count of 0 marks an unused place in the package, so its id isn't looked up.
    if (tool.toolNum == 0) return;
    // The type decides which table the id belongs to. Coins and cash are mere amounts and have no
    // row to look for.
    switch (tool.toolType) {
    case EPackageToolType::Equip:
        return check.Row<EquipmentData>(tool.toolId);
    case EPackageToolType::Material:
        return check.Row<UpgradeMaterialData>(tool.toolId);
    case EPackageToolType::Chest:
        return check.Row<BoxData>(tool.toolId);
    case EPackageToolType::Fragments:
        return check.Row<FragmentData>(tool.toolId);
    case EPackageToolType::Coin:
    case EPackageToolType::Cash:
        return;
    }
}

// A package of nothing but chests must cost less than the same chests in the shop, as it shows how much it
// saves.
void CheckSaving(ContentChecker& check, const GiftData& row) {
    // Coins or cash in the package would make its price impossible to compare with that of chests
    // alone, so such packages are passed over.
    if (!check.checksAll || row.coin || row.cash || row.toolType != EPackageToolType::Chest) return;
    for (const ShopData& offer : check.hub.GetAllData<ShopData>()) {
        const bool isSameChest = offer.shopItemType == ShopItemType::Box && offer.itemId == row.toolId;
        // Prices are comparable only in the same currency. tenPrice is for ten chests, so both
        // sides are multiplied to stay with whole numbers. With a tenPrice of 900 and 5 chests, a
        // cost of 449 gives 4490 < 4500 and passes, while 450 gives 4500 and fails.
        if (isSameChest && offer.costType == row.costType)
            check.Expect(row.cost * 10 < offer.tenPrice * row.toolNum, "the shop sells its chests for less");
    }
}

void CheckOffer(ContentChecker& check, const ShopData& row) {
    CheckPrice(check, row.costType, row.cost);
    switch (row.shopItemType) {
    case ShopItemType::Coins:
    case ShopItemType::Cash:
        check.Term(row.name);
        check.Picture(row.resource);
        // An empty discount means that no label is shown, so only a filled one must be a known
        // term.
        if (!row.discount.empty()) check.Term(row.discount);
        break;
    case ShopItemType::Box:
        check.Row<BoxData>(row.itemId);
        check.Expect(row.costType != CostType::CP, "chests aren't sold for real money");
        // The limit is demanded only of the free chest; for those with a price it may be 0.
        check.Expect(!row.IsFreeBox() || row.limitBuyTime > 0, "limitBuyTime is missing");
        break;
    case ShopItemType::Material:
        check.Row<UpgradeMaterialData>(row.itemId);
        break;
    // Packages have a table of their own, whose rows CheckPackages goes through.
    case ShopItemType::Package:
        break;
    }
}

void CheckChests(ContentChecker& check) {
    check.ForEach<BoxData>([&](const BoxData& row, int) {
        check.Term(row.name);
        check.Term(row.description);
        for (const std::string& name : {row.resource, row.box_res, row.boxOpenRes, row.board})
            check.Picture(name);
        // The five entries stand for the qualities 0 to 4, so the position in a list is the
        // quality.
        for (auto* list : {&row.ballOdds, &row.pinOdds, &row.materialOdds, &row.ballPiecesOdds,
                           &row.ballPiecesNum, &row.ballNum})
            check.Expect(list->size() == 5, "a list doesn't have one entry for each quality");
        // A chest gives cash if cashRatio is above 0, and coins otherwise. Only the range that
        // belongs to that choice is checked, so the other may be empty.
        auto& range = row.cashRatio > 0 ? row.cashRange : row.coinRange;
        // The size comes first, so a short list isn't read past its end. Equal ends are allowed
        // and mean a fixed amount.
        check.Expect(range.size() == 2 && range[0] <= range[1],
                     "the range of coins or cash isn't least and most");
        check.Expect(row.type != BoxType::RandomInFixedNumber || row.times > 0, "times is missing");
        // The equipment table holds pins along with balls, so a chest may share its id with
        // neither.
        check.Expect(!std::ranges::count(check.hub.GetKeyList<EquipmentData>(), row.id),
                     "a ball has the same id");
    });
    check.Row<BoxData>(kVideoChest);
}

void CheckPackages(ContentChecker& check) {
    check.ForEach<GiftData>([&](const GiftData& row, int) {
        check.Term(row.name);
        if (!row.packName.empty()) check.Term(row.packName);
        CheckPrice(check, row.costType, row.cost);
        // The kind of package decides the folder and the ending. A param of "Star" leads to
        // "Package/StarPackage" for an activity and to "Package/Bag/Star" otherwise.
        const std::string layout = row.IsActivityPackage() ? engine::Concat("Package/", row.param, "Package")
                                                           : "Package/Bag/" + row.param;
        // A package without a param needs no template, and the layouts are looked for only when
        // everything is checked.
        check.Expect(!check.checksAll || row.param.empty() || engine::Layout::Exists(layout),
                     "it has no template");
        CheckDiscount(check, row.discount);
        // Unused places may be among the items; CheckTool passes over those with a count of 0.
        for (const ToolItem& tool : row.GetAllItems()) CheckTool(check, tool);
        CheckSaving(check, row);
    });
    check.ForEach<LimitedPackData>([&](const LimitedPackData& row, int) {
        CheckDiscount(check, row.discount);
        // As with tools, a count of 0 means that there is no chest, so its id is not looked up.
        if (row.packBoxNum) check.Row<BoxData>(row.packBoxId);
        // An id of 0 or less stands for no product.
        if (row.purchaseId > 0) check.Row<IdentifierData>(row.purchaseId);
    });
}

// What is sold for real money.
void CheckProducts(ContentChecker& check) {
    check.ForEach<IdentifierData>([&](const IdentifierData& row, int) {
        // The price is kept as text. One that can't be parsed counts as 0, so "abc" fails just as
        // "0" does.
        check.Expect(engine::ParseNumber<double>(row.price).value_or(0) > 0, "price isn't a number");
        check.Expect(!row.cpAndroid.empty() && !row.cpIos.empty(), "a product id is missing");
    });
    check.Row<IdentifierData>(kSeasonPassProduct);
    check.ForEach<SubscriptionData>([&](const SubscriptionData& row, int) {
        check.Row<EquipmentData>(row.freeSPin);
        for (int percent : {row.basicDiscount, row.premiumDiscount}) CheckDiscount(check, percent);
        // Both grades of the subscription are sold as products of their own, so each is checked by
        // itself.
        for (int id : {row.basicIdentiferId, row.premiumIdentiferId}) {
            check.Row<IdentifierData>(id);
            const IdentifierData* product = check.hub.GetData<IdentifierData>(id);
            // The pointer is tested first, so a product that is missing fails here without being
            // followed.
            check.Expect(product && product->IsSubscription(),
                         "the product's id doesn't mark it as a subscription");
        }
    });
    check.Row<SubscriptionData>(0);
}

}

void CheckShop(ContentChecker& check) {
    check.ForEach<ShopData>([&](const ShopData& row, int) { CheckOffer(check, row); });
    for (int id : {kEquipmentChest, kTenPackChest}) check.Row<ShopData>(id);
    // Exactly one: a shop without a free chest fails, and so does a shop with two.
    check.Expect(std::ranges::count_if(check.hub.GetAllData<ShopData>(), &ShopData::IsFreeBox) == 1,
                 "one chest must open by video");
    CheckChests(check);
    CheckPackages(check);
    CheckProducts(check);
}

}
