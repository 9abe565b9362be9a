#pragma once

namespace game {

// After a season of the ladder, shows its rewards or, without any, where the player stands in the new
// season. Offers follow. Returns false when there is nothing to show: each season is shown once.
bool ShowSeasonResult();

}
