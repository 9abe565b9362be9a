#include "server/rules/Deeds.h"

#include "common/tables/EquipmentTables.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Rankings.h"
#include "server/rules/SeasonPass.h"

namespace game::server {

namespace {

// Features that follow from what players do add their rule here. None gives things at once: whoever reports a
// deed may be giving some.
using Follower = void (*)(Visit& visit, PlayerId player, Deed deed, std::int64_t count);
constexpr Follower kFollowers[] = {CollectPoints, CountCup};

int CountOwned(Visit& visit, PlayerId player, EquipType type) {
    return int(std::ranges::count_if(visit.Of<Equipment>(player).owned, [&](const EquipItem& item) {
        const auto* row = visit.tables.Find<EquipmentData>(item.id);
        return row && row->equipType == type && !row->expBall;
    }));
}

// Adds `count` to what is saved of the deed, and returns how often it was done in all. Some deeds follow from
// other records instead, which have been changed before: then it notes the most so far.
std::int64_t Raise(Visit& visit, PlayerId player, Deed deed, std::int64_t count) {
    Deeds& deeds = visit.Of<Deeds>(player);
    Profile& profile = visit.Of<Profile>(player);
    const auto add = [&]<class Number>(Number& saved) {
        saved = Number(saved + count);
        return std::int64_t(saved);
    };
    const auto noteMost = [](int& most, std::int64_t now) {
        most = std::max(most, int(now));
        return std::int64_t(most);
    };
    switch (deed) {
    case Deed::Strike:
        return add(deeds.totalStrike);
    case Deed::Spare:
        return add(deeds.totalSpare);
    case Deed::MatchScore:
        return noteMost(deeds.bestMatch, count);
    case Deed::Match:
        return add(profile.matchCount);
    case Deed::Win:
        return add(deeds.soloWin);
    case Deed::Level:
        return std::int64_t(visit.Of<LevelProgress>(player).highest) + 1; // levels count from 0
    case Deed::FunPlay:
        return std::int64_t(profile.drunkPlay) + profile.dominoPlay + profile.strikePlay;
    case Deed::Ball:
        return noteMost(deeds.mostBalls, CountOwned(visit, player, EquipType::Ball));
    case Deed::Pins:
        return noteMost(deeds.mostPins, CountOwned(visit, player, EquipType::Pin));
    case Deed::Chest:
        return add(deeds.chests);
    case Deed::WheelSpin:
        return add(deeds.wheelSpins);
    case Deed::Cup:
        return add(deeds.tourChampion);
    case Deed::Friend:
        return noteMost(deeds.mostFriends, std::ssize(visit.Of<FriendCircle>(player).friends));
    case Deed::Club:
        return add(deeds.clubs);
    case Deed::CoinSpent:
        return add(deeds.coinCost);
    case Deed::CashSpent:
        return add(deeds.cashCost);
    case Deed::CoinWon:
        return add(deeds.coinsWon);
    case Deed::LevelUp:
        return add(profile.equipLevelupCnt);
    case Deed::DrunkPlay:
        return add(profile.drunkPlay);
    case Deed::DominoPlay:
        return add(profile.dominoPlay);
    case Deed::StrikePlay:
        return add(profile.strikePlay);
    }
    return 0; // a table names a deed that there isn't
}

}

void Did(Visit& visit, PlayerId player, Deed deed, std::int64_t count) {
    if (count <= 0) return;
    Raise(visit, player, deed, count);
    for (Follower follow : kFollowers) follow(visit, player, deed, count);
}

std::int64_t CountOf(Visit& visit, PlayerId player, Deed deed) { return Raise(visit, player, deed, 0); }

}
