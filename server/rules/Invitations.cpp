// Players who brought others into the game, and the daily gifts between friends.
#include "common/records/InviteRecords.h"
#include "common/rules/Limits.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Friends.h"
#include "server/rules/Mails.h"
#include "server/rules/SignInState.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kInviteCash = 10; // for each guest who has got on,
constexpr int kRewardsADay = 5; // since the guests may be the host's own accounts; the others bring it later
constexpr int kGiftCoins = 50;

struct Invitations {
    static constexpr const char* kTopic = "invitations";
    std::string code;
    PlayerId invitedBy = 0;
    bool knewCode = false;        // anybody could write a link
    std::vector<PlayerId> guests; // who have come, and haven't brought their reward yet
    std::int64_t day = 0;
    int rewards = 0; // on that day
    FIELDS(code, invitedBy, knewCode, guests, day, rewards)
};

enum GiftState { Waits = 1, Collected = 2 };
struct Gift {
    int state = 0;
    std::string userId;
    int more = 0; // of the same friend, from later days
    FIELDS(state, userId, more)
};
struct Gifts {
    static constexpr const char* kTopic = "gifts";
    std::int64_t day = 0;
    std::vector<std::string> sent; // to, on that day
    std::vector<Gift> received;    // those collected are of that day
    FIELDS(day, sent, received)
};

Gifts& GiftsToday(Visit& visit, PlayerId player) {
    Gifts& gifts = visit.Of<Gifts>(player);
    if (std::exchange(gifts.day, Today(visit)) != Today(visit)) {
        gifts.sent.clear();
        std::erase_if(gifts.received, [](const Gift& gift) { return gift.state == Collected; });
    }
    return gifts;
}

std::vector<FriendAwardInfo> ReceivedGifts(const Gifts& gifts) {
    std::vector<FriendAwardInfo> all;
    for (const Gift& gift : gifts.received) all.push_back({gift.state, gift.userId});
    for (const Gift& gift : gifts.received) // no more than a day allows
        for (int i = 0; i < gift.more && std::ssize(all) < kGiftsADay; i++)
            all.push_back({gift.state, gift.userId});
    return all;
}

// ---- gifts

EErrorCode Present(Visit& visit, PlayerId to) {
    Gifts& gifts = GiftsToday(visit, visit.me);
    const std::string id = std::to_string(to);
    if (!AreFriends(visit, visit.me, to)) return EErrorCode::Unfriended;
    if (std::ranges::find(gifts.sent, id) != gifts.sent.end()) return EErrorCode::RepeatInvite;
    if (gifts.sent.size() >= kGiftsADay) return EErrorCode::InviteCntOver;
    gifts.sent.push_back(id);
    auto& theirs = GiftsToday(visit, to).received;
    const std::string from = std::to_string(visit.me);
    const auto waiting = std::ranges::find_if(
        theirs, [&](const Gift& each) { return each.state == Waits && each.userId == from; });
    if (waiting != theirs.end()) {
        waiting->more++;
        return EErrorCode::None;
    }
    theirs.push_back({Waits, from});
    SendLetter(visit, to, Letter::Gifts);
    return EErrorCode::None;
}

EErrorCode Collect(Visit& visit, const std::string& from, int& coins) {
    auto& received = GiftsToday(visit, visit.me).received;
    const auto isFrom = [&](int state) {
        return [&from, state](const Gift& gift) { return gift.state == state && gift.userId == from; };
    };
    const auto gift = std::ranges::find_if(received, isFrom(Waits));
    if (gift == received.end())
        return std::ranges::any_of(received, isFrom(Collected)) ? EErrorCode::RepeatAward
                                                                : EErrorCode::InviteNoReceive;
    if (std::ranges::count(received, Collected, &Gift::state) >= kGiftsADay) return EErrorCode::AwardCntOver;
    if (gift->more > 0) {
        gift->more--;
        received.push_back({Collected, from});
    } else {
        gift->state = Collected;
    }
    coins += kGiftCoins;
    return EErrorCode::None;
}

ServerMsg<SendInviteInfoResponse> Exchange(Visit& visit, const SendInviteInfoRequest& request) {
    int coins = 0;
    EErrorCode status{};
    switch (request.type) {
    case EFrendAwardType::Present:
        status = Present(visit, FindPlayer(visit, request.userId));
        break;
    case EFrendAwardType::Receive:
        status = Collect(visit, request.userId, coins);
        break;
    case EFrendAwardType::All: // as far as the day allows; also from those who are no friends any more
        for (PlayerId each : visit.Mine<FriendCircle>().friends) Present(visit, each);
        for (const Gift& gift : std::vector(GiftsToday(visit, visit.me).received))
            while (gift.state == Waits && Collect(visit, gift.userId, coins) == EErrorCode::None) {
            }
        break;
    default:
        status = EErrorCode::Unknow;
    }
    if (status != EErrorCode::None) return {status};
    const Gifts& gifts = visit.Mine<Gifts>();
    SendInviteInfoResponse reply{gifts.sent, ReceivedGifts(gifts), {}};
    if (coins > 0) reply.items.push_back(Give(visit, EItemType::Coin, 0, coins).value());
    if (WaitingGifts(visit).empty()) TakeBackLetters(visit, Letter::Gifts);
    return {.data = std::move(reply)};
}

// ---- invitations

std::string NewCode(Visit& visit) {
    static constexpr std::string_view kLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789"; // told apart at a glance
    constexpr int kLength = 7;
    std::string code;
    for (int i = 0; i < kLength; i++) code += kLetters[visit.store.random() % kLetters.size()];
    return code;
}

// To the second league.
bool HasGotOn(Visit& visit, PlayerId guest) {
    return visit.Of<Deeds>(guest).bestScore >= visit.tables.GetAllData<EloData>().at(1).scoreMin;
}

// They bring their reward today.
std::vector<PlayerId> GuestsWhoGotOn(Visit& visit) {
    Invitations& mine = visit.Mine<Invitations>();
    if (std::exchange(mine.day, Today(visit)) != Today(visit)) mine.rewards = 0;
    std::vector<PlayerId> guests;
    for (PlayerId guest : mine.guests) {
        if (mine.rewards + std::ssize(guests) >= kRewardsADay) break;
        if (HasGotOn(visit, guest)) guests.push_back(guest);
    }
    return guests;
}

EErrorCode EnterCode(Visit& visit, std::string code) {
    Invitations& mine = visit.Mine<Invitations>();
    std::ranges::transform(code, code.begin(),
                           [](unsigned char letter) { return char(std::toupper(letter)); });
    if (mine.invitedBy) return EErrorCode::InviteCodeUsed;
    if (code == mine.code) return EErrorCode::InviteCodeSelf;
    const auto host =
        code.empty() ? std::nullopt
                     : visit.store.database.Number("SELECT player FROM state WHERE topic = 'invitations' AND "
                                                   "json_extract(record, '$.code') = ?",
                                                   {code});
    if (!host) return EErrorCode::InviteCodeNoExist;
    if (!NoteHost(visit, *host)) return EErrorCode::ServerInnerError; // "later" is right
    mine.knewCode = true;
    return EErrorCode::None;
}

// Those invited elsewhere join by a link; see NoteHost.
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

ServerMsg<GetInviteAwardResponse> TakeReward(Visit& visit, const GetInviteAwardRequest&) {
    const std::vector<PlayerId> guests = GuestsWhoGotOn(visit);
    if (guests.empty()) return {EErrorCode::InviteCntObtain};
    Invitations& mine = visit.Mine<Invitations>();
    for (PlayerId guest : guests) std::erase(mine.guests, guest);
    mine.rewards += int(guests.size());
    const int cash = kInviteCash * int(guests.size());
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
            .cash = kInviteCash,
            .num = int(GuestsWhoGotOn(visit).size()),
            .inviteUsers = gifts.sent,
            .receiveUsers = ReceivedGifts(gifts)};
}

std::string WaitingGifts(Visit& visit) {
    std::string from;
    for (const Gift& gift : visit.Mine<Gifts>().received)
        if (gift.state == Waits) from += gift.userId + ' ';
    return from;
}

bool NoteHost(Visit& visit, PlayerId host) {
    Invitations& mine = visit.Mine<Invitations>();
    if (mine.invitedBy || host == visit.me) return false;
    auto& guests = visit.Of<Invitations>(host).guests;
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
        {"InviteGift", Kind::Changes, Follow<Exchange>},
        {"GetInviteAward", Kind::Changes, Follow<TakeReward>},
    };
    return routes;
}

}
