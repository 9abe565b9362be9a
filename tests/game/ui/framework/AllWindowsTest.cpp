// Opens every window with the layouts of the game.
#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/UIManager.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

namespace {
const std::filesystem::path kPackage = Assets::PackageFolder(); // before any test changes it

// The texts that stand over the edge of their place.
std::vector<std::string> TooLong(const Object& shown) {
    std::vector<std::string> texts;
    for (engine::Text* text : shown.AllInChildren<Text>()) {
        const Vec2 room = text->Owner().rect->Size();
        const Rect taken = text->Layout().Bounds();
        if ((room.x > 0 && taken.width > room.x + 1) || (room.y > 0 && taken.height > room.y + 1))
            texts.push_back(Concat(text->Owner().name, ": ", text->Shown()));
    }
    return texts;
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
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            frames(1);
            EXPECT_THAT(TooLong(window->Owner()), testing::IsEmpty()) << language;
        }
        for (bool again : {true, false}) {
            window->Close();
            frames(20);
            EXPECT_FALSE(window->IsShown());
            if (!again) break;
            EXPECT_EQ(ui.ShowSample(id), window);
            frames(20);
        }
        EXPECT_THAT(std::exchange(errors, {}), testing::IsEmpty());
    }
    SetLogSink({});
    World::Quit();
    Localization::Clear();
    game.reset();
    Assets::SetFolders({}, writableBefore);
    if (absentCount) std::printf("%d windows are not there yet: %s\n", absentCount, absent.c_str());
}

TEST(AllWindows, HaveAThemeWithoutMistakes) {
    Layout::TakeProblems();
    for (const char* page : {"Look/Controls", "Look/Pieces", "Look/Popup", "Look/Long"}) {
        Object* shown = Instantiate(page, &Canvas::Main().Owner());
        ASSERT_TRUE(shown) << page;
        World::RunFrame(0.1f, false);
        EXPECT_THAT(TooLong(*shown), testing::IsEmpty()) << page;
    }
    EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
    World::Quit();
}
