#pragma once
#include <string>

// An Ogg Vorbis file with a tone of this length.
std::string Tone(double seconds, int channels = 1);
