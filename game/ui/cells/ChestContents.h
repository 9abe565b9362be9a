#pragma once
#include "common/tables/ShopTables.h"
#include "engine/scene/Object.h"

namespace game {

class BubblePopupWindow;

// What of this class a chest can hold: "Balls, pins and shards". Empty: nothing.
std::string ContentsOf(const BoxData& chest, std::size_t quality);

// The coins or the cash that every one of these chests holds besides: "150 to 350 coins". Empty: none.
std::string MoneyOf(const BoxData& chest);

// All of it in a few words: "Mostly class D balls and shards, and 100 to 200 coins".
std::string SummaryOf(const BoxData& chest);

// In a bubble above the cell that shows the chest. Nothing for an unknown one.
void TellOfChest(int boxId, const engine::Object& cell, BubblePopupWindow& bubble);

}
