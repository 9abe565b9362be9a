// The first play, as a new player is led through it. The game has begun it.
#pragma once

class Stage;

bool PlayTutorial(Stage& stage, bool film); // false: it got stuck
