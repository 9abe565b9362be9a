/*
 * Asks SysInfo for the device's id while its traces are emptied, damaged or removed, and checks
 * when the id stays, when it changes and when none is given. The key lies twice in a fresh
 * temporary folder, as player.key and as server/player.key, and the tests spoil one or both
 * between two calls of deviceId. While one of them is whole, the same id comes back; with both
 * damaged the id is empty until a file is put back or GiveUpKey is called.
 */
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
    // The body runs before the members are destroyed, so the assets have left the temporary folder
    // when it goes.
    ~SysInfoTest() override { engine::Assets::SetFolders({}, writable); }

    // Members are initialized before the constructor's body, so this still reads the folder that
    // SetFolders replaces there.
    const fs::path writable = engine::Assets::WritableFolder();
    engine::TempFolder folder;
    const fs::path file = folder / "player.key";
};

TEST_F(SysInfoTest, TheDeviceKeepsItsIdWhateverHappensToTheSettings) {
    const std::string id = SysInfo::deviceId("");
    EXPECT_NE(id, "");
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    engine::Settings::RemoveAll();
    EXPECT_EQ(SysInfo::deviceId(""), id);
}

TEST_F(SysInfoTest, KeysFromBeforeStay) {
    engine::Settings::SetString("guid", "FromBefore==");
    const std::string id = SysInfo::deviceId("");
    // The key has moved from the settings into the file, so the next call can't find it here any
    // more.
    EXPECT_FALSE(engine::Settings::Has("guid"));
    EXPECT_EQ(SysInfo::deviceId(""), id);
    engine::WriteFile(file, "FromBefore==\n"); // without its sum
    EXPECT_EQ(SysInfo::deviceId(""), id);
    engine::WriteFile(file, "of another device\n"); // which the player has brought here
    EXPECT_NE(SysInfo::deviceId(""), id);
    EXPECT_TRUE(fs::exists(folder / "server/player.key.former1"));
}

// Whatever has happened to one file, the other has the key. With both damaged, the player is asked.
TEST_F(SysInfoTest, NobodyBecomesAnotherGuestUnasked) {
    const std::string id = SysInfo::deviceId(""), whole = engine::ReadFile(file).value();
    const fs::path copy = folder / "server/player.key";
    const auto with = [&](std::size_t at) {
        std::string changed = whole;
        // An 'a' becomes 'b' and anything else 'a', so the byte differs in either case.
        changed[at] = changed[at] == 'a' ? 'b' : 'a';
        return changed;
    };
    // The first entry is an empty optional: the file is missing. The last ones change one byte
    // each, up to index 30, so a key file has to be longer than that.
    const std::optional<std::string> damages[] = {
        {}, "", "\n", "ab\x01\n", whole.substr(0, 12), with(0), with(10), with(24), with(25), with(30)};
    for (const auto& damaged : damages) {
        SCOPED_TRACE(damaged.value_or("missing"));
        const auto spoil = [&](const fs::path& each) {
            fs::remove(each);
            if (damaged) engine::WriteFile(each, *damaged);
        };
        // One file is spoiled while the other is whole. The call has to mend it byte for byte, or
        // the second round would find both damaged.
        for (const fs::path& each : {file, copy}) {
            spoil(each);
            EXPECT_EQ(SysInfo::deviceId(""), id);
            EXPECT_EQ(engine::ReadFile(each), whole);
        }
        if (!damaged) continue;
        spoil(file);
        spoil(copy);
        EXPECT_EQ(SysInfo::deviceId(""), "");
        EXPECT_EQ(SysInfo::FindLostKey()->file, file);
        // Asking mustn't write over the damaged file, which may still be of use.
        EXPECT_EQ(engine::ReadFile(file), damaged);
        engine::WriteFile(file, whole); // it was put back
        EXPECT_EQ(SysInfo::deviceId(""), id);
    }
    fs::remove(file);
    fs::create_directory(file);
    // A folder now has the key's name, so the id comes from the copy, which was spoiled in the
    // last round and mended since.
    EXPECT_EQ(SysInfo::deviceId(""), id);

    engine::WriteFile(file, "");
    engine::WriteFile(copy, "");
    EXPECT_TRUE(SysInfo::GiveUpKey());
    EXPECT_FALSE(SysInfo::FindLostKey());
    EXPECT_NE(SysInfo::deviceId(""), id);
}

TEST_F(SysInfoTest, WhoDeletesKeyAndProgressBeginsAnew) {
    const std::string id = SysInfo::deviceId("");
    const int number = SysInfo::KeyNumber();
    const auto start = [&] {
        engine::Settings::Open(folder / "settings.json");
        // It has to look before the server's folder is made below, or that empty folder would pass
        // for progress.
        SysInfo::LookForProgress();
        fs::create_directories(folder / "server"); // by the player's own server
    };
    fs::remove(file);
    fs::remove(folder / "server/player.key");
    start();
    EXPECT_TRUE(SysInfo::FindLostKey()->isMissing) << "the progress is still there";
    fs::remove_all(folder / "server");
    start();
    EXPECT_FALSE(SysInfo::FindLostKey());
    EXPECT_NE(SysInfo::deviceId(""), id);
    EXPECT_NE(SysInfo::KeyNumber(), number);

    // Deleting the key alone counts as a loss again, as the last start has left the server's
    // folder.
    fs::remove(file);
    fs::remove(folder / "server/player.key");
    start();
    EXPECT_TRUE(SysInfo::FindLostKey());
    EXPECT_TRUE(SysInfo::GiveUpKey());
    EXPECT_FALSE(SysInfo::FindLostKey());
}
