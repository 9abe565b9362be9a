// Opens every window with the layouts of the game.
#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/data/GameResManager.h"
#include "game/makers/services/TestStore.h"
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

float AlphaOf(const Graphic& graphic) {
    float alpha = graphic.color.a;
    for (const Object* at = &graphic.Owner(); at; at = at->Parent())
        if (at->rect && at->rect->group) alpha *= at->rect->group->alpha;
    return alpha;
}

bool IsSolidAt(const Image& image, Vec3 place) {
    const RectTransform& rect = image.GetRect();
    if (!rect.Contains(place)) return false;
    const float alpha = AlphaOf(image);
    for (const Object* at = &image.Owner(); at; at = at->Parent()) {
        if (at->rect && at->rect->mask && !at->rect->Contains(place)) return false;
    }
    if (alpha < 0.9f || image.SpriteName().empty()) return alpha >= 0.9f;
    const Assets::Sprite& sprite = Assets::FindSprite(image.SpriteName());
    static std::map<std::string, ImageData> pictures;
    if (!pictures.contains(sprite.image)) pictures[sprite.image] = Assets::LoadImage(sprite.image);
    const ImageData& picture = pictures[sprite.image];
    const Vec2 point = image.Owner().ToLocal(place).XY() - rect.LocalRect().Min();
    const bool stretches = sprite.slice.left > 0 || sprite.slice.top > 0; // between its edges, which are thin
    const Vec2 part =
        stretches ? Vec2{0.5f, 0.5f} : Vec2{point.x / rect.Size().x, 1 - point.y / rect.Size().y};
    const int x = int((sprite.uv.x + part.x * sprite.uv.width) * float(picture.width));
    const int y = int((sprite.uv.y + part.y * sprite.uv.height) * float(picture.height));
    const std::size_t pixel = (std::size_t(y) * std::size_t(picture.width) + std::size_t(x)) * 4 + 3;
    return pixel < picture.pixels.size() && picture.pixels[pixel] > 230;
}

// The texts whose middle lies under something solid that is drawn after them, and doesn't strike them out. A
// list may scroll them from under what floats above it.
std::vector<std::string> Covered(const Object& shown) {
    std::vector<std::string> texts;
    const std::vector<Graphic*> all = shown.AllInChildren<Graphic>(false);
    for (std::size_t i = 0; i < all.size(); i++) {
        auto* text = dynamic_cast<engine::Text*>(all[i]);
        if (!text || text->Shown().empty() || AlphaOf(*text) < 0.5f) continue;
        const Vec2 middle = text->DrawnArea().Center();
        const Vec3 place = text->Owner().ToWorld({middle.x, middle.y, 0});
        const auto* list = text->Owner().GetInParents<ScrollView>();
        for (std::size_t j = i + 1; j < all.size(); j++)
            if (auto* image = dynamic_cast<Image*>(all[j]);
                image && image->Owner().Parent() != &text->Owner() &&
                (!list || image->Owner().GetInParents<ScrollView>() == list) && IsSolidAt(*image, place)) {
                texts.push_back(
                    Concat(text->Owner().name, ": ", text->Shown(), " lies under ", image->Owner().name));
                break;
            }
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
        frames(20);
        EXPECT_TRUE(window->IsInteractable()) << "it never finished entering";
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            frames(1);
            EXPECT_THAT(TooLong(window->Owner()), testing::IsEmpty()) << language;
            for (int tries = 0; tries < 4 && !Covered(window->Owner()).empty(); tries++)
                frames(7); // something may just fly past
            EXPECT_THAT(Covered(window->Owner()), testing::IsEmpty()) << language;
        }
        for (bool again : {true, false}) {
            window->Close();
            frames(20);
            EXPECT_FALSE(window->IsShown());
            if (!again) break;
            EXPECT_EQ(ui.ShowSample(id), window);
            frames(20);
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
        World::RunFrame(0.1f, false);
        EXPECT_THAT(TooLong(*shown), testing::IsEmpty()) << page;
    }
    EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
    World::Quit();
}
