/*
 * Checks that the game's tables, texts and pictures fit together, and what happens when a file
 * from a server takes the place of one of them. The fixture gives each test an empty writable
 * folder; a test then loads the texts or tables it needs, after replacing files if it does so. The
 * checks return their findings as a list of sentences, so an empty list means that all fits.
 * Pictures are looked up by id and compared with the sprite of the expected name.
 */
#include "game/data/check/ContentCheck.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/base/Text.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"

#include <gmock/gmock.h>

using namespace game;
using engine::Assets::FindSprite;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;

namespace {

// The game's own content, and a writable folder as after the installation.
class Content : public testing::Test {
protected:
    Content() { engine::Assets::SetFolders({}, folder.path); }
    // The tables and texts outlive a test, so they are cleared here for the next one. The folder
    // is put back last, but still before the temporary one is removed with the members.
    ~Content() override {
        Module<GameDataHub>::Destroy();
        engine::Localization::Clear();
        engine::Assets::SetFolders({}, writableBefore);
    }

    // A failed ASSERT leaves only this function: the test that called it goes on.
    void LoadTables() { ASSERT_TRUE(Module<GameDataHub>::Create().LoadGameData(1)); }
    // A file that a server has sent, which the game uses in place of its own.
    void Replace(const std::string& name, const std::string& text) {
        // The name is relative to the folder and has to be the game's own, such as
        // "Json/Quality.json", to take that file's place. Tables and texts that are already loaded
        // don't change; they have to be loaded afterwards.
        engine::WriteFile(folder / name, text);
        engine::Assets::SetDownloads(folder.path);
        engine::Assets::UseDownloads(true);
    }

    // Read before the constructor's body sets the temporary folder, so that the destructor can put
    // it back.
    const std::filesystem::path writableBefore = engine::Assets::WritableFolder();
    engine::TempFolder folder;
    GameResManager resources;
};

TEST_F(Content, FitsTogether) { EXPECT_THAT(FindContentFaults(), IsEmpty()); }

TEST_F(Content, NamesWhatDoesNotFit) {
    // Row 0 is the only one left, so whatever refers to another quality has to be reported, as
    // well as the term that has no text.
    Replace("Json/Quality.json", R"([{"id": 0, "qualityName": "none", "qualityBallName": "ok"}])");
    std::vector<std::string> faults = FindContentFaults();
    EXPECT_THAT(faults, Contains("Quality 0: no text for the term \"none\""));
    // UpgradeMaterial wasn't touched, so a reference to it mustn't be blamed.
    EXPECT_THAT(faults, Contains("Wheel 18: UpgradeMaterial has no row 3").Times(0));
    EXPECT_THAT(faults, Contains("Wheel 9: Quality has no row 1"));

    Replace("Json/Quality.json", R"([{"id": "x"}])");
    // The files are read anew by each call. A value of the wrong type is reported with its file,
    // its place in the list and its field.
    EXPECT_THAT(FindContentFaults(), Contains(StartsWith("Quality.json[0].id: ")));
}

TEST_F(Content, OfANewerServerMayHaveMoreLevels) {
    const std::string groups =
        engine::ReadFile(engine::Assets::PackageFolder() / "Json/SingleGameConfig.json").value();
    // The text has to stand in the file just so, or nothing would be replaced and the game's own
    // table checked again.
    Replace("Json/SingleGameConfig.json",
            engine::ReplaceAll(groups, R"("levelNum":6}])", R"("levelNum":7}])"));
    EXPECT_THAT(FindTableFaults(), IsEmpty());
}

TEST(Texts, AreWholeSentencesOfTheirLanguage) {
    const std::pair<const char*, const char*> bad[] = {
        {"Wait {0} minutes.", ""}, {"Season ", ""}, {"Wait...", ""}, {"成员 {0}", ""}, {"稍等!", ""}};
    // Exactly one fault each: a text that broke two rules would hide which of them was noticed.
    // Some of the good texts below differ only in the sign, such as "…" for three dots, or "！"
    // after Chinese.
    for (auto [text, description] : bad) EXPECT_THAT(SpellingFaults(text, description), SizeIs(1)) << text;
    const std::pair<const char*, const char*> good[] = {{"Wait {0} {0|minute|minutes}…", ""},
                                                        {"{0} challenges you!", "{0}: a player"},
                                                        {"已订阅 · {0}", ""},
                                                        {"来Lanecrest玩吧！", ""}};
    for (auto [text, description] : good) EXPECT_THAT(SpellingFaults(text, description), IsEmpty()) << text;
}

TEST_F(Content, TextsComeFromTheFileInUse) {
    ASSERT_TRUE(resources.LoadLocalizationTxt());
    EXPECT_TRUE(engine::Localization::Has("rematch"));
    // This file has a head but no term. Texts are replaced only once a new file has been read with
    // success, so the loaded ones stay.
    Replace("Localization.txt", engine::EncodeText("Term\tEnglish\n", "UTF-32LE"));
    EXPECT_FALSE(resources.LoadLocalizationTxt());
    EXPECT_TRUE(engine::Localization::Has("rematch")) << "the old texts stay";
}

TEST_F(Content, PicturesAreFoundById) {
    LoadTables();
    using R = GameResManager;
    const R::Sprite& checker = FindSprite(""); // stands for pictures that are missing
    // Sprites are shared, so the same picture has the same address. An id without a row, such as
    // avatar 999 or fragment 5, gives the default of its kind.
    for (auto [picture, name] : {std::pair{&R::GetItemSprite({42, EItemType::Equip}), "ball_42"},
                                 {&R::GetItemSprite({3, EItemType::Material}), "material_a"},
                                 {&R::GetItemSprite({201, EItemType::Fragment}), "equipment_icon_debris_c"},
                                 {&R::GetItemSprite({1, EItemType::Card}), "class_ball_c"},
                                 {&R::GetEloIcon(1399), "elo_2"},
                                 {&R::GetAvatarSprite(12), "avatar_12"},
                                 {&R::GetAvatarSprite(-1), "avatar_default"},
                                 {&R::GetAvatarSprite(999), "avatar_default"},
                                 {&R::GetCommonFragmentSprite(2), "equipment_icon_debris_Bx"},
                                 {&R::GetCommonFragmentSprite(5), "fragment_default"},
                                 {&R::GetFragmentSprite(999), "fragment_default"},
                                 {&R::GetCurrencySprite(CostType::CP), "ico-coin"}}) {
        EXPECT_EQ(picture, &FindSprite(name)) << name;
        // A name that doesn't exist gives a sprite too, so both sides could agree on the missing
        // one.
        EXPECT_FALSE(picture->missing) << name;
    }
    // These kinds have no default, so an unknown id or one below zero gives a sprite that is
    // marked as missing.
    for (auto* picture :
         {&R::GetEquipSprite(999), &R::GetQualityCard(5), &R::GetQualityCard(-1), &R::GetClubSprite(99)})
        EXPECT_EQ(picture->missing, checker.missing);
}

TEST_F(Content, PrizesAreNamedByKind) {
    ASSERT_TRUE(resources.LoadLocalizationTxt());
    LoadTables();
    // Coins and cash need no id. The id of a fragment may be that of a class, as 201, or that of a
    // ball, as 42. An unknown ball has an empty name.
    for (const auto& [item, name] : {std::pair<Item, const char*>{{0, EItemType::Coin}, "Coins"},
                                     {{0, EItemType::Cash}, "Cash"},
                                     {{1, EItemType::Card}, "Class C ball"},
                                     {{42, EItemType::Equip}, "Pebble"},
                                     {{3, EItemType::Material}, "Prism shell"},
                                     {{201, EItemType::Fragment}, "Class C shards"},
                                     {{42, EItemType::Fragment}, "Pebble shards"},
                                     {{1, EItemType::FragmentCard}, "Class C shards"},
                                     {{999, EItemType::Equip}, ""}})
        EXPECT_EQ(GameUtil::GetItemName(item), name);
}

TEST_F(Content, MaterialsSayWhatABetterClassTakes) {
    ASSERT_TRUE(resources.LoadLocalizationTxt());
    LoadTables();
    for (const auto& row : Tables().GetAllData<EquipmentUpgradeData>()) {
        if (row.materialNeed == 0) continue;
        for (const char* language : {"Chinese", "English"}) {
            engine::Localization::SetLanguage(language);
            // The text is taken without values to fill in, so its numbers are written out by the
            // translators. Whoever changes the need or the price in the table has to change the
            // description in both languages. If rows share a material, its text has to name the
            // numbers of each.
            const std::string text = LocalizeKey::Get(RowOf<UpgradeMaterialData>(row.materialId).description);
            EXPECT_THAT(text, HasSubstr(std::to_string(row.materialNeed)));
            EXPECT_THAT(text, HasSubstr(GameUtil::FormatCurrency(row.upgradeCoin)));
        }
    }
}

TEST_F(Content, APlayerHasOneFigure) {
    engine::Settings::SetInt("character_id", 2);
    EXPECT_EQ(&GameResManager::GetCharacterTexture(), &FindSprite("character_2"));
}

TEST_F(Content, LostPicturesGiveWayToDefaults) {
    // The row is there, but its picture isn't: having found the id isn't enough. The file has to
    // be replaced before the tables are loaded.
    Replace("Json/AvatarIcon.json", R"([{"id": 12, "icon": "lost"}])");
    ASSERT_TRUE(Module<GameDataHub>::Create().LoadGameData(0));
    EXPECT_EQ(&GameResManager::GetAvatarSprite(12), &FindSprite("avatar_default"));
    engine::Settings::SetString("default_background", "lost");
    EXPECT_EQ(&resources.BackgroundTexture(), &FindSprite("common_background_bg_1"));
    // The default has to exist itself, or the line above could compare one missing picture with
    // another.
    EXPECT_FALSE(resources.BackgroundTexture().missing);
}

TEST_F(Content, WordsToHideAreReadOneByOne) {
    // An empty word is part of every text, so a single one in the list would match whatever a
    // player writes.
    EXPECT_THAT(resources.SentiWords(), Not(Contains("")));
    EXPECT_THAT(resources.SentiWords(), Contains("混蛋"));
}

}
