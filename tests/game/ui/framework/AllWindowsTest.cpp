// Opens every window with the layouts of the game.
#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/data/GameResManager.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/LayoutRules.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

namespace {
const std::filesystem::path kPackage = Assets::PackageFolder(); // before any test changes it

void Frames(int count) {
    while (count--) World::RunFrame(0.1f, false);
}

// Of what stays on the screen: something may just fly past.
Faults LastingFaults() {
    Faults faults = LayoutFaults();
    for (int tries = 0; tries < 4 && !faults.empty(); tries++) {
        Frames(7);
        faults = LayoutFaults();
    }
    return faults;
}
}

TEST(AllWindows, OpenAndCloseWithoutAFault) {
    TempFolder folder;
    const std::filesystem::path writableBefore = Assets::WritableFolder();
    Assets::SetFolders(kPackage, folder.path);
    Settings::Open(folder / "settings.json");
    auto game = std::make_unique<SampleGame>();
    Module<GameResManager>::Instance()->LoadLocalizationTxt();
    Layout::TakeProblems();
    std::vector<std::string> errors;
    SetLogSink([&](LogLevel level, const std::string& line) {
        if (level == LogLevel::Error) errors.push_back(line);
    });
    UIManager& ui = UIManager::Instance();
    for (int i = 0; i < kWindowCount; i++) {
        auto id = EWindow(i);
        const Windows::Kind& kind = Windows::KindOf(id);
        SCOPED_TRACE(NameOf(id));
        EXPECT_TRUE(kind.type) << "has no class";
        if (!kind.type || !GetString(id)) continue;
        if (id == EWindow::GiftBag) TestStore::Use(); // most of its pages need one
        WindowBase* window = ui.ShowSample(id);
        if (!window) {
            ADD_FAILURE() << "has no layout";
            continue;
        }
        EXPECT_THAT(Windows::MissingParts(*window), testing::IsEmpty());
        Frames(20);
        EXPECT_TRUE(window->IsInteractable()) << "it never finished entering";
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            ui.ClearAll(); // what the last one has opened
            window = ui.ShowSample(id);
            ASSERT_TRUE(window);
            Frames(20);
            for (const Vec2 size : {Vec2{1920, 1080}, {480, 640}, {360, 800}, {1080, 1920}}) {
                Screen::SetSize(int(size.x), int(size.y));
                Frames(1);
                EXPECT_THAT(LastingFaults(), testing::IsEmpty())
                    << language << ", " << size.x << " by " << size.y;
            }
        }
        for (bool again : {true, false}) {
            window->Close();
            Frames(20);
            EXPECT_FALSE(window->IsShown());
            if (!again) break;
            EXPECT_EQ(ui.ShowSample(id), window);
            Frames(20);
        }
        TestStore::End();
        EXPECT_THAT(std::exchange(errors, {}), testing::IsEmpty());
    }
    SetLogSink({});
    World::Quit();
    Localization::Clear();
    game.reset();
    Assets::SetFolders({}, writableBefore);
}

TEST(AllWindows, HaveAThemeWithoutMistakes) {
    Layout::TakeProblems();
    for (const char* page : {"Look/Controls", "Look/Pieces", "Look/Popup", "Look/Long"}) {
        Object* shown = Instantiate(page, &Canvas::Main().Owner());
        ASSERT_TRUE(shown) << page;
        Frames(1);
        EXPECT_THAT(CutOff(LookAtScreen()), testing::IsEmpty()) << page;
        Destroy(*shown);
    }
    EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
    World::Quit();
}
