#include "server/rules/Friends.h"

#include "common/records/FriendRecords.h"
#include "common/records/ServerLine.h"
#include "common/rules/GuestNames.h"
#include "common/tables/RewardTables.h"
#include "engine/base/Log.h"
#include "engine/base/Spellings.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Mails.h"
#include "server/rules/SignInState.h"
#include "server/rules/Times.h"
#include "server/rules/UsableTime.h"

#include <cctype>
#include <ranges>
#include <set>
#include <sqlite3.h>

namespace game::server {

namespace {

constexpr std::size_t kMostFound = 20;

bool Has(const std::vector<PlayerId>& players, PlayerId player) {
    return std::ranges::find(players, player) != players.end();
}

struct Pair {
    PlayerId me, other;
    FriendCircle &mine, &theirs;
};

// Both get a friend, or neither does.
EErrorCode Accept(const Pair& pair) {
    if (!Has(pair.mine.friends, pair.other)) {
        if (!Has(pair.mine.requests, pair.other)) return EErrorCode::FriendInfoQueryError;
        if (std::max(pair.mine.friends.size(), pair.theirs.friends.size()) >= kMostFriends)
            return EErrorCode::FriendReachMaxNum;
        pair.mine.friends.push_back(pair.other);
        pair.theirs.friends.push_back(pair.me);
    }
    std::erase(pair.mine.requests, pair.other);
    std::erase(pair.theirs.requests, pair.me);
    std::erase(pair.mine.asked, pair.other);
    std::erase(pair.theirs.asked, pair.me);
    pair.mine.declined.erase(std::to_string(pair.other));
    pair.theirs.declined.erase(std::to_string(pair.me));
    return EErrorCode::None;
}

const auto& LatelyDeclined(const Visit& visit, FriendCircle& player) {
    constexpr std::int64_t kLately = 3600;
    std::erase_if(player.declined,
                  [&](const auto& each) { return std::abs(visit.now - each.second) >= kLately; });
    return player.declined;
}
bool WasDeclined(const Visit& visit, FriendCircle& player, PlayerId by) {
    return LatelyDeclined(visit, player).contains(std::to_string(by));
}

void EndRequest(const Visit& visit, FriendCircle& asking, PlayerId asked) {
    std::erase(asking.asked, asked);
    asking.declined[std::to_string(asked)] = visit.now;
}

// Who has declined somebody can still change their mind.
void Decline(const Visit& visit, const Pair& pair) {
    if (std::erase(pair.mine.requests, pair.other)) EndRequest(visit, pair.theirs, pair.me);
}

void NoteRequest(const Pair& pair) {
    auto& asked = pair.mine.asked;
    std::erase(asked, pair.other);
    asked.push_back(pair.other);
    if (asked.size() > kMostAsking) asked.erase(asked.begin());
}

bool Knows(Visit& visit, PlayerId player, PlayerId other) {
    return HaveMetLately(visit, player, other) || HasInvited(visit, player, other) ||
           IsInvitedBy(visit, player, other);
}

// Somebody who has asked already has a friend now.
EErrorCode AskFor(Visit& visit, const Pair& pair) {
    if (Has(pair.mine.friends, pair.other)) return EErrorCode::AlreadyFriended;
    if (WasDeclined(visit, pair.theirs, pair.me) && !Has(pair.mine.requests, pair.other))
        pair.mine.requests.push_back(pair.other);
    if (Has(pair.mine.requests, pair.other)) return Accept(pair);
    auto& requests = pair.theirs.requests;
    if (Has(requests, pair.me) || WasDeclined(visit, pair.mine, pair.other)) {
        visit.keepsAnyway = Has(requests, pair.me) && !Has(pair.mine.asked, pair.other);
        if (visit.keepsAnyway) NoteRequest(pair); // sent when nobody noted them
        return EErrorCode::FriendRequestRepeatSend;
    }
    if (pair.mine.friends.size() >= kMostFriends) return EErrorCode::FriendReachMaxNum;
    NoteRequest(pair);
    // Whoever finds no room can't push others out in turn, but becomes a friend once the other one asks.
    if (const PlayerId gone = QueueUp(visit, requests, pair.me,
                                      [&](PlayerId player) { return Knows(visit, pair.other, player); }))
        EndRequest(visit, visit.Of<FriendCircle>(gone), pair.other);
    return EErrorCode::None;
}

EErrorCode Change(Visit& visit, const Pair& pair, FriendOperation operation) {
    using enum FriendOperation;
    switch (operation) {
    case AddFriend:
    case DeepLinkAddFriend: // anybody could write such a link, so its owner is asked too
        return AskFor(visit, pair);
    case AcceptFriendRequest:
        return Accept(pair);
    case RefuseFriendRequest:
        Decline(visit, pair);
        return EErrorCode::None;
    case Delete:
        std::erase(pair.mine.friends, pair.other);
        std::erase(pair.theirs.friends, pair.me);
        return EErrorCode::None;
    default: // challenges have a route of their own
        return EErrorCode::Unknow;
    }
}

ServerMsg<FriendOperationResponse> OperateFriend(Visit& visit, const FriendOperationRequest& request) {
    const PlayerId other = FindPlayer(visit, request.friendUserId);
    if (!other || other == visit.me) return {EErrorCode::FriendInfoQueryError};
    const Pair pair{visit.me, other, visit.Mine<FriendCircle>(), visit.Of<FriendCircle>(other)};
    const bool wereFriends = Has(pair.mine.friends, other);
    const EErrorCode status = Change(visit, pair, request.operation);
    if (status != EErrorCode::None) return {status};
    if (request.operation == FriendOperation::DeepLinkAddFriend) NoteHost(visit, other);
    if (!wereFriends && Has(pair.mine.friends, other)) {
        for (PlayerId each : {visit.me, other}) Did(visit, each, Deed::Friend);
        SendLetter(visit, other, Letter::NewFriend, InfoOf(visit, visit.me).GetDisplayName());
    }
    FriendOperationResponse reply;
    if (Has(pair.mine.friends, other)) reply.playerInfo = InfoOf(visit, other);
    return {.data = std::move(reply)};
}

std::vector<PlayerInfo> InfosOf(Visit& visit, const std::vector<PlayerId>& players) {
    std::vector<PlayerInfo> infos;
    for (PlayerId player : players) infos.push_back(InfoOf(visit, player));
    return infos;
}

// A no is none of the asking player's business: it looks as if the other one hadn't answered yet.
std::vector<std::string> AskedBy(const Visit& visit, FriendCircle& player) {
    std::vector<std::string> asked;
    for (PlayerId each : player.asked) asked.push_back(std::to_string(each));
    for (auto& [by, at] : LatelyDeclined(visit, player)) asked.push_back(by);
    return asked;
}

ServerMsg<FriendListResponse> ListFriends(Visit& visit, const FriendListRequest&) {
    FriendCircle& mine = visit.Mine<FriendCircle>();
    std::vector<PlayerId> asking =
        InTurns(visit, mine.requests, [&](PlayerId player) { return Knows(visit, visit.me, player); });
    asking.resize(std::min(asking.size(), kAskingShown));
    return {.data = FriendListResponse{int(kMostFriends), InfosOf(visit, mine.friends),
                                       InfosOf(visit, asking), AskedBy(visit, mine), FriendState(visit)}};
}

// How players write a name: the database's indexes only know that "A" is "a".
std::vector<std::string> SpellingsInUse(Visit& visit, const std::string& name) {
    constexpr std::int64_t kMost = 16;
    constexpr const char* kLastCharacter = "\U0010FFFF";
    if (engine::Utf16Length(name) > kLongestLine) return {};
    std::vector<std::string> begun{""};
    for (const std::vector<std::string>& ways : engine::SpellingsOf(name)) {
        std::vector<std::string> longer;
        for (const std::string& each : begun)
            for (const std::string& way : ways) longer.push_back(each + way);
        begun = visit.store.database.Texts(
            "SELECT value FROM json_each(?1) WHERE"
            " EXISTS (SELECT 1 FROM state WHERE topic = 'profile' AND"
            " json_extract(record, '$.name') >= value COLLATE NOCASE AND"
            " json_extract(record, '$.name') < value || ?2 COLLATE NOCASE) OR"
            " EXISTS (SELECT 1 FROM state WHERE topic = 'profile' AND"
            " json_extract(record, '$.facebookName') >= value COLLATE NOCASE AND"
            " json_extract(record, '$.facebookName') < value || ?2 COLLATE NOCASE) LIMIT ?3",
            {engine::WriteJson(longer), kLastCharacter, kMost});
        if (begun.empty()) break;
    }
    return begun;
}

// Anybody can take the name of others. So those whom one has met come first, then who writes it the same way,
// then who was here last.
std::vector<PlayerId> PlayersCalled(Visit& visit, const std::string& name) {
    constexpr std::int64_t kMostCompared = 200;
    // As the indexes are written, each of which serves one half.
    constexpr const char* kCalled =
        "SELECT * FROM (SELECT player FROM state WHERE topic = 'profile' AND"
        " json_extract(record, '$.name') = ?1 COLLATE NOCASE"
        " ORDER BY json_extract(record, '$.lastDay') DESC, player DESC LIMIT ?2) UNION "
        "SELECT * FROM (SELECT player FROM state WHERE topic = 'profile' AND"
        " json_extract(record, '$.facebookName') = ?1 COLLATE NOCASE"
        " ORDER BY json_extract(record, '$.lastDay') DESC, player DESC LIMIT ?2)";
    std::vector<std::string> ids;
    std::vector<std::string> spellings = SpellingsInUse(visit, name);
    // As it was typed, however that was composed. Indexes know "Tom" as "tom".
    if (std::ranges::none_of(spellings, [&](const std::string& each) {
            return sqlite3_stricmp(each.c_str(), name.c_str()) == 0;
        }))
        spellings.insert(spellings.begin(), name);
    std::int64_t left = kMostCompared, toCome = std::ssize(spellings);
    for (const std::string& each : spellings) {
        const std::int64_t share = left / toCome--;
        std::vector<std::string> found = visit.store.database.Texts(kCalled, {each, share});
        left -= std::min<std::int64_t>(share, std::ssize(found));
        std::ranges::move(found, std::back_inserter(ids));
    }
    std::vector<std::tuple<bool, bool, double, std::int64_t, PlayerId>> ranked;
    for (const std::string& id : ids) {
        const PlayerId player = FindPlayer(visit, id);
        const Profile& profile = visit.Of<Profile>(player);
        ranked.emplace_back(AreFriends(visit, visit.me, player) || HaveMetLately(visit, visit.me, player),
                            profile.name == name || profile.facebookName == name,
                            visit.store.lobby.LastSeen(player), profile.lastDay, player);
    }
    std::ranges::sort(ranked, std::greater());
    std::vector<PlayerId> players;
    for (const auto& each : ranked) players.push_back(std::get<4>(each));
    return players;
}

// In "ID: 7", as games write it, also behind the name.
std::string IdIn(std::string_view typed) {
    constexpr std::string_view kMark = "id", kSigns = " :.#,()";
    std::string id = engine::FoldCase(typed);
    const std::size_t mark = id.rfind(kMark);
    const auto isLetter = [](unsigned char sign) { return std::isalnum(sign); };
    if (mark == 0 || (mark != id.npos && !isLetter(id[mark - 1]))) // "David 7" is a name
        id.erase(0, mark + kMark.size());
    id.erase(0, std::min(id.find_first_not_of(kSigns), id.size()));
    id.erase(id.find_last_not_of(kSigns) + 1);
    return id;
}

// By the number that players have, or by the whole name.
ServerMsg<SearchPlayerResponse> SearchPlayer(Visit& visit, const SearchPlayerRequest& request) {
    const std::string wanted = engine::OneLine(request.searchName);
    if (wanted.empty()) return {.data = SearchPlayerResponse{}};
    std::set<std::string> names{wanted};
    for (const LocalizationData& language : visit.tables.GetAllData<LocalizationData>()) // as others read it
        names.insert(GuestIn(kGuest, wanted, visit.tables.Text("guest", language.name)));
    std::vector<PlayerId> found;
    if (const PlayerId player = FindPlayer(visit, IdIn(engine::ToPlainLetters(wanted))))
        found.push_back(player);
    for (const std::string& name : names)
        for (const PlayerId player : PlayersCalled(visit, name))
            if (!Has(found, player)) found.push_back(player);
    std::erase(found, visit.me);
    if (found.size() > kMostFound) found.resize(kMostFound);
    return {.data = SearchPlayerResponse{InfosOf(visit, found)}};
}

}

bool HasPlayed(Visit& visit, PlayerId player) { return visit.Of<Profile>(player).matchCount > 0; }

// Of many at once, without their whole records.
static std::map<PlayerId, int> OriginsOf(Visit& visit, const std::vector<PlayerId>& players) {
    std::string list = "0";
    for (const PlayerId player : players) list += engine::Concat(',', player);
    std::map<PlayerId, int> origins;
    for (const auto& row : visit.store.database.Rows(
             engine::Concat(
                 "SELECT player, json_extract(record, '$.origin') FROM state WHERE topic = 'friends'"
                 " AND player IN (",
                 list, ')')
                 .c_str()))
        origins[row[0]] = int(row[1]);
    origins[visit.me] = visit.Mine<FriendCircle>().origin; // perhaps not saved yet
    return origins;
}

std::vector<PlayerId> InTurns(Visit& visit, const std::vector<PlayerId>& waiting, const IsKnown& isKnown) {
    std::map<PlayerId, int> origins = OriginsOf(visit, waiting);
    std::vector<std::pair<int, PlayerId>> turns;       // the latest first
    std::map<int, std::vector<std::size_t>> strangers; // places in `turns`, by address
    for (const PlayerId player : waiting | std::views::reverse) {
        if (!isKnown(player)) strangers[origins[player]].push_back(turns.size());
        turns.emplace_back(0, player);
    }
    for (const auto& [origin, places] : strangers)
        for (int i = 0, last = int(places.size()) - 1; i <= last; i++)
            turns[places[std::size_t(i)]].first = 1 + std::min(2 * i, 2 * (last - i) + 1);
    std::ranges::stable_sort(turns, {}, &std::pair<int, PlayerId>::first);
    std::vector<PlayerId> players;
    for (const auto& [turn, player] : turns) players.push_back(player);
    return players;
}

// Too short to tell the address.
void NoteOrigin(Visit& visit) {
    constexpr std::size_t kOrigins = 1 << 16;
    visit.Mine<FriendCircle>().origin = int(std::hash<std::string_view>()(visit.caller.from) % kOrigins);
}

PlayerId WhoMakesRoom(Visit& visit, const std::vector<PlayerId>& players, std::int64_t tooLong) {
    constexpr int kFamily = 5;
    std::map<PlayerId, int> origins = OriginsOf(visit, players);
    std::map<int, int> neighbours;
    for (const PlayerId player : players) neighbours[origins[player]]++;
    std::pair<int, std::int64_t> first;
    PlayerId gone = 0;
    for (const PlayerId player : players) {
        const int many = neighbours[origins[player]] > kFamily ? neighbours[origins[player]] : 0;
        const std::int64_t last = visit.LastSeen(player),
                           seen = last ? last : (visit.Of<Profile>(player).lastDay + 1) * kDay;
        if (!many && visit.now < seen + tooLong + OffSince(visit, seen)) continue;
        if (const std::pair turn(-many, seen); !gone || turn < first) {
            first = turn;
            gone = player;
        }
    }
    return gone;
}

bool AreFriends(Visit& visit, PlayerId one, PlayerId other) {
    return Has(visit.Of<FriendCircle>(one).friends, other);
}

int FriendState(Visit& visit) {
    const FriendCircle& mine = visit.Mine<FriendCircle>();
    std::string all = WaitingGifts(visit);
    for (const auto* list : {&mine.friends, &mine.requests}) {
        all += '/';
        for (const PlayerId player : *list) all += engine::Concat(player, ' ');
    }
    constexpr std::size_t kStates = 1'000'000; // games take no number for much larger
    return 1 + int(std::hash<std::string>()(all) % kStates);
}

Routes FriendRoutes() {
    static constexpr Route routes[] = {
        {"FriendList", Kind::Asks, Follow<ListFriends>},
        {"FriendOperation", Kind::Changes, Follow<OperateFriend>},
        {"FriendSearchPlayer", Kind::Asks, Follow<SearchPlayer>},
    };
    return routes;
}

}
