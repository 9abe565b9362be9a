// When a database is damaged or missing, an older state takes its place, or the server begins anew: players
// are set back. These names note it in the table `granted`, for player 0, until the next time. So players can
// be told, and the next start knows what has happened.
#pragma once

namespace game::server {

// Always noted. Its time is that of the server's first step afterwards; 0 until then.
inline constexpr const char* kSetBack = "set back";
// Noted as well when nothing could take the place. Its time is 1 once this state was compared with all
// others.
inline constexpr const char* kBegunAnew = "set back to nothing";
// Noted as well when the server had begun anew by mistake, and has found the players' belongings again.
inline constexpr const char* kBroughtBack = "set back to before";
// Noted as well while the server starts. In place of a time, it has the number of the last change until then.
inline constexpr const char* kSetBackFrom = "set back from";

}
