// The program as players start it: window, main loop and its own server, on a display that nobody sees.
// Beside it, another game goes the same way without a window: the model, which shows what should be seen, and
// where to touch it.
#pragma once
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/platform/WindowPlaces.h"
#include "game/play/battle/ToturialWindow.h"
#include "game/ui/framework/UIManager.h"
#include "tests/app/Desktop.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"

#include <gmock/gmock.h>
#include <thread>

class ProgramTest : public testing::Test {
protected:
    using Area = engine::Window::Area;
    using EWindow = game::EWindow;

    static constexpr int kWidth = 405, kHeight = 720; // little more than the least that a player can give it
    static constexpr int kScreenHeight = 783;
    static constexpr Area kFirst{0, 13, kWidth, kHeight}; // where the window opens
    static constexpr double kPatience = 60;               // seconds, for a machine with much else to do
    static inline const std::filesystem::path kPictures =
        PICTURES_FOLDER; // of what was expected, and was there

    // ---- start and end

    void Start(const std::filesystem::path& program = PROGRAM,
               const std::vector<std::string>& environment = {}) {
        desktop.Start(program, home.path, home / "said.txt", environment);
    }
    // With a library whose functions take the place of the system's.
    void StartWith(const std::filesystem::path& library, std::vector<std::string> environment = {}) {
        const std::string name = library.filename().string(), folder = library.parent_path().string();
        environment.insert(environment.end(),
                           {"LD_PRELOAD=" + name, "LD_LIBRARY_PATH=" + folder, // the name can't have spaces
                            "ASAN_OPTIONS=verify_asan_link_order=0",
                            "DBUS_SESSION_BUS_ADDRESS=disabled:"}); // or one is started with it, too
        Start(PROGRAM, environment);
    }
    void CloseThoughItSaidSomething() {
        desktop.CloseWindow();
        EXPECT_EQ(desktop.WaitForEnd(kPatience), 0);
    }
    void Close() {
        CloseThoughItSaidSomething();
        ExpectNoError();
    }
    // The terminal tells errors only; the log has the rest, from the start on.
    void ExpectNoError() const {
        EXPECT_EQ(engine::ReadFile(home / "said.txt"), "");
        EXPECT_THAT(engine::ReadFile(data / "log.txt").value_or(""), testing::HasSubstr(" graphics: "));
    }

    // ---- what it shows

    // Waits until it shows the same as the model.
    void ExpectSame(const char* name) {
        model.Run(1);
        expected = model.Picture();
        const bool isSame = ComesToShow(expected, true, kPatience);
        KeepPicture(std::string(name) + "-expected", expected);
        if (!seen.IsEmpty()) KeepPicture(name, seen);
        ASSERT_TRUE(isSame) << name << " isn't there; see " << kPictures;
    }
    // The first page that a new player sees.
    void ExpectLicense(const char* name = "License") {
        ASSERT_NO_FATAL_FAILURE(LetModelShowLicense());
        ExpectSame(name);
    }
    void LetModelShowLicense() {
        servers.StartAsNewPlayer();
        ASSERT_TRUE(model.RunUntil([] { return FrontWindow(EWindow::License); }, 20));
    }
    void ExpectLesson(const char* name) {
        const auto isThere = [] {
            auto* window = game::UIManager::Instance().GetWindow(EWindow::Toturial);
            const auto* lesson = static_cast<game::ToturialWindow*>(window);
            return lesson && lesson->IsMasked();
        };
        ASSERT_TRUE(model.RunUntil(isThere, 25));
        ExpectSame(name);
    }
    // Touches a control in both games, once the window with it is there.
    void Touch(EWindow window, const char* control) {
        ASSERT_TRUE(model.RunUntil([&] { return FrontWindow(window); }, 20)) << NameOf(window);
        ASSERT_NO_FATAL_FAILURE(ExpectSame(NameOf(window)));
        const engine::Object& button = PartOf(window, control);
        constexpr int kTries = 10; // it may still be opening
        for (int tries = 0; tries < kTries; tries++) {
            desktop.Click(Stage::MiddleOf(button));
            if (ComesToShow(expected, false, 2)) break;
        }
        model.Tap(button);
    }
    // Whether it shows this within some seconds; or something else, when `isAlike` is false.
    bool ComesToShow(const engine::ImageData& picture, bool isAlike, double seconds) {
        constexpr double kAlike = 0.1; // other places are more than 0.2 away
        constexpr double kBetweenLooks = 0.2;
        for (; seconds > 0; seconds -= kBetweenLooks) {
            seen = desktop.Picture();
            if ((Difference(picture, seen) < kAlike) == isAlike) return true;
            Wait(kBetweenLooks);
        }
        return false;
    }

    // ---- where its window is

    bool IsAt(const Area& place) const {
        return Comes([&] { return desktop.WindowPlace() == place; });
    }
    // Until the game has taken note of it. While it still opens, it may take the window back.
    void MoveWindow(const Area& place) {
        const engine::WindowPlaces::Place wanted{place.x, place.y, place.width, place.height};
        const engine::WindowPlaces::Screens screens{{0, 0, kWidth, kScreenHeight}};
        Wait(1); // as every hand needs, after the game has moved it
        ASSERT_TRUE(Comes([&] {
            if (desktop.WindowPlace() != place) desktop.MoveWindow(place);
            return engine::WindowPlaces(data / "window.json").On(screens) == wanted;
        }));
    }

    static void Wait(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }
    static bool Comes(const std::function<bool()>& isThere) {
        constexpr double kBetweenLooks = 0.1;
        for (double left = kPatience; left > 0 && !isThere(); left -= kBetweenLooks) Wait(kBetweenLooks);
        return isThere();
    }

    Desktop desktop{kWidth, kScreenHeight};
    const engine::TempFolder home;                                      // of the program's user
    const std::filesystem::path data = home / ".local/share/lanecrest"; // of the program there
    Stage model{kPictures, {kWidth, kHeight}};
    StageServers servers; // of the model
    engine::ImageData expected, seen;

private:
    // How far apart two pictures are, from 0 to 1, where only what is large counts.
    static double Difference(const engine::ImageData& one, const engine::ImageData& other) {
        constexpr int kColumns = 9, kRows = 16;
        if (one.IsEmpty() || one.width != other.width || one.height != other.height) return 1;
        std::array<std::array<double, 3>, kColumns * kRows> cells{}; // sums of red, green and blue
        for (int y = 0; y < one.height; y++)
            for (int x = 0; x < one.width; x++) {
                const int cell = y * kRows / one.height * kColumns + x * kColumns / one.width;
                const std::size_t pixel = (std::size_t(y) * std::size_t(one.width) + std::size_t(x)) * 4;
                for (std::size_t part = 0; part < 3; part++)
                    cells[std::size_t(cell)][part] +=
                        double(one.pixels[pixel + part]) - double(other.pixels[pixel + part]);
            }
        double all = 0;
        for (const auto& cell : cells)
            for (const double sum : cell) all += std::abs(sum);
        return all / (255.0 * 3 * one.width * one.height);
    }
    static void KeepPicture(const std::string& name, const engine::ImageData& picture) {
        engine::WriteFile(kPictures / (name + ".png"), engine::EncodePng(picture));
    }
};
