// When a database is damaged or missing, an older state takes its place, or the server begins anew: players
// are set back. These names note it in the table `granted`, for player 0, until the next time. So players can
// be told, and the next start knows what has happened. Recovery deletes them by the beginning that all share.
#pragma once

namespace game::server {

// Always noted, and alone when an older state goes on. `at`: the server's first step afterwards; until then
// 0.
inline constexpr const char* kSetBack = "set back";
// Also noted when the server begins anew. `at`: 0, or 1 once this state was compared with all others.
inline constexpr const char* kBegunAnew = "set back to nothing";
// Also noted when it had begun anew by mistake, and has found the players' belongings again. `at`: 0.
inline constexpr const char* kBroughtBack = "set back to before";
// Also noted while the server starts. `at`: the number of the last change until then.
inline constexpr const char* kSetBackFrom = "set back from";

}
