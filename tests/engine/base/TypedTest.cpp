#include "engine/base/Typed.h"

#include <gmock/gmock.h>

namespace engine {

TEST(Typed, OneLineHidesNothing) {
    for (const auto& [typed, seen] : std::initializer_list<std::pair<const char*, const char*>>{
             {" Pin\tpals\n", "Pinpals"},
             {"\u200B", ""},
             {"Pin\u200Bpals\u2060\u00AD", "Pinpals"},
             {"\u202Eslap", "slap"},
             {"7\uFE0F", "7"},
             {"Pals\u200D", "Pals"},
             {"\u3164", ""},
             {"👩\u200D🚀 ❤\uFE0F 1\uFE0F\u20E3", "👩\u200D🚀 ❤\uFE0F 1\uFE0F\u20E3"},
             {"🏴\U000E0067\U000E0062\U000E007F", "🏴\U000E0067\U000E0062\U000E007F"}})
        EXPECT_EQ(OneLine(typed), seen);
}

}
