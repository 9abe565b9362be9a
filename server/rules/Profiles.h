// How players show themselves, and the questions that the game asks them.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

// A mask of the survey questions that the game doesn't ask the caller now, such as 1 << 7 for question 7. At
// most one is asked a day, and new players are only asked about the lessons.
int ClosedQuestions(Visit& visit);

}
