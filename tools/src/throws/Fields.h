// What aiming is worth in the fun modes with pins all along the lane: domino and drunk bowling.
#pragma once
#include "tools/src/throws/Aims.h"

// Throws at each field from everywhere, straight and with hooks. Prints what falls, and what whole plays come
// to with the best aim, with a plain throw down the middle, and with any.
void MeasureFields(const ShopBall& ball, int count, unsigned threads);
