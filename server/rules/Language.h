// The languages of texts that the server itself writes.
#pragma once
#include <string_view>

namespace game::server {

// `language`: the name or code that the client has sent. All others read English.
inline bool IsChinese(std::string_view language) {
    return language.starts_with("Chinese") || language.starts_with("zh");
}

}
