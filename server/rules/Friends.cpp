#include "server/rules/Friends.h"

#include "common/records/FriendRecords.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Gifts.h"
#include "server/rules/Invitations.h"
#include "server/rules/Mails.h"
#include "server/rules/Turns.h"

namespace game::server {

namespace {

bool Has(const std::vector<PlayerId>& players, PlayerId player) {
    return std::ranges::find(players, player) != players.end();
}

// The caller, and the player whom the request is about.
struct Pair {
    PlayerId me, other;
    FriendCircle &mine, &theirs;
};

// ---- a no, which lasts an hour

// By whom the player was declined, without those noes that are over.
const std::map<std::string, std::int64_t>& DeclinedBy(const Visit& visit, FriendCircle& player) {
    constexpr std::int64_t kHour = 3600;
    std::erase_if(player.declined,
                  [&](const auto& each) { return std::abs(visit.now - each.second) >= kHour; });
    return player.declined;
}
bool WasDeclined(const Visit& visit, FriendCircle& player, PlayerId by) {
    return DeclinedBy(visit, player).contains(std::to_string(by));
}

void EndRequest(const Visit& visit, FriendCircle& asking, PlayerId asked) {
    std::erase(asking.asked, asked);
    asking.declined[std::to_string(asked)] = visit.now;
}

void Decline(const Visit& visit, const Pair& pair) {
    const bool hasAsked = std::erase(pair.mine.requests, pair.other) > 0;
    if (hasAsked) EndRequest(visit, pair.theirs, pair.me);
}

// ---- asking and accepting

// Both get a friend, or neither does.
EErrorCode Accept(const Pair& pair) {
    if (!Has(pair.mine.friends, pair.other)) {
        if (!Has(pair.mine.requests, pair.other)) return EErrorCode::FriendInfoQueryError;
        if (std::max(pair.mine.friends.size(), pair.theirs.friends.size()) >= kMostFriends)
            return EErrorCode::FriendReachMaxNum;
        pair.mine.friends.push_back(pair.other);
        pair.theirs.friends.push_back(pair.me);
    }
    std::erase(pair.mine.requests, pair.other);
    std::erase(pair.theirs.requests, pair.me);
    std::erase(pair.mine.asked, pair.other);
    std::erase(pair.theirs.asked, pair.me);
    pair.mine.declined.erase(std::to_string(pair.other));
    pair.theirs.declined.erase(std::to_string(pair.me));
    return EErrorCode::None;
}

void NoteRequest(const Pair& pair) {
    auto& asked = pair.mine.asked;
    std::erase(asked, pair.other);
    asked.push_back(pair.other);
    if (asked.size() > kMostAsking) asked.erase(asked.begin());
}

bool Knows(Visit& visit, PlayerId player, PlayerId other) {
    return HaveMetLately(visit, player, other) || HasInvited(visit, player, other) ||
           IsInvitedBy(visit, player, other);
}

EErrorCode AskFor(Visit& visit, const Pair& pair) {
    if (Has(pair.mine.friends, pair.other)) return EErrorCode::AlreadyFriended;
    // Whoever has just declined the other one, and asks now, has had a change of mind.
    if (WasDeclined(visit, pair.theirs, pair.me) && !Has(pair.mine.requests, pair.other))
        pair.mine.requests.push_back(pair.other);
    if (Has(pair.mine.requests, pair.other)) return Accept(pair); // both have asked

    auto& requests = pair.theirs.requests;
    const bool isWaiting = Has(requests, pair.me);
    if (isWaiting || WasDeclined(visit, pair.mine, pair.other)) {
        const bool isNoted = Has(pair.mine.asked, pair.other); // earlier servers didn't
        if (isWaiting && !isNoted) {
            NoteRequest(pair);
            visit.keepsAnyway = true;
        }
        return EErrorCode::FriendRequestRepeatSend;
    }
    if (pair.mine.friends.size() >= kMostFriends) return EErrorCode::FriendReachMaxNum;
    NoteRequest(pair);
    // Whoever loses the place to this request counts as declined: they can't push others out in turn, but
    // become friends once the other one asks.
    const auto isKnown = [&](PlayerId player) { return Knows(visit, pair.other, player); };
    if (const PlayerId gone = QueueUp(visit, requests, pair.me, isKnown))
        EndRequest(visit, visit.Of<FriendCircle>(gone), pair.other);
    return EErrorCode::None;
}

// ---- routes

EErrorCode Change(Visit& visit, const Pair& pair, FriendOperation operation) {
    using enum FriendOperation;
    switch (operation) {
    case AddFriend:
    case DeepLinkAddFriend: // anybody could write such a link, so its owner is asked too
        return AskFor(visit, pair);
    case AcceptFriendRequest:
        return Accept(pair);
    case RefuseFriendRequest:
        Decline(visit, pair);
        return EErrorCode::None;
    case Delete:
        std::erase(pair.mine.friends, pair.other);
        std::erase(pair.theirs.friends, pair.me);
        return EErrorCode::None;
    default: // challenges have a route of their own
        return EErrorCode::Unknow;
    }
}

ServerMsg<FriendOperationResponse> OperateFriend(Visit& visit, const FriendOperationRequest& request) {
    const PlayerId other = FindPlayer(visit, request.friendUserId);
    if (!other || other == visit.me) return {EErrorCode::FriendInfoQueryError};
    const Pair pair{visit.me, other, visit.Mine<FriendCircle>(), visit.Of<FriendCircle>(other)};
    const bool wereFriends = Has(pair.mine.friends, other);
    const EErrorCode status = Change(visit, pair, request.operation);
    if (status != EErrorCode::None) return {status};
    if (request.operation == FriendOperation::DeepLinkAddFriend) NoteHost(visit, other);
    const bool areFriends = Has(pair.mine.friends, other);
    if (areFriends && !wereFriends) {
        for (PlayerId each : {visit.me, other}) Did(visit, each, Deed::Friend);
        SendLetter(visit, other, Letter::NewFriend, InfoOf(visit, visit.me).GetDisplayName());
    }
    FriendOperationResponse reply;
    if (areFriends) reply.playerInfo = InfoOf(visit, other);
    return {.data = std::move(reply)};
}

std::vector<PlayerInfo> InfosOf(Visit& visit, const std::vector<PlayerId>& players) {
    std::vector<PlayerInfo> infos;
    for (PlayerId player : players) infos.push_back(InfoOf(visit, player));
    return infos;
}

// Whose answers the player waits for. A no isn't told: it looks as if the other one hadn't answered yet.
std::vector<std::string> AskedBy(const Visit& visit, FriendCircle& player) {
    std::vector<std::string> asked;
    for (PlayerId each : player.asked) asked.push_back(std::to_string(each));
    for (auto& [by, at] : DeclinedBy(visit, player)) asked.push_back(by);
    return asked;
}

ServerMsg<FriendListResponse> ListFriends(Visit& visit, const FriendListRequest&) {
    FriendCircle& mine = visit.Mine<FriendCircle>();
    const auto isKnown = [&](PlayerId player) { return Knows(visit, visit.me, player); };
    std::vector<PlayerId> asking = InTurns(visit, mine.requests, isKnown);
    asking.resize(std::min(asking.size(), kAskingShown));
    return {.data = FriendListResponse{int(kMostFriends), InfosOf(visit, mine.friends),
                                       InfosOf(visit, asking), AskedBy(visit, mine), FriendState(visit)}};
}

}

bool AreFriends(Visit& visit, PlayerId one, PlayerId other) {
    return Has(visit.Of<FriendCircle>(one).friends, other);
}

int FriendState(Visit& visit) {
    constexpr std::size_t kStates = 1'000'000; // games take no much larger number
    const FriendCircle& mine = visit.Mine<FriendCircle>();
    std::string all;
    for (const std::string& giver : GiversTo(visit)) all += giver + ' ';
    for (const auto* list : {&mine.friends, &mine.requests}) {
        all += '/';
        for (const PlayerId player : *list) all += engine::Concat(player, ' ');
    }
    return 1 + int(std::hash<std::string>()(all) % kStates);
}

Routes FriendRoutes() {
    static constexpr Route routes[] = {
        {"FriendList", Kind::Asks, Follow<ListFriends>},
        {"FriendOperation", Kind::Changes, Follow<OperateFriend>},
    };
    return routes;
}

}
