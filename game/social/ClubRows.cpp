#include "game/social/ClubRows.h"

#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PlayerName.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ClubItem)
REGISTER_COMPONENT(ClubMemberItem)
REGISTER_COMPONENT(ClubApplyItem)

std::string RatingText(int atLeast) { return LocalizeKey::Format("club_least_rating", atLeast); }

// ---- clubs

void ClubItem::RefreshItem(const OtherClubDetail& club, bool isSelected) {
    emblem->SetSprite(GameResManager::GetClubSprite(club.clubIcon));
    nation->Owner().SetActive(club.presideCountry > 0);
    if (club.presideCountry > 0) nation->SetSprite(GameResManager::GetNationSprite(club.presideCountry));
    name->SetText(club.clubName);
    president->SetText(PlayerName(club.clubPreside));
    members->SetText(Concat(club.membersCount, '/', club.maxMembers));
    ApplyStyle(Owner(), club.membersCount < club.maxMembers ? "club-open" : "club-full");

    const bool asks = !club.conditionNone && club.conditionVerify,
               rates = !club.conditionNone && club.conditionEloScore > 0;
    limit->Owner().SetActive(asks || !rates);
    limit->SetText(LocalizeKey::Get(asks ? "club_verifiction" : "club_no_restrictions"));
    rating->Owner().SetActive(rates);
    rating->SetText(RatingText(club.conditionEloScore));
    selected->SetActive(isSelected);
}

// ---- members

std::string ClubMemberItem::LastSeen(int secondsAgo) {
    constexpr int kMinute = 60, kDay = 24 * 3600, kMostDays = 30;
    if (secondsAgo <= 0) return LocalizeKey::Get("club_online");
    const int told = secondsAgo < kMinute ? secondsAgo
                     : secondsAgo < kDay  ? secondsAgo / kMinute * kMinute
                                          : std::min(secondsAgo / kDay, kMostDays) * kDay;
    return LocalizeKey::Format("club_seen", GameUtil::GetDurationString(told));
}

void ClubMemberItem::Show(const ClubMember& shown) {
    member = shown;
    badge->SetPlayer(member);
    score->SetText(GameUtil::FormatCurrency(member.integral));
    time->SetText(LastSeen(member.outLineTime));
    static constexpr struct {
        const char *style, *term;
    } kPositions[] = {{"position-member", "club_member_one"},
                      {"position-manager", "club_administrator"},
                      {"position-president", "club_president"}};
    const auto& [style, term] = kPositions[std::clamp(int(member.position), 0, 2)];
    ApplyStyle(Owner(), style);
    position->SetText(LocalizeKey::Get(term));
    ApplyStyle(Owner(), member.outLineTime == 0 ? "member-online" : "member-away");
}

void ClubMemberItem::RefreshItem(const ClubMember& shown) {
    Show(shown);
    const ClubManager& clubs = *Module<ClubManager>::Instance();
    const ClubMember* me = clubs.GetCurMember();
    const bool isMe = me && me->userId == member.userId, isHere = member.outLineTime == 0;
    ApplyStyle(Owner(), isMe ? "member-own" : "member-other");
    challenge->Owner().SetActive(!isMe && isHere);
    time->Owner().SetActive(isMe || !isHere);
    // Only leaders see since when somebody is away.
    if (!isMe && !isHere && !clubs.CanManage()) time->SetText(LocalizeKey::Get("club_offline"));
    selected->SetActive(false);
}

void ClubMemberItem::RefreshTransferItem(const ClubMember& shown, bool isSelected) {
    Show(shown);
    challenge->Owner().SetActive(false);
    time->Owner().SetActive(true);
    selected->SetActive(isSelected);
}

// ---- requests

void ClubApplyItem::RefreshItem(const ClubApply& shown) {
    apply = shown;
    elo->SetSprite(GameResManager::GetEloIcon(apply.eloScore));
    name->SetText(PlayerName(apply));
    id->SetText("ID: " + apply.userId);
    rating->SetText(std::to_string(apply.eloScore));
    message->SetText(apply.vertifyMessage.empty() ? LocalizeKey::Get("club_default_verify")
                                                  : apply.vertifyMessage);
}

}
