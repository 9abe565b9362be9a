#include "server/rules/Clubs.h"

#include "common/rules/Limits.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubAwards.h"
#include "server/rules/ClubIndex.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Friends.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/Times.h"
#include "server/rules/Turns.h"

namespace game::server {

// ---- what a club is

ClubSeat* Club::Seat(PlayerId player) { return FindBy(members, player, &ClubSeat::player); }

bool Club::CanManage(PlayerId player) const {
    const ClubSeat* seat = FindBy(members, player, &ClubSeat::player);
    return seat && seat->position != EClubPosition::None;
}

const ClubSeat* Club::President() const {
    return FindBy(members, EClubPosition::Preside, &ClubSeat::position);
}

const ClubConfigData& ClubRules(const Visit& visit) {
    return visit.tables.GetAllData<ClubConfigData>().at(0);
}

Club* FindClub(Visit& visit, ClubId id) {
    Club& club = visit.Of<Club>(id);
    return club.members.empty() ? nullptr : &club;
}

Club* ClubOf(Visit& visit, PlayerId player) {
    const ClubId id = visit.Of<Membership>(player).club;
    return id ? FindClub(visit, id) : nullptr;
}

bool Fits(const std::string& text, int most) {
    constexpr std::size_t kMostUnits = 8; // of a character, such as a family's
    return engine::CountCharacters(text) <= std::size_t(most) &&
           engine::Utf16Length(text) <= std::size_t(most) * kMostUnits;
}

bool IsValid(const Visit& visit, const Club& club) {
    constexpr int kIcons = 8;
    const ClubConfigData& rules = ClubRules(visit);
    return !club.name.empty() && Fits(club.name, rules.clubNameLength) &&
           Fits(club.introduction, rules.clubIntroduceLength) &&
           Fits(club.announcement, rules.clubAnnouncementLength) && club.icon >= 0 && club.icon < kIcons &&
           club.leastRating >= 0;
}

bool IsFull(const Visit& visit, const Club& club) {
    return int(club.members.size()) >= ClubRules(visit).clubMember;
}

std::string ClubNameFor(Visit& visit, const Club& club, PlayerId reader) {
    const std::string term = "sparring_club_" + engine::ReplaceAll(engine::FoldCase(club.name), " ", "_");
    return club.isSparring && visit.tables.HasText(term)
               ? visit.tables.Text(term, visit.Of<Profile>(reader).language)
               : club.name;
}

// ---- as players see it

namespace {

std::string IntroductionFor(const Visit& visit, const Club& club, const std::string& language) {
    const bool isTerm = club.isSparring && visit.tables.HasText(club.introduction);
    return isTerm ? visit.tables.Text(club.introduction, language) : club.introduction;
}

// What both OtherClubDetail and ClubDetail have.
template <class T> T Describe(Visit& visit, ClubId id) {
    const Club& club = visit.Of<Club>(id);
    T info;
    info.clubId = int(id);
    info.clubIcon = club.icon;
    info.clubName = ClubNameFor(visit, club, visit.me);
    info.clubIntroduce = IntroductionFor(visit, club, visit.Mine<Profile>().language);
    info.membersCount = int(club.members.size());
    info.maxMembers = ClubRules(visit).clubMember;
    info.conditionNone = !club.asksFirst && club.leastRating == 0;
    info.conditionVerify = club.asksFirst;
    info.conditionEloScore = club.leastRating;
    info.clubIntegral = PointsOf(visit, id, SeasonOf(visit));
    if (const ClubBuffData* bonus = ClubBuffOf(visit, id)) info.buffLevel = bonus->buffLevel;
    return info;
}

// Seconds since a player was last here; 0: is here now.
int AwaySince(Visit& visit, PlayerId player) {
    if (visit.store.lobby.PresenceOf(player, visit.Moment()) != Presence::Away) return 0;
    const auto since = std::max(visit.LastSeen(player), visit.Of<Membership>(player).seenAt);
    return int(std::clamp<std::int64_t>(visit.now - since, 1, 1'000'000'000));
}

ClubMember DescribeMember(Visit& visit, ClubId club, const ClubSeat& seat) {
    const PlayerInfo info = InfoOf(visit, seat.player);
    const ClubSeason& earned = visit.Of<Membership>(seat.player).earned;
    const bool counts = earned.season == SeasonOf(visit) && earned.club == club;
    return {.userId = info.userId,
            .name = info.GetDisplayName(),
            .facebookId = info.facebookId,
            .avatarId = info.avatarId,
            .avatarUrl = info.avatarUrl,
            .nationId = info.nationId,
            .eloScore = info.eloScore,
            .eloLevel = LeagueLevel(visit, seat.player),
            .position = seat.position,
            .integral = counts ? earned.points : 0,
            .outLineTime = AwaySince(visit, seat.player)};
}

std::vector<ClubApply> DescribeQuestions(Visit& visit, const Club& club) {
    std::vector<PlayerId> asking;
    for (const ClubQuestion& question : club.questions) asking.push_back(question.player);
    const auto isKnown = [&](PlayerId player) { return IsKnownTo(visit, club, player); };
    std::vector<ClubApply> questions;
    for (const PlayerId player : InTurns(visit, asking, isKnown)) {
        if (questions.size() == kAskingShown) break;
        if (ClubOf(visit, player)) continue; // has joined another one meanwhile
        const PlayerInfo info = InfoOf(visit, player);
        const ClubQuestion* question = FindBy(club.questions, player, &ClubQuestion::player); // never null
        questions.push_back({info.userId, info.GetDisplayName(), question->message, info.eloScore});
    }
    return questions;
}

}

std::optional<ClubInfo> ClubInfoOf(Visit& visit, PlayerId player) {
    const Club* club = ClubOf(visit, player);
    if (!club) return {};
    ClubInfo info{.clubId = int(visit.Of<Membership>(player).club),
                  .clubIcon = club->icon,
                  .clubName = ClubNameFor(visit, *club, visit.me)};
    if (const ClubBuffData* bonus = ClubBuffOf(visit, info.clubId)) info.buffLevel = bonus->buffLevel;
    return info;
}

OtherClubDetail DescribeClub(Visit& visit, ClubId id) {
    auto detail = Describe<OtherClubDetail>(visit, id);
    if (const ClubSeat* president = visit.Of<Club>(id).President()) { // else there is no such club
        const PlayerInfo info = InfoOf(visit, president->player);
        detail.clubPreside = info.GetDisplayName();
        detail.presideCountry = info.nationId;
    }
    return detail;
}

ClubDetail MyClub(Visit& visit) {
    const Membership& mine = visit.Mine<Membership>();
    const Club& club = visit.Of<Club>(mine.club);
    auto detail = Describe<ClubDetail>(visit, mine.club);
    detail.clubAnnouncement = club.announcement;
    detail.rankLevel = RankOf(visit, mine.club);
    detail.coolDown = FreeChestWait(visit);
    detail.freeBoxCount = detail.coolDown == 0 ? 1 : 0;
    detail.inviteBoxCount = mine.sharedChests;
    detail.payBoxCount = mine.goldChestDay != Today(visit) ? 1 : 0;
    detail.awardStatus = ClubAwardStatus(visit);
    for (const ClubSeat& seat : club.members)
        detail.membersList.push_back(DescribeMember(visit, mine.club, seat));
    if (club.CanManage(visit.me)) detail.applyList = DescribeQuestions(visit, club);
    return detail;
}

// ---- members

ClubId FoundClub(Visit& visit, Club club, PlayerId president) {
    Database& database = visit.store.database;
    database.Run("INSERT INTO club (name, room, rating) VALUES (?, 0, 0)", {engine::FoldCase(club.name)});
    const ClubId id = database.Number("SELECT last_insert_rowid()").value();
    visit.Of<Club>(id) = std::move(club);
    JoinClub(visit, id, president); // which also fills in that row
    return id;
}

void JoinClub(Visit& visit, ClubId id, PlayerId player) {
    Club& club = visit.Of<Club>(id);
    const bool isFounder = club.members.empty();
    club.members.push_back({player, isFounder ? EClubPosition::Preside : EClubPosition::None});
    std::erase_if(club.questions, [&](const ClubQuestion& question) { return question.player == player; });
    Membership& membership = visit.Of<Membership>(player);
    membership.club = id;
    membership.askedAt.clear();
    membership.seenAt = std::max(membership.seenAt, visit.now);
    Did(visit, player, Deed::Club);
    IndexClub(visit, id);
    KeepRoom(visit, id);
}

static void CloseClub(Visit& visit, ClubId id) {
    RemoveFromIndex(visit, id);
    visit.store.database.Run("DELETE FROM clubmessage WHERE club = ?", {id});
    TakeFromRanking(visit, id);
    visit.Of<Club>(id) = {};
}

void LeaveClub(Visit& visit, PlayerId player) {
    Membership& membership = visit.Of<Membership>(player);
    const ClubId id = membership.club;
    if (!id) return;
    membership.club = 0;
    Club& club = visit.Of<Club>(id);
    std::erase_if(club.members, [&](const ClubSeat& seat) { return seat.player == player; });
    if (club.members.empty()) return CloseClub(visit, id);
    if (!club.President()) // the next in rank; those who came first are first among equals
        std::ranges::max_element(club.members, {}, &ClubSeat::position)->position = EClubPosition::Preside;
    IndexClub(visit, id);
}

void RemoveFromClub(Visit& visit, PlayerId player) {
    Membership& removed = visit.Of<Membership>(player);
    removed.removedFrom = removed.club;
    removed.removedAt = visit.now;
    SendLetter(visit, player, Letter::ClubRemoved, ClubNameFor(visit, visit.Of<Club>(removed.club), player));
    LeaveClub(visit, player);
}

// Other clubs are open to them meanwhile, and so is this one if a manager decides.
bool WasRemoved(Visit& visit, ClubId club) {
    const Membership& mine = visit.Mine<Membership>();
    return mine.removedFrom == club && std::abs(visit.now - mine.removedAt) < kRemovedHours * 3600;
}

int RejoinTime(Visit& visit, PlayerId player) {
    return int(WaitLeft(visit, visit.Of<Membership>(player).rejoinAt, ClubRules(visit).exitClubCD));
}

void KeepRoom(Visit& visit, ClubId id) {
    const Club& club = visit.Of<Club>(id);
    if (!club.isSparring || !IsFull(visit, club)) return;
    std::vector<PlayerId> guests;
    for (const ClubSeat& seat : club.members)
        if (!visit.Of<Membership>(seat.player).isSparring) guests.push_back(seat.player);
    // Not who has just joined: others were away for longer.
    if (const PlayerId gone = WhoMakesRoom(visit, guests, 7 * kDay)) RemoveFromClub(visit, gone);
}

void DropOldQuestions(Visit& visit, Club& club) {
    std::erase_if(club.questions,
                  [&](const ClubQuestion& question) { return ClubOf(visit, question.player) != nullptr; });
}

bool IsKnownTo(Visit& visit, const Club& club, PlayerId player) {
    const ClubSeat* president = club.President();
    return president &&
           (AreFriends(visit, president->player, player) || HaveMetLately(visit, president->player, player));
}

void NoteMemberSeen(Visit& visit) {
    constexpr std::int64_t kSecondsBetweenNotes = 300;
    Membership& mine = visit.Mine<Membership>();
    if (mine.club && std::abs(visit.now - mine.seenAt) > kSecondsBetweenNotes) mine.seenAt = visit.now;
}

}
