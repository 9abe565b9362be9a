// The program as players start it: window, main loop and its own server. Another game goes the same way
// without a window, and shows what should be seen and where to touch it.
#include "engine/assets/ImageFile.h"
#include "engine/base/FileLock.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/WindowPlaces.h"
#include "game/core/util/LocalizeKey.h"
#include "game/play/battle/ToturialWindow.h"
#include "game/ui/framework/UIManager.h"
#include "server/net/Listener.h"
#include "server/rules/Belongings.h"
#include "server/store/Database.h"
#include "tests/app/Desktop.h"
#include "tools/stage/ChangedPackage.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"

#include <fstream>
#include <gmock/gmock.h>
#include <regex>
#include <thread>

using namespace engine;
using namespace game;
using testing::HasSubstr;

namespace {

const std::filesystem::path kPictures = PICTURES_FOLDER; // of what was expected and what was there

// How far apart two pictures are, from 0 to 1, where only what is large counts.
double Difference(const ImageData& one, const ImageData& other) {
    constexpr int kColumns = 9, kRows = 16;
    if (one.IsEmpty() || one.width != other.width || one.height != other.height) return 1;
    std::array<std::array<double, 3>, kColumns * kRows> sums{};
    for (int y = 0; y < one.height; y++)
        for (int x = 0; x < one.width; x++)
            for (std::size_t part = 0; part < 3; part++) {
                const std::size_t at = (std::size_t(y) * std::size_t(one.width) + std::size_t(x)) * 4 + part;
                sums[std::size_t(y * kRows / one.height * kColumns + x * kColumns / one.width)][part] +=
                    double(one.pixels[at]) - double(other.pixels[at]);
            }
    double all = 0;
    for (const auto& cell : sums)
        for (const double sum : cell) all += std::abs(sum);
    return all / (255.0 * 3 * one.width * one.height);
}

class ProgramTest : public testing::Test {
protected:
    static constexpr int kWidth = 405, kHeight = 720; // little more than the least that a player can give it
    static constexpr double kPatience = 60;           // for a machine with much else to do

    void Start(const std::filesystem::path& program = PROGRAM,
               const std::vector<std::string>& environment = {}) {
        desktop.Start(program, home.path, home / "said.txt", environment);
    }
    void StartWith(const std::filesystem::path& preloaded, std::vector<std::string> environment) {
        // Preloaded names can't have spaces.
        environment.insert(
            environment.end(),
            {"LD_PRELOAD=" + preloaded.filename().string(),
             "LD_LIBRARY_PATH=" + preloaded.parent_path().string(), "ASAN_OPTIONS=verify_asan_link_order=0",
             "DBUS_SESSION_BUS_ADDRESS=disabled:"}); // or one is started with the same preloaded
        Start(PROGRAM, environment);
    }
    // The terminal tells errors only; the log has the rest, from the start on.
    void ExpectNoError() const {
        EXPECT_EQ(ReadFile(home / "said.txt"), "");
        EXPECT_THAT(ReadFile(home / ".local/share/lanecrest/log.txt").value_or(""), HasSubstr(" graphics: "));
    }
    void Close() {
        desktop.CloseWindow();
        EXPECT_EQ(desktop.WaitForEnd(kPatience), 0);
        ExpectNoError();
    }
    // The names that they were given. Sparring partners speak no language.
    std::vector<std::string> PlayersWithAGame() const {
        server::Database database(home / ".local/share/lanecrest/server/server.db");
        return database.Texts(
            "SELECT record ->> 'name' FROM state WHERE topic = ? AND record ->> 'language' != ''",
            {server::Profile::kTopic});
    }

    static WindowBase* Shown(EWindow id) {
        WindowBase* front = UIManager::Instance().Front();
        return front && front->WindowId() == id && front->IsInteractable() ? front : nullptr;
    }
    // Whether it comes to show that, or something else.
    bool Shows(const ImageData& expected, bool isAlike, double seconds) {
        constexpr double kAlike = 0.1, kLook = 0.2; // other places are more than 0.2 away
        for (; seconds > 0; seconds -= kLook) {
            seen = desktop.Picture();
            if ((Difference(expected, seen) < kAlike) == isAlike) return true;
            std::this_thread::sleep_for(std::chrono::duration<double>(kLook));
        }
        return false;
    }
    // What the game beside it does.
    void ExpectSame(const char* name) {
        model.Run(1);
        expected = model.Picture();
        const bool isSame = Shows(expected, true, kPatience);
        WriteFile(kPictures / (std::string(name) + "-expected.png"), EncodePng(expected));
        if (!seen.IsEmpty()) WriteFile(kPictures / (std::string(name) + ".png"), EncodePng(seen));
        ASSERT_TRUE(isSame) << name << " isn't there; see " << kPictures;
    }
    void Touch(EWindow window, const char* control) {
        ASSERT_TRUE(model.RunUntil([&] { return Shown(window); }, 20)) << NameOf(window);
        ASSERT_NO_FATAL_FAILURE(ExpectSame(NameOf(window)));
        const Object& button = *Shown(window)->Owner().FindDeep(control);
        constexpr int kTries = 10; // it may still be opening
        for (int tries = 0; tries < kTries; tries++) {
            desktop.Click(Stage::MiddleOf(button));
            if (Shows(expected, false, 2)) break;
        }
        model.Tap(button);
    }
    void ExpectLesson(const char* name) {
        const auto isThere = [] {
            auto* lesson = static_cast<ToturialWindow*>(UIManager::Instance().GetWindow(EWindow::Toturial));
            return lesson && lesson->IsMasked();
        };
        ASSERT_TRUE(model.RunUntil(isThere, 25));
        ExpectSame(name);
    }

    bool Comes(const std::function<bool()>& is) const {
        constexpr double kLook = 0.1;
        for (double left = kPatience; left > 0 && !is(); left -= kLook)
            std::this_thread::sleep_for(std::chrono::duration<double>(kLook));
        return is();
    }
    bool IsAt(const engine::Window::Area& place) const {
        return Comes([&] { return desktop.WindowPlace() == place; });
    }
    // Until the game has taken note of it. While it still opens, it may take the window back.
    void MoveWindow(const engine::Window::Area& place) {
        const WindowPlaces::Place kept{place.x, place.y, place.width, place.height};
        std::this_thread::sleep_for(
            std::chrono::seconds(1)); // as every hand needs, after the game has moved it
        ASSERT_TRUE(Comes([&] {
            if (desktop.WindowPlace() != place) desktop.MoveWindow(place);
            return WindowPlaces(home / ".local/share/lanecrest/window.json")
                       .On({{0, 0, kWidth, kScreenHeight}}) == kept;
        }));
    }

    static constexpr int kScreenHeight = 783;
    static constexpr engine::Window::Area kFirst{0, 13, kWidth, kHeight};
    Desktop desktop{kWidth, kScreenHeight};
    TempFolder home;
    Stage model{kPictures, {kWidth, kHeight}};
    StageServers servers;
    ImageData expected, seen;
};

}

TEST_F(ProgramTest, TakesANewPlayerToTheFirstLessonAndKnowsThemAgain) {
    const std::filesystem::path play = std::filesystem::path(PROJECT_FOLDER) / "play";
    const std::vector<std::string> environment{"LANECREST_BUILD=" BUILD_FOLDER};
    Start(play, environment);
    servers.StartAsNewPlayer();
    ASSERT_NO_FATAL_FAILURE(Touch(EWindow::License, "agree"));
    ASSERT_NO_FATAL_FAILURE(Touch(EWindow::Login, "guest"));
    ASSERT_NO_FATAL_FAILURE(ExpectLesson("Lesson"));
    Close();
    const std::vector<std::string> players = PlayersWithAGame();
    EXPECT_EQ(players.size(), 1u);

    Start(play, environment);
    ASSERT_NO_FATAL_FAILURE(ExpectLesson("LessonAgain"));
    Close();
    EXPECT_EQ(PlayersWithAGame(), players) << "it began anew";
}

TEST_F(ProgramTest, IsInTheMenuWhileItIsInstalledAndLeavesNothingBehind) {
    const auto files = [&] {
        std::set<std::string> found;
        for (const auto& each : std::filesystem::recursive_directory_iterator(home / ".local"))
            if (!each.is_directory()) found.insert(each.path().string());
        return found;
    };
    WriteFile(home / ".local/share/icons/hicolor/48x48/apps/other.png", "another program's");
    const std::set<std::string> before = files();
    const std::filesystem::path list = std::filesystem::path(BUILD_FOLDER) / "install_manifest.txt";
    std::filesystem::remove(list);
    std::filesystem::create_symlink("/proc/none", list); // as root's is for others: nobody can write it
    const std::string install = Concat("cmake --install '", BUILD_FOLDER, "' --prefix '",
                                       (home / ".local").string(), "' --strip >/dev/null");
    ASSERT_EQ(std::system(install.c_str()), 0);
    const std::string entry = ReadFile(home / ".local/share/applications/lanecrest.desktop").value_or("");
    std::smatch command, icon;
    ASSERT_TRUE(std::regex_search(entry, command, std::regex("\nExec=\"(.*)\"\n"))) << entry;
    ASSERT_TRUE(std::regex_search(entry, icon, std::regex("\nIcon=(.*)\n"))) << entry;
    const auto small = ReadFile(home / ".local/share/icons/hicolor/48x48/apps" / (icon.str(1) + ".png"));
    EXPECT_EQ(DecodeImage(small.value_or("")).value_or(ImageData{}).width, 48);
    std::filesystem::remove_all(home / ".local/share/lanecrest");
    Start(command.str(1));
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("Installed"));
    Close();

    std::ifstream readme(std::filesystem::path(PROJECT_FOLDER) / "README.md");
    for (std::string line; std::getline(readme, line);) {
        if (!line.starts_with("    rm ")) continue;
        EXPECT_EQ(std::system(Concat("HOME='", home.path.string(), "'; ", line).c_str()), 0) << line;
    }
    EXPECT_GT(std::filesystem::remove_all(home / ".local/share/lanecrest"), 1u) << "the progress is gone too";
    EXPECT_EQ(files(), before);
}

// Most of Europe writes 1.5 as "1,5".
TEST_F(ProgramTest, StartsWhereNumbersHaveADecimalComma) {
    const std::string make =
        Concat("mkdir '", home.path.string(), "/locale' && localedef -i de_DE -f UTF-8 '", home.path.string(),
               "/locale/de_DE.UTF-8'");
    ASSERT_EQ(std::system(make.c_str()), 0);
    StartWith(CHANGING_LANGUAGE, {"LOCPATH=" + (home / "locale").string(), "LC_ALL=de_DE.UTF-8"});
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("Comma"));
    Close();
}

TEST_F(ProgramTest, ComesBackWhereThePlayerHasPutIt) {
    constexpr engine::Window::Area kChosen{3, 50, 400, 640};
    Start();
    EXPECT_TRUE(IsAt(kFirst)) << "as large as there is room for it";
    ASSERT_NO_FATAL_FAILURE(MoveWindow(kChosen));
    desktop.MoveWindow({0, 0, kWidth, kScreenHeight}); // the window manager's full screen
    Close();
    Start();
    EXPECT_TRUE(IsAt(kChosen));
    Close();
}

TEST_F(ProgramTest, MovesItsWindowOnlyWhereThereIsNoRoomForIt) {
    Start();
    EXPECT_TRUE(IsAt(kFirst));
    ASSERT_NO_FATAL_FAILURE(MoveWindow({2, 31, kWidth - 2, kHeight}));
    desktop.SetPanel(120);
    EXPECT_TRUE(Comes([&] { return desktop.WindowPlace().height <= kScreenHeight - 120; }));
    desktop.SetPanel(0);
    EXPECT_TRUE(IsAt({2, 31, kWidth - 2, kHeight})) << "there is room again";

    constexpr engine::Window::Area kAside{-200, 50, 400, 640};
    ASSERT_NO_FATAL_FAILURE(MoveWindow(kAside));
    desktop.SetPanel(30);
    std::this_thread::sleep_for(std::chrono::seconds(3));
    EXPECT_EQ(desktop.WindowPlace(), kAside) << "it is pulled back";
    Close();
}

TEST_F(ProgramTest, CanBeSeenAsAWholeOnALowScreen) {
    const auto isAsLow = [&](int room) {
        return Comes([&] { return desktop.HasWindow() && desktop.WindowPlace().height <= room; });
    };
    desktop.SetPanel(kScreenHeight - 550);
    Start();
    EXPECT_TRUE(isAsLow(550));
    desktop.SetPanel(kScreenHeight - 500);
    EXPECT_TRUE(isAsLow(500));
    Close();
}

TEST_F(ProgramTest, FillsTheScreenAndComesBackWithoutAWindowManager) {
    constexpr unsigned long kF11 = 0xffc8;
    Start();
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    desktop.PressKey(kF11);
    EXPECT_TRUE(IsAt({0, 0, kWidth, kScreenHeight}));
    desktop.PressKey(kF11);
    EXPECT_TRUE(IsAt(kFirst));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    Close();
}

TEST_F(ProgramTest, HearsTheClickThatFetchesItsWindow) {
    Start();
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    std::this_thread::sleep_for(std::chrono::seconds(1)); // it has opened
    desktop.LookAway();
    std::this_thread::sleep_for(std::chrono::seconds(1));
    desktop.Click(Stage::MiddleOf(*Shown(EWindow::License)->Owner().FindDeep("agree")));
    EXPECT_TRUE(Shows(expected, false, 10));
    Close();
}

TEST_F(ProgramTest, LeavesTheDesktopToOthersWhileItIsMinimised) {
    Start();
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    EXPECT_FALSE(desktop.IsLocked(1)) << "under the player's eyes";
    desktop.Minimise();
    EXPECT_TRUE(desktop.IsLocked(1));
    desktop.SetPanel(30);
    std::this_thread::sleep_for(std::chrono::seconds(3));
    EXPECT_FALSE(desktop.HasWindow()) << "it jumps in front of one's work";
}

TEST_F(ProgramTest, ComesBackWhenItIsStartedAgain) {
    Start();
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    desktop.Minimise();
    ASSERT_TRUE(Comes([&] { return !desktop.HasWindow(); }));
    desktop.StopInTerminal();
    EXPECT_EQ(desktop.StartAgain(kPatience), 0);
    EXPECT_TRUE(Comes([&] { return desktop.HasWindow(); }));
    EXPECT_EQ(desktop.StartAgain(kPatience, {"LANECREST_SERVER=https://10.0.0.2:7421"}), 1);
    EXPECT_THAT(ReadFile(home / "said.txt").value_or(""), HasSubstr("Close it first"));
    desktop.CloseWindow();
    EXPECT_EQ(desktop.WaitForEnd(kPatience), 0);
}

// It was killed, say, and the machine is busy.
TEST_F(ProgramTest, StartsOnceTheFormerOneHasEnded) {
    const std::filesystem::path folder = home / ".local/share/lanecrest";
    std::filesystem::create_directories(folder);
    std::optional<FileLock> former(std::in_place, folder / "game.lock");
    Start();
    EXPECT_FALSE(desktop.WaitForEnd(1));
    former.reset();
    EXPECT_TRUE(Comes([&] { return desktop.HasWindow(); }));
}

TEST_F(ProgramTest, ReadsWhateverIsGivenAsAnAddress) {
    Start(PROGRAM, {"LANECREST_SERVER=https://" + std::string(60'000, 'x')});
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    desktop.CloseWindow();
    EXPECT_EQ(desktop.WaitForEnd(kPatience), 0);
}

TEST_F(ProgramTest, TellsThatNothingCanBeSaved) {
    WriteFile(home / ".local", "in the way");
    Start(PROGRAM, {"TMPDIR=" + home.path.string()});
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    UIManager::Instance().ShowCommonPopupOK(
        "", LocalizeKey::Format("folder_lost", (home / ".local/share/lanecrest").string()),
        LocalizeKey::ok());
    ASSERT_NO_FATAL_FAILURE(ExpectSame("FolderLost"));
    desktop.CloseWindow();
    EXPECT_EQ(desktop.WaitForEnd(kPatience), 0);
}

TEST_F(ProgramTest, EndsThoughTheSoundServerHangs) {
    StartWith(HANGING_SOUND, {});
    servers.StartAsNewPlayer();
    ASSERT_TRUE(model.RunUntil([] { return Shown(EWindow::License); }, 20));
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    Close();
}

// Other threads store what a friend's server sends, and load pictures and letters.
TEST_F(ProgramTest, EndsWellInTheMiddleOfADownload) {
    ChangedPackage package;
    std::filesystem::copy(Assets::PackageFolder() / "fonts", package / "fonts");
    for (const char* part : {"fonts", "Json"})
        for (const auto& file : std::filesystem::directory_iterator(package / part))
            std::ofstream(file.path(), std::ios::app) << '\n'; // games fetch it
    server::Listener listener({.folder = home / "friend", .package = package.path}, {});
    const std::jthread serving([&] { listener.Run(); });
    const auto stop = [](server::Listener* running) { running->Stop(); };
    const std::unique_ptr<server::Listener, decltype(stop)> stopping(&listener);

    const std::filesystem::path data = home / ".local/share/lanecrest", kept = data / "servers";
    WriteFile(data / "settings.json", R"({"ints":{"license_agree":1,"login_type":1}})");
    for (const bool isTerminalClosed : {false, true}) {
        std::filesystem::remove_all(kept);
        Start(PROGRAM, {"LANECREST_SERVER=" + listener.Address()});
        EXPECT_TRUE(Comes([&] { return std::filesystem::exists(kept); }));
        if (isTerminalClosed)
            desktop.CloseTerminal();
        else
            desktop.CloseWindow();
        EXPECT_EQ(desktop.WaitForEnd(kPatience), 0);
        ExpectNoError();
    }
}
