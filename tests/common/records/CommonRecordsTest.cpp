#include "common/records/CommonRecords.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

TEST(EquipItem, SortsByQualityLevelIdAndUuid) {
    const EquipItem items[] = {{.uuid = "z", .id = 1, .level = 1},
                               {.uuid = "a", .id = 9, .level = 1},
                               {.uuid = "b", .id = 9, .level = 1},
                               {.uuid = "a", .id = 0, .level = 2},
                               {.uuid = "a", .id = 0, .level = 1, .quality = 1}};
    for (std::size_t i = 1; i < std::size(items); i++) {
        EXPECT_TRUE(items[i - 1] < items[i]) << i;
        EXPECT_FALSE(items[i] < items[i - 1]) << i;
    }
}

TEST(PlayerInfo, ShowsTheFacebookNameOnlyWithAnAccount) {
    PlayerInfo player{.name = "Ada", .facebookId = "7"};
    EXPECT_EQ(player.GetDisplayName(), "Ada");
    player.facebookName = "Ada L.";
    EXPECT_EQ(player.GetDisplayName(), "Ada L.");
}

}
