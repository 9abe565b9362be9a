#include "engine/base/Concat.h"

#include <charconv>

namespace engine::detail {

template <class T> static void AppendReal(std::string& out, T value) {
    char buffer[32];
    out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
}

void AppendText(std::string& out, double value) { AppendReal(out, value); }
void AppendText(std::string& out, float value) { AppendReal(out, value); }

}
