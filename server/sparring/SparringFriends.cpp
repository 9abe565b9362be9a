// The part of SparringHall that concerns friends. Partners accept whoever asks to be their friend, send gifts
// back, and play when friends or members of their club challenge them.
#include "common/records/AccountRecords.h"
#include "common/records/ChallengeRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/MatchRecords.h"
#include "engine/base/Text.h"
#include "server/rules/Clubs.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Farewells.h"
#include "server/rules/Friends.h"
#include "server/rules/Gifts.h"
#include "server/rules/Matches.h"
#include "server/rules/Times.h"
#include "server/rules/Turns.h"
#include "server/sparring/SparringHall.h"
#include "server/sparring/SparringPartner.h"

namespace game::server {

// Does what a player would do who has come to the lobby.
void SparringHall::MeetFriends(Servers& servers, int place) {
    Visit visit(servers.store, {});
    const PlayerId me = visit.Mine<Partners>().At(place);
    if (!me) return;
    const FriendCircle& circle = visit.Of<FriendCircle>(me);
    const bool isInCompany = IsInCompany(visit, me);
    const Club* club = ClubOf(visit, me);
    const bool isAskedByClub = club && !club->questions.empty();
    if (circle.friends.empty() && circle.requests.empty() && !isInCompany && !isAskedByClub) return;
    if (!IsSignedIn(servers.store, place, me)) SignIn(servers, place);
    PlayAgain(servers, place, me);
    if (!circle.requests.empty()) AnswerFriendRequest(servers, place, visit, me);
    ReturnGift(servers, place, me);
    if (isInCompany || isAskedByClub) LookAfterClub(servers, place, me);
    AnswerChallenge(servers, place);
}

// One each time; the others go on waiting.
void SparringHall::AnswerFriendRequest(Servers& servers, int place, Visit& visit, PlayerId me) {
    // One of the first three is drawn: the very first may always be the same player's other account.
    constexpr std::size_t kFirst = 3;
    const FriendCircle& circle = visit.Of<FriendCircle>(me);
    const auto isKnown = [&](PlayerId player) { return HaveMetLately(visit, me, player); };
    const std::vector<PlayerId> asking = InTurns(visit, circle.requests, isKnown);
    const PlayerId player = asking[servers.store.random() % std::min(asking.size(), kFirst)];
    const auto operate = [&](PlayerId other, FriendOperation operation) {
        const FriendOperationRequest request{.friendUserId = std::to_string(other), .operation = operation};
        return AskAs<FriendOperationResponse>(servers, place, "FriendOperation", request).status;
    };
    const bool isFull = circle.friends.size() >= kMostFriends;
    const bool canAccept = visit.Of<FriendCircle>(player).friends.size() < kMostFriends;
    const PlayerId gone = isFull && canAccept ? WhoMakesRoom(visit, circle.friends, kDay) : 0;
    if (gone) operate(gone, FriendOperation::Delete);
    if (operate(player, FriendOperation::AcceptFriendRequest) != EErrorCode::None)
        operate(player, FriendOperation::RefuseFriendRequest);
}

// Collects a gift, and sends one back. One each time, too.
void SparringHall::ReturnGift(Servers& servers, int place, PlayerId me) {
    Visit visit(servers.store, {.player = me});
    const std::vector<std::string> givers = GiversTo(visit);
    if (givers.empty()) return;
    const auto exchange = [&](EFrendAwardType type) {
        const SendInviteInfoRequest request{.type = type, .userId = givers.front()};
        return AskAs<SendInviteInfoResponse>(servers, place, "InviteGift", request).status;
    };
    if (exchange(EFrendAwardType::Receive) == EErrorCode::None) exchange(EFrendAwardType::Present);
}

void SparringHall::AnswerChallenge(Servers& servers, int place) {
    const auto heard = AskAs<HeartbeatResponse>(servers, place, "Heartbeat", HeartbeatRequest{}).data;
    if (!heard || IsHere(place)) return;
    const bool isFriend = heard->challengeFriend && !heard->challengeFriend->empty();
    const auto& challengers = isFriend ? heard->challengeFriend : heard->challengeClub;
    if (!challengers || challengers->empty()) return;
    const std::string& id = challengers->front().userId;
    const PlayerId challenger = engine::ParseNumber<PlayerId>(id).value_or(0);
    if (!MayHaveOne(servers.store, challenger, PartnersByAddress(servers.store))) return;
    const ChallengeRequest accept{.operation = ChallengeOperation::ChallengeAccept,
                                  .opponentId = id,
                                  .challengeType = isFriend ? ChallengeType::Friend : ChallengeType::Club};
    const auto match = AskAs<ChallengeResponse>(servers, place, "Challenge", accept).data;
    if (match && match->playerInfo) Welcome(servers, place, challenger).Accept(*match);
}

// After a challenge, the friend may ask for a rematch.
void SparringHall::PlayAgain(Servers& servers, int place, PlayerId me) {
    const KeptFarewell last = Visit(servers.store, {me}).Mine<KeptFarewell>();
    if (last.match.type != EMatchType::FriendChallenge || last.hasLeft || IsHere(place)) return;
    const std::string& id = last.match.id;
    const auto heard =
        Ask<GetOpponentEmojiResponse>(servers.game, "BattleGetOpponentEmojiList", tokens[place],
                                      kAnyRequestId, GetOpponentEmojiRequest{.matchUuid = id})
            .data;
    if (!heard || heard->leave) return Leave(servers, place, id);
    if (!heard->challengeAgain) return;
    AskAs<ChallengeResponse>(
        servers, place, "Challenge",
        ChallengeRequest{.operation = ChallengeOperation::ChallengeAgain, .matchUuid = id});
    const std::optional<MatchPlan> rematch = servers.store.lobby.farewells[id].again; // which was asked above
    if (!rematch) return;
    Visit visit(servers.store, {});
    MatchResponse match = MatchOf(visit, *rematch, me);
    Welcome(servers, place, rematch->Opponent(me))
        .Accept({rematch->id, rematch->configId, std::move(match.opponentInfo), std::move(match.ballItem),
                 std::move(match.pinItem), rematch->pinShape});
}

}
