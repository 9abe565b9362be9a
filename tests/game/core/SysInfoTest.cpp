#include "game/core/providers/SysInfo.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"

#include <gtest/gtest.h>

using namespace game;
namespace fs = std::filesystem;

class SysInfoTest : public testing::Test {
protected:
    SysInfoTest() {
        engine::Assets::SetFolders({}, folder.path);
        engine::Settings::Open(folder / "settings.json");
    }
    ~SysInfoTest() override { engine::Assets::SetFolders({}, writable); }

    const fs::path writable = engine::Assets::WritableFolder();
    engine::TempFolder folder;
    const fs::path file = folder / "player.key";
};

TEST_F(SysInfoTest, TheDeviceKeepsItsIdWhateverHappensToTheSettings) {
    const std::string id = SysInfo::deviceId(""), key = engine::ReadFile(file).value();
    EXPECT_EQ(key.size(), 24u + 1);
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    engine::Settings::RemoveAll();
    EXPECT_EQ(SysInfo::deviceId(""), id);
}

TEST_F(SysInfoTest, AnIdAmongTheSettingsMovesOut) {
    engine::Settings::SetString("guid", "FromBefore==");
    const std::string id = SysInfo::deviceId("");
    EXPECT_EQ(engine::ReadFile(file), "FromBefore==\n");
    EXPECT_FALSE(engine::Settings::Has("guid"));
    EXPECT_EQ(SysInfo::deviceId(""), id);
}

TEST_F(SysInfoTest, ADamagedKeyIsKeptAndNeverReplacedUnasked) {
    const std::string id = SysInfo::deviceId(""), whole = engine::ReadFile(file).value();
    for (const std::string& damaged :
         {std::string(), std::string("\n"), std::string("ab\x01\n"), whole.substr(0, 12)}) {
        engine::WriteFile(file, damaged);
        EXPECT_EQ(SysInfo::deviceId(""), "");
        EXPECT_EQ(SysInfo::FindLostKey()->file, file);
        EXPECT_EQ(engine::ReadFile(file), damaged);
    }
    EXPECT_TRUE(SysInfo::GiveUpKey());
    EXPECT_FALSE(SysInfo::FindLostKey());
    EXPECT_NE(SysInfo::deviceId(""), id);
    EXPECT_TRUE(fs::exists(folder / "player.key.damaged1"));
}

TEST_F(SysInfoTest, AMissingKeyIsMissedOnlyWhereThereWasOne) {
    EXPECT_FALSE(SysInfo::FindLostKey()) << "a new player";
    const std::string key = SysInfo::deviceId("");
    fs::rename(file, folder / "elsewhere");
    engine::Settings::Open(folder / "settings.json"); // the next start
    EXPECT_TRUE(SysInfo::FindLostKey()->isMissing);
    EXPECT_EQ(SysInfo::deviceId(""), "");
    EXPECT_FALSE(fs::exists(file));
    fs::rename(folder / "elsewhere", file);
    EXPECT_EQ(SysInfo::deviceId(""), key) << "it was put back";
    fs::remove(file);
    EXPECT_TRUE(SysInfo::GiveUpKey());
    EXPECT_NE(SysInfo::deviceId(""), key);
    EXPECT_FALSE(SysInfo::FindLostKey());
}
