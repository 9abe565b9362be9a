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

// The caller, and the player whom the request is about. Their records stay in place.
struct Pair {
    PlayerId me, other;
    FriendCircle &mine, &theirs;
};

// ---- a no, which lasts an hour

void ForgetOldNoes(const Visit& visit, FriendCircle& player) {
    constexpr std::int64_t kHour = 3600;
    std::erase_if(player.declined,
                  [&](const auto& each) { return std::abs(visit.now - each.second) >= kHour; });
}

bool WasDeclined(const FriendCircle& player, PlayerId by) {
    return player.declined.contains(std::to_string(by));
}

void NoteNo(const Visit& visit, FriendCircle& player, PlayerId by) {
    std::erase(player.asked, by);
    player.declined[std::to_string(by)] = visit.now;
}

void Decline(const Visit& visit, const Pair& pair) {
    const bool hasAsked = std::erase(pair.mine.requests, pair.other) > 0;
    if (hasAsked) NoteNo(visit, pair.theirs, pair.me);
}

// ---- asking and accepting

void ForgetRequests(FriendCircle& player, PlayerId other) {
    std::erase(player.requests, other);
    std::erase(player.asked, other);
    player.declined.erase(std::to_string(other));
}

EErrorCode MakeFriends(const Pair& pair) {
    if (!Has(pair.mine.friends, pair.other)) {
        if (std::max(pair.mine.friends.size(), pair.theirs.friends.size()) >= kMostFriends)
            return EErrorCode::FriendReachMaxNum;
        pair.mine.friends.push_back(pair.other);
        pair.theirs.friends.push_back(pair.me);
    }
    ForgetRequests(pair.mine, pair.other);
    ForgetRequests(pair.theirs, pair.me);
    return EErrorCode::None;
}

EErrorCode Accept(const Pair& pair) {
    const bool wasAsked = Has(pair.mine.requests, pair.other) || Has(pair.mine.friends, pair.other);
    return wasAsked ? MakeFriends(pair) : EErrorCode::FriendInfoQueryError;
}

void NoteRequest(const Pair& pair) {
    auto& asked = pair.mine.asked;
    std::erase(asked, pair.other);
    asked.push_back(pair.other);
    if (asked.size() > kMostAsking) asked.erase(asked.begin());
}

bool Knows(Visit& visit, PlayerId player, PlayerId other) {
    return HaveMetLately(visit, player, other) || IsRewardDueFor(visit, other, player) ||
           IsInvitedBy(visit, player, other);
}

EErrorCode AskFor(Visit& visit, const Pair& pair) {
    if (Has(pair.mine.friends, pair.other)) return EErrorCode::AlreadyFriended;
    // The other one has asked, too. A no to that, just now, was followed by a change of mind.
    if (Has(pair.mine.requests, pair.other) || WasDeclined(pair.theirs, pair.me)) return MakeFriends(pair);

    if (Has(pair.theirs.requests, pair.me)) {
        if (!Has(pair.mine.asked, pair.other)) { // an earlier server hasn't noted it
            NoteRequest(pair);
            visit.keepsAnyway = true;
        }
        return EErrorCode::FriendRequestRepeatSend;
    }
    if (WasDeclined(pair.mine, pair.other)) return EErrorCode::FriendRequestRepeatSend; // a no isn't told
    if (pair.mine.friends.size() >= kMostFriends) return EErrorCode::FriendReachMaxNum;
    NoteRequest(pair);
    // Whoever loses the place to this request counts as declined: they can't push others out in turn, but
    // become friends once the other one asks.
    const auto isKnown = [&](PlayerId player) { return Knows(visit, pair.other, player); };
    if (const PlayerId gone = QueueUp(visit, pair.theirs.requests, pair.me, isKnown))
        NoteNo(visit, visit.Of<FriendCircle>(gone), pair.other);
    return EErrorCode::None;
}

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
    for (FriendCircle* each : {&pair.mine, &pair.theirs}) ForgetOldNoes(visit, *each);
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

// For whose answers the player waits. A no isn't told: it looks as if the other one hadn't answered yet.
std::vector<std::string> AwaitedBy(const FriendCircle& player) {
    std::vector<std::string> awaited;
    for (PlayerId each : player.asked) awaited.push_back(std::to_string(each));
    for (auto& [by, at] : player.declined) awaited.push_back(by);
    return awaited;
}

ServerMsg<FriendListResponse> ListFriends(Visit& visit, const FriendListRequest&) {
    FriendCircle& mine = visit.Mine<FriendCircle>();
    ForgetOldNoes(visit, mine);
    const auto isKnown = [&](PlayerId player) { return Knows(visit, visit.me, player); };
    std::vector<PlayerId> asking = InTurns(visit, mine.requests, isKnown);
    asking.resize(std::min(asking.size(), kAskingShown));
    return {.data = FriendListResponse{int(kMostFriends), InfosOf(visit, mine.friends),
                                       InfosOf(visit, asking), AwaitedBy(mine), FriendState(visit)}};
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

static constexpr Route kFriendRoutes[] = {
    {"FriendList", Kind::Asks, Follow<ListFriends>},
    {"FriendOperation", Kind::Changes, Follow<OperateFriend>},
};
Routes FriendRoutes() { return kFriendRoutes; }

}
