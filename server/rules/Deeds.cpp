#include "server/rules/Deeds.h"

#include "common/tables/EquipmentTables.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Rankings.h"
#include "server/rules/SeasonPass.h"

namespace game::server {

namespace {

// Features that follow from what players do add their rule here.
using Follower = void (*)(Visit& visit, PlayerId player, Deed deed, std::int64_t count);
constexpr Follower kFollowers[] = {CollectPoints, CountCup};

int Owned(Visit& visit, PlayerId player, EquipType type) {
    return int(std::ranges::count_if(visit.Of<Equipment>(player).owned, [&](const EquipItem& item) {
        const auto* row = visit.tables.Find<EquipmentData>(item.id);
        return row && row->equipType == type && !row->expBall;
    }));
}

// Calls `use` with the counter, or with the most that there was of what players may lose again.
template <class Use> void WithCounter(Visit& visit, PlayerId player, Deed deed, const Use& use) {
    Deeds& deeds = visit.Of<Deeds>(player);
    Profile& profile = visit.Of<Profile>(player);
    const auto useMost = [&](int& most, int now) {
        most = std::max(most, now);
        use(std::as_const(most));
    };
    switch (deed) {
    case Deed::Strike:
        return use(deeds.totalStrike);
    case Deed::Spare:
        return use(deeds.totalSpare);
    case Deed::MatchScore:
        return use(deeds.bestMatch);
    case Deed::Match:
        return use(profile.matchCount);
    case Deed::Win:
        return use(deeds.soloWin);
    case Deed::Level:
        return use(std::as_const(visit.Of<LevelProgress>(player).highest) + 1);
    case Deed::FunPlay:
        return use(std::as_const(profile.drunkPlay) + profile.dominoPlay + profile.strikePlay);
    case Deed::Ball:
        return useMost(deeds.mostBalls, Owned(visit, player, EquipType::Ball));
    case Deed::Pins:
        return useMost(deeds.mostPins, Owned(visit, player, EquipType::Pin));
    case Deed::Chest:
        return use(deeds.chests);
    case Deed::WheelSpin:
        return use(deeds.wheelSpins);
    case Deed::Cup:
        return use(deeds.tourChampion);
    case Deed::Friend:
        return useMost(deeds.mostFriends, int(visit.Of<FriendCircle>(player).friends.size()));
    case Deed::Club:
        return use(deeds.clubs);
    case Deed::CoinSpent:
        return use(deeds.coinCost);
    case Deed::CashSpent:
        return use(deeds.cashCost);
    case Deed::CoinWon:
        return use(deeds.coinsWon);
    case Deed::LevelUp:
        return use(profile.equipLevelupCnt);
    case Deed::DrunkPlay:
        return use(profile.drunkPlay);
    case Deed::DominoPlay:
        return use(profile.dominoPlay);
    case Deed::StrikePlay:
        return use(profile.strikePlay);
    }
}

}

void Did(Visit& visit, PlayerId player, Deed deed, std::int64_t count) {
    if (count <= 0) return;
    WithCounter(visit, player, deed, [&]<class Counter>(Counter&& counter) {
        using Number = std::remove_reference_t<Counter>;
        if constexpr (std::is_lvalue_reference_v<Counter> && !std::is_const_v<Number>)
            counter = deed == Deed::MatchScore ? std::max(counter, Number(count)) : Number(counter + count);
    });
    for (Follower follow : kFollowers) follow(visit, player, deed, count);
}

std::int64_t CountOf(Visit& visit, PlayerId player, Deed deed) {
    std::int64_t count = 0;
    WithCounter(visit, player, deed, [&](const auto& counter) { count = counter; });
    return count;
}

}
