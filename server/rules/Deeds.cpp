#include "server/rules/Deeds.h"

#include "common/tables/EquipmentTables.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Rankings.h"
#include "server/rules/SeasonPass.h"

#include <variant>

namespace game::server {

namespace {

// Features that follow from what players do add their rule here.
using Follower = void (*)(Visit& visit, PlayerId player, Deed deed, std::int64_t count);
constexpr Follower kFollowers[] = {CollectPoints, CountCup};

int CountOwned(Visit& visit, PlayerId player, EquipType type) {
    return int(std::ranges::count_if(visit.Of<Equipment>(player).owned, [&](const EquipItem& item) {
        const auto* row = visit.tables.Find<EquipmentData>(item.id);
        return row && row->equipType == type && !row->expBall;
    }));
}

// How often somebody has done a deed: a saved number that Did raises, or one that follows from other records.
using DeedCount = std::variant<int*, std::int64_t*, std::int64_t>;

DeedCount FindCount(Visit& visit, PlayerId player, Deed deed) {
    Deeds& deeds = visit.Of<Deeds>(player);
    Profile& profile = visit.Of<Profile>(player);
    const auto noteMost = [](int& most, int now) { // of what players may lose again
        most = std::max(most, now);
        return std::int64_t(most);
    };
    switch (deed) {
    case Deed::Strike:
        return &deeds.totalStrike;
    case Deed::Spare:
        return &deeds.totalSpare;
    case Deed::MatchScore:
        return &deeds.bestMatch;
    case Deed::Match:
        return &profile.matchCount;
    case Deed::Win:
        return &deeds.soloWin;
    case Deed::Level:
        return std::int64_t(visit.Of<LevelProgress>(player).highest) + 1; // levels count from 0
    case Deed::FunPlay:
        return std::int64_t(profile.drunkPlay) + profile.dominoPlay + profile.strikePlay;
    case Deed::Ball:
        return noteMost(deeds.mostBalls, CountOwned(visit, player, EquipType::Ball));
    case Deed::Pins:
        return noteMost(deeds.mostPins, CountOwned(visit, player, EquipType::Pin));
    case Deed::Chest:
        return &deeds.chests;
    case Deed::WheelSpin:
        return &deeds.wheelSpins;
    case Deed::Cup:
        return &deeds.tourChampion;
    case Deed::Friend:
        return noteMost(deeds.mostFriends, int(visit.Of<FriendCircle>(player).friends.size()));
    case Deed::Club:
        return &deeds.clubs;
    case Deed::CoinSpent:
        return &deeds.coinCost;
    case Deed::CashSpent:
        return &deeds.cashCost;
    case Deed::CoinWon:
        return &deeds.coinsWon;
    case Deed::LevelUp:
        return &profile.equipLevelupCnt;
    case Deed::DrunkPlay:
        return &profile.drunkPlay;
    case Deed::DominoPlay:
        return &profile.dominoPlay;
    case Deed::StrikePlay:
        return &profile.strikePlay;
    }
    return std::int64_t(0);
}

template <class Number> void Raise(Number& saved, Deed deed, std::int64_t count) {
    saved = deed == Deed::MatchScore ? std::max(saved, Number(count)) : Number(saved + count);
}

}

void Did(Visit& visit, PlayerId player, Deed deed, std::int64_t count) {
    if (count <= 0) return;
    const DeedCount found = FindCount(visit, player, deed);
    if (const auto* saved = std::get_if<int*>(&found)) Raise(**saved, deed, count);
    if (const auto* saved = std::get_if<std::int64_t*>(&found)) Raise(**saved, deed, count);
    for (Follower follow : kFollowers) follow(visit, player, deed, count);
}

std::int64_t CountOf(Visit& visit, PlayerId player, Deed deed) {
    const DeedCount found = FindCount(visit, player, deed);
    if (const auto* saved = std::get_if<int*>(&found)) return **saved;
    if (const auto* saved = std::get_if<std::int64_t*>(&found)) return **saved;
    return std::get<std::int64_t>(found);
}

}
