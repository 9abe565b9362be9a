// For tests of the way into the game, with servers that change their files, fail and throw players out.
#pragma once
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Program.h"
#include "engine/scene/World.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/OwnServer.h"
#include "game/net/Session.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/ChangedPackage.h"

namespace game {

class SignInTest : public PlayTest {
protected:
    SignInTest() { engine::QuitProgram(false); }
    ~SignInTest() override {
        Session::named.clear();
        Session::findServer = [] {};
        OwnServer::isUsed = false;
    }

    static void EndGame() {
        engine::World::Quit();
        Frames(1);
    }
    void EndGameAndServers() {
        EndGame();
        servers.reset();
    }
    void EndGameAndChangeServers() { // to such that work with the changed files
        EndGameAndServers();
        servers.emplace(StageServers::Outside::Nobody, package.path);
    }
    void BeginAnew() { // there, as the same player on the same device
        EndGameAndChangeServers();
        servers->StartAsKnownGuest();
        engine::Localization::SetLanguage("English");
    }
    static void Restart() {
        GameFramework::ReloadGame();
        Until([] { return !GameFramework::IsLoginSuccess; });
    }
    void RestartWith(const std::string& playerKey) {
        ASSERT_TRUE(engine::WriteFile(folder / "player.key", playerKey));
        Restart();
    }
    void ForgetAccount() { // also on the player's own server
        std::filesystem::remove(folder / "player.key");
        std::filesystem::remove_all(folder / "server");
    }
    static void UntilSignedIn() {
        Until([] { return GameFramework::IsLoginSuccess; });
    }
    static void UntilInLobby() {
        Until([] { return GameFramework::IsLoginSuccess && Shown() == EWindow::MainPage; });
    }

    static void UntilUnasked() {
        Until([] { return !Question(); });
    }
    static std::string Told() { // by the question, which it waits for
        UntilAsked();
        if (!Question()) throw engine::Fault("nobody says anything");
        return Question()->Owner().FindDeep("content")->Need<engine::Text>().Shown();
    }
    // Waits for the question of that term, and presses one of its buttons.
    static void Answer(const char* term, const char* button) {
        const std::string ownServer = (engine::Assets::WritableFolder() / "server").string();
        EXPECT_EQ(Told(), LocalizeKey::Format(term, ownServer));
        AnswerWith(button);
    }
    static engine::Text& Notice() { // which the server shows to all
        Until([] { return FrontWindow(EWindow::Bulletin); });
        return *UIManager::Instance().Front()->Owner().FindDeep("letter")->GetInChildren<engine::Text>();
    }
    server::ServerWorld& Announced() { return const_cast<server::ServerWorld&>(servers->Now().store.world); }

    // One number of the tables, for tests that change it on the server.
    void SetPrice(const char* price) { package.Set("GlobalConfig", "changeNationCost", price); }
    static int PriceInUse() { return Module<GameDataHub>::Instance()->GlobalConfig()->changeNationCost; }

    ChangedPackage package; // of the server
};

}
