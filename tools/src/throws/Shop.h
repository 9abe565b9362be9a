// What every ball of the shop is worth at each of its levels.
#pragma once
#include "tools/src/throws/Promises.h"

#include <nlohmann/json.hpp>

#include <map>

inline double Rounded(double value) { return std::round(value * 1e4) / 1e4; } // short in JSON

class ShopReport {
public:
    ShopReport(int count, const ThrowAll& throwAll); // throws each ball so often; those that are alike once

    void Print() const;
    nlohmann::ordered_json ToJson() const;
    bool Check() const; // names what isn't as it should be

private:
    // Strikes change evenly with a ball's attributes, but a single measurement sways. So what is told is the
    // curved surface that lies nearest to all of them.
    void FitSurface();
    static constexpr std::size_t kTerms = 15;
    using Terms = std::array<double, kTerms>;
    static Terms TermsOf(const ShopBall& ball);
    double StrikesOf(const ShopBall& ball) const;

    bool CheckAttributes() const;
    bool CheckLevels() const;
    bool CheckClasses() const;
    bool CheckLuck() const;

    std::vector<RaisedBall> shop;
    std::vector<NamedBall> byAttribute;
    std::map<ShopBall, BallWorth> measured;
    double doubt = 0; // how far a measurement usually is beside the truth
    Terms surface{};
};
