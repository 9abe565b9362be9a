// Tells in words what a chest can hold.
#pragma once
#include "common/tables/ShopTables.h"
#include "engine/scene/Object.h"

namespace game {

class BubblePopupWindow;

// What it can hold of this class (an EquipQuality): "Balls, pins and shards". Empty: nothing.
std::string ContentsOf(const BoxData& chest, std::size_t quality);

// Says so on cards, one for each class and the best one first, and hides those without anything. Returns how
// many are seen.
int ShowClasses(const engine::Object& cards, const BoxData& chest);

// The coins or the cash that it holds in any case: "150 to 350 coins". Empty: none.
std::string MoneyOf(const BoxData& chest);

// All of it in a few words: "Mostly class D balls and shards, and 100 to 200 coins".
std::string SummaryOf(const BoxData& chest);

// Shows its description in a bubble above the cell that shows it. Nothing for an unknown one.
void TellOfChest(int boxId, const engine::Object& cell, BubblePopupWindow& bubble);

}
