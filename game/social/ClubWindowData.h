// What the windows about clubs have in common. ClubManagerWnd is opened with EClubEditUIType,
// ClubVerificationWnd with the OtherClubDetail of the club, and ClubAvatarWnd with the number of the emblem.
#pragma once
#include "common/tables/RewardTables.h"
#include "game/data/GameDataHub.h"

namespace game {

enum class EClubEditUIType { Create, Edit }; // a new club, or the player's own

// Prices, limits and chests: the only row of its table, without which no tables are used.
inline const ClubConfigData& ClubConfig() { return RowOf<ClubConfigData>(0); }

}
