// Players who climb the ladder against sparring partners, on the real server, in five matches at least.
#pragma once

// Each player's hand misses by another distance. Prints how many of so many matches they win, and their
// ratings.
void PlayLadder(int matches);
// Some lose on purpose until their partners bowl badly, and then win. Prints what they gain in an hour beside
// honest players; true if that is as much anywhere.
bool LosingOnPurposePays(int matches);
