// What all windows write and name alike (amounts, prices, times, levels, items), and steps that many take.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/math/Vectors.h"

#include <functional>

namespace game::GameUtil {

// ---- texts
std::string FormatCurrency(std::int64_t amount);           // "1,234,567"
std::string ListOf(const std::vector<std::string>& names); // "balls, pins and shards"
std::string GetCountString(std::int64_t count);            // "x1,200"
std::string GetDurationString(std::int64_t seconds);       // "2d 4h", nothing for 0
std::string GetEloScoreString(int score);
std::string GetLevelString(int level);          // "Level 3"
std::string GetBonusString(double share);       // "+2%" of 0.02
std::string GetDiscountString(int percent);     // "-40%"
std::string CancelColor(std::string_view text); // the inside: "Spare" of "<color=red>Spare</color>"
// For InputField::validate: drops emoji and all else that has two units.
char16_t WithoutSurrogates(const std::u16string& text, std::size_t at, char16_t unit);

// ---- balls, pins and other items. What ends in Key is the key of a text.
engine::Color GetQualityColor(EquipQuality quality);
std::string GetQualityLetter(int quality); // "D" to "S"
std::string BallTypeKey(EBallType type);
std::string BallIntroKey(EBallType type);                // what such balls are good at
std::string PinIntroKey(const EquipmentData& pins);      // how easily they fall
std::string ExperienceBallKey(EquipQuality quality);     // what a ball is for that only raises others
std::string GetCommonFragmentDesc(EquipQuality quality); // the key for shards of that class; nothing for D
std::string GetFragmentName(const FragmentData& fragment);
std::string GetItemName(const Item& item); // nothing for an unknown one
struct UnlockInfo {
    int eloId = -1; // row of EloData: the league that brings it; -1: none does
    std::string text;
};
UnlockInfo GetUnlockInfo(const EquipmentData& equipment); // how to get what the player doesn't own yet
ESystemItemType GetSystemItemType(ESystemType system);    // what it gives: whole balls, or shards

// ---- prices in the store. `id` is a row of IdentifierData
struct StorePrice {
    std::string text;       // "$4.99", in the player's currency
    std::string originText; // without the discount
    double amount = 0;
};
StorePrice GetStorePrice(int id, int discountPercent = 0);
std::string GetCpPrice(int id);
float GetCpPriceValue(int id); // in hundredths

// ---- the player
// Differs between players and between servers, which number their players alike. Empty before the sign-in.
std::string CurrentAccount();
// Opens what the device has for sharing; without that, copies the link to the clipboard.
void ShareLink(const std::string& title, const std::string& link);

// ---- the game's course
void EndBattle();                                   // ends whatever is played; its windows stay open
void LeaveBattleToTournament(bool hasMoved = true); // the same, and shows the cup's next stage or its end
void DelayExecute(std::function<void()> action);    // at the end of this frame; guard what it needs

}
