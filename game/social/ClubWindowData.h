// What the clubs' windows are opened with. ClubVerificationWnd takes the OtherClubDetail of the club,
// ClubAvatarWnd the number of the emblem.
#pragma once

namespace game {

enum class EClubEditUIType { Create, Edit }; // ClubManagerWnd

}
