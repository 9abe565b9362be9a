// When a database is damaged or missing, an older state takes its place, or the server begins anew: players
// are set back. These names note it in the table `granted`, for player 0, until the next time. So players can
// be told, and the next start knows what has happened. All names begin with the first, by which Recovery
// deletes them, and each has a use of its own for the column `at`.
#pragma once

namespace game::server {

// Always noted, and alone when an older state goes on. `at`: when the server took its first step afterwards;
// 0 until then.
inline constexpr const char* kSetBack = "set back";
// Noted as well when the server begins anew. `at`: 0, or 1 once this state was compared with all others.
inline constexpr const char* kBegunAnew = "set back to nothing";
// Noted as well when it had begun anew by mistake, and has found the players' belongings again. `at`: 0.
inline constexpr const char* kBroughtBack = "set back to before";
// Noted as well while the server starts. `at`: the number of the last change until then.
inline constexpr const char* kSetBackFrom = "set back from";

}
