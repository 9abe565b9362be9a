// The first play, as a new player is led through it.
#pragma once

class Stage;

bool PlayTutorial(Stage& stage, bool film); // false: it got stuck
