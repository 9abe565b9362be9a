#include "server/rules/Invitations.h"

#include "common/rules/Limits.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Friends.h"
#include "server/rules/Mails.h"
#include "server/rules/Times.h"
#include "server/rules/Turns.h"

namespace game::server {

namespace {

// ---- gifts between friends

enum GiftState { Waits = 1, Collected = 2 }; // as games know them

struct Gift {
    int state = 0; // a GiftState
    std::string userId;
    int more = 0; // that wait from the same friend, from later days
    FIELDS(state, userId, more)
};
struct Gifts {
    static constexpr const char* kTopic = "gifts";
    std::int64_t day = 0;
    std::vector<std::string> sent; // to whom, on that day
    std::vector<Gift> received;    // those that wait, and those collected on that day
    FIELDS(day, sent, received)
};

Gifts& GiftsToday(Visit& visit, PlayerId player) {
    Gifts& gifts = visit.Of<Gifts>(player);
    if (gifts.day == Today(visit)) return gifts;
    gifts.day = Today(visit);
    gifts.sent.clear();
    std::erase_if(gifts.received, [](const Gift& gift) { return gift.state == Collected; });
    return gifts;
}

Gift* FindGift(std::vector<Gift>& received, const std::string& from, GiftState state) {
    const auto gift = std::ranges::find_if(
        received, [&](const Gift& each) { return each.state == state && each.userId == from; });
    return gift == received.end() ? nullptr : &*gift;
}

// As games see them: each gift by itself, but no more than a day allows.
std::vector<FriendAwardInfo> DescribeReceived(const Gifts& gifts) {
    std::vector<FriendAwardInfo> all;
    for (const Gift& gift : gifts.received) all.push_back({gift.state, gift.userId});
    for (const Gift& gift : gifts.received)
        for (int i = 0; i < gift.more && std::ssize(all) < kGiftsADay; i++)
            all.push_back({gift.state, gift.userId});
    return all;
}

EErrorCode SendGift(Visit& visit, PlayerId to) {
    Gifts& gifts = GiftsToday(visit, visit.me);
    const std::string id = std::to_string(to);
    if (!AreFriends(visit, visit.me, to)) return EErrorCode::Unfriended;
    if (std::ranges::find(gifts.sent, id) != gifts.sent.end()) return EErrorCode::RepeatInvite;
    if (gifts.sent.size() >= kGiftsADay) return EErrorCode::InviteCntOver;
    gifts.sent.push_back(id);
    std::vector<Gift>& theirs = GiftsToday(visit, to).received;
    const std::string from = std::to_string(visit.me);
    if (Gift* waiting = FindGift(theirs, from, Waits)) {
        waiting->more++;
        return EErrorCode::None;
    }
    theirs.push_back({Waits, from});
    SendLetter(visit, to, Letter::Gifts);
    return EErrorCode::None;
}

// Marks one gift of this friend as collected. Its coins are still to be given.
EErrorCode CollectGift(Visit& visit, const std::string& from) {
    std::vector<Gift>& received = GiftsToday(visit, visit.me).received;
    Gift* gift = FindGift(received, from, Waits);
    if (!gift)
        return FindGift(received, from, Collected) ? EErrorCode::RepeatAward : EErrorCode::InviteNoReceive;
    if (std::ranges::count(received, Collected, &Gift::state) >= kGiftsADay) return EErrorCode::AwardCntOver;
    if (gift->more > 0) {
        gift->more--;
        received.push_back({Collected, from});
    } else {
        gift->state = Collected;
    }
    return EErrorCode::None;
}

// As many as the day allows, also from those who are no friends any more. Returns how many.
int CollectAllGifts(Visit& visit) {
    int collected = 0;
    const std::vector<Gift> received = GiftsToday(visit, visit.me).received; // a copy, since they change
    for (const Gift& gift : received)
        if (gift.state == Waits)
            while (CollectGift(visit, gift.userId) == EErrorCode::None) collected++;
    return collected;
}

ServerMsg<SendInviteInfoResponse> ExchangeGifts(Visit& visit, const SendInviteInfoRequest& request) {
    constexpr int kCoins = 50; // in a gift
    int collected = 0;
    EErrorCode status{};
    switch (request.type) {
    case EFrendAwardType::Present:
        status = SendGift(visit, FindPlayer(visit, request.userId));
        break;
    case EFrendAwardType::Receive:
        status = CollectGift(visit, request.userId);
        collected = 1; // if the status is None
        break;
    case EFrendAwardType::All:
        for (PlayerId each : visit.Mine<FriendCircle>().friends) SendGift(visit, each); // who can get one
        collected = CollectAllGifts(visit);
        break;
    default:
        status = EErrorCode::Unknow;
    }
    if (status != EErrorCode::None) return {status};
    const Gifts& gifts = visit.Mine<Gifts>();
    SendInviteInfoResponse reply{gifts.sent, DescribeReceived(gifts), {}};
    if (collected > 0) reply.items.push_back(Give(visit, EItemType::Coin, 0, collected * kCoins).value());
    if (GiversTo(visit).empty()) TakeBackLetters(visit, Letter::Gifts);
    return {.data = std::move(reply)};
}

// ---- guests, whom others have invited into the game

constexpr int kCashForGuest = 10;
constexpr int kRewardsADay = 5; // since the guests may be the host's own accounts; the others bring it later

struct Invitations {
    static constexpr const char* kTopic = "invitations";
    std::string code;             // the player's own, by which others name their host
    PlayerId invitedBy = 0;       // 0: nobody
    bool knewCode = false;        // that one's; anybody could write a link
    std::vector<PlayerId> guests; // who have come, and haven't brought their reward yet
    std::int64_t day = 0;
    int rewards = 0; // on that day
    FIELDS(code, invitedBy, knewCode, guests, day, rewards)
};

std::string NewCode(Visit& visit) {
    static constexpr std::string_view kLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789"; // told apart at a glance
    constexpr int kLength = 7;
    std::string code;
    for (int i = 0; i < kLength; i++) code += kLetters[visit.store.random() % kLetters.size()];
    return code;
}

// Whether the guest has reached the second league, and so brings a reward.
bool HasGotOn(Visit& visit, PlayerId guest) {
    return visit.Of<Deeds>(guest).bestScore >= visit.tables.GetAllData<EloData>().at(1).scoreMin;
}

// Those of the caller's guests who bring their reward today.
std::vector<PlayerId> GuestsWhoGotOn(Visit& visit) {
    Invitations& mine = visit.Mine<Invitations>();
    if (mine.day != Today(visit)) mine.rewards = 0;
    mine.day = Today(visit);
    std::vector<PlayerId> guests;
    for (PlayerId guest : mine.guests) {
        if (mine.rewards + std::ssize(guests) >= kRewardsADay) break;
        if (HasGotOn(visit, guest)) guests.push_back(guest);
    }
    return guests;
}

std::optional<PlayerId> FindHost(Visit& visit, const std::string& code) {
    if (code.empty()) return {};
    return visit.store.database.Number("SELECT player FROM state WHERE topic = 'invitations' AND "
                                       "json_extract(record, '$.code') = ?",
                                       {code});
}

EErrorCode EnterCode(Visit& visit, std::string code) {
    Invitations& mine = visit.Mine<Invitations>();
    std::ranges::transform(code, code.begin(),
                           [](unsigned char letter) { return char(std::toupper(letter)); });
    if (mine.invitedBy) return EErrorCode::InviteCodeUsed;
    if (code == mine.code) return EErrorCode::InviteCodeSelf;
    const std::optional<PlayerId> host = FindHost(visit, code);
    if (!host) return EErrorCode::InviteCodeNoExist;
    if (!NoteHost(visit, *host)) return EErrorCode::ServerInnerError; // the game says "later"
    mine.knewCode = true;
    return EErrorCode::None;
}

// A code is entered here. Whoever comes by a link becomes a friend as well: see OperateFriend.
ServerMsg<InviteFriendResponse> Invite(Visit& visit, const InviteFriendRequest& request) {
    if (request.type == EInviteType::InviteCode) {
        const EErrorCode status = EnterCode(visit, request.inviteId.empty() ? "" : request.inviteId.front());
        if (status != EErrorCode::None) return {status};
    }
    return {.data = InviteFriendResponse{int(GuestsWhoGotOn(visit).size())}};
}

ServerMsg<InviteRefreshResponse> RefreshInvitations(Visit& visit, const InviteRefreshRequest&) {
    return {.data = InviteRefreshResponse{InvitationsOf(visit)}};
}

ServerMsg<GetInviteAwardResponse> TakeRewardForGuests(Visit& visit, const GetInviteAwardRequest&) {
    const std::vector<PlayerId> guests = GuestsWhoGotOn(visit);
    if (guests.empty()) return {EErrorCode::InviteCntObtain};
    Invitations& mine = visit.Mine<Invitations>();
    for (PlayerId guest : guests) std::erase(mine.guests, guest);
    mine.rewards += int(guests.size());
    const int cash = kCashForGuest * int(guests.size());
    return {.data = GetInviteAwardResponse{{Give(visit, EItemType::Cash, 0, cash).value()}, 0}};
}

}

InviteData InvitationsOf(Visit& visit) {
    Invitations& mine = visit.Mine<Invitations>();
    if (mine.code.empty()) mine.code = NewCode(visit);
    const Gifts& gifts = GiftsToday(visit, visit.me);
    return {.inviteCodeSwith = true,
            .inviteCode = mine.code,
            .usedInviteCode = mine.invitedBy != 0,
            .cash = kCashForGuest,
            .num = int(GuestsWhoGotOn(visit).size()),
            .inviteUsers = gifts.sent,
            .receiveUsers = DescribeReceived(gifts)};
}

std::vector<std::string> GiversTo(Visit& visit) {
    std::vector<std::string> givers;
    for (const Gift& gift : visit.Mine<Gifts>().received)
        if (gift.state == Waits) givers.push_back(gift.userId);
    return givers;
}

bool NoteHost(Visit& visit, PlayerId host) {
    Invitations& mine = visit.Mine<Invitations>();
    if (mine.invitedBy || host == visit.me) return false;
    std::vector<PlayerId>& guests = visit.Of<Invitations>(host).guests;
    QueueUp(visit, guests, visit.me, [&](PlayerId guest) { return HasGotOn(visit, guest); });
    mine.invitedBy = host;
    SendLetter(visit, host, Letter::GuestCame, InfoOf(visit, visit.me).GetDisplayName());
    return true;
}

bool IsInvitedBy(Visit& visit, PlayerId guest, PlayerId host) {
    const Invitations& theirs = visit.Of<Invitations>(guest);
    return theirs.knewCode && theirs.invitedBy == host;
}

bool HasInvited(Visit& visit, PlayerId host, PlayerId guest) {
    return std::ranges::count(visit.Of<Invitations>(host).guests, guest) && IsInvitedBy(visit, guest, host);
}

Routes InvitationRoutes() {
    static constexpr Route routes[] = {
        {"InviteFriend", Kind::Changes, Follow<Invite>},
        {"InviteRefesh", Kind::Asks, Follow<RefreshInvitations>},
        {"InviteGift", Kind::Changes, Follow<ExchangeGifts>},
        {"GetInviteAward", Kind::Changes, Follow<TakeRewardForGuests>},
    };
    return routes;
}

}
