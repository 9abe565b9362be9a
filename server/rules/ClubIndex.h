// Finds clubs, by their names or for players who look for one. For that, the table `club` repeats of each
// club's record its name in lower case, whether it has room, and the rating that it asks for; `clubname` has
// the parts of its name.
#pragma once
#include "server/rules/Clubs.h"

namespace game::server {

std::vector<OtherClubDetail> ClubsToJoin(Visit& visit); // some that would take the caller
// First the one with this name, then those whose names contain it.
std::vector<ClubId> ClubsCalled(Visit& visit, const std::string& wanted);
// Whether readers could take the name for that of another club than `own`.
bool IsLikeOther(Visit& visit, const std::string& name, ClubId own);

void IndexClub(Visit& visit, ClubId id); // call it after a change of name, conditions or members
void RemoveFromIndex(Visit& visit, ClubId id);

}
