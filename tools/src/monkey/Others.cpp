/*
 * Changes the server's data for the monkey's player as other accounts would, one deed per call.
 * Meddle opens a Visit for the player, picks two other accounts, draws a method of Neighbours and
 * saves the visit once that has run. A deed whose precondition fails hands over to another one,
 * and the text that comes back is that of the deed really done.
 */
#include "tools/src/monkey/Others.h"

#include "engine/base/Log.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Friends.h"

using namespace game;
using namespace game::server;

namespace {

constexpr EClubPosition kPositions[] = {EClubPosition::None, EClubPosition::Manager, EClubPosition::Preside};

// Each function does one thing to the player, `visit.me`, or another one where that can't be done now.
struct Neighbours {
    Visit& visit;
    PlayerId friendly, stranger; // the first two accounts that aren't the player's
    std::mt19937& random;

    // Uses the club of `friendly`, which is founded first if that account has none. Join and
    // Remove fall back on each other under opposite conditions, so they can't go round in a
    // circle.
    std::string Join() {
        if (ClubOf(visit, visit.me)) return Remove();
        if (!ClubOf(visit, friendly))
            FoundClub(visit, {.name = engine::Concat("Owls ", random() % 1000), .asksFirst = true}, friendly);
        JoinClub(visit, visit.Of<Membership>(friendly).club, visit.me);
        return "taken into a club";
    }
    std::string Remove() {
        if (!ClubOf(visit, visit.me)) return Join();
        LeaveClub(visit, visit.me);
        return "removed from the club";
    }
    std::string Promote() {
        Club* club = ClubOf(visit, visit.me);
        if (!club) return Join();
        const EClubPosition position = kPositions[random() % std::size(kPositions)];
        // Must run before the player's seat is set: the other way round, drawing Preside would
        // strip the player again too.
        for (ClubSeat& seat : club->members) // a club has one president
            if (position == EClubPosition::Preside && seat.position == position)
                seat.position = EClubPosition::None;
        club->Seat(visit.me)->position = position; // each member has one
        return engine::Concat("promoted to ", int(position));
    }
    std::string Leave() {
        if (!ClubOf(visit, friendly)) return Join();
        LeaveClub(visit, friendly);
        return "left by a member";
    }
    // For a player without a club this ends in Join, by way of Promote. Past the first test it
    // alternates: waiting questions are cleared, and an empty list gets one from `stranger`.
    std::string Apply() {
        Club* club = ClubOf(visit, visit.me);
        if (!club || ClubOf(visit, stranger)) return Promote();
        club->asksFirst = true;
        if (!club->questions.empty()) {
            club->questions.clear();
            return "no longer asked for a place in the club";
        }
        club->questions.push_back({stranger, "Hi"});
        return "asked for a place in the club";
    }
    std::string Talk() {
        if (!ClubOf(visit, visit.me)) return Join();
        if (random() % 2) visit.Mine<Membership>().sharedChests++;
        Say(visit, visit.Mine<Membership>().club,
            {.playerInfo = PlayerInfo{.name = "Ann", .userId = std::to_string(friendly)},
             .emojiId = int(random() % 22)});
        return "talked to";
    }
    std::string Befriend() {
        auto &mine = visit.Mine<FriendCircle>(), &theirs = visit.Of<FriendCircle>(friendly);
        // std::erase tells how many it removed, so this line both asks and ends the friendship.
        // The two circles change together to keep it mutual.
        if (std::erase(mine.friends, friendly)) {
            std::erase(theirs.friends, visit.me);
            return "no longer a friend";
        }
        mine.friends.push_back(friendly);
        theirs.friends.push_back(visit.me);
        return "made a friend";
    }
    std::string Ask() {
        auto& requests = visit.Mine<FriendCircle>().requests;
        if (std::erase(requests, stranger)) return "no longer asked for friendship";
        requests.push_back(stranger);
        return "asked for friendship";
    }
    std::string ChallengePlayer() {
        const auto type = random() % 2 ? ChallengeType::Friend : ChallengeType::Club;
        // The key is who challenges, so a new challenge from `friendly` replaces the one before.
        // Answer looks under the player's own id and finds only what the player has sent.
        visit.store.lobby.challenges[friendly] = {friendly, visit.me, type, double(visit.now)};
        return "challenged";
    }
    std::string Answer() {
        const auto mine = visit.store.lobby.challenges.find(visit.me);
        if (mine == visit.store.lobby.challenges.end()) return ChallengePlayer();
        mine->second.state = random() % 2 ? ChallengeState::Refused : ChallengeState::Cancelled;
        return "answered by refusing or cancelling the challenge";
    }
};

}

std::string Meddle(Servers& servers, PlayerId player, std::mt19937& random) {
    static constexpr std::string (Neighbours::* kDeeds[])() = {
        // the likelier ones twice
        &Neighbours::Join,  &Neighbours::Remove,          &Neighbours::Promote, &Neighbours::Promote,
        &Neighbours::Leave, &Neighbours::Apply,           &Neighbours::Talk,    &Neighbours::Befriend,
        &Neighbours::Ask,   &Neighbours::ChallengePlayer, &Neighbours::Answer,  &Neighbours::Talk};
    Visit visit(servers.store, {player});
    const auto others =
        servers.store.database.Rows("SELECT id FROM player WHERE id != ? ORDER BY id LIMIT 2", {player});
    // With accounts 1 to 4 and player 2, `friendly` is 1 and `stranger` is 3. The order by id
    // keeps these roles steady between calls, so a later deed can undo an earlier one.
    if (others.size() < 2) return "nobody else is there";
    for (const auto& other : others) servers.store.lobby.lastSeen[other[0]] = double(visit.now);
    Neighbours neighbours{visit, others[0][0], others[1][0], random};
    std::string done = (neighbours.*kDeeds[random() % std::size(kDeeds)])();
    visit.Save();
    return done;
}
