/*
 * Checks the defaults of the player's preferences, their ranges, and what outlasts a restart.
 * Preferences are static and backed by engine::Settings, so opening the same settings file again
 * stands for a restart and drops what wasn't written. Each test has its own temporary folder and
 * thus begins without stored values.
 */
#include "game/core/settings/Preferences.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/TempFolder.h"
#include "tests/engine/base/CaughtLog.h"

#include <gtest/gtest.h>

using namespace game;

class PreferencesTest : public testing::Test {
protected:
    PreferencesTest() { Restart(); }
    ~PreferencesTest() override { engine::Assets::SetFolders({}, writableBefore); }
    void Restart() { engine::Settings::Open(folder / "settings.json"); }

    CaughtLog log; // what is said of damaged files isn't for the terminal
    engine::TempFolder folder;
    const std::filesystem::path writableBefore = engine::Assets::WritableFolder();
};

TEST_F(PreferencesTest, HaveTheirDefaults) {
    EXPECT_EQ(Preferences::musicVolume, 1);
    EXPECT_TRUE(Preferences::soundOn);
    EXPECT_FALSE(Preferences::licenseAgreed);
    EXPECT_EQ(Preferences::defaultLoginType, ELoginType::None);
}

TEST_F(PreferencesTest, SurviveARestart) {
    // Volumes are held between 0 and 1: 1.5 comes back as 1 and -0.2 as 0.
    Preferences::musicVolume = 1.5f;
    Preferences::soundVolume = -0.2f;
    Preferences::defaultLoginType = ELoginType::Facebook;
    Preferences::pushUserId = "me";
    Preferences::FunCount = Preferences::FunCount + 1;
    Preferences::licenseAgreed = true; // waits for the next flush
    Restart();
    EXPECT_EQ(Preferences::musicVolume, 1);
    EXPECT_EQ(Preferences::soundVolume, 0);
    EXPECT_EQ(Preferences::defaultLoginType, ELoginType::Facebook);
    EXPECT_EQ(Preferences::pushUserId.Get(), "me");
    // The restart came before a flush, so the default is back, whereas the other values had been
    // written at once.
    EXPECT_FALSE(Preferences::licenseAgreed);
    EXPECT_EQ(Preferences::FunCount, 1);
}

TEST_F(PreferencesTest, ANewDayCountsFromZero) {
    Preferences::FunCount = 1;
    Preferences::ResetMatchCountAndAdCount();
    EXPECT_EQ(Preferences::FunCount, 0);
}

TEST_F(PreferencesTest, TheLanguageIsTheDevicesUntilChosen) {
    EXPECT_EQ(Preferences::defaultLanguage.Get(), "");
    // The texts are a table with tabs between its columns: key, type and description, then one
    // column for each language, headed by its name and code.
    engine::Localization::Import("Key\tType\tDesc\tKlingon [tlh]\nok\t\t\tlu\n");
    EXPECT_EQ(Preferences::defaultLanguage.Get(), "Klingon");
    // English is chosen while the texts have only Klingon, so it can't show yet. The second import
    // brings its column, and then the engine's language is English too.
    Preferences::defaultLanguage = "English";
    Preferences::defaultLanguage = "";
    EXPECT_EQ(Preferences::defaultLanguage.Get(), "Klingon") << "as long as the texts have no English";
    engine::Localization::Import("Key\tType\tDesc\tKlingon [tlh]\tEnglish [en]\nok\t\t\tlu\tOK\n");
    EXPECT_EQ(Preferences::defaultLanguage.Get(), "English");
    EXPECT_EQ(engine::Localization::Language(), "English");
}

TEST_F(PreferencesTest, TheCharacterIsDrawnOnce) {
    // Only 2 can be drawn from this list. It is stored, so the next call gives 2 again although
    // its list has only 3. With the settings emptied and nothing to draw from, the result is 0.
    EXPECT_EQ(Preferences::characterId({99, 2}), 2) << "there is no picture of the other";
    EXPECT_EQ(Preferences::characterId({3}), 2);
    engine::Settings::RemoveAll();
    EXPECT_EQ(Preferences::characterId({}), 0);
}

TEST_F(PreferencesTest, RememberTheFacebookProfile) {
    // The profile is cached in the writable folder, so this has to come before the first load.
    engine::Assets::SetFolders({}, folder.path);
    EXPECT_FALSE(Preferences::LoadLocalFacebookInfo());
    // The picture is 2 wide and 1 high with four bytes per pixel, so pixels[5] is the second byte
    // of the second pixel, which is 5.
    Preferences::CacheFacebookInfo("17", "Zoë", {2, 1, {1, 2, 3, 255, 4, 5, 6, 255}});
    EXPECT_TRUE(Preferences::LoadLocalFacebookInfo());
    EXPECT_EQ(Preferences::facebookId + Preferences::facebookName, "17Zoë");
    EXPECT_EQ(Preferences::avatarTexture.width, 2);
    EXPECT_EQ(Preferences::avatarTexture.pixels[5], 5);
    // Broken JSON has to end in false, not in an exception.
    engine::WriteFile(folder / "fb_info.meta", "{");
    EXPECT_FALSE(Preferences::LoadLocalFacebookInfo());
}
