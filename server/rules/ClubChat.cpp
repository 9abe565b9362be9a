#include "server/rules/ClubChat.h"

#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/Subscriptions.h"

namespace game::server {

namespace {

constexpr int kStamps = 20; // and phrases, from 0

std::vector<ChatMsg> Read(Database& database, const char* sql, Database::Values values) {
    std::vector<ChatMsg> messages;
    for (const std::string& text : database.Texts(sql, values))
        if (!engine::ReadJson(text, messages.emplace_back())) messages.pop_back();
    return messages;
}

std::vector<ChatMsg> After(Store& store, ClubId club, int lastKnown) {
    constexpr std::int64_t kMost = 100;
    auto messages = Read(store.database,
                         "SELECT json_set(record, '$.chatId', id) FROM clubmessage"
                         " WHERE club = ? AND id > ? ORDER BY id DESC LIMIT ?",
                         {club, lastKnown, kMost});
    std::ranges::reverse(messages);
    return messages;
}

// Far more than hands can send through the game.
bool IsTooOften(Store& store, PlayerId player) {
    constexpr std::size_t kMost = 10;
    constexpr double kWithin = 10; // seconds
    auto& sent = store.lobby.stampsSent[player];
    const double now = store.world.now();
    std::erase_if(sent, [&](double at) { return now > at + kWithin; });
    if (sent.size() >= kMost) return true;
    sent.push_back(now);
    return false;
}

// Far more than can wait for a lost connection.
void NoteHeard(Store& store, PlayerId player, int number) {
    constexpr std::size_t kKept = 20;
    auto& heard = store.lobby.stampsHeard[player];
    heard.push_back(number);
    if (heard.size() > kKept) heard.pop_front();
}

}

void Say(Visit& visit, ClubId club, ChatMsg message, PlayerId except) {
    constexpr std::int64_t kKept = 256; // of each club
    message.createdAt = int(visit.now);
    Database& database = visit.store.database;
    database.Run("INSERT INTO clubmessage (club, record) VALUES (?, ?)", {club, engine::WriteJson(message)});
    const std::int64_t id = database.Number("SELECT last_insert_rowid()").value();
    database.Run("DELETE FROM clubmessage WHERE club = ?1 AND id <= (SELECT id FROM clubmessage"
                 " WHERE club = ?1 ORDER BY id DESC LIMIT 1 OFFSET ?2)",
                 {club, kKept});
    visit.store.lobby.clubNews.push_back({club, id, except});
}

void TellChallenge(Visit& visit, ClubId club, PlayerId from, PlayerId to) {
    if (IsTooOften(visit.store, from)) return; // it would push out all else
    Say(visit, club,
        {.playerInfo = InfoOf(visit, from),
         .type = EChatMsgType::ChallengeStart,
         .challengeMsg =
             ChatMsgChallenge{ClubChallengeUser{InfoOf(visit, from)}, ClubChallengeUser{InfoOf(visit, to)}}});
}

void TellResult(Visit& visit, const MatchPlan& match, int winner, std::array<int, 2> scores) {
    if (IsTooOften(visit.store, match.players[0])) return;
    const auto user = [&](int seat) {
        return ClubChallengeUser{.playerInfo = InfoOf(visit, match.players[std::size_t(seat)]),
                                 .score = scores[std::size_t(seat)],
                                 .isWin = seat == winner};
    };
    Say(visit, match.club,
        {.playerInfo = InfoOf(visit, match.players[0]),
         .type = EChatMsgType::ChallengeResule,
         .challengeMsg = ChatMsgChallenge{user(0), user(1)}});
}

ChatReply ReadChat(Store& store, PlayerId player, int lastKnown) {
    Visit visit(store, {player});
    if (!ClubOf(visit, player)) return {EErrorCode::ClubPlayerNoJoin};
    return {.messages = After(store, visit.Mine<Membership>().club, lastKnown)};
}

ChatReply SendStamp(Store& store, PlayerId player, const SendMessageRequest& request, int number) {
    Transaction change(store.database);
    Visit visit(store, {player});
    if (!ClubOf(visit, player)) return {EErrorCode::ClubPlayerNoJoin};
    const ClubId club = visit.Mine<Membership>().club;
    if (number != 0 && std::ranges::count(store.lobby.stampsHeard[player], number) > 0)
        return {.messages = After(store, club, request.chatId)};
    const int stamp = engine::ParseNumber<int>(request.message).value_or(-1);
    // Whatever else is said there, the server says itself.
    if (request.type != EChatMsgType::Emoji || stamp < 0 || stamp >= kStamps || IsTooOften(store, player))
        return {EErrorCode::Unknow};
    constexpr int kFirstForSubscribers = 8, kLastForSubscribers = 13;
    if (stamp >= kFirstForSubscribers && stamp <= kLastForSubscribers && !HasSpecials(visit, player))
        return {EErrorCode::ItemLocked};
    Say(visit, club, {.playerInfo = InfoOf(visit, player), .emojiId = stamp}, player);
    change.Commit();
    if (number != 0) NoteHeard(store, player, number);
    return {.messages = After(store, club, request.chatId)};
}

std::vector<ClubNews> TakeClubNews(Store& store) {
    std::vector<ClubNews> all;
    for (const auto& [club, id, except] : std::exchange(store.lobby.clubNews, {})) {
        Visit visit(store, {});
        ClubNews news{.messages = Read(store.database,
                                       "SELECT json_set(record, '$.chatId', id) FROM clubmessage"
                                       " WHERE club = ? AND id = ?",
                                       {club, id})};
        if (news.messages.empty()) continue; // what it told of has not been kept
        for (const ClubSeat& seat : visit.Of<Club>(club).members)
            if (seat.player != except) news.members.push_back(seat.player);
        all.push_back(std::move(news));
    }
    return all;
}

}
