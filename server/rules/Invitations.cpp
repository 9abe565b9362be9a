#include "server/rules/Invitations.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Gifts.h"
#include "server/rules/Mails.h"
#include "server/rules/Times.h"
#include "server/rules/Turns.h"

namespace game::server {

namespace {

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
    constexpr int kLength = 7; // two codes are hardly ever the same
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

// The statement repeats the index `invitation_code`, or it would be slow.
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
    NoteHost(visit, *host); // who isn't the caller
    mine.knewCode = true;
    return EErrorCode::None;
}

// By a code. Links go to OperateFriend.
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
    return {.data = GetInviteAwardResponse{.items = {Give(visit, EItemType::Cash, 0, cash).value()}}};
}

}

InviteData InvitationsOf(Visit& visit) {
    Invitations& mine = visit.Mine<Invitations>();
    if (mine.code.empty()) mine.code = NewCode(visit);
    InviteData data{.inviteCodeSwith = true,
                    .inviteCode = mine.code,
                    .usedInviteCode = mine.invitedBy != 0,
                    .cash = kCashForGuest,
                    .num = int(GuestsWhoGotOn(visit).size())};
    DescribeGifts(visit, data);
    return data;
}

void NoteHost(Visit& visit, PlayerId host) {
    Invitations& mine = visit.Mine<Invitations>();
    if (mine.invitedBy || host == visit.me) return;
    std::vector<PlayerId>& guests = visit.Of<Invitations>(host).guests;
    QueueUp(visit, guests, visit.me, [&](PlayerId guest) { return HasGotOn(visit, guest); });
    mine.invitedBy = host;
    SendLetter(visit, host, Letter::GuestCame, InfoOf(visit, visit.me).GetDisplayName());
}

bool IsInvitedBy(Visit& visit, PlayerId guest, PlayerId host) {
    const Invitations& theirs = visit.Of<Invitations>(guest);
    return theirs.knewCode && theirs.invitedBy == host;
}

bool IsRewardDueFor(Visit& visit, PlayerId guest, PlayerId host) {
    return std::ranges::count(visit.Of<Invitations>(host).guests, guest) && IsInvitedBy(visit, guest, host);
}

static constexpr Route kInvitationRoutes[] = {
    {"InviteFriend", Kind::Changes, Follow<Invite>},
    {"InviteRefesh", Kind::Asks, Follow<RefreshInvitations>},
    {"GetInviteAward", Kind::Changes, Follow<TakeRewardForGuests>},
};
Routes InvitationRoutes() { return kInvitationRoutes; }

}
