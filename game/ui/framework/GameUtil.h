// What all windows do alike: write numbers, prices and qualities.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/math/Vectors.h"

#include <functional>

namespace game::GameUtil {

// ---- out of a play; the windows stay
void EndBattle();
void LeaveBattleToTournament(bool hasMoved = true); // on to the next stage, or out

// ---- texts
std::string FormatCurrency(std::int64_t amount);           // "1,234,567"
std::string ListOf(const std::vector<std::string>& names); // "balls, pins and shards"
std::string GetCountString(std::int64_t count);            // "x1,200"
std::string GetDurationString(std::int64_t seconds);       // "2d 4h", nothing for 0
std::string GetEloScoreString(int score);
std::string GetLevelString(int level);          // "Level 3"
std::string GetBonusString(double share);       // "+2%" of 0.02
std::string GetDiscountString(int percent);     // "-40%"
std::string CancelColor(std::string_view text); // what stands inside its first tag
// For input fields: neither half of a character beyond the basic plane.
char16_t WithoutSurrogates(const std::u16string& text, std::size_t at, char16_t unit);

// ---- names and colours
engine::Color GetQualityColor(EquipQuality quality);
std::string BallTypeKey(EBallType type);             // terms
std::string BallIntroKey(EBallType type);            // what such balls are good at
std::string PinIntroKey(const EquipmentData& pins);  // how easily they fall
std::string ExperienceBallKey(EquipQuality quality); // what balls are for that nobody bowls with
std::string GetQualityLetter(int quality);           // "D" to "S"
std::string GetFragmentName(const FragmentData& fragment);
std::string GetItemName(const Item& item); // beside its GameResManager::GetItemSprite; nothing without a row
struct UnlockInfo {
    int eloId = -1; // of the league that brings it, if one does
    std::string text;
};
UnlockInfo GetUnlockInfo(const EquipmentData& equipment); // how to get what isn't owned yet
std::string GetCommonFragmentDesc(EquipQuality quality);  // nothing for D
ESystemItemType GetSystemItemType(ESystemType system);    // what it gives in place of whole balls

// ---- prices in the store, each an IdentifierData id
struct StorePrice {
    std::string text;       // "$4.99", in the player's currency
    std::string originText; // before the discount
    double amount = 0;
};
StorePrice GetStorePrice(int id, int discountPercent = 0);
std::string GetCpPrice(int id);
float GetCpPriceValue(int id); // in hundredths

// ---- others
// Copies the link to the clipboard where the device can't share.
void ShareLink(const std::string& title, const std::string& link);

// ---- later
void DelayExecute(std::function<void()> action); // at the end of this frame

}
