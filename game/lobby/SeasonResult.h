#pragma once

namespace game {

// What the last season has brought, or just where the player stands in the new one. Once; false when there is
// nothing to show.
bool ShowSeasonResult();

}
