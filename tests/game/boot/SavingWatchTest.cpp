// What players read when their own server can keep nothing.
#include "engine/canvas/Text.h"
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
    SavingWatchTest() {
        OwnServer::isUsed = true;
        Module<MatchInfoKeeper>::Instance()->InitializeMatch(
            EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }
    ~SavingWatchTest() override { OwnServer::isUsed = false; }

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
        EXPECT_EQ(Told(), LocalizeKey::Get("disk_full_server"));
        Press(*UIManager::Instance().Front()->Owner().FindDeep("ok"));
        Until([] { return !UIManager::Instance().GetPopupWindow(EWindow::CommonPopup); });
        Press(*UIManager::Instance().Front()->Owner().FindDeep("close"));
        Until([] { return !UIManager::Instance().IsQuiet(); });
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }
    OwnServer::lacksRoom = [] { return false; };
}

TEST_F(SavingWatchTest, LetsTheServerTellOfItsOwnDisk) {
    OwnServer::isUsed = false;
    servers->Now().store.pin = "key"; // others play there, too
    const UsedUpDisk disk(std::filesystem::temp_directory_path());
    EXPECT_EQ(Told(), LocalizeKey::Get("server_trouble"));
}

TEST_F(SavingWatchTest, TellsThatAGameOnAnotherMachineGoesOn) {
    OwnServer::trouble = OwnServer::Trouble::InUse;
    EXPECT_EQ(Told(),
              LocalizeKey::Format("own_server_in_use", (Assets::WritableFolder() / "server").string()));
    OwnServer::trouble = OwnServer::Trouble::None;
}

}
