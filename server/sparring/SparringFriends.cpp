// The part of SparringHall that concerns friends. Partners accept whoever asks to be their friend, send gifts
// back, and play when friends or members of their club challenge them. Visits here only look: what a partner
// changes, it asks of the game server, which reads the records anew.
#include "common/Find.h"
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

void SparringHall::VisitLobby(int place) {
    Visit visit(servers->store, {});
    const PlayerId me = visit.Mine<Partners>().At(place);
    if (!me) return;
    const FriendCircle& circle = visit.Of<FriendCircle>(me);
    const bool isInCompany = IsInCompany(visit, me);
    const Club* club = ClubOf(visit, me);
    const bool isAskedByClub = club && !club->questions.empty();
    if (circle.friends.empty() && circle.requests.empty() && !isInCompany && !isAskedByClub) return;
    if (!IsSignedIn(place, me)) SignIn(place);
    PlayAgain(place, me);
    if (!circle.requests.empty()) AnswerFriendRequest(place, visit, me);
    ReturnGift(place, me);
    if (isInCompany || isAskedByClub) LookAfterClub(place, me);
    AnswerChallenge(place);
}

// One each time; the others go on waiting.
void SparringHall::AnswerFriendRequest(int place, Visit& visit, PlayerId me) {
    // One of the first three is drawn: the very first may always be the same player's other account.
    constexpr std::size_t kFirst = 3;
    const FriendCircle& circle = visit.Of<FriendCircle>(me);
    const auto isKnown = [&](PlayerId player) { return HaveMetLately(visit, me, player); };
    const std::vector<PlayerId> asking = InTurns(visit, circle.requests, isKnown); // all of them
    const PlayerId player = asking[servers->store.random() % std::min(asking.size(), kFirst)];
    using enum FriendOperation;
    const auto operate = [&](PlayerId other, FriendOperation operation) {
        const FriendOperationRequest request{.friendUserId = std::to_string(other), .operation = operation};
        return AskAs<FriendOperationResponse>(place, "FriendOperation", request).status;
    };
    const bool isFull = circle.friends.size() >= kMostFriends;
    const bool canAccept = visit.Of<FriendCircle>(player).friends.size() < kMostFriends;
    const PlayerId gone = isFull && canAccept ? WhoMakesRoom(visit, circle.friends, kDay) : 0;
    if (gone) operate(gone, Delete);
    if (operate(player, AcceptFriendRequest) != EErrorCode::None) operate(player, RefuseFriendRequest);
}

// Collects a gift, and sends one back. One each time, too.
void SparringHall::ReturnGift(int place, PlayerId me) {
    Visit visit(servers->store, {.player = me});
    const std::vector<std::string> givers = GiversTo(visit);
    if (givers.empty()) return;
    const auto exchange = [&](EFrendAwardType type) {
        const SendInviteInfoRequest request{.type = type, .userId = givers.front()};
        return AskAs<SendInviteInfoResponse>(place, "InviteGift", request).status;
    };
    if (exchange(EFrendAwardType::Receive) == EErrorCode::None) exchange(EFrendAwardType::Present);
}

void SparringHall::AnswerChallenge(int place) {
    const auto heard = AskAs<HeartbeatResponse>(place, "Heartbeat", HeartbeatRequest{}).data;
    if (!heard || IsHere(place)) return;
    const bool isFriend = heard->challengeFriend && !heard->challengeFriend->empty();
    const auto& challengers = isFriend ? heard->challengeFriend : heard->challengeClub;
    if (!challengers || challengers->empty()) return;
    const std::string& id = challengers->front().userId;
    const PlayerId challenger = engine::ParseNumber<PlayerId>(id).value_or(0);
    if (!MayHaveOne(challenger, PartnersByAddress())) return;
    const ChallengeRequest accept{.operation = ChallengeOperation::ChallengeAccept,
                                  .opponentId = id,
                                  .challengeType = isFriend ? ChallengeType::Friend : ChallengeType::Club};
    const auto match = AskAs<ChallengeResponse>(place, "Challenge", accept).data;
    if (match && match->playerInfo) Welcome(place, challenger).Accept(*match);
}

// After a challenge, the friend may ask for a rematch.
void SparringHall::PlayAgain(int place, PlayerId me) {
    const KeptFarewell last = Visit(servers->store, {me}).Mine<KeptFarewell>();
    if (last.match.type != EMatchType::FriendChallenge || last.hasLeft || IsHere(place)) return;
    const std::string& id = last.match.id;
    const GetOpponentEmojiRequest question{.matchUuid = id};
    const auto heard = Ask<GetOpponentEmojiResponse>(servers->game, "BattleGetOpponentEmojiList",
                                                     tokens[place], kAnyRequestId, question)
                           .data;
    if (!heard || heard->leave) return Leave(place, id);
    if (!heard->challengeAgain) return;
    const ChallengeRequest again{.operation = ChallengeOperation::ChallengeAgain, .matchUuid = id};
    AskAs<ChallengeResponse>(place, "Challenge", again);
    const Farewell* farewell = FindIn(servers->store.lobby.farewells, id);
    if (!farewell || !farewell->again) return;
    const MatchPlan rematch = *farewell->again;
    Visit visit(servers->store, {});
    ChallengeResponse accepted{.matchUuid = rematch.id, .matchConfigId = rematch.configId};
    accepted.playerInfo = MatchOf(visit, rematch, me).opponentInfo;
    accepted.pinShape = rematch.pinShape;
    Welcome(place, rematch.Opponent(me)).Accept(accepted);
}

}
