// The machine behind the lane: makes the pins, gives them looks and weight, and sets them up for each throw.
// RegularBowlingScene owns it.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/scene/Task.h"
#include "game/simulation/BowlingPin.h"

namespace game {

class RegularBowlingScene;

using PinList = std::vector<engine::Handle<BowlingPin>>;

class PinController {
public:
    explicit PinController(RegularBowlingScene& scene) : scene(scene) {}

    void InitPins(int id); // `id`: the player's pins, a row of EquipmentData; before all else
    // Makes the rack have so many pins; new ones are switched off. Takes a frame for every ten.
    engine::Task CreateOrModifyPinsAsync(int count);
    void SetBouciness();
    // The weight of a player's pins, on this lane.
    void ApplyPinParam(const EquipItem& pin);
    // Other pins, in the same places.
    void ReplaceBowlingPin(int id);
    int GetCurrentPinId() const { return pinId; }

    // How the machine sets the pins from now on: a number of ThrowChance.h, 0 for right on their spots.
    void SetChance(std::uint32_t newChance) { chance = newChance; }
    // Puts the listed pins on their spots and takes the others off the lane.
    void ResetPins(const PinList& pinList);
    void ResetAllPins() { ResetPins(pins); }
    void ResetPin(int index) { Place(*pins.at(index)); } // wherever it lies; one that is off stays off
    void SetNotCollidable();
    void SetPinKinematic(bool kinematic);
    void UpdateReflectPin();

    const PinList& bowlingPins() const { return pins; }
    std::optional<engine::Vec3> SpotOf(int index) const; // nothing: the layout has none for it

private:
    bool Place(BowlingPin& pin); // false when there is no spot
    void Sink(BowlingPin& pin);
    void ShareMaterial(); // between all pins: so they are drawn together

    RegularBowlingScene& scene;
    engine::Handle<engine::Object> pinParent;
    PinList pins; // by pinIndex
    int pinId = -1;
    float PinGap = 0; // between neighbouring pins of the usual rack
    std::uint32_t chance = 0;
};

}
