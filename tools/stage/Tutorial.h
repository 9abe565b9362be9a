#pragma once

class Stage;

// Plays the tutorial, which the game has begun, with the mistakes that it explains. `film`: films it, and
// all that follows, in place of single pictures. False when it doesn't go on.
bool PlayTutorial(Stage& stage, bool film);
