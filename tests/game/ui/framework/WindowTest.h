// The real interface, with windows of a few words in place of three of the game's.
#pragma once
#include "engine/base/TempFolder.h"
#include "engine/platform/Input.h"
#include "engine/scene/World.h"
#include "game/ui/framework/UIManager.h"

#include <gmock/gmock.h>

namespace game {

// What the test windows went through: "+A" begins to enter, "A!" is there, "-A" leaves, "A." is gone.
extern std::string story;
extern std::function<void(WindowBase&)> reaction; // of the next test window that enters

class WindowTest : public testing::Test {
protected:
    static constexpr EWindow kA = EWindow::Login, kB = EWindow::Rank, kC = EWindow::Rate;

    WindowTest();
    ~WindowTest() override;

    void Frames(int count, float seconds = 0.02f);
    std::string Story(); // after some frames
    static ShowOption Text(std::string text) { return ShowOption::Data(std::move(text)); }
    engine::Object* Find(const char* name) { return ui->Owner().FindDeep(name); }
    void Click(const char* widget); // with a finger

    std::map<EWindow, Windows::Kind> former; // of the windows that test windows stand in for
    engine::TempFolder folder;               // of the settings
    std::vector<std::string> loaded;         // layouts of windows
    UIManager* ui = nullptr;
    engine::Connection opened, closed;
    int opens = 0, closes = 0;
};

}
