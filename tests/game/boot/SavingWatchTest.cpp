// What players read when their progress or settings can't be saved: their own server, which the game runs on
// this device, or the game itself has no room for them.
#include "engine/base/Files.h"
#include "engine/platform/Program.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/OwnServer.h"
#include "server/store/Database.h"
#include "tests/game/UsedUpDisk.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;

namespace game {

// The player plays on their own server, unless a test says otherwise.
class SavingWatchTest : public PlayTest {
protected:
    SavingWatchTest() { OwnServer::isUsed = true; }
    ~SavingWatchTest() override {
        OwnServer::isUsed = false;
        OwnServer::trouble = OwnServer::Trouble::None;
        OwnServer::lacksRoom = [] { return false; };
    }

    static void SearchForOpponent() {
        Match().InitializeMatch(EMatchType::Solo, {}, 0, Equipment().useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }
    static std::string NextMessage() {
        Until(Question);
        return Asked();
    }
    static void CloseMessage() {
        Press(FindInFront("ok"));
        Until([] { return !Question(); });
    }
};

TEST_F(SavingWatchTest, TellsThatNoOpponentComesWhileTheDiskIsUsedUp) {
    OwnServer::lacksRoom = server::Database::LacksRoom;
    const UsedUpDisk disk(std::filesystem::temp_directory_path()); // where its database is
    for (int search = 0; search < 2; search++) {
        SearchForOpponent();
        EXPECT_EQ(NextMessage(), LocalizeKey::Get("disk_full_server"));
        CloseMessage();
        Press(FindInFront("close")); // gives the search up
        Until([] { return !UIManager::Instance().IsQuiet(); });
    }
}

TEST_F(SavingWatchTest, LetsTheServerTellOfItsOwnDisk) {
    OwnServer::isUsed = false;
    servers->Now().store.keyPin = "key"; // others play there, too
    const UsedUpDisk disk(std::filesystem::temp_directory_path());
    SearchForOpponent();
    EXPECT_EQ(NextMessage(), LocalizeKey::Get("server_trouble"));
}

// Another's server keeps the progress, but only who has the key gets back to it.
TEST_F(SavingWatchTest, TellsOnAnothersServerWhatCannotBeSavedHere) {
    OwnServer::isUsed = false;
    const std::filesystem::path folder = Assets::WritableFolder(), settings = folder / "settings.json";
    const auto expectMessageAfterChange = [](const char* term) {
        Preferences::FunCount = Preferences::FunCount + 1; // which is to be saved
        EXPECT_EQ(NextMessage(), LocalizeKey::Get(term));
        CloseMessage();
    };
    {
        const UsedUpDisk disk(folder);
        expectMessageAfterChange("disk_full_server");
    }
    for (const bool hasKey : {true, false}) {
        Frames(2000); // all is well again
        std::filesystem::remove(folder / "player.key");
        std::filesystem::remove(folder / "server/player.key");
        if (hasKey) WriteFile(folder / "player.key", "key\n");
        std::filesystem::remove_all(settings);
        std::filesystem::create_directories(settings / "in the way");
        expectMessageAfterChange(hasKey ? "settings_not_saved" : "save_failed");
        std::filesystem::remove_all(settings);
    }
}

TEST_F(SavingWatchTest, TellsThatAGameOnAnotherMachineGoesOn) {
    SearchForOpponent();
    OwnServer::trouble = OwnServer::Trouble::InUse;
    EXPECT_EQ(NextMessage(),
              LocalizeKey::Format("own_server_in_use", (Assets::WritableFolder() / "server").string()));
    Press(FindInFront("ok"));
    Until(IsProgramQuitting); // it can't go on
}

}
