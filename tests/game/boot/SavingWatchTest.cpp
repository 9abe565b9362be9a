// What players read when their own server can keep nothing.
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Program.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/net/OwnServer.h"
#include "server/store/Database.h"
#include "tests/game/UsedUpDisk.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;

namespace game {

namespace {

struct SavingWatchTest : PlayTest {
    SavingWatchTest() { OwnServer::isUsed = true; }
    ~SavingWatchTest() override { OwnServer::isUsed = false; }

    static void Search() {
        Module<MatchInfoKeeper>::Instance()->InitializeMatch(
            EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }
    static std::string Told() {
        const UIManager& ui = UIManager::Instance();
        Until([&] { return ui.GetPopupWindow(EWindow::CommonPopup); });
        return ui.Front()->Owner().FindDeep("content")->Need<Text>().Shown();
    }
};

}

TEST_F(SavingWatchTest, TellsThatNoOpponentComesWhileTheDiskIsUsedUp) {
    OwnServer::lacksRoom = server::Database::LacksRoom;
    const UsedUpDisk disk(std::filesystem::temp_directory_path()); // where its database is
    for (int search = 0; search < 2; search++) {
        Search();
        EXPECT_EQ(Told(), LocalizeKey::Get("disk_full_server"));
        Press(*UIManager::Instance().Front()->Owner().FindDeep("ok"));
        Until([] { return !UIManager::Instance().GetPopupWindow(EWindow::CommonPopup); });
        Press(*UIManager::Instance().Front()->Owner().FindDeep("close"));
        Until([] { return !UIManager::Instance().IsQuiet(); });
    }
    OwnServer::lacksRoom = [] { return false; };
}

TEST_F(SavingWatchTest, LetsTheServerTellOfItsOwnDisk) {
    OwnServer::isUsed = false;
    servers->Now().store.keyPin = "key"; // others play there, too
    const UsedUpDisk disk(std::filesystem::temp_directory_path());
    Search();
    EXPECT_EQ(Told(), LocalizeKey::Get("server_trouble"));
}

// Another's server keeps the progress, but only who has the key gets back to it.
TEST_F(SavingWatchTest, TellsOnAnothersServerWhatCannotBeSavedHere) {
    OwnServer::isUsed = false;
    const std::filesystem::path folder = Assets::WritableFolder(), settings = folder / "settings.json";
    const auto tells = [](const char* term) {
        Preferences::FunCount = Preferences::FunCount + 1;
        EXPECT_EQ(Told(), LocalizeKey::Get(term));
        Press(*UIManager::Instance().Front()->Owner().FindDeep("ok"));
        Until([] { return !UIManager::Instance().GetPopupWindow(EWindow::CommonPopup); });
    };
    {
        const UsedUpDisk disk(folder);
        tells("disk_full_server");
    }
    for (const bool hasKey : {true, false}) {
        Frames(2000); // all is well again
        std::filesystem::remove(folder / "player.key");
        std::filesystem::remove(folder / "server/player.key");
        if (hasKey) WriteFile(folder / "player.key", "key\n");
        std::filesystem::remove_all(settings);
        std::filesystem::create_directories(settings / "in the way");
        tells(hasKey ? "settings_not_saved" : "save_failed");
        std::filesystem::remove_all(settings);
    }
}

TEST_F(SavingWatchTest, TellsThatAGameOnAnotherMachineGoesOn) {
    Search();
    OwnServer::trouble = OwnServer::Trouble::InUse;
    EXPECT_EQ(Told(),
              LocalizeKey::Format("own_server_in_use", (Assets::WritableFolder() / "server").string()));
    Press(*UIManager::Instance().Front()->Owner().FindDeep("ok"));
    Until(IsProgramQuitting);
    EXPECT_TRUE(IsProgramQuitting()) << "it can't go on";
    QuitProgram(false);
    OwnServer::trouble = OwnServer::Trouble::None;
}

}
