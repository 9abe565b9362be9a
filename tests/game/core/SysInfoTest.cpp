#include "game/core/providers/SysInfo.h"

#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"

#include <gtest/gtest.h>

using namespace game;

TEST(SysInfo, TheDeviceKeepsItsId) {
    engine::TempFolder folder;
    engine::Settings::Open(folder / "settings.json");
    std::string id = SysInfo::deviceId();
    EXPECT_EQ(id.size(), 24u);
    engine::Settings::Open(folder / "settings.json");
    EXPECT_EQ(SysInfo::deviceId(), id);
    engine::Settings::RemoveAll();
    EXPECT_NE(SysInfo::deviceId(), id);
}
