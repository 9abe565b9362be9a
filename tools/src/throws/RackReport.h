// What different kinds of throws do to ten pins, and how their simulation behaves.
#pragma once
#include "tools/src/throws/ThrowKinds.h"

#include <nlohmann/json.hpp>

#include <array>

struct RackReport {
    // Shares of all throws and means are rounded, as in JSON.
    struct OfKind {
        std::string group, name, title; // as in ThrowKind
        std::size_t throws = 0;
        double strikes = 0, splits = 0; // shares
        double pins = 0;                // that fall in a throw
        double rollSeconds = 0;         // until the ball hits them
        std::array<int, game::kPinCount + 1> throwsByPins{};
        std::vector<std::pair<std::string, int>> usualLeaves; // such as "7-10", and how often
    };
    std::vector<OfKind> kinds;

    // ---- of all throws together
    double medianSettleSeconds = 0, longSettleSeconds = 0; // from the hit to rest; 9 of 10 throws need less
    long restless = 0;                                     // throws after which some pin didn't come to rest
    float untouchedDrift = 0;                              // the most, see SimulatedResult
    double microsecondsPerStep = 0;                        // of the processor
    std::string hash;                                      // of all pins' final poses

    void Print() const;
    nlohmann::ordered_json ToJson() const;
};

// The same seed gives the same report on any number of threads, but for the processor's time.
RackReport MeasureAtRack(const std::vector<ThrowKind>& kinds, int count, unsigned seed, unsigned threads);

Thrower ThrowerOn(unsigned threads); // for those who search for aims
