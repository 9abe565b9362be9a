#include "app/Servers.h"
#include "common/records/AccountRecords.h"
#include "engine/assets/Assets.h"
#include "engine/platform/OtherProgram.h"
#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"
#include "game/boot/GameBoot.h"
#include "game/boot/SampleState.h"
#include "game/core/log/PlayersTerminal.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/GameState.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"

#include <iostream>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    "usage: lanecrest [WINDOW | SCENE]\n"
    "Starts the game. For developers: with one of its windows, such as Window/Shop, or a scene alone,\n"
    "such as Look.\n"
    "\n"
    "LANECREST_SERVER  the address that a server has printed; without it, the game runs its own\n"
    "LANECREST_DATA    the folder of the saved data, in place of ~/.local/share/lanecrest\n";

bool IsScene(const std::string& name) {
    return std::filesystem::exists(Assets::PackageFolder() / "layouts/Scene" / (name + ".xml"));
}

// Installing the game again leaves damaged files as they are, so they must go first. But a folder without the
// game's files may be somebody else's.
std::string HowToMend() {
    const std::filesystem::path& files = Assets::PackageFolder();
    const bool isGames = std::filesystem::exists(files / "sprites/ui.index");
    const std::string first = isGames ? "Delete\n" + files.string() + "\nthen " : "To mend it,\n";
    return "The game's files are missing or damaged,\nbut your progress isn't. " + first +
           "run ./play, or install the game again.";
}

// Developers needn't learn or play anything first.
void SkipLessons() {
    for (int step = 0; step <= int(ETutorialType::BallChange); step++)
        Player().FinishTutorial(ETutorialType(step)); // the server doesn't hear of it
    Player().loginDay = 0;
}

// For developers: signs in, then opens this window, with contents as if the player had played for long.
Task OpenInGame(EWindow id) {
    co_await Until([] { return Module<UserInfoKeeper>::Instance() != nullptr; });
    // Made after the keeper's, which reads the player's lessons first.
    const auto signedIn = SignalMgr::Subscribe<EGameEvent::LoginSuccess>(SkipLessons);
    co_await Until([] { return GameFramework::IsLoginSuccess; });
    FillSampleState();
    UIManager::Instance().ShowBehind(id);
    UIManager::Instance().ShowSample(id);
}

// Its window needs the play that this begins.
Task OpenTutorial() {
    co_await Until([] { return GameFramework::IsLoginSuccess; });
    GameFramework::StartTutorial();
}

void StartScene(const std::string& scene, std::optional<EWindow> window) {
    Scene::Load(scene, LoadMode::Single, [window](Scene* loaded) {
        if (!loaded) return FailProgram(HowToMend());
        if (window == EWindow::Toturial)
            GameFramework::RunTask(OpenTutorial());
        else if (window)
            GameFramework::RunTask(OpenInGame(*window));
    });
}

// When the game is open already, its window comes to the front, and this program ends with the code that is
// returned.
std::optional<int> MakeWayForOpenGame(bool hasWindow) {
    if (!ShowOtherProgram([] { return GameBoot::LockFolder().Holder(); })) return std::nullopt;
    const char* server = std::getenv("LANECREST_SERVER");
    const bool isWhatWasAskedFor = !hasWindow && (!server || !*server);
    std::cerr << "Lanecrest is open already."
              << (isWhatWasAskedFor ? "\n" : " Close it first, then run the same command again.\n");
    return isWhatWasAskedFor ? 0 : 1;
}

}

int main(int count, char** words) {
    const std::string word = count > 1 ? words[1] : "";
    const std::optional<EWindow> window = FindWindow(word);
    if (word == "--help" || word == "-h") {
        std::cout << kUsage;
        return 0;
    }
    const bool isUnderstood = count == 1 || (count == 2 && (window || IsScene(word)));
    if (!isUnderstood) {
        std::cerr << kUsage;
        return 2;
    }
    const std::string scene = count == 1 || window ? "Boot" : word;
    if (scene == "Boot") { // the game itself, which is only open once
        const std::optional<int> exitCode = MakeWayForOpenGame(window.has_value());
        if (exitCode) return *exitCode;
    }
    UsePlayersTerminal();
    std::optional<Servers> servers(std::in_place);
    const int exitCode = RunProgram({.title = "Lanecrest",
                                     .placeFile = Assets::WritableFolder() / "window.json",
                                     .mayClose = GameFramework::MayQuit,
                                     .goesOnUnseen = PlaysWithOthers},
                                    [&] { StartScene(scene, window); });
    servers.reset(); // which saves all
    EndWhateverHangs(exitCode);
    return exitCode;
}
