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
    std::mt19937 random{seed};
    std::vector<SceneConfigData> halls;
    std::ranges::copy_if(tables.GetAllData<SceneConfigData>(), std::back_inserter(halls),
                         [](const SceneConfigData& row) { return row.sceneType == 0; });
    std::int64_t gifts = 0, coins = tables.Global().initCoins; // each free gift once a day
    for (const FreeRewardData& gift : tables.GetAllData<FreeRewardData>())
        if (gift.rewardType == EBonusRewardType::Coin) gifts += gift.rewardNum;

    Climb climb{.opened = std::vector<std::optional<int>>(halls.size())};
    int rating = 0;
    std::size_t open = 0; // how many halls are; the first one is from the beginning
    for (int match = 0; match < matches; match++) {
        if (match % kMatchesADay == 0) coins += gifts;
        for (; open < halls.size() && rating >= halls[open].unlock; open++) climb.opened[open] = match;
        std::size_t at = open - 1;
        if (coins < halls[at].enterFee) climb.missed++;
        while (at > 0 && coins < halls[at].enterFee) at--;
        const LadderPoints points = PointsOf(halls[at], rating, halls);
        const bool hasWon = std::uniform_real_distribution()(random) < share;
        rating += hasWon ? points.win : -points.lose;
        coins += hasWon ? halls[at].enterFee + halls[at].housePrize : -halls[at].enterFee;
        if (hasWon && random() % 4 == 0) coins += halls[at].enterFee; // the free card
    }
    return climb;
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
        std::vector<std::vector<int>> after; // by hall, the matches of all who have opened it
        for (unsigned player = 0; player < kPlayers; player++) {
            const Climb climb = ClimbHalls(tables, share, matches, player);
            missed += climb.missed;
            after.resize(climb.opened.size());
            for (std::size_t hall = 0; hall < after.size(); hall++)
                if (climb.opened[hall]) after[hall].push_back(*climb.opened[hall]);
        }
        std::printf("%2.0f%%", 100 * share);
        for (std::vector<int>& hall : after) {
            std::ranges::sort(hall);
            const bool isUsual = hall.size() > kPlayers / 2;
            std::printf("  %5s %3zu%%", isUsual ? std::to_string(hall[kPlayers / 2]).c_str() : "-",
                        100 * hall.size() / kPlayers);
        }
        std::printf("  without the fee: %.1f%%\n", 100. * missed / kPlayers / matches);
    }
}
