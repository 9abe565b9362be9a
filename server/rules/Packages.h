// Packages, gift bags and daily packs: what the shop sells beside single things, for any money.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "server/rules/Prizes.h"

namespace game::server {

struct Goods {
    std::vector<RewardItem> items, fromChests;
};

// ---- packages and gift bags: rows of GiftData. Each player has offers of their own, which expire and return

// Those on offer. Each begins, and its time runs, when it is first told.
std::vector<ShopPackage> PackagesOf(Visit& visit);
std::vector<ShopPackage> NovicePackagesOf(Visit& visit); // in a player's first days; told at sign-in
// The row of an offer, also when that has ended. Null when there is no such row.
const GiftData* PackageOf(const Visit& visit, const std::string& uuid);
// Delivers a package, each time it is called, and ends its offer. Nothing when there is no such row.
std::optional<Goods> DeliverPackage(Visit& visit, const std::string& uuid);

// ---- daily packs: rows of LimitedPackData

bool HasFreePack(Visit& visit);
std::optional<Goods> DeliverPack(Visit& visit, int id); // nothing when there is no such row

}
