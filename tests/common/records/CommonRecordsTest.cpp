#include "common/records/CommonRecords.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

TEST(EquipItem, SortsByQualityLevelIdAndUuid) {
    EquipItem items[] = {{.uuid = "z", .id = 1, .level = 1},
                         {.uuid = "a", .id = 9, .level = 1},
                         {.uuid = "b", .id = 9, .level = 1},
                         {.uuid = "a", .id = 0, .level = 2},
                         {.uuid = "a", .id = 0, .level = 1, .quality = 1}};
    EXPECT_TRUE(std::is_sorted(std::begin(items), std::end(items)));
    std::swap(items[1], items[2]);
    EXPECT_FALSE(std::is_sorted(std::begin(items), std::end(items)));
}

TEST(PlayerInfo, ShowsTheFacebookNameOnlyWithAnAccount) {
    EXPECT_EQ((PlayerInfo{.name = "Ada", .facebookId = "7"}.GetDisplayName()), "Ada");
    EXPECT_EQ((PlayerInfo{.name = "Ada", .facebookId = "7", .facebookName = "Ada L."}.GetDisplayName()),
              "Ada L.");
}

}
