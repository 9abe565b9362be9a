#pragma once
#include <string>

// The content of an Ogg Vorbis file with a tone of so many seconds, for tests of sound.
std::string Tone(double seconds, int channels = 1);
