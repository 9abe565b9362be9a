// Opens every window of the game without a display, one after another, and puts their pictures on one sheet.
#include "engine/assets/ImageFile.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"
#include "engine/text/GlyphAtlas.h"
#include "game/core/boot/Module.h"
#include "game/core/services/MoPubAdManager.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/resources/GameResManager.h"
#include "game/data/tables/GameDataHub.h"
#include "game/ui/framework/UIManager.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    "usage: tools/windows OUT.png [--language English] [--only CommonPopup]\n"
    "Draws all windows on one sheet, or one of them in full size. Names those that aren't there yet.\n";

void Run(float seconds, bool draw) {
    constexpr float kStep = 1 / 60.f;
    for (int left = std::max(1, int(seconds / kStep)); left > 0; left--) {
        Input::NextFrame();
        World::RunFrame(kStep, draw && left == 1);
    }
}

struct Picture {
    std::string name;
    ImageData image;
};

Picture Take(const std::string& name) {
    Run(1.2f, true);
    Picture picture{name, Screen::Picture()->Read()};
    UIManager::Instance().ClearAll();
    Run(0, false);
    return picture;
}

bool Open(EWindow id) {
    UIManager& ui = UIManager::Instance();
    const Windows::Kind& kind = Windows::KindOf(id);
    ShowOption option;
    if (kind.sample) option.value = kind.sample();
    bool isPopup = std::string_view(GetString(id)).starts_with("Popup/");
    return isPopup ? ui.ShowPopupWindow(id, option) : ui.ShowWindow(id, option);
}

// What the interface shows beside its windows.
const struct {
    const char* name;
    void (*show)(UIManager& ui);
} kOthers[] = {
    {"ShowCommonPopup",
     [](UIManager& ui) {
         ui.ShowCommonPopup(LocalizeKey::newVersionTitle(), LocalizeKey::networkErrorTrylater(),
                            LocalizeKey::retry(), LocalizeKey::relogin());
     }},
    {"ShowTip", [](UIManager& ui) { ui.ShowTip(LocalizeKey::friendRequestSended()); }},
    {"ShowLoading", [](UIManager& ui) { ui.ShowLoading(); }},
    {"ShowReward", [](UIManager& ui) { ui.ShowReward({.type = ERewardItemType::Coin, .num = 12500}); }},
    {"ShowReward ball",
     [](UIManager& ui) {
         ui.ShowReward({.type = ERewardItemType::Equip, .itemId = 12, .num = 1}, *ui.Owner().rect);
     }},
    {"ShowRewards",
     [](UIManager& ui) {
         ui.ShowRewards({{.type = ERewardItemType::Cash, .num = 120},
                         {.type = ERewardItemType::Material, .itemId = 1, .num = 3},
                         {.type = ERewardItemType::Fragment, .itemId = 14, .num = 5},
                         {.type = ERewardItemType::Equip, .itemId = 20, .num = 1}});
     }},
    {"ShowUpgradeEquip", [](UIManager& ui) { ui.ShowUpgradeEquip({.id = 14, .level = 1, .quality = 3}); }},
};

ImageData MakeSheet(std::vector<Picture> pictures) {
    constexpr int kColumns = 8, kWidth = 270, kHeight = 530;
    int columns = std::min(kColumns, int(pictures.size()));
    int rows = (int(pictures.size()) + columns - 1) / columns;
    Screen::SetSize(columns * kWidth, rows * kHeight);
    Canvas& canvas = Canvas::Main();
    canvas.FollowScreen();
    float unit = 1 / canvas.Scale(); // canvas units to a pixel

    Object& sheet = Object::Create("sheet", &canvas.Owner());
    RectTransform::Of(sheet).StretchToParent();
    auto& grid = sheet.Add<LayoutGroup>();
    grid.arrangement = Arrangement::Grid;
    grid.columns = columns;
    grid.cellSize = Vec2{kWidth, kHeight} * unit;
    for (Picture& picture : pictures) {
        Object& cell = Object::Create(picture.name, &sheet);
        RectTransform::Of(cell);
        Object& image = Object::Create("picture", &cell);
        image.Add<Image>().SetTexture(
            std::make_shared<Texture>(std::move(picture.image), Texture::Options{.mipmaps = true}));
        image.rect->SetSize(Vec2{kWidth - 10, 462} * unit);
        image.rect->SetAnchoredPosition(Vec2{0, 20} * unit);
        Object& label = Object::Create("name", &cell);
        auto& text = label.Add<Text>();
        TextStyle style = text.Style();
        style.size = 20 * unit;
        text.SetStyle(style);
        text.SetText(picture.name);
        label.rect->SetSize(Vec2{kWidth - 10, 30} * unit);
        label.rect->SetAnchoredPosition(Vec2{0, -236} * unit);
    }
    Run(0, true);
    return Screen::Picture()->Read();
}

}

int main(int count, char** words) {
    std::string output, language = "English", only;
    for (int i = 1; i < count; i++) {
        std::string_view word = words[i];
        if (word == "--language" && i + 1 < count)
            language = words[++i];
        else if (word == "--only" && i + 1 < count)
            only = words[++i];
        else if (output.empty() && !word.starts_with("--"))
            output = word;
        else
            output.clear(), i = count;
    }
    if (output.empty()) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    setenv("ALSOFT_DRIVERS", "null", 0); // silent
    auto folder = std::filesystem::temp_directory_path() / Concat("lanecrest-windows-", getpid());
    Assets::SetFolders({}, folder); // the player's own files stay out of it
    std::string error;
    auto window = Window::Open({"windows", 16, 16, true}, error);
    if (!window) {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 1;
    }
    SetLogSink([](LogLevel level, const std::string& line) {
        if (level != LogLevel::Info) std::fprintf(stderr, "%s\n", line.c_str());
    });
    Clock::SetStepped(true);
    Glyphs::SetSynchronous(true);
    Camera::SetQuality({});
    Screen::SetSize(1080, 1920);
    GameResManager resources;
    resources.ReleaseResourceToDisk();
    resources.LoadLocalizationTxt();
    Localization::SetLanguage(language);
    Module<GameDataHub>::Create().LoadGameData(0);
    MoPubAdManager::testVideos = true;
    Object& back = Object::Create("back", &Canvas::Main().Owner());
    back.Add<Image>().SetSprite("common_background_bg_1");
    back.rect->StretchToParent();

    std::vector<Picture> pictures;
    std::string absent;
    int absentCount = 0;
    for (int i = 0; i < kWindowCount; i++) {
        auto id = EWindow(i);
        if (!only.empty() && only != NameOf(id)) continue;
        if (!Windows::KindOf(id).type) {
            absent += Concat(absentCount++ ? ", " : "", NameOf(id), " ", i);
        } else if (GetString(id) && Open(id)) {
            pictures.push_back(Take(NameOf(id)));
        }
    }
    for (auto& other : kOthers) {
        if (!only.empty() && only != other.name) continue;
        other.show(UIManager::Instance());
        pictures.push_back(Take(other.name));
    }
    if (absentCount) std::fprintf(stderr, "%d windows are not there yet: %s\n", absentCount, absent.c_str());
    Destroy(back);
    bool written =
        !pictures.empty() &&
        WriteFile(output, EncodePng(only.empty() ? MakeSheet(std::move(pictures)) : pictures[0].image));
    bool complete = Layout::TakeProblems().empty();
    World::Quit();
    Screen::Close();
    std::filesystem::remove_all(folder);
    return written && complete ? 0 : 1;
}
