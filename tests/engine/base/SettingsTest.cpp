/*
 * Checks settings that are kept in a JSON file: values by key and type, saving, and what happens
 * when the file is damaged or can't be read. Settings are static, so opening the file again plays
 * the part of a restart, which forgets what wasn't saved.
 */
#include "engine/base/Settings.h"

#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "tests/engine/base/CaughtLog.h"
#include "tests/engine/base/LoweredLimit.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

class SettingsTest : public testing::Test {
protected:
    ~SettingsTest() override { Settings::Open({}); } // leaves none to other tests

    const TempFolder folder;
    const std::filesystem::path file = folder / "settings.json";
    const CaughtLog log;
};

TEST_F(SettingsTest, KeepWhatWasSaved) {
    Settings::Open(file);
    EXPECT_EQ(Settings::GetInt("count", 5), 5);
    Settings::SetInt("count", 7);
    Settings::SetFloat("volume", 0.3f);
    Settings::SetString("name", "瓶 \"x\"");
    EXPECT_TRUE(Settings::Save());
    Settings::SetInt("count", 8); // never saved

    Settings::Open(file);
    EXPECT_EQ(Settings::GetInt("count"), 7);
    // Compared exactly, so the text in the file has to give back the very same float.
    EXPECT_EQ(Settings::GetFloat("volume"), 0.3f);
    EXPECT_EQ(Settings::GetString("name"), "瓶 \"x\"");
}

TEST_F(SettingsTest, AKeyHasOneTypeAtATime) {
    Settings::Open(file);
    Settings::SetInt("count", 7);
    // A value of another type isn't converted: the caller gets the default.
    EXPECT_EQ(Settings::GetString("count", "other type"), "other type");
    Settings::SetString("count", "now a text");
    EXPECT_EQ(Settings::GetInt("count", -1), -1);
    Settings::Remove("count");
    EXPECT_FALSE(Settings::Has("count"));
}

TEST_F(SettingsTest, ADamagedFileIsKeptBesideTheNewOne) {
    const std::string damaged = R"({"ints":{"a":1})"; // a brace is missing
    WriteFile(file, damaged);
    Settings::Open(file);
    EXPECT_FALSE(Settings::Has("a"));
    EXPECT_THAT(log.faults, testing::HasSubstr("settings.json.damaged"));
    EXPECT_EQ(ReadFile(folder / "settings.json.damaged"), damaged);
}

TEST_F(SettingsTest, GoBackToTheVersionBeforeADamagedOne) {
    WriteFile(file, "damaged before, too");
    Settings::Open(file);
    for (const int value : {2, 3}) {
        Settings::SetInt("a", value);
        EXPECT_TRUE(Settings::Save());
    }
    // After saves of 2 and then 3, the file had 3 and the version before it 2. With the file
    // emptied, 2 is the newest that can still be read.
    WriteFile(file, "");
    // The first round ends without a save, so the earlier version must survive being opened. The
    // later ones show that a save doesn't put the damaged file in its place.
    for (const bool isSaved : {false, true, true}) { // the game may also end before it saves
        Settings::Open(file);
        EXPECT_EQ(Settings::GetInt("a"), 2);
        if (isSaved) {
            EXPECT_TRUE(Settings::Save());
        }
    }
}

TEST_F(SettingsTest, StayWhileTheyCantBeRead) {
    const std::string saved = R"({"ints":{"a":1,"b":1,"c":1}})";
    WriteFile(file, saved);
    {
        // Descriptors 0 to 2 are normally in use, so with a limit of 3 no other file can be
        // opened.
        const LoweredLimit tooManyAreOpen(RLIMIT_NOFILE, 3);
        Settings::Open(file);
        Settings::SetInt("b", 2);
        Settings::Remove("c");
        // Saving now would write `b` alone and lose `a`, which hasn't been read, so it has to
        // fail.
        EXPECT_FALSE(Settings::Save());
    }
    EXPECT_EQ(Settings::SaveFault(), std::errc::too_many_files_open);
    EXPECT_EQ(ReadFile(file), saved);

    // The changes made meanwhile are applied to what the file has: `a` comes from there, `b` is
    // the new one, and `c` goes.
    EXPECT_TRUE(Settings::Save()) << "now it can be read";
    Settings::Open(file);
    EXPECT_EQ(Settings::GetInt("a"), 1);
    EXPECT_EQ(Settings::GetInt("b"), 2);
    EXPECT_FALSE(Settings::Has("c"));
}

}
