// Deliveries of the shop: items, and the contents of the chests among them.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "server/rules/Prizes.h"

namespace game::server {

struct Goods {
    std::vector<RewardItem> items, fromChests;
};
Goods Deliver(Visit& visit, const Prizes& prizes);

// ---- packages and gift bags: personal offers, which expire and return

std::vector<ShopPackage> PackagesOf(Visit& visit);
std::vector<ShopPackage> NovicePackagesOf(Visit& visit); // told at sign-in; they begin in the first days
// Delivers a package and removes its offer. Nothing when there is no such row.
std::optional<Goods> DeliverPackage(Visit& visit, const std::string& uuid);
const GiftData* PackageOf(const Visit& visit, const std::string& uuid); // also when the offer has ended

// ---- daily packs

std::optional<Goods> DeliverPack(Visit& visit, int id);
bool HasFreePack(Visit& visit);

}
