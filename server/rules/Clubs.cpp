#include "server/rules/Clubs.h"

#include "common/rules/Limits.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Friends.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/Times.h"
#include "server/rules/Turns.h"

namespace game::server {

// ---- what a club is

ClubSeat* Club::Seat(PlayerId player) {
    const auto seat = std::ranges::find(members, player, &ClubSeat::player);
    return seat == members.end() ? nullptr : &*seat;
}

bool Club::CanManage(PlayerId player) const {
    const auto seat = std::ranges::find(members, player, &ClubSeat::player);
    return seat != members.end() && seat->position != EClubPosition::None;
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

// The first of those who ask to join, in the order in which leaders see them.
std::vector<ClubApply> DescribeQuestions(Visit& visit, const Club& club) {
    std::vector<PlayerId> asking;
    for (const ClubQuestion& question : club.questions) asking.push_back(question.player);
    const auto isKnown = [&](PlayerId player) { return IsKnownTo(visit, club, player); };
    std::vector<ClubApply> questions;
    for (const PlayerId player : InTurns(visit, asking, isKnown)) {
        if (questions.size() == kAskingShown) break;
        if (ClubOf(visit, player)) continue; // has joined another one meanwhile
        const PlayerInfo info = InfoOf(visit, player);
        const auto question = std::ranges::find(club.questions, player, &ClubQuestion::player); // as above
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
    const auto& members = visit.Of<Club>(id).members;
    const auto president = std::ranges::find(members, EClubPosition::Preside, &ClubSeat::position);
    if (president != members.end()) {
        const PlayerInfo info = InfoOf(visit, president->player);
        detail.clubPreside = info.GetDisplayName();
        detail.presideCountry = info.nationId;
    }
    return detail;
}

ClubDetail MyClub(Visit& visit) {
    const Membership& mine = visit.Mine<Membership>();
    const Club& club = visit.Of<Club>(mine.club);
    const std::int64_t today = Today(visit);
    const bool hasFreeChest = mine.freeChestDay != today;
    auto detail = Describe<ClubDetail>(visit, mine.club);
    detail.clubAnnouncement = club.announcement;
    detail.rankLevel = RankOf(visit, mine.club);
    detail.freeBoxCount = hasFreeChest ? 1 : 0;
    detail.coolDown = hasFreeChest ? 0 : int(DayLeft(visit));
    detail.inviteBoxCount = mine.sharedChests;
    detail.payBoxCount = mine.goldChestDay != today ? 1 : 0;
    detail.awardStatus = ClubAwardStatus(visit);
    for (const ClubSeat& seat : club.members)
        detail.membersList.push_back(DescribeMember(visit, mine.club, seat));
    if (club.CanManage(visit.me)) detail.applyList = DescribeQuestions(visit, club);
    return detail;
}

// ---- finding clubs

namespace {

// The column `room` of the index. Clubs of sparring partners are offered last.
enum class Room { Full, Players, Sparring };

Room RoomIn(const Visit& visit, const Club& club) {
    if (IsFull(visit, club)) return Room::Full;
    return club.isSparring ? Room::Sparring : Room::Players;
}

// A club is found by any part of its name. So the index has the name from each of its characters on, and how
// it looks.
std::vector<std::string> PartsOf(const std::string& name) {
    std::vector<std::string> parts{LookOf(name)};
    for (std::size_t i = 0; i < name.size(); i++) {
        const bool isAmidCharacter = (static_cast<unsigned char>(name[i]) & 0xc0) == 0x80; // of UTF-8
        if (!isAmidCharacter) parts.push_back(name.substr(i));
    }
    return parts;
}

void RemoveNameFromIndex(Visit& visit, ClubId id) {
    Database& database = visit.store.database;
    const auto name = database.Text("SELECT name FROM club WHERE id = ?", {id});
    for (const std::string& part : PartsOf(name.value_or("")))
        database.Run("DELETE FROM clubname WHERE part = ? AND club = ?", {part, id});
}

// Looks in the index for clubs that a player with this rating can join.
class ClubSearch {
public:
    // `from`: a number of a club, which conditions know as ?2
    ClubSearch(Database& database, int rating, std::int64_t from)
        : database(database), rating(rating), from(from) {}

    // Adds clubs until there are `most` of them. `where`: a table and a condition.
    void Add(std::size_t most, Room room, const std::string& where, const char* order) {
        constexpr std::int64_t kLooks = 12;
        if (ids.size() >= most) return;
        const std::string sql = engine::Concat("SELECT id FROM ", where, " AND room = ?1 AND rating <= ?3",
                                               " ORDER BY ", order, " LIMIT ?4");
        for (std::string& id :
             database.Texts(sql.c_str(), {std::int64_t(room), from, std::int64_t(rating), kLooks}))
            if (ids.size() < most && std::ranges::find(ids, id) == ids.end()) ids.push_back(std::move(id));
    }

    const std::vector<std::string>& Ids() const { return ids; }

private:
    Database& database;
    const int rating;
    const std::int64_t from;
    std::vector<std::string> ids;
};

}

// Anybody can found clubs, so most places belong to those that have won something lately, and the first ones
// to those that have won most. The others are different ones each time.
std::vector<OtherClubDetail> ClubsToJoin(Visit& visit) {
    constexpr std::size_t kBest = 3, kPlaying = 9, kOffered = 12; // so many with those before them
    constexpr std::size_t kEnough = 6; // then no clubs of sparring partners are offered
    const std::int64_t last = visit.store.database.Number("SELECT max(id) FROM club").value_or(0);
    const auto from = std::int64_t(visit.store.random() % std::uint64_t(last + 1));
    ClubSearch search(visit.store.database, visit.Mine<Profile>().eloScore, from);
    const auto haveWon = [&](int seasonsAgo) {
        return engine::Concat("clubpoints CROSS JOIN club ON id = club WHERE season = ",
                              SeasonOf(visit) - seasonsAgo);
    };
    for (const int ago : {0, 1}) search.Add(kBest, Room::Players, haveWon(ago), "points DESC");
    for (const int ago : {0, 1})
        for (const char* side : {" AND club > ?2", " AND club <= ?2"})
            search.Add(kPlaying, Room::Players, haveWon(ago) + side, "club");
    for (const char* side : {"club WHERE id > ?2", "club WHERE id <= ?2"})
        search.Add(kOffered, Room::Players, side, "id");
    for (const char* side : {"club WHERE id > ?2", "club WHERE id <= ?2"})
        search.Add(kEnough, Room::Sparring, side, "id");
    std::vector<OtherClubDetail> clubs;
    for (const std::string& text : search.Ids())
        if (const ClubId id = engine::ParseNumber<ClubId>(text).value(); !WasRemoved(visit, id))
            clubs.push_back(DescribeClub(visit, id));
    return clubs;
}

bool IsLikeOther(Visit& visit, const std::string& name, ClubId own) {
    const std::string folded = engine::FoldCase(name);
    return visit.store.database
        .Number("SELECT id FROM club WHERE name = ?1 AND id != ?3 UNION ALL"
                " SELECT club FROM clubname WHERE part = ?2 AND club != ?3",
                {folded, LookOf(folded), own})
        .has_value();
}

// Names are of one line, so that none of their parts begins with "\n".
std::string LookOf(const std::string& name) {
    const std::string look = engine::LookOf(name);
    return "\n" + (look.empty() ? name : look);
}

void IndexClub(Visit& visit, ClubId id) {
    Database& database = visit.store.database;
    const Club& club = visit.Of<Club>(id);
    const std::string name = engine::FoldCase(club.name);
    RemoveNameFromIndex(visit, id);
    for (const std::string& part : PartsOf(name))
        database.Run("INSERT INTO clubname VALUES (?, ?)", {part, id});
    database.Run("UPDATE club SET name = ?, room = ?, rating = ? WHERE id = ?",
                 {name, std::int64_t(RoomIn(visit, club)), std::int64_t(club.leastRating), id});
}

// ---- members

ClubId FoundClub(Visit& visit, Club club, PlayerId president) {
    Database& database = visit.store.database;
    database.Run("INSERT INTO club (name, room, rating) VALUES (?, 0, 0)", {engine::FoldCase(club.name)});
    const ClubId id = database.Number("SELECT last_insert_rowid()").value();
    visit.Of<Club>(id) = std::move(club);
    JoinClub(visit, id, president);
    visit.Of<Club>(id).members.at(0).position = EClubPosition::Preside;
    return id;
}

void JoinClub(Visit& visit, ClubId id, PlayerId player) {
    Club& club = visit.Of<Club>(id);
    club.members.push_back({.player = player});
    std::erase_if(club.questions, [&](const ClubQuestion& question) { return question.player == player; });
    Membership& membership = visit.Of<Membership>(player);
    membership.club = id;
    membership.askedAt.clear();
    Did(visit, player, Deed::Club);
    membership.seenAt = std::max(membership.seenAt, visit.now);
    IndexClub(visit, id);
    KeepRoom(visit, id);
}

namespace {

void CloseClub(Visit& visit, ClubId id) {
    RemoveNameFromIndex(visit, id);
    Database& database = visit.store.database;
    for (const char* sql : {"DELETE FROM club WHERE id = ?", "DELETE FROM clubmessage WHERE club = ?"})
        database.Run(sql, {id});
    // Its points may still bring somebody a reward, but no longer take a place in the ranking.
    database.Run("UPDATE clubpoints SET season = -season WHERE club = ? AND season >= ?",
                 {id, SeasonOf(visit)});
    visit.Of<Club>(id) = {};
}

}

void LeaveClub(Visit& visit, PlayerId player) {
    Membership& membership = visit.Of<Membership>(player);
    const ClubId id = membership.club;
    membership.club = 0;
    Club& club = visit.Of<Club>(id);
    std::erase_if(club.members, [&](const ClubSeat& seat) { return seat.player == player; });
    if (club.members.empty()) return CloseClub(visit, id);
    // Those who came first are first among equals.
    const auto next = std::ranges::max_element(club.members, {}, &ClubSeat::position);
    next->position = EClubPosition::Preside;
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
    const std::int64_t left = visit.Of<Membership>(player).rejoinAt - visit.now;
    return left > 0 && left <= ClubRules(visit).exitClubCD ? int(left) : 0; // more: the clock was wrong
}

void KeepRoom(Visit& visit, ClubId id) {
    const Club& club = visit.Of<Club>(id);
    if (!club.isSparring || !IsFull(visit, club)) return;
    std::vector<PlayerId> guests;
    for (const ClubSeat& seat : club.members)
        if (!visit.Of<Membership>(seat.player).isSparring) guests.push_back(seat.player);
    if (const PlayerId gone = WhoMakesRoom(visit, guests, 7 * kDay)) RemoveFromClub(visit, gone);
}

void DropOldQuestions(Visit& visit, Club& club) {
    std::erase_if(club.questions,
                  [&](const ClubQuestion& question) { return ClubOf(visit, question.player) != nullptr; });
}

bool IsKnownTo(Visit& visit, const Club& club, PlayerId player) {
    const PlayerId president = std::ranges::max_element(club.members, {}, &ClubSeat::position)->player;
    return AreFriends(visit, president, player) || HaveMetLately(visit, president, player);
}

void NoteMemberSeen(Visit& visit) {
    constexpr std::int64_t kSecondsBetweenNotes = 300;
    Membership& mine = visit.Mine<Membership>();
    if (mine.club && std::abs(visit.now - mine.seenAt) > kSecondsBetweenNotes) mine.seenAt = visit.now;
}

}
