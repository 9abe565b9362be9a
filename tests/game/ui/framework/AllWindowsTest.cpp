// Opens every window with the layouts of the game.
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/lobby/OfflineStart.h"
#include "game/ui/framework/UIManager.h"
#include "tests/engine/base/TempFolder.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

namespace {
const std::filesystem::path kPackage = Assets::PackageFolder(); // before any test changes it
}

TEST(AllWindows, OpenAndCloseWithoutAFault) {
    TempFolder folder;
    const std::filesystem::path writableBefore = Assets::WritableFolder();
    Assets::SetFolders(kPackage, folder.path);
    auto game = std::make_unique<SampleGame>();
    Layout::TakeProblems();
    std::vector<std::string> errors;
    SetLogSink([&](LogLevel level, const std::string& line) {
        if (level == LogLevel::Error) errors.push_back(line);
    });
    auto frames = [](int count) {
        while (count--) World::RunFrame(0.1f, false);
    };
    UIManager& ui = UIManager::Instance();
    std::string absent;
    int absentCount = 0;
    for (int i = 0; i < kWindowCount; i++) {
        auto id = EWindow(i);
        const Windows::Kind& kind = Windows::KindOf(id);
        if (!kind.type) absent += Concat(absentCount++ ? ", " : "", NameOf(id), " ", i);
        if (!kind.type || !GetString(id)) continue;
        SCOPED_TRACE(NameOf(id));
        WindowBase* window = ui.ShowSample(id);
        if (!window) {
            ADD_FAILURE() << "has no layout";
            continue;
        }
        EXPECT_THAT(Windows::MissingParts(*window), testing::IsEmpty());
        frames(20);
        EXPECT_TRUE(window->IsInteractable()) << "it never finished entering";
        window->Close();
        frames(20);
        EXPECT_FALSE(window->IsShown());
        EXPECT_THAT(std::exchange(errors, {}), testing::IsEmpty());
    }
    SetLogSink({});
    World::Quit();
    game.reset();
    Assets::SetFolders({}, writableBefore);
    if (absentCount) std::printf("%d windows are not there yet: %s\n", absentCount, absent.c_str());
}

TEST(AllWindows, HaveAThemeWithoutMistakes) {
    Layout::TakeProblems();
    for (const char* page : {"Look/Controls", "Look/Popup"})
        EXPECT_TRUE(Instantiate(page, &Canvas::Main().Owner())) << page;
    World::RunFrame(0.1f, false);
    EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
    World::Quit();
}
