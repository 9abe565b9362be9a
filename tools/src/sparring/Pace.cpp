#include "tools/src/sparring/Pace.h"

#include "common/rules/LadderPoints.h"
#include "engine/assets/Assets.h"
#include "server/store/ServerTables.h"

#include <cstdio>
#include <random>

using namespace game;
using namespace game::server;

namespace {

struct Climb {
    std::vector<std::optional<int>> opened; // by hall: after how many matches; nothing when it didn't
    int missed = 0;                         // matches for which the fee of the best open hall wasn't there
};

// Of somebody who wins that share of so many matches.
Climb ClimbHalls(const ServerTables& tables, double share, int matches, unsigned seed) {
    constexpr int kMatchesADay = 10;
    std::vector<SceneConfigData> halls = tables.GetAllData<SceneConfigData>();
    std::erase_if(halls, [](const SceneConfigData& row) { return row.sceneType != 0; }); // not on the ladder
    std::int64_t gifts = 0; // coins of a day, in which each free gift is taken once
    for (const FreeRewardData& gift : tables.GetAllData<FreeRewardData>())
        if (gift.rewardType == EBonusRewardType::Coin) gifts += gift.rewardNum;
    std::mt19937 random{seed};
    Climb climb{.opened = std::vector<std::optional<int>>(halls.size())};
    std::int64_t coins = tables.Global().initCoins;
    int rating = 0;
    std::size_t open = 0; // how many halls are; the first one is from the beginning
    for (int match = 0; match < matches; match++) {
        if (match % kMatchesADay == 0) coins += gifts;
        for (; open < halls.size() && rating >= halls[open].unlock; open++) climb.opened[open] = match;
        std::size_t at = open - 1;
        if (coins < halls[at].enterFee) climb.missed++;
        while (at > 0 && coins < halls[at].enterFee) at--;
        const SceneConfigData& hall = halls[at];
        const LadderPoints points = PointsOf(hall, rating, halls);
        const bool hasWon = std::uniform_real_distribution()(random) < share;
        rating += hasWon ? points.win : -points.lose;
        coins -= hall.enterFee;
        if (hasWon) coins += PotOf(hall);
        if (hasWon && random() % 4 == 0) coins += std::max(hall.enterFee / 4, 400); // as DealCards has it
    }
    return climb;
}

// A row of the table, by what each player has reached.
void PrintRow(const std::vector<Climb>& climbs) {
    for (std::size_t hall = 0; hall < climbs.front().opened.size(); hall++) {
        std::vector<int> after; // the matches of all who have opened it
        for (const Climb& climb : climbs)
            if (climb.opened[hall]) after.push_back(*climb.opened[hall]);
        std::ranges::sort(after);
        const std::size_t half = climbs.size() / 2;
        const std::string usual = after.size() > half ? std::to_string(after[half]) : "-";
        std::printf("  %5s %3zu%%", usual.c_str(), 100 * after.size() / climbs.size());
    }
}

}

void ShowPace(int matches) {
    constexpr int kPlayers = 500;
    const ServerTables tables(engine::Assets::PackageFolder());
    std::printf(
        "Matches until half of the players have opened each hall, and the share who did within %d\nwon\n",
        matches);
    for (double share : {0.45, 0.5, 0.55, 0.6}) {
        int missed = 0;
        std::vector<Climb> climbs;
        for (unsigned player = 0; player < kPlayers; player++) {
            climbs.push_back(ClimbHalls(tables, share, matches, player));
            missed += climbs.back().missed;
        }
        std::printf("%2.0f%%", 100 * share);
        PrintRow(climbs);
        std::printf("  without the fee: %.1f%%\n", 100. * missed / kPlayers / matches);
    }
}
