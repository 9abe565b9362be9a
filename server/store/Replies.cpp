#include "server/store/Replies.h"

namespace game::server {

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

}
