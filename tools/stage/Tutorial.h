#pragma once

class Stage;

// Plays the tutorial, in which the game teaches new players to throw, with the mistakes that it explains.
// The game must have begun it. `film`: films all of it, in place of single pictures. False when it doesn't
// go on.
bool PlayTutorial(Stage& stage, bool film);
