#include "server/rules/ClubIndex.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

// ---- names

// How a name looks to readers. Names are of one line, so that none of their parts begins with "\n".
std::string LookOf(const std::string& name) {
    const std::string look = engine::LookOf(name);
    return "\n" + (look.empty() ? name : look);
}

// A club is found by any part of its name. So `clubname` has how it looks, and the name from each of its
// characters on: then only beginnings have to be looked for.
std::vector<std::string> PartsOf(const std::string& name) {
    std::vector<std::string> parts{LookOf(name)};
    for (std::size_t i = 0; i < name.size(); i++) {
        const bool isAmidCharacter = (static_cast<unsigned char>(name[i]) & 0xc0) == 0x80; // of UTF-8
        if (!isAmidCharacter) parts.push_back(name.substr(i));
    }
    return parts;
}

void RemoveName(Database& database, ClubId id) {
    const auto name = database.Text("SELECT name FROM club WHERE id = ?", {id});
    for (const std::string& part : PartsOf(name.value_or("")))
        database.Run("DELETE FROM clubname WHERE part = ? AND club = ?", {part, id});
}

void AddNew(std::vector<ClubId>& clubs, ClubId club) {
    if (std::ranges::find(clubs, club) == clubs.end()) clubs.push_back(club);
}

}

std::vector<ClubId> ClubsCalled(Visit& visit, const std::string& name) {
    constexpr std::int64_t kMostFound = 20;
    constexpr const char* kLastCharacter = "\U0010FFFF"; // what begins with `part` comes before part + this
    Database& database = visit.store.database;
    std::vector<ClubId> found;
    for (const auto& row : database.Rows("SELECT id FROM club WHERE name = ?", {name})) AddNew(found, row[0]);
    for (const std::string& part : {name, LookOf(name)}) // spaces and wide letters make no difference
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
                {folded, LookOf(folded), own})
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

struct ClubSearch {
    Database& database;
    const std::int64_t rating; // of the player, which the clubs must accept
    const std::int64_t from;   // a number, which conditions know as ?2
    std::vector<ClubId> found = {};

    // Adds clubs until there are `most` of them. `where`: a table and a condition.
    void Add(std::size_t most, Room room, const std::string& where, const char* order) {
        constexpr std::int64_t kLooks = 12;
        if (found.size() >= most) return;
        const std::string sql = engine::Concat("SELECT id FROM ", where, " AND room = ?1 AND rating <= ?3",
                                               " ORDER BY ", order, " LIMIT ?4");
        for (const auto& row : database.Rows(sql.c_str(), {std::int64_t(room), from, rating, kLooks}))
            if (found.size() < most) AddNew(found, row[0]);
    }
};

}

// Anybody can found clubs, so most places belong to those that have won something lately, and the first ones
// to those that have won most. The others are different ones each time.
std::vector<OtherClubDetail> ClubsToJoin(Visit& visit) {
    constexpr std::size_t kBest = 3, kPlaying = 9, kOffered = 12; // so many with those before them
    constexpr std::size_t kEnough = 6; // then no clubs of sparring partners are offered
    Database& database = visit.store.database;
    const std::int64_t last = database.Number("SELECT max(id) FROM club").value_or(0);
    const auto from = std::int64_t(visit.store.random() % std::uint64_t(last + 1));
    ClubSearch search{database, visit.Mine<Profile>().eloScore, from};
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
    for (const ClubId id : search.found)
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
