// Who the sparring partners are: each has a place in a list, and with it a name, a rating and equipment.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr int kPartners = 72;

int FirstRating(int place); // with which they begin
// With which they come to play, after what their last matches have left. They go on playing elsewhere, so
// that nobody who always wins empties a hall for good.
int RatingToPlay(int place, int left);
int AvatarOf(int place);

// Both change the records of the visit's player, who is the partner at this place.
void Introduce(Visit& visit, int place); // a new one comes with a name, and a rating that is earned elsewhere
// They play with what their league has brought them, and so show what there is to win. True if anything is
// new.
bool Dress(Visit& visit, int place);

}
