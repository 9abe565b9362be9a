// What every ball of the shop is worth at each of its levels, for --shop and --check.
#pragma once
#include "tools/src/throws/BallWorth.h"

#include <nlohmann/json.hpp>

#include <array>
#include <map>

class ShopReport {
public:
    ShopReport(int count, const Thrower& throwAll); // throws each ball so often; those that are alike once

    void Print() const;
    nlohmann::ordered_json ToJson() const;
    bool Check() const; // prints what isn't as it should be

private:
    // Strikes change evenly with a ball's attributes, but a single measurement sways. So what is told is the
    // curved surface that lies nearest to all of them: a sum of the terms of TermsOf, each with its factor.
    static constexpr std::size_t kTerms = 15;
    using Terms = std::array<double, kTerms>;
    static Terms TermsOf(const ShopBall& ball);
    void FitSurface();
    double StrikesOf(const ShopBall& ball) const; // as a share of all throws, by the surface

    bool CheckAttributes() const;
    bool CheckLevels() const;
    bool CheckClasses() const;
    bool CheckLuck() const;

    std::vector<RaisedBall> shop;
    std::vector<NamedBall> byAttribute; // the weakest comes first
    std::map<ShopBall, BallWorth> measured;
    double doubt = 0; // how far the strikes of a measurement usually are beside the truth
    Terms surface{};  // the factors
};
