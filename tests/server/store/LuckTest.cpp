#include "server/store/Luck.h"

#include <gmock/gmock.h>

namespace game::server {

TEST(Luck, RepeatsItselfForASeedAlone) {
    const auto draw = [](Luck luck) { return std::vector{luck(), luck(), luck.Another()()}; };
    EXPECT_EQ(draw(Luck(7)), draw(Luck(7)));
    EXPECT_NE(draw(Luck()), draw(Luck()));
}

}
