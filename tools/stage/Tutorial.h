#pragma once

class Stage;

// Plays the tutorial, which the game has begun, with the mistakes that it explains. `film`: films all of it,
// in place of single pictures. False when it doesn't go on.
bool PlayTutorial(Stage& stage, bool film);
