// Whether the server takes every honest throw.
#pragma once

// Throws every ball so often, by any gesture, at the lanes of all leagues. Prints the throws that the
// server's judge refuses; false if there are any.
bool JudgeAll(int count);
