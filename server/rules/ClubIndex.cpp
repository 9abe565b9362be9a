#include "server/rules/ClubIndex.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

// ---- names

// How a name looks to readers, as `clubname` has it. It begins with "\n", which no part of a name does.
std::string LookKey(const std::string& name) {
    const std::string look = engine::LookOf(name);
    return "\n" + (look.empty() ? name : look);
}

// A club is found by any part of its name. So `clubname` has how it looks, and the name from each of its
// characters on: then only beginnings have to be looked for.
std::vector<std::string> PartsOf(const std::string& name) {
    std::vector<std::string> parts{LookKey(name)};
    for (std::size_t i = 0; i < name.size(); i++) {
        const bool isAmidCharacter = (static_cast<unsigned char>(name[i]) & 0xc0) == 0x80; // of UTF-8
        if (!isAmidCharacter) parts.push_back(name.substr(i));
    }
    return parts;
}

// Comes before the name changes in `club`. A search by `club` would have to look through all of `clubname`.
void RemoveName(Database& database, ClubId id) {
    const auto name = database.Text("SELECT name FROM club WHERE id = ?", {id});
    for (const std::string& part : PartsOf(name.value_or("")))
        database.Run("DELETE FROM clubname WHERE part = ? AND club = ?", {part, id});
}

void AddNew(std::vector<ClubId>& clubs, ClubId club) {
    if (std::ranges::find(clubs, club) == clubs.end()) clubs.push_back(club);
}

}

std::vector<ClubId> ClubsCalled(Visit& visit, const std::string& wanted) {
    const std::string name = engine::FoldCase(wanted);
    constexpr std::int64_t kMostFound = 20;
    constexpr const char* kLastCharacter = "\U0010FFFF"; // what begins with `part` comes before part + this
    Database& database = visit.store.database;
    std::vector<ClubId> found;
    for (const auto& row : database.Rows("SELECT id FROM club WHERE name = ?", {name})) AddNew(found, row[0]);
    for (const std::string& part : {name, LookKey(name)}) // spaces and wide letters make no difference
        for (const auto& row :
             database.Rows("SELECT DISTINCT club FROM clubname WHERE part >= ? AND part < ? LIMIT ?",
                           {part, part + kLastCharacter, kMostFound}))
            AddNew(found, row[0]);
    return found;
}

bool IsLikeOther(Visit& visit, const std::string& name, ClubId own) {
    const std::string folded = engine::FoldCase(name);
    return visit.store.database
        .Number("SELECT id FROM club WHERE name = ?1 AND id != ?3 UNION ALL"
                " SELECT club FROM clubname WHERE part = ?2 AND club != ?3",
                {folded, LookKey(folded), own})
        .has_value();
}

// ---- clubs that somebody can join

namespace {

// The column `room` of the table `club`. Clubs of sparring partners are offered last.
enum class Room { Full, Players, Sparring };

Room RoomIn(const Visit& visit, const Club& club) {
    if (IsFull(visit, club)) return Room::Full;
    return club.isSparring ? Room::Sparring : Room::Players;
}

// All of them answer with at most 12 clubs.
constexpr const char* kMostPoints =
    "SELECT id FROM clubpoints CROSS JOIN club ON id = club"
    " WHERE room = ? AND rating <= ? AND season = ? ORDER BY points DESC LIMIT 12";
constexpr const char* kWithPoints =
    "SELECT id FROM clubpoints CROSS JOIN club ON id = club"
    " WHERE room = ? AND rating <= ? AND season = ? AND club > ? AND club <= ? ORDER BY club LIMIT 12";
constexpr const char* kAny =
    "SELECT id FROM club WHERE room = ? AND rating <= ? AND id > ? AND id <= ? ORDER BY id LIMIT 12";

}

// Anybody can found clubs, so most places belong to those that have won something lately, and the first ones
// to those that have won most. The others are different ones each time.
std::vector<OtherClubDetail> ClubsToJoin(Visit& visit) {
    constexpr std::size_t kBest = 3, kPlaying = 9, kOffered = 12; // so many with those before them
    constexpr std::size_t kEnough = 6; // then no clubs of sparring partners are offered
    Database& database = visit.store.database;
    std::vector<ClubId> found;
    const auto fillUpTo = [&](std::size_t most, const char* sql, Database::Values values) {
        if (found.size() >= most) return;
        for (const auto& row : database.Rows(sql, values))
            if (found.size() < most) AddNew(found, row[0]);
    };
    const std::int64_t last = database.Number("SELECT max(id) FROM club").value_or(0);
    const auto middle = std::int64_t(visit.store.random() % std::uint64_t(last + 1));
    const struct {
        std::int64_t after, upTo;
    } parts[] = {{middle, last}, {0, middle}}; // all clubs, beginning anywhere
    const std::int64_t players = int(Room::Players), sparring = int(Room::Sparring);
    const std::int64_t rating = visit.Mine<Profile>().eloScore;
    const std::int64_t season = SeasonOf(visit);
    for (const std::int64_t each : {season, season - 1})
        fillUpTo(kBest, kMostPoints, {players, rating, each});
    for (const std::int64_t each : {season, season - 1})
        for (const auto& [after, upTo] : parts)
            fillUpTo(kPlaying, kWithPoints, {players, rating, each, after, upTo});
    for (const auto& [after, upTo] : parts) fillUpTo(kOffered, kAny, {players, rating, after, upTo});
    for (const auto& [after, upTo] : parts) fillUpTo(kEnough, kAny, {sparring, rating, after, upTo});
    std::vector<OtherClubDetail> clubs;
    for (const ClubId id : found)
        if (!WasRemoved(visit, id)) clubs.push_back(DescribeClub(visit, id));
    return clubs;
}

// ---- changes

void IndexClub(Visit& visit, ClubId id) {
    Database& database = visit.store.database;
    const Club& club = visit.Of<Club>(id);
    const std::string name = engine::FoldCase(club.name);
    RemoveName(database, id);
    for (const std::string& part : PartsOf(name))
        database.Run("INSERT INTO clubname VALUES (?, ?)", {part, id});
    database.Run("UPDATE club SET name = ?, room = ?, rating = ? WHERE id = ?",
                 {name, std::int64_t(RoomIn(visit, club)), std::int64_t(club.leastRating), id});
}

void RemoveFromIndex(Visit& visit, ClubId id) {
    RemoveName(visit.store.database, id);
    visit.store.database.Run("DELETE FROM club WHERE id = ?", {id});
}

}
