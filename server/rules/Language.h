// What players read, where the server itself writes.
#pragma once
#include <string_view>

namespace game::server {

// By the name or the code that clients give their language. All others read English.
inline bool IsChinese(std::string_view language) {
    return language.starts_with("Chinese") || language.starts_with("zh");
}

}
