#include "tools/src/throws/ShopReport.h"

#include "engine/base/Concat.h"
#include "tools/src/throws/Rounded.h"

#include <cmath>
#include <cstdio>
#include <numeric>

using Json = nlohmann::ordered_json;

namespace {

bool Fail(const char* what, const std::string& name) {
    std::fprintf(stderr, "%s: %s\n", what, name.c_str());
    return false;
}

}

ShopReport::ShopReport(int count, const Thrower& throwAll) : shop(ShopBalls()) {
    constexpr double kDoubtOfOneThrow = 0.4;
    doubt = kDoubtOfOneThrow / std::sqrt(double(count));
    const auto measure = [&](const ShopBall& ball) {
        if (!measured.contains(ball)) measured[ball] = MeasureWorth(ball, count, throwAll);
    };
    byAttribute = BallsByAttribute(shop);
    for (const NamedBall& named : byAttribute) measure(named.ball);
    for (const RaisedBall& raised : shop) std::ranges::for_each(raised.levels, measure);
    FitSurface();
}

// 1, each attribute, and each product of two. The attributes are moved and scaled to about -1 to 1.
ShopReport::Terms ShopReport::TermsOf(const ShopBall& ball) {
    const std::array<double, 4> attributes{(ball.mass - 4.8) / 1.5, (ball.radius - 0.1) / 0.005,
                                           (ball.topSpeed - 5.9) / 0.9, (ball.lineLength - 10) / 2.5};
    static_assert(kTerms == 1 + 4 + 4 * 5 / 2);
    Terms terms{1};
    std::size_t next = 1;
    for (double attribute : attributes) terms[next++] = attribute;
    for (std::size_t i = 0; i < attributes.size(); i++)
        for (std::size_t j = i; j < attributes.size(); j++) terms[next++] = attributes[i] * attributes[j];
    return terms;
}

// By least squares: the normal equations, solved by Gauss and Jordan.
void ShopReport::FitSurface() {
    // Keeps the factors small, so that a few measurements alone bend nothing, and all pivots above 0.
    constexpr double kFlat = 0.1;
    std::array<std::array<double, kTerms + 1>, kTerms> rows{}; // the last column is the right side
    for (std::size_t i = 0; i < kTerms; i++) rows[i][i] = kFlat;
    for (const auto& [ball, worth] : measured) {
        const Terms terms = TermsOf(ball);
        for (std::size_t i = 0; i < kTerms; i++) {
            for (std::size_t j = 0; j < kTerms; j++) rows[i][j] += terms[i] * terms[j];
            rows[i][kTerms] += terms[i] * worth.strikes;
        }
    }
    for (std::size_t i = 0; i < kTerms; i++)
        for (std::size_t other = 0; other < kTerms; other++) {
            if (other == i) continue;
            const double factor = rows[other][i] / rows[i][i];
            for (std::size_t j = i; j <= kTerms; j++) rows[other][j] -= factor * rows[i][j];
        }
    for (std::size_t i = 0; i < kTerms; i++) surface[i] = rows[i][kTerms] / rows[i][i];
}

double ShopReport::StrikesOf(const ShopBall& ball) const {
    const Terms terms = TermsOf(ball);
    return std::inner_product(terms.begin(), terms.end(), surface.begin(), 0.0);
}

// ---- what is told

void ShopReport::Print() const {
    std::printf("%-32s strikes  mean speed  mass radius  line\n", "");
    for (const auto& [name, ball] : byAttribute)
        std::printf("%-32s %6.0f%% %5.2f %5.2f %5.2f %6.3f %5.1f\n", name.c_str(), 100 * StrikesOf(ball),
                    measured.at(ball).pins, ball.topSpeed, ball.mass, ball.radius, ball.lineLength);
    std::printf("\n%-32s strikes at each level\n", "");
    for (const RaisedBall& raised : shop) {
        std::printf("%-32s", raised.name.c_str());
        for (const ShopBall& ball : raised.levels) std::printf(" %4.1f%%", 100 * StrikesOf(ball));
        std::printf("\n");
    }
}

Json ShopReport::ToJson() const {
    const auto describe = [&](const ShopBall& ball) {
        const BallWorth& worth = measured.at(ball);
        return Json{{"strikes", Rounded(StrikesOf(ball))}, {"measured", Rounded(worth.strikes)},
                    {"mean", Rounded(worth.pins)},         {"speed", Rounded(ball.topSpeed)},
                    {"mass", Rounded(ball.mass)},          {"radius", Rounded(ball.radius)},
                    {"line", Rounded(ball.lineLength)},    {"miss", Rounded(worth.miss)}};
    };
    Json report;
    for (const auto& [name, ball] : byAttribute) report["attributes"][name] = describe(ball);
    for (const RaisedBall& raised : shop)
        for (const ShopBall& ball : raised.levels) report["shop"][raised.name].push_back(describe(ball));
    return report;
}

// ---- what must be so

bool ShopReport::Check() const {
    // All of them, so that each prints what it finds.
    const bool checks[] = {CheckAttributes(), CheckLevels(), CheckClasses(), CheckLuck()};
    return std::ranges::all_of(checks, std::identity());
}

// Every attribute is worth having: it adds strikes or pins.
bool ShopReport::CheckAttributes() const {
    constexpr double kFelt = 0.1; // of a pin
    const ShopBall& weakest = byAttribute.front().ball;
    bool isRight = true;
    for (const auto& [name, ball] : byAttribute)
        if (ball != weakest && StrikesOf(ball) <= StrikesOf(weakest) &&
            measured.at(ball).pins < measured.at(weakest).pins + kFelt)
            isRight = Fail("No better than the weakest", name);
    return isRight;
}

// Raising a ball is felt, and doesn't end the play.
bool ShopReport::CheckLevels() const {
    constexpr double kLeastGain = 0.03, kTooGood = 0.7; // as shares of all throws
    bool isRight = true;
    for (const RaisedBall& raised : shop) {
        if (StrikesOf(raised.levels.back()) - StrikesOf(raised.levels.front()) < kLeastGain)
            isRight = Fail("Raising it is worth too little", raised.name);
        if (StrikesOf(raised.levels.back()) > kTooGood) isRight = Fail("Strikes too often", raised.name);
        for (std::size_t i = 1; i < raised.levels.size(); i++)
            if (StrikesOf(raised.levels[i]) <= StrikesOf(raised.levels[i - 1]))
                isRight = Fail("A level makes it no better", engine::Concat(raised.name, ", ", i + 1));
    }
    return isRight;
}

// At each level, a ball is better than each of its type in a lower class.
bool ShopReport::CheckClasses() const {
    bool isRight = true;
    for (const RaisedBall& better : shop)
        for (const RaisedBall& lesser : shop)
            if (better.type == lesser.type && better.quality > lesser.quality)
                for (std::size_t i = 0; i < std::min(better.levels.size(), lesser.levels.size()); i++)
                    if (StrikesOf(better.levels[i]) <= StrikesOf(lesser.levels[i]))
                        isRight = Fail("No better than a lower class",
                                       engine::Concat(better.name, ", level ", i + 1));
    return isRight;
}

// No ball strikes more or less than those that are nearly like it.
bool ShopReport::CheckLuck() const {
    constexpr double kSure = 4; // times the doubt: so far off, it isn't the measurement
    bool isRight = true;
    for (const auto& [ball, worth] : measured)
        if (std::abs(worth.strikes - StrikesOf(ball)) > kSure * doubt)
            isRight = Fail("Luckier or unluckier than its like",
                           engine::Concat("mass ", ball.mass, ", radius ", ball.radius, ", speed ",
                                          ball.topSpeed, ", line ", ball.lineLength));
    return isRight;
}
