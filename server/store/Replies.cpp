#include "server/store/Replies.h"

namespace game::server {

// The time of an answer, in the column `at`, until its sign-in ends.
constexpr std::int64_t kStillAsked = std::numeric_limits<std::int64_t>::max();

std::optional<std::string> FindReply(Database& database, const AskedRequest& asked) {
    return database.Text("SELECT body FROM reply WHERE token = ? AND route = ? AND request = ? AND asked = ?",
                         {asked.token, asked.route, asked.id, asked.digest});
}

void KeepReply(Database& database, const AskedRequest& asked, const std::string& answer) {
    database.Run(
        "INSERT OR REPLACE INTO reply (token, route, request, at, body, asked) VALUES (?, ?, ?, ?, ?, ?)",
        {asked.token, asked.route, asked.id, kStillAsked, answer, asked.digest});
    // Deletes each answer if those after it have more bytes than this, with kBytesOfRow more for each.
    constexpr std::int64_t kMostBytes = 64 << 10, kBytesOfRow = 500;
    database.Run("DELETE FROM reply WHERE rowid IN (SELECT rowid FROM (SELECT rowid,"
                 " sum(length(body) + ?) OVER (ORDER BY rowid DESC ROWS BETWEEN UNBOUNDED"
                 " PRECEDING AND 1 PRECEDING) AS later FROM reply WHERE token = ?) WHERE later > ?)",
                 {kBytesOfRow, asked.token, kMostBytes});
}

void ForgetReplies(Database& database, PlayerId player) {
    constexpr int kLatest = 5;
    database.Run("DELETE FROM reply WHERE rowid IN (SELECT rowid FROM reply WHERE token ="
                 " (SELECT token FROM player WHERE id = ?) ORDER BY rowid DESC LIMIT -1 OFFSET ?)",
                 {player, kLatest});
}

void EndReplies(Database& database, PlayerId player, std::int64_t now) {
    ForgetReplies(database, player);
    database.Run("UPDATE reply SET at = ? WHERE token = (SELECT token FROM player WHERE id = ?)",
                 {now, player});
}

void ForgetRepliesBefore(Database& database, std::int64_t time) {
    database.Run("DELETE FROM reply WHERE rowid IN (SELECT rowid FROM reply WHERE at < ? LIMIT 100)", {time});
}

}
