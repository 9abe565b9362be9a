// Thirty days of players who win a given share of their matches.
#pragma once

// So many players for each share. Prints what they have after each week. False if somebody couldn't go on, or
// had nothing left to wish for.
bool LiveThroughMonth(int players);
