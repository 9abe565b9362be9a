// How fast players come from hall to hall.
#pragma once

// By the tables alone, nobody throws. Prints for players who win a given share of so many matches when each
// hall opens, and how often they can't pay its fee.
void ShowPace(int matches);
