#include "server/rules/ClubChat.h"

#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/Subscriptions.h"

namespace game::server {

namespace {

std::vector<ChatMsg> ReadMessages(Database& database, const char* sql, Database::Values values) {
    std::vector<ChatMsg> messages;
    for (const std::string& text : database.Texts(sql, values)) {
        ChatMsg message;
        if (engine::ReadJson(text, message)) messages.push_back(std::move(message));
    }
    return messages;
}

// The latest messages that are newer than `lastKnown`, in their order.
std::vector<ChatMsg> MessagesAfter(Store& store, ClubId club, int lastKnown) {
    constexpr std::int64_t kMost = 100;
    auto messages = ReadMessages(store.database,
                                 "SELECT json_set(record, '$.chatId', id) FROM clubmessage"
                                 " WHERE club = ? AND id > ? ORDER BY id DESC LIMIT ?",
                                 {club, lastKnown, kMost});
    std::ranges::reverse(messages);
    return messages;
}

// Notes that the player says something now. False: too often lately, far more than hands can in the game.
bool TakeWord(Store& store, PlayerId player) {
    constexpr std::size_t kMost = 10;
    constexpr double kWithinSeconds = 10;
    std::vector<double>& saidAt = store.lobby.stampsSent[player];
    const double now = store.world.now();
    std::erase_if(saidAt, [&](double at) { return now > at + kWithinSeconds; });
    if (saidAt.size() >= kMost) return false;
    saidAt.push_back(now);
    return true;
}

bool WasHeard(Store& store, PlayerId player, int number) {
    return number != 0 && std::ranges::count(store.lobby.stampsHeard[player], number) > 0;
}
void NoteHeard(Store& store, PlayerId player, int number) {
    constexpr std::size_t kKept = 20; // far more than can wait for a lost connection
    if (number == 0) return;
    auto& heard = store.lobby.stampsHeard[player];
    heard.push_back(number);
    if (heard.size() > kKept) heard.pop_front();
}

bool IsForSubscribersOnly(int stamp) {
    constexpr int kFirst = 8, kLast = 13;
    return stamp >= kFirst && stamp <= kLast;
}

}

// ---- messages of the server

void Say(Visit& visit, ClubId club, ChatMsg message, PlayerId except) {
    constexpr std::int64_t kKept = 256; // of each club
    message.createdAt = int(visit.now);
    Database& database = visit.store.database;
    database.Run("INSERT INTO clubmessage (club, record) VALUES (?, ?)", {club, engine::WriteJson(message)});
    const std::int64_t id = database.Number("SELECT last_insert_rowid()").value();
    database.Run("DELETE FROM clubmessage WHERE club = ?1 AND id <= (SELECT id FROM clubmessage"
                 " WHERE club = ?1 ORDER BY id DESC LIMIT 1 OFFSET ?2)",
                 {club, kKept});
    auto& news = visit.store.lobby.clubNews;
    // One that an error has undone had the same number.
    std::erase_if(news, [&](const ClubMessage& each) { return each.id == id; });
    news.push_back({club, id, except});
}

void TellChallenge(Visit& visit, ClubId club, PlayerId from, PlayerId to) {
    if (!TakeWord(visit.store, from)) return; // endless challenges would push out all else
    Say(visit, club,
        {.playerInfo = InfoOf(visit, from),
         .type = EChatMsgType::ChallengeStart,
         .challengeMsg =
             ChatMsgChallenge{ClubChallengeUser{InfoOf(visit, from)}, ClubChallengeUser{InfoOf(visit, to)}}});
}

void TellResult(Visit& visit, const MatchPlan& match, int winner, std::array<int, 2> scores) {
    if (!TakeWord(visit.store, match.players[0])) return;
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

// ---- what games ask for

ChatReply ReadChat(Store& store, PlayerId player, int lastKnown) {
    Visit visit(store, {player});
    if (!ClubOf(visit, player)) return {EErrorCode::ClubPlayerNoJoin};
    return {.messages = MessagesAfter(store, visit.Mine<Membership>().club, lastKnown)};
}

ChatReply SendStamp(Store& store, PlayerId player, const SendMessageRequest& request, int number) {
    constexpr int kStamps = 20; // numbered from 0
    Transaction change(store.database);
    Visit visit(store, {player}); // changes no record, so it isn't saved
    if (!ClubOf(visit, player)) return {EErrorCode::ClubPlayerNoJoin};
    const ClubId club = visit.Mine<Membership>().club;
    if (WasHeard(store, player, number)) return {.messages = MessagesAfter(store, club, request.chatId)};
    const int stamp = engine::ParseNumber<int>(request.message).value_or(-1);
    if (request.type != EChatMsgType::Emoji || stamp < 0 || stamp >= kStamps) return {EErrorCode::Unknow};
    if (!TakeWord(store, player)) return {EErrorCode::Unknow};
    if (IsForSubscribersOnly(stamp) && !HasSpecials(visit, player)) return {EErrorCode::ItemLocked};
    Say(visit, club, {.playerInfo = InfoOf(visit, player), .emojiId = stamp}, player);
    change.Commit();
    NoteHeard(store, player, number);
    return {.messages = MessagesAfter(store, club, request.chatId)};
}

// ---- what the match server sends on

std::vector<ClubNews> TakeClubNews(Store& store) {
    std::vector<ClubNews> all;
    const std::vector<ClubMessage> said = std::exchange(store.lobby.clubNews, {});
    for (const auto& [club, id, except] : said) {
        Visit visit(store, {});
        ClubNews news{.messages = ReadMessages(store.database,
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
