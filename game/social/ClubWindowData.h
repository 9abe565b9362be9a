// What the windows about clubs are opened with: ClubManagerWnd with this enum, ClubVerificationWnd with the
// OtherClubDetail of the club, and ClubAvatarWnd with the number of the emblem.
#pragma once

namespace game {

enum class EClubEditUIType { Create, Edit }; // a new club, or the player's own

}
