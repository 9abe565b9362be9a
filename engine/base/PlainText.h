#pragma once
#include <string>
#include <string_view>

namespace engine {

// With the letters and spaces of a plain keyboard, and none around it: " ＩＤ：７" is "ID:7".
std::string Plain(std::string_view text);

}
