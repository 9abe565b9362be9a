/*
 * Runs the real program on a hidden desktop and compares its pictures with those of a model game
 * inside the test's own process. A test starts the program, leads the model to the same page and
 * waits until both look alike. Close then wants exit status 0, a silent terminal and a log. The
 * home folder is new for each test, so a second start within one test finds what the first has
 * saved.
 */
#include "tests/app/ProgramTest.h"

#include "engine/base/FileLock.h"
#include "engine/base/Log.h"
#include "game/core/util/LocalizeKey.h"
#include "server/net/Listener.h"
#include "server/rules/Belongings.h"
#include "server/store/Database.h"
#include "tools/stage/ChangedPackage.h"

#include <fstream>
#include <regex>
#include <set>

using namespace engine;
using namespace game;
using testing::HasSubstr;

const std::filesystem::path kProject = PROJECT_FOLDER;

// ---- the first start

// The names that they were given. Sparring partners speak no language.
static std::vector<std::string> PlayersWithAGame(const std::filesystem::path& data) {
    server::Database database(data / "server/server.db");
    return database.Texts(
        "SELECT record ->> 'name' FROM state WHERE topic = ? AND record ->> 'language' != ''",
        {server::Profile::kTopic});
}

TEST_F(ProgramTest, TakesANewPlayerToTheFirstLessonAndKnowsThemAgain) {
    const std::filesystem::path play = kProject / "play";
    const std::vector<std::string> environment{"LANECREST_BUILD=" BUILD_FOLDER};
    Start(play, environment);
    // This sets up the model only; the program is at its first start because its home is still
    // empty.
    servers.StartAsNewPlayer();
    // A failed ASSERT in a helper leaves just that helper. The macro ends the test too, before it
    // touches a page that never came.
    ASSERT_NO_FATAL_FAILURE(Touch(EWindow::License, "agree"));
    ASSERT_NO_FATAL_FAILURE(Touch(EWindow::Login, "guest"));
    ASSERT_NO_FATAL_FAILURE(ExpectLesson("Lesson"));
    Close();
    const std::vector<std::string> players = PlayersWithAGame(data);
    EXPECT_EQ(players.size(), 1u);

    // The same home as before, while the model simply stays at its lesson. If the program took the
    // player for a new one, it would show the licence and the pictures would differ.
    Start(play, environment);
    ASSERT_NO_FATAL_FAILURE(ExpectLesson("LessonAgain"));
    Close();
    EXPECT_EQ(PlayersWithAGame(data), players) << "it began anew";
}

// In the folder of a user who has other programs, too.
class InstalledProgramTest : public ProgramTest {
protected:
    void SetUp() override {
        WriteFile(local / "share/icons/hicolor/48x48/apps/other.png", "another program's");
        before = Files();
        // The list of the last installation, as if root had made it: nobody else can write it.
        const std::filesystem::path list = std::filesystem::path(BUILD_FOLDER) / "install_manifest.txt";
        // Removes the link of an earlier run, as create_symlink fails where something exists.
        // Nothing can be created in /proc, even by root, so the installation must succeed without
        // writing its list.
        std::filesystem::remove(list);
        std::filesystem::create_symlink("/proc/none", list);
        const std::string install =
            Concat("cmake --install '", BUILD_FOLDER, "' --prefix '", local.string(), "' --strip >/dev/null");
        ASSERT_EQ(std::system(install.c_str()), 0);
    }
    // Folders are left out, so empty ones that stay behind don't count as a difference.
    std::set<std::string> Files() const {
        std::set<std::string> files;
        for (const auto& each : std::filesystem::recursive_directory_iterator(local))
            if (!each.is_directory()) files.insert(each.path().string());
        return files;
    }
    // As the README tells players to.
    void Remove() const {
        std::ifstream readme(kProject / "README.md");
        for (std::string line; std::getline(readme, line);) {
            if (!line.starts_with("    rm ")) continue;
            // HOME is set in a command of its own, so that a ~ or $HOME in the line already means
            // the test's home when the shell expands it, not that of whoever runs the test.
            const std::string remove = Concat("HOME='", home.path.string(), "'; ", line);
            EXPECT_EQ(std::system(remove.c_str()), 0) << line;
        }
    }

    const std::filesystem::path local = home / ".local";
    std::set<std::string> before; // the installation
};

TEST_F(InstalledProgramTest, IsInTheMenuAndLeavesNothingBehind) {
    const std::string entry = ReadFile(local / "share/applications/lanecrest.desktop").value_or("");
    std::smatch command, icon;
    // The group leaves out the quotes around the path, since Start takes a bare one. A missing
    // entry was read as "" and fails here.
    ASSERT_TRUE(std::regex_search(entry, command, std::regex("\nExec=\"(.*)\"\n"))) << entry;
    ASSERT_TRUE(std::regex_search(entry, icon, std::regex("\nIcon=(.*)\n"))) << entry;
    const auto small = ReadFile(local / "share/icons/hicolor/48x48/apps" / (icon.str(1) + ".png"));
    EXPECT_EQ(DecodeImage(small.value_or("")).value_or(ImageData{}).width, 48);
    std::filesystem::remove_all(data);
    Start(command.str(1));
    ASSERT_NO_FATAL_FAILURE(ExpectLicense("Installed"));
    Close();

    Remove();
    // remove_all counts the folder itself, so more than 1 means that something in it has outlived
    // Remove. It must go before the files are compared, as it lies inside `local`.
    EXPECT_GT(std::filesystem::remove_all(data), 1u) << "the progress is gone too";
    EXPECT_EQ(Files(), before);
}

// Most of Europe writes 1.5 as "1,5".
TEST_F(ProgramTest, StartsWhereNumbersHaveADecimalComma) {
    const std::filesystem::path languages = home / "locale";
    std::filesystem::create_directory(languages);
    // Built into the test's own folder, to which LOCPATH points, so the machine needn't have this
    // language installed.
    const std::string make = Concat("localedef -i de_DE -f UTF-8 '", languages.string(), "/de_DE.UTF-8'");
    ASSERT_EQ(std::system(make.c_str()), 0);
    // The library calls setlocale with "", which takes the language from LC_ALL. A C function such
    // as strtod would then read "1.5" as 1.
    StartWith(CHANGING_LANGUAGE, {"LOCPATH=" + languages.string(), "LC_ALL=de_DE.UTF-8"});
    ASSERT_NO_FATAL_FAILURE(ExpectLicense("Comma"));
    Close();
}

// ---- its window

TEST_F(ProgramTest, ComesBackWhereThePlayerHasPutIt) {
    constexpr Area kChosen{3, 50, 400, 640};
    Start();
    EXPECT_TRUE(IsAt(kFirst)) << "as large as there is room for it";
    ASSERT_NO_FATAL_FAILURE(MoveWindow(kChosen));
    // Straight through the desktop: the fixture's MoveWindow would wait until the game had saved
    // this place, and it must not replace kChosen.
    desktop.MoveWindow({0, 0, kWidth, kScreenHeight}); // the window manager's full screen
    Close();
    Start();
    EXPECT_TRUE(IsAt(kChosen));
    Close();
}

TEST_F(ProgramTest, MovesItsWindowOnlyWhereThereIsNoRoomForIt) {
    Start();
    EXPECT_TRUE(IsAt(kFirst));
    constexpr Area kChosen{2, 31, kWidth - 2, kHeight};
    constexpr int kHighPanel = 120;
    ASSERT_NO_FATAL_FAILURE(MoveWindow(kChosen));
    // 783 - 120 leaves 663, less than the window's 720, so it has to shrink.
    desktop.SetPanel(kHighPanel);
    EXPECT_TRUE(Comes([&] { return desktop.WindowPlace().height <= kScreenHeight - kHighPanel; }));
    desktop.SetPanel(0);
    EXPECT_TRUE(IsAt(kChosen)) << "there is room again";

    // Half of its width is off the screen by choice. A panel of 30 still leaves 753 for a height
    // of 640, so there is no reason to move it.
    constexpr Area kAside{-200, 50, 400, 640};
    ASSERT_NO_FATAL_FAILURE(MoveWindow(kAside));
    desktop.SetPanel(30);
    // That nothing happens can't be waited for, so the game gets a fixed time in which it could go
    // wrong.
    Wait(3);
    EXPECT_EQ(desktop.WindowPlace(), kAside) << "it is pulled back";
    Close();
}

TEST_F(ProgramTest, CanBeSeenAsAWholeOnALowScreen) {
    // The panel takes the rest: 233 for a room of 550, then 283 for 500, while the game is
    // running.
    const auto leaveRoomOf = [&](int height) { desktop.SetPanel(kScreenHeight - height); };
    // HasWindow comes first because the window may not have opened yet.
    const auto isAsLowAs = [&](int height) {
        return Comes([&] { return desktop.HasWindow() && desktop.WindowPlace().height <= height; });
    };
    leaveRoomOf(550);
    Start();
    EXPECT_TRUE(isAsLowAs(550));
    leaveRoomOf(500);
    EXPECT_TRUE(isAsLowAs(500));
    Close();
}

TEST_F(ProgramTest, FillsTheScreenAndComesBackWithoutAWindowManager) {
    constexpr unsigned long kF11 = 0xffc8;
    Start();
    ASSERT_NO_FATAL_FAILURE(ExpectLicense());
    desktop.PressKey(kF11);
    EXPECT_TRUE(IsAt({0, 0, kWidth, kScreenHeight}));
    desktop.PressKey(kF11);
    EXPECT_TRUE(IsAt(kFirst));
    // The model has not moved on, so this shows that the page has survived both changes of size.
    ASSERT_NO_FATAL_FAILURE(ExpectSame("License"));
    Close();
}

TEST_F(ProgramTest, HearsTheClickThatFetchesItsWindow) {
    Start();
    ASSERT_NO_FATAL_FAILURE(ExpectLicense());
    Wait(1); // it has opened
    desktop.LookAway();
    Wait(1);
    desktop.Click(Stage::MiddleOf(PartOf(EWindow::License, "agree")));
    // `expected` still holds the licence page from ExpectLicense. Any clearly different picture
    // within ten seconds shows that the click has also reached the button.
    EXPECT_TRUE(ComesToShow(expected, false, 10));
    Close();
}

TEST_F(ProgramTest, LeavesTheDesktopToOthersWhileItIsMinimised) {
    Start();
    ASSERT_NO_FATAL_FAILURE(ExpectLicense());
    EXPECT_FALSE(desktop.IsLocked(1)) << "under the player's eyes";
    desktop.Minimise();
    EXPECT_TRUE(desktop.IsLocked(1));
    // A change of room makes a visible window adapt; a minimised one must stay away.
    desktop.SetPanel(30);
    Wait(3);
    EXPECT_FALSE(desktop.HasWindow()) << "it jumps in front of one's work";
}

TEST_F(ProgramTest, ComesBackWhenItIsStartedAgain) {
    Start();
    ASSERT_NO_FATAL_FAILURE(ExpectLicense());
    desktop.Minimise();
    ASSERT_TRUE(Comes([&] { return !desktop.HasWindow(); }));
    desktop.StopInTerminal();
    EXPECT_EQ(desktop.StartAgain(kPatience), 0);
    EXPECT_TRUE(Comes([&] { return desktop.HasWindow(); }));

    // With another server, it can't be the same game.
    EXPECT_EQ(desktop.StartAgain(kPatience, {"LANECREST_SERVER=https://10.0.0.2:7421"}), 1);
    // The refusal stands in said.txt, which Close would take for an error.
    EXPECT_THAT(ReadFile(home / "said.txt").value_or(""), HasSubstr("Close it first"));
    CloseThoughItSaidSomething();
}

// ---- when something is in its way

// It was killed, say, and the machine is busy.
TEST_F(ProgramTest, StartsOnceTheFormerOneHasEnded) {
    std::filesystem::create_directories(data);
    // In an optional, so that reset can give the lock back in the middle of the test. The folder
    // has to exist before the lock file.
    std::optional<FileLock> former(std::in_place, data / "game.lock");
    Start();
    // It has to wait for the lock, neither giving up nor ending.
    EXPECT_FALSE(desktop.WaitForEnd(1));
    former.reset();
    EXPECT_TRUE(Comes([&] { return desktop.HasWindow(); }));
}

TEST_F(ProgramTest, ReadsWhateverIsGivenAsAnAddress) {
    Start(PROGRAM, {"LANECREST_SERVER=https://" + std::string(60'000, 'x')});
    ASSERT_NO_FATAL_FAILURE(ExpectLicense());
    CloseThoughItSaidSomething();
}

TEST_F(ProgramTest, TellsThatNothingCanBeSaved) {
    // A file where a folder is needed: nothing below .local can be created, the log included, so
    // ExpectNoError could not pass here.
    WriteFile(home / ".local", "in the way");
    Start(PROGRAM, {"TMPDIR=" + home.path.string()});
    // Not ExpectLicense, because the program already has its message in front. The model has to
    // show the same one before the pictures can match.
    ASSERT_NO_FATAL_FAILURE(LetModelShowLicense());
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Format("folder_lost", data.string()),
                                            LocalizeKey::ok());
    ASSERT_NO_FATAL_FAILURE(ExpectSame("FolderLost"));
    CloseThoughItSaidSomething();
}

TEST_F(ProgramTest, EndsThoughTheSoundServerHangs) {
    // The library's SDL_CloseAudioDevice never returns, yet the program must end with status 0
    // within kPatience.
    StartWith(HANGING_SOUND);
    ASSERT_NO_FATAL_FAILURE(ExpectLicense());
    Close();
}

// Other threads store what a friend's server sends, and load pictures and letters.
TEST_F(ProgramTest, EndsWellInTheMiddleOfADownload) {
    ChangedPackage package;
    std::filesystem::copy(Assets::PackageFolder() / "fonts", package / "fonts");
    // A newline at the end makes each file differ from the game's own, and JSON stays valid with
    // it.
    for (const char* part : {"fonts", "Json"})
        for (const auto& file : std::filesystem::directory_iterator(package / part))
            std::ofstream(file.path(), std::ios::app) << '\n'; // games fetch it
    server::Listener listener({.folder = home / "friend", .package = package.path}, {});
    const std::jthread serving([&] { listener.Run(); });
    const auto stop = [](server::Listener* running) { running->Stop(); };
    // Declared last, so destroyed first: it stops the listener, then `serving` can join, and only
    // then does the listener go. In another order the join would wait for a Run that never ends.
    const std::unique_ptr<server::Listener, decltype(stop)> stopping(&listener);

    const std::filesystem::path kept = data / "servers"; // what they send
    WriteFile(data / "settings.json", R"({"ints":{"license_agree":1,"login_type":1}})");
    for (const bool isTerminalClosed : {false, true}) {
        // Otherwise the folder of the first round would pass for a download that has begun in the
        // second.
        std::filesystem::remove_all(kept);
        Start(PROGRAM, {"LANECREST_SERVER=" + listener.Address()});
        EXPECT_TRUE(Comes([&] { return std::filesystem::exists(kept); }));
        if (isTerminalClosed)
            desktop.CloseTerminal();
        else
            desktop.CloseWindow();
        EXPECT_EQ(desktop.WaitForEnd(kPatience), 0);
        // Not Close, which would ask the window to close in both rounds.
        ExpectNoError();
    }
}
