#pragma once
#include <cmath>

inline double Rounded(double value) { return std::round(value * 1e4) / 1e4; } // so that it is short in JSON
