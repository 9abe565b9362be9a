// What must hold after each step, whatever random players have done.
#include "server/rules/Clubs.h"
#include "server/rules/Friends.h"
#include "server/rules/HttpMatches.h"
#include "tests/fuzz/players/RandomPlayers.h"

namespace game::server {

std::string RandomPlayers::Check() {
    Visit visit(servers->store, {});
    for (const Player& player : players) {
        const PlayerId id = IdOf(player);
        CheckBelongings(visit, id);
        Expect(!servers->match.Playing(id) || !HttpMatchOf(servers->store, id),
               engine::Concat("Player ", id, " plays two matches"));
        CheckFriends(visit, id);
        CheckClub(visit, id);
    }
    return fault;
}

void RandomPlayers::CheckBelongings(Visit& visit, PlayerId player) {
    const std::string who = engine::Concat("Player ", player, ' ');
    const Wallet& wallet = visit.Of<Wallet>(player);
    Expect(wallet.coin >= 0 && wallet.cash >= 0, who + "has a debt");
    const Equipment& equipment = visit.Of<Equipment>(player);
    for (const EquipItem& item : equipment.owned)
        Expect(item.exp >= 0 && std::ranges::count(equipment.owned, item.id, &EquipItem::id) == 1,
               who + "has less than nothing of a ball, or one twice");
    for (const MaterialItem& item : equipment.materials)
        Expect(item.num >= 0, who + "has less than nothing of a material");
    for (const FragmentSingleItem& item : equipment.fragments)
        Expect(item.exp >= 0, who + "has less than nothing of a ball's parts");
    for (const std::string& ball : equipment.ballsInUse)
        Expect(std::ranges::count(equipment.ballsInUse, ball) == 1 &&
                   std::ranges::count(equipment.owned, ball, &EquipItem::uuid) == 1,
               who + "uses a ball twice, or somebody else's");
}

void RandomPlayers::CheckFriends(Visit& visit, PlayerId player) {
    const std::string who = engine::Concat("Player ", player, ' ');
    const FriendCircle& circle = visit.Of<FriendCircle>(player);
    for (const PlayerId other : circle.friends)
        Expect(other != player && HasOne(visit.Of<FriendCircle>(other).friends, player) &&
                   std::ranges::count(circle.friends, other) == 1,
               who + "is a friend on one side only");
    for (const PlayerId other : circle.requests)
        Expect(HasOne(visit.Of<FriendCircle>(other).asked, player) && !HasOne(circle.friends, other),
               who + "was asked by somebody who doesn't know");
}

void RandomPlayers::CheckClub(Visit& visit, PlayerId player) {
    const ClubId id = visit.Of<Membership>(player).club;
    if (!id) return;
    Club& club = visit.Of<Club>(id);
    Expect(club.Seat(player), engine::Concat("Player ", player, " is in a club that doesn't know"));
    Expect(std::ranges::count(club.members, EClubPosition::Preside, &ClubSeat::position) == 1,
           "A club has no president, or two");
    for (const ClubSeat& seat : club.members)
        Expect(visit.Of<Membership>(seat.player).club == id, "A club has a member who doesn't know");
}

}
