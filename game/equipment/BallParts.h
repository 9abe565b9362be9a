// What the windows and popups of balls and pins have in common.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/data/EquipValues.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

class CrestView;
class ShowcaseView;

// In the order in which balls are shown.
inline constexpr EBallType kBallTypes[] = {EBallType::Weight, EBallType::Speed, EBallType::Size,
                                           EBallType::Trail};

// The tint of the picture of a ball that the player doesn't own.
inline constexpr engine::Color kNotOwned{150 / 255.f, 150 / 255.f, 150 / 255.f};

std::string QualityEvent(EquipQuality quality);        // the class from "d" to "s", for statistics
std::string CoinBonus(const EquipmentData& equipment); // "+2%", or nothing
void ShowCoinBonus(engine::Object& line, const EquipmentData& equipment); // hides the line if there is none
// The id beside this one among those that the player pages through: 1 leads to the next, -1 to the former
// one. Nothing at the ends. One that isn't among them counts as behind the last.
std::optional<int> NeighbourOf(int id, const std::vector<int>& ids, int way);

// ---- a ball's next step: a level, or at its top level a class
std::string NameOf(const BallStep& step); // "Level up" or "Improve"
// Lets a button offer the step, or hides it where there is none. It shows the price, and says what the ball
// lacks besides coins, as long as it lacks something. Once nothing is missing, a click pays, or only leads to
// where that is done.
enum class StepClick { Pays, Leads };
void ShowStep(UICostButton& button, const std::optional<BallStep>& step, std::function<void()> clicked,
              StepClick click = StepClick::Pays);

// Opens the popup that sells a chest: one that promises a ball of this class, if the shop has one.
void OfferChest(EquipQuality quality = EquipQuality::D);

// For a player who lacks coins: opens the first package with nothing but coins that the shop has, or else
// says where coins come from.
void OfferCoins();

// ---- pins, which can be had for a time
void ShowPins(const EquipmentData& pins, engine::Text& name, engine::Text& weight, CrestView& crest,
              engine::Object& coins, ShowcaseView& stage);
std::string TimeLeftOf(const EquipItem& pins);
void OfferTime(const EquipmentData& pins); // opens the popup that sells them

// For a window's request. After some refusals, the server knows better what the player owns: then the game
// asks for it anew, and a window that shows something wrong closes. `first` is called before that, after any.
RequestFailure SyncIfRefused(WindowBase& window, std::function<void()> first = {});

// Lies over a ball that the player doesn't own, and says how to get it.
class UnlockView final : public View {
public:
    void Show(const EquipmentData& ball);
    void Hide() { Owner().SetActive(false); }

private:
    Part<engine::Image> unlockEloIcon{this, "league"};
    Part<engine::Text> unlockEloNameTxt{this, "condition"};
};

// A line with one attribute of a ball: its points, and beside them a note such as "+2".
class AttributePoints final : public View {
public:
    void Show(int points, const std::string& note);
    void Mark(bool isMarked) { // where the layout has a light for it
        if (light) light->SetActive(isMarked);
    }

private:
    Part<> light{this, "light", Optional};
    Part<engine::Text> value{this, "value"}, offset{this, "offset"};
};

// The class of a ball or of pins: a crest with its letter.
class CrestView final : public View {
public:
    void Show(EquipQuality quality);

private:
    Part<engine::Image> crest{this, "."};
    Part<engine::Text> letter{this, "letter"};
};

}
