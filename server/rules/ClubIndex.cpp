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

}

// Anybody can found clubs, so most places belong to those that have won something lately, and the first ones
// to those that have won most. The others are different ones each time.
std::vector<OtherClubDetail> ClubsToJoin(Visit& visit) {
    constexpr std::int64_t kBest = 3, kPlaying = 9, kOffered = 12; // each with those before it
    constexpr std::int64_t kWithSparring = 6; // up to which clubs of sparring partners fill the list
    Database& database = visit.store.database;
    std::vector<ClubId> found;
    const auto fillUpTo = [&](std::int64_t most, const char* sql, Database::Values values) {
        if (std::ssize(found) >= most) return;
        for (const auto& row : database.Rows(sql, values))
            if (std::ssize(found) < most) AddNew(found, row[0]);
    };
    const std::int64_t last = database.Number("SELECT max(id) FROM club").value_or(0);
    const auto middle = std::int64_t(visit.store.random() % std::uint64_t(last + 1));
    const struct {
        std::int64_t after, upTo;
    } halves[] = {{middle, last}, {0, middle}}; // all clubs, beginning anywhere
    const std::int64_t players = int(Room::Players), sparring = int(Room::Sparring);
    const std::int64_t rating = visit.Mine<Profile>().eloScore;
    const std::int64_t seasons[] = {SeasonOf(visit), SeasonOf(visit) - 1};
    for (const std::int64_t season : seasons)
        fillUpTo(kBest,
                 "SELECT id FROM clubpoints CROSS JOIN club ON id = club"
                 " WHERE room = ? AND rating <= ? AND season = ? ORDER BY points DESC LIMIT ?",
                 {players, rating, season, kOffered});
    for (const std::int64_t season : seasons)
        for (const auto& [after, upTo] : halves)
            fillUpTo(kPlaying,
                     "SELECT id FROM clubpoints CROSS JOIN club ON id = club WHERE room = ? AND rating <= ?"
                     " AND season = ? AND club > ? AND club <= ? ORDER BY club LIMIT ?",
                     {players, rating, season, after, upTo, kOffered});
    for (const auto& [room, most] : {std::pair(players, kOffered), std::pair(sparring, kWithSparring)})
        for (const auto& [after, upTo] : halves)
            fillUpTo(most,
                     "SELECT id FROM club WHERE room = ? AND rating <= ?"
                     " AND id > ? AND id <= ? ORDER BY id LIMIT ?",
                     {room, rating, after, upTo, kOffered});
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
    database.Run("UPDATE club SET name = ?, room = ?, rating = ? WHERE id = ?", // FoundClub has added it
                 {name, std::int64_t(RoomIn(visit, club)), std::int64_t(club.leastRating), id});
}

void RemoveFromIndex(Visit& visit, ClubId id) {
    RemoveName(visit.store.database, id);
    visit.store.database.Run("DELETE FROM club WHERE id = ?", {id});
}

}
