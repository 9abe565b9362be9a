/*
 * Checks that a device keeps its id, which SysInfo gets from a key held in two files of the
 * writable folder. Each file can mend the other. When neither gives the key, deviceId returns an
 * empty string and FindLostKey tells of it, until the key is put back or GiveUpKey makes way for a
 * new one. The tests change the files between calls of deviceId, so each call has to look at them
 * afresh.
 */
#include "game/core/providers/PlayerKey.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"

#include <gtest/gtest.h>

using namespace game;
namespace fs = std::filesystem;

class PlayerKeyTest : public testing::Test {
protected:
    // Both the writable folder and the settings lead into the temporary folder before a test asks
    // for an id, so the real key of whoever runs the tests stays untouched.
    PlayerKeyTest() {
        engine::Assets::SetFolders({}, folder.path);
        engine::Settings::Open(folder / "settings.json");
    }
    ~PlayerKeyTest() override { engine::Assets::SetFolders({}, writableBefore); }

    // Initialised before the constructor's body changes the folders, so it holds the former one
    // for the destructor to restore.
    const fs::path writableBefore = engine::Assets::WritableFolder();
    engine::TempFolder folder;
    const fs::path file = folder / "player.key", copy = folder / "server/player.key"; // both hold the key
};

TEST_F(PlayerKeyTest, TheDeviceKeepsItsIdWhateverHappensToTheSettings) {
    const std::string id = SysInfo::deviceId("");
    EXPECT_NE(id, "");
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    engine::Settings::RemoveAll();
    EXPECT_EQ(SysInfo::deviceId(""), id);
}

// The settings keep it while there is no room for its files.
TEST_F(PlayerKeyTest, AKeyInTheSettingsGoesToItsFiles) {
    engine::Settings::SetString("guid", "WithoutRoom==");
    const std::string id = SysInfo::deviceId("");
    // The entry goes once the files have the key, and the second call must find the same id
    // without it.
    EXPECT_FALSE(engine::Settings::Has("guid"));
    EXPECT_EQ(SysInfo::deviceId(""), id);
}

TEST_F(PlayerKeyTest, PlayersCanBringTheKeyOfAnotherDevice) {
    // The first is the form of the player's file, the second that of the copy, with a sum in a
    // further line. The sum belongs to this key, so another key needs another sum.
    constexpr const char *kKey = "uYQ4K1zjW0m8sXg5Tn2bVw==\n",
                         *kWithSum = "uYQ4K1zjW0m8sXg5Tn2bVw==\n\t9b305dcd1f75b61f\n";
    const std::string before = SysInfo::deviceId("");
    engine::WriteFile(file, kKey);
    const std::string id = SysInfo::deviceId("");
    EXPECT_NE(id, before);
    // The key that is replaced is kept under another name, not overwritten.
    EXPECT_TRUE(fs::exists(folder / "server/player.key.former1"));
    EXPECT_EQ(engine::ReadFile(copy), kWithSum);
    // The player's file may also come with the sum. The id stays the same, and the file is written
    // again in its own form.
    engine::WriteFile(file, kWithSum); // the copy, say
    EXPECT_EQ(SysInfo::deviceId(""), id);
    EXPECT_EQ(engine::ReadFile(file), kKey);
}

// Whatever has happened to one file, the other has the key. With both damaged, the player is asked, so that
// nobody becomes another guest.
class DamagedKeyTest : public PlayerKeyTest {
protected:
    // Starts from the whole content, so earlier damage doesn't add up. A position past the end
    // means the last character: 40 in a file of 25 changes index 24. The character does change in
    // each case, as an 'a' becomes 'b' and others become 'a'. The content must not be empty, or
    // size() - 1 would wrap around.
    void ChangeCharacter(const fs::path& each, std::size_t at) {
        std::string changed = whole.at(each);
        at = std::min(at, changed.size() - 1);
        changed[at] = changed[at] == 'a' ? 'b' : 'a';
        engine::WriteFile(each, changed);
    }
    // Asking for the id is what mends the files, so it comes before they are compared.
    void ExpectMended() {
        EXPECT_EQ(SysInfo::deviceId(""), id);
        for (const auto& [each, content] : whole) EXPECT_EQ(engine::ReadFile(each), content);
    }

    // The order of these members matters: `whole` reads the files that this call has made, and
    // value() would fail without them.
    const std::string id = SysInfo::deviceId(""); // makes the files
    const std::map<fs::path, std::string> whole{{file, engine::ReadFile(file).value()},
                                                {copy, engine::ReadFile(copy).value()}};
};

TEST_F(DamagedKeyTest, OneFileIsMendedByTheOther) {
    for (const fs::path& each : {file, copy}) {
        // Goes through each position, line ends and sum included, so no single changed character
        // may pass for another key.
        for (std::size_t at = 0; at < whole.at(each).size(); at++) {
            SCOPED_TRACE(at);
            ChangeCharacter(each, at);
            ExpectMended();
        }
        fs::remove(each);
        ExpectMended();
    }
}

TEST_F(DamagedKeyTest, WithoutAWholeFileThePlayerIsAsked) {
    for (const std::string& damaged :
         {std::string(), std::string("\n"), std::string("ab\x01\n"), whole.at(file).substr(0, 12)}) {
        SCOPED_TRACE(damaged);
        for (const fs::path& each : {file, copy}) {
            engine::WriteFile(each, damaged);
            ExpectMended();
        }
        engine::WriteFile(file, damaged);
        engine::WriteFile(copy, damaged);
        // No new key is made here, and the damaged file stays as it is.
        EXPECT_EQ(SysInfo::deviceId(""), "");
        const auto lost = SysInfo::FindLostKey();
        ASSERT_TRUE(lost);
        EXPECT_EQ(lost->file, file);
        EXPECT_EQ(engine::ReadFile(file), damaged);
        engine::WriteFile(file, whole.at(file)); // the player has put it back
        ExpectMended();
    }
}

TEST_F(DamagedKeyTest, TwoDifferentFilesAreBothDoubted) {
    // Neither file matches its former content or the other one, so neither is believed. Putting
    // back the player's file alone is enough to mend the copy.
    ChangeCharacter(file, 3);
    ChangeCharacter(copy, 10);
    EXPECT_EQ(SysInfo::deviceId(""), "");
    engine::WriteFile(file, whole.at(file));
    ExpectMended();
}

TEST_F(DamagedKeyTest, AFileThatCannotBeReadMayHoldAnotherKeyAndStays) {
    for (const fs::path& each : {file, copy}) {
        fs::remove(each);
        // Opening a link to itself fails although something is there, which differs from a missing
        // file: the id comes from the other file and the link isn't replaced.
        fs::create_symlink(each, each); // leads nowhere
        EXPECT_EQ(SysInfo::deviceId(""), id);
        EXPECT_TRUE(fs::is_symlink(each));
        fs::remove(each);
        ExpectMended();
    }
}

TEST_F(DamagedKeyTest, WhoGivesItUpGetsANewOne) {
    fs::remove(file);
    // A directory can't be read or overwritten as a file, so the key comes from the copy until
    // that is emptied too. Giving up must work even with the directory in the way.
    fs::create_directory(file); // is in the way of the new one
    EXPECT_EQ(SysInfo::deviceId(""), id);
    engine::WriteFile(copy, "");
    EXPECT_TRUE(SysInfo::GiveUpKey());
    EXPECT_FALSE(SysInfo::FindLostKey());
    EXPECT_NE(SysInfo::deviceId(""), id);
}

TEST_F(PlayerKeyTest, WhoDeletesKeyAndProgressBeginsAnew) {
    const std::string id = SysInfo::deviceId("");
    const int number = SysInfo::KeyNumber();
    const auto deleteKey = [&] {
        fs::remove(file);
        fs::remove(copy);
    };
    // The progress is looked for before the server's folder is made. The other way round, the
    // folder made by this very start would count as progress.
    const auto startGame = [&] {
        engine::Settings::Open(folder / "settings.json");
        SysInfo::LookForProgress();
        fs::create_directories(folder / "server"); // by the player's own server
    };
    deleteKey();
    startGame();
    const auto lost = SysInfo::FindLostKey();
    ASSERT_TRUE(lost) << "the progress is still there";
    EXPECT_TRUE(lost->isMissing);
    fs::remove_all(folder / "server");
    startGame();
    EXPECT_FALSE(SysInfo::FindLostKey());
    EXPECT_NE(SysInfo::deviceId(""), id);
    EXPECT_NE(SysInfo::KeyNumber(), number);

    // The start before this one has made the server's folder, so the missing key is reported
    // again, until it is given up.
    deleteKey();
    startGame();
    EXPECT_TRUE(SysInfo::FindLostKey());
    EXPECT_TRUE(SysInfo::GiveUpKey());
    EXPECT_FALSE(SysInfo::FindLostKey());
}
