/*
 * Fills the rows of three lists from records handed in by the caller: clubs to join, members, and
 * requests to join. Each fill sets both the shown and the hidden state of the optional parts, so
 * that nothing stays visible from the record that the row held before. A club row keeps only the
 * id, which its button reports; the other two keep a copy of the whole record, and whoever is told
 * of a press reads it from there. Member rows have two ways to be filled, and both begin with
 * Show.
 */
#include "game/social/ClubRows.h"

#include "common/rules/ClubConditions.h"
#include "engine/scene/Layout.h"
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
    clubId = club.clubId;
    emblem->SetSprite(GameResManager::GetClubSprite(club.clubIcon));
    // Without a country above 0 the flag is hidden, and no sprite is looked up for it.
    nation->Owner().SetActive(club.presideCountry > 0);
    if (club.presideCountry > 0) nation->SetSprite(GameResManager::GetNationSprite(club.presideCountry));
    name->SetText(club.clubName);
    president->SetText(PlayerName(club.clubPreside));
    members->SetText(Concat(club.membersCount, '/', club.maxMembers));
    ApplyStyle(Owner(), club.membersCount < club.maxMembers ? "club-open" : "club-full");

    // The two conditions are independent. A club that asks first and needs 1400 shows both labels,
    // one that only needs 1400 shows just the rating, and one with neither says that there are no
    // restrictions.
    const bool chooses = AsksFirst(club), needsRating = LeastRating(club) > 0;
    limit->Owner().SetActive(chooses || !needsRating);
    limit->SetText(LocalizeKey::Get(chooses ? "club_verifiction" : "club_no_restrictions"));
    rating->Owner().SetActive(needsRating);
    rating->SetText(RatingText(club.conditionEloScore));
    selected->SetActive(isSelected);
}

// ---- members

// Minutes are exact enough, and days after the first one.
static int RoundedTime(int seconds) {
    // The integer division cuts downwards: 3725 seconds become 3720, which is 62 minutes, and
    // 100000 become one day. From 30 days on the result stays at 30 days.
    constexpr int kMinute = 60, kDay = 24 * 3600, kMostDays = 30;
    if (seconds < kMinute) return seconds;
    if (seconds < kDay) return seconds / kMinute * kMinute;
    return std::min(seconds / kDay, kMostDays) * kDay;
}

std::string ClubMemberItem::LastSeen(int secondsAgo) {
    if (secondsAgo <= 0) return LocalizeKey::Get("club_online");
    return LocalizeKey::Format("club_seen", GameUtil::GetDurationString(RoundedTime(secondsAgo)));
}

void ClubMemberItem::Show(const ClubMember& shown) {
    // The copy comes first, because ShowPosition, IsHere and the badge all read from it.
    member = shown;
    badge->SetPlayer(member);
    score->SetText(GameUtil::FormatCurrency(member.integral));
    ShowPosition();
    ApplyStyle(Owner(), IsHere() ? "member-online" : "member-away");
}

void ClubMemberItem::ShowPosition() {
    const char *style = "position-member", *term = "club_member_one";
    if (member.position == EClubPosition::Manager) {
        style = "position-manager";
        term = "club_administrator";
    } else if (member.position == EClubPosition::Preside) {
        style = "position-president";
        term = "club_president";
    }
    ApplyStyle(Owner(), style);
    position->SetText(LocalizeKey::Get(term));
}

void ClubMemberItem::RefreshItem(const ClubMember& shown) {
    Show(shown);
    // This may be null, and then no row counts as the player's own.
    const ClubMember* me = Clubs().GetCurMember();
    const bool isMe = me && me->userId == member.userId;
    ApplyStyle(Owner(), isMe ? "member-own" : "member-other");
    // Somebody else who is online gets the challenge button in place of the time. The player's own
    // row has the time even while online, and never the button.
    challenge->Owner().SetActive(!isMe && IsHere());
    time->Owner().SetActive(isMe || !IsHere());
    const bool saysSinceWhen = isMe || Clubs().CanManage(); // only leaders see it of others
    const std::string seen = saysSinceWhen ? LastSeen(member.outLineTime) : LocalizeKey::Get("club_offline");
    time->SetText(seen);
    selected->SetActive(false);
}

void ClubMemberItem::RefreshTransferItem(const ClubMember& shown, bool isSelected) {
    Show(shown);
    challenge->Owner().SetActive(false);
    time->Owner().SetActive(true);
    time->SetText(LastSeen(member.outLineTime));
    selected->SetActive(isSelected);
}

// ---- requests

void ClubApplyItem::RefreshItem(const ClubApply& shown) {
    apply = shown;
    elo->SetSprite(GameResManager::GetEloIcon(apply.eloScore));
    name->SetText(PlayerName(apply));
    id->SetText("ID: " + apply.userId);
    rating->SetText(std::to_string(apply.eloScore));
    // ClubVerificationWnd sends the usual greeting as an empty text, so it is put back here in the
    // reader's language.
    message->SetText(apply.vertifyMessage.empty() ? LocalizeKey::Get("club_default_verify")
                                                  : apply.vertifyMessage);
}

}
