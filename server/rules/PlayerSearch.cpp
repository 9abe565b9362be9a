// Players look for others, to become friends: by the number that everybody has, or by the whole name.
#include "common/records/FriendRecords.h"
#include "common/records/ServerLine.h"
#include "common/rules/GuestNames.h"
#include "common/tables/RewardTables.h"
#include "engine/base/Spellings.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Friends.h"

#include <cctype>
#include <set>
#include <sqlite3.h>

namespace game::server {

namespace {

// ---- statements, each for one field. They repeat its index, or would be slow

constexpr const char* kSomebodyBegins = // with `value`, after which ?2 is the last that can follow
    "EXISTS (SELECT 1 FROM state WHERE topic = 'profile' AND"
    " json_extract(record, '$.FIELD') >= value COLLATE NOCASE AND"
    " json_extract(record, '$.FIELD') < value || ?2 COLLATE NOCASE)";
constexpr const char* kLatestCalled =
    "SELECT * FROM (SELECT player FROM state WHERE topic = 'profile' AND"
    " json_extract(record, '$.FIELD') = ?1 COLLATE NOCASE"
    " ORDER BY json_extract(record, '$.lastDay') DESC, player DESC LIMIT ?2)";

// Joins the statement for both names that a player can have.
std::string OfBothNames(const char* sql, const char* join) {
    return engine::ReplaceAll(sql, "FIELD", "name") + join + engine::ReplaceAll(sql, "FIELD", "facebookName");
}

// ---- names

// The ways to write this name that players do use. The database only knows that "A" is "a", so it is asked
// for names that begin with each way to write the first letter, then the first two, and so on: for "Zoe" with
// Z, then Zo and Zö, then what these lead to. Of very many, some are left out.
std::vector<std::string> SpellingsInUse(Visit& visit, const std::string& name) {
    constexpr std::int64_t kMost = 16;
    constexpr const char* kLastCharacter = "\U0010FFFF";
    const std::string sql =
        "SELECT value FROM json_each(?1) WHERE " + OfBothNames(kSomebodyBegins, " OR ") + " LIMIT ?3";
    if (engine::Utf16Length(name) > kLongestLine) return {};
    std::vector<std::string> begun{""};
    for (const std::vector<std::string>& ways : engine::SpellingsOf(name)) {
        std::vector<std::string> longer;
        for (const std::string& each : begun)
            for (const std::string& way : ways) longer.push_back(each + way);
        begun = visit.store.database.Texts(sql.c_str(), {engine::WriteJson(longer), kLastCharacter, kMost});
        if (begun.empty()) break;
    }
    return begun;
}

// Some players with one of these names. Each spelling has a share of the places.
std::vector<PlayerId> FindCalled(Database& database, const std::vector<std::string>& spellings) {
    constexpr std::int64_t kMostCompared = 200;
    const std::string sql = OfBothNames(kLatestCalled, " UNION ");
    std::vector<PlayerId> players;
    std::int64_t left = kMostCompared, toCome = std::ssize(spellings);
    for (const std::string& each : spellings) {
        const std::int64_t share = left / toCome;
        toCome--;
        const auto found = database.Rows(sql.c_str(), {each, share});
        left -= std::min<std::int64_t>(share, std::ssize(found));
        for (const auto& row : found) players.push_back(row[0]);
    }
    return players;
}

// Anybody can take the name of others. So those whom the caller has met come first, then who writes the name
// the same way, then who was here last.
std::vector<PlayerId> ByAcquaintance(Visit& visit, const std::vector<PlayerId>& found,
                                     const std::string& name) {
    struct Match {
        bool isKnown, isSpeltAlike;
        double seenAt;        // lately; else 0
        std::int64_t lastDay; // on which the player was here
        PlayerId player;
    };
    std::vector<Match> matches;
    for (const PlayerId player : found) {
        const Profile& profile = visit.Of<Profile>(player);
        matches.push_back(
            {.isKnown = AreFriends(visit, visit.me, player) || HaveMetLately(visit, visit.me, player),
             .isSpeltAlike = profile.name == name || profile.facebookName == name,
             .seenAt = visit.store.lobby.LastSeen(player),
             .lastDay = profile.lastDay,
             .player = player});
    }
    std::ranges::sort(matches, std::greater(), [](const Match& match) {
        return std::tuple(match.isKnown, match.isSpeltAlike, match.seenAt, match.lastDay, match.player);
    });
    std::vector<PlayerId> players;
    for (const Match& match : matches) players.push_back(match.player);
    return players;
}

std::vector<PlayerId> PlayersCalled(Visit& visit, const std::string& name) {
    std::vector<std::string> spellings = SpellingsInUse(visit, name);
    // The name is looked for as it was typed, too, however its letters were composed.
    const auto isAsTyped = [&](const std::string& each) { // to the indexes, "Tom" is "tom"
        return sqlite3_stricmp(each.c_str(), name.c_str()) == 0;
    };
    if (std::ranges::none_of(spellings, isAsTyped)) spellings.insert(spellings.begin(), name);
    return ByAcquaintance(visit, FindCalled(visit.store.database, spellings), name);
}

// The number in "ID: 7", as games write it, also behind a name; else the text without signs around it.
std::string IdIn(std::string_view typed) {
    constexpr std::string_view kMark = "id", kSigns = " :.#,()";
    std::string id = engine::FoldCase(typed);
    const std::size_t mark = id.rfind(kMark);
    const auto isLetter = [](unsigned char sign) { return std::isalnum(sign); };
    const bool isMark = mark == 0 || (mark != id.npos && !isLetter(id[mark - 1])); // "David 7" is a name
    if (isMark) id.erase(0, mark + kMark.size());
    id.erase(0, std::min(id.find_first_not_of(kSigns), id.size()));
    id.erase(id.find_last_not_of(kSigns) + 1);
    return id;
}

// What records may have for the name that was typed. Guests have names like "Guest 7" there, which each
// player reads in the own language, such as "Gast 7".
std::set<std::string> NamesInRecords(const Visit& visit, const std::string& typed) {
    std::set<std::string> names{typed};
    for (const LocalizationData& language : visit.tables.GetAllData<LocalizationData>())
        names.insert(GuestIn(kGuest, typed, visit.tables.Text("guest", language.name)));
    return names;
}

ServerMsg<SearchPlayerResponse> SearchPlayer(Visit& visit, const SearchPlayerRequest& request) {
    constexpr std::size_t kMostFound = 20;
    const std::string wanted = engine::OneLine(request.searchName);
    if (wanted.empty()) return {.data = SearchPlayerResponse{}};
    std::vector<PlayerId> found;
    const auto add = [&](PlayerId player) {
        if (std::ranges::find(found, player) == found.end()) found.push_back(player);
    };
    if (const PlayerId player = FindPlayer(visit, IdIn(engine::ToPlainLetters(wanted)))) add(player);
    for (const std::string& name : NamesInRecords(visit, wanted))
        std::ranges::for_each(PlayersCalled(visit, name), add);
    std::erase(found, visit.me);
    if (found.size() > kMostFound) found.resize(kMostFound);
    SearchPlayerResponse reply;
    for (const PlayerId player : found) reply.searchPlayerList.push_back(InfoOf(visit, player));
    return {.data = std::move(reply)};
}

}

static constexpr Route kPlayerSearchRoutes[] = {{"FriendSearchPlayer", Kind::Asks, Follow<SearchPlayer>}};
Routes PlayerSearchRoutes() { return kPlayerSearchRoutes; }

}
