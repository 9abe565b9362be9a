// What the popups of balls and pins have in common.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/data/EquipValues.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

inline constexpr engine::Color kNotOwned{150 / 255.f, 150 / 255.f, 150 / 255.f}; // tint of its picture

std::string QualityEvent(EquipQuality quality);        // "d" to "s", for reports
std::string CoinBonus(const EquipmentData& equipment); // "+2%", or nothing

std::string NameOf(const BallStep& step); // "Level up" or "Improve"
// What the button for a ball's next step says: its price and, as long as something else is missing, what.
// Coins don't buy that. A click pays for what is ready, unless the button only leads to where that is done.
void ShowStep(UICostButton& button, const std::optional<BallStep>& step, std::function<void()> clicked,
              bool isPaidHere = true);
// Where balls of this class come from that aren't owned yet, and their shards.
void OfferChest(EquipQuality quality = EquipQuality::D);

// For RequestFailure::answer: what the player owns is asked for anew where the server knows it better.
bool AnswerRefusal(WindowBase& window, EErrorCode code);

// Over a ball that isn't owned yet: how to get it.
class UnlockView final : public View {
public:
    void Show(const EquipmentData& ball);
    void Hide() { Owner().SetActive(false); }

private:
    Part<engine::Image> unlockEloIcon{this, "league"};
    Part<engine::Text> unlockEloNameTxt{this, "condition"};
};

// Its class, as a crest with the letter.
class CrestView final : public View {
public:
    void Show(int quality);

private:
    Part<engine::Image> crest{this, "."};
    Part<engine::Text> letter{this, "letter"};
};

}
