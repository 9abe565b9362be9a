// Finds clubs, by their names or for players who look for one. The tables `club` and `clubname` of the
// database have what that needs of their records.
#pragma once
#include "server/rules/Clubs.h"

namespace game::server {

std::vector<OtherClubDetail> ClubsToJoin(Visit& visit); // some that would take the caller
// First the one with this name, then those whose names contain it. `name` is in lower case.
std::vector<ClubId> ClubsCalled(Visit& visit, const std::string& name);
// Whether readers could take the name for that of another club than `own`.
bool IsLikeOther(Visit& visit, const std::string& name, ClubId own);

void IndexClub(Visit& visit, ClubId id); // call it after a change of name, conditions or members
void RemoveFromIndex(Visit& visit, ClubId id);

}
