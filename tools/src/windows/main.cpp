// Opens every window of the game without a display, one after another, and puts their pictures on one sheet.
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Offscreen.h"
#include "engine/platform/Screen.h"
#include "engine/render/Texture.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "tools/stage/LayoutRules.h"

#include <cstdio>
#include <optional>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/windows OUT.png|DIR [--language English] [--only ShowReward] [--size 1080x1920]

Draws all windows on one sheet, or one picture of it in full size; into a folder, all in full size.
Names what is cut off, covered, hard to read or not translated, and ends with 1 when anything was wrong.
)";

struct Picture {
    std::string name;
    ImageData image;
};

// What the interface shows beside its windows.
const struct {
    const char* name;
    void (*show)(UIManager& ui);
} kOthers[] = {
    {"ShowCommonPopup",
     [](UIManager& ui) {
         ui.ShowCommonPopup(LocalizeKey::newVersionTitle(), LocalizeKey::Get("networkerror_try_later"),
                            LocalizeKey::retry(), LocalizeKey::relogin());
     }},
    {"ShowTip", [](UIManager& ui) { ui.ShowTip(LocalizeKey::Get("friend_request_sended")); }},
    {"ShowLoading", [](UIManager& ui) { static const auto waiting = ui.ShowLoading(); }},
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

ImageData MakeSheet(Offscreen& screen, std::vector<Picture> pictures) {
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
    screen.Run(0);
    return screen.Picture();
}

}

int main(int count, char** words) try {
    std::string output, language = "English", only;
    std::optional<Offscreen::Size> size;
    for (int i = 1; i < count; i++) {
        std::string_view word = words[i];
        if (word == "--language" && i + 1 < count)
            language = words[++i];
        else if (word == "--only" && i + 1 < count)
            only = words[++i];
        else if (word == "--size" && i + 1 < count && (size = Offscreen::ParseSize(words[i + 1])))
            i++;
        else if (output.empty() && !word.starts_with("--"))
            output = word;
        else
            output.clear(), i = count;
    }
    if (output.empty()) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    bool faulty = false;
    SetLogSink([&](LogLevel level, const std::string& line) {
        if (level != LogLevel::Info) std::fprintf(stderr, "%s\n", line.c_str());
        faulty = faulty || level == LogLevel::Error;
    });
    const bool toFolder = !output.ends_with(".png");
    // Small pictures for the sheet: there will be about a hundred.
    if (!size) size = only.empty() && !toFolder ? Offscreen::Size{540, 960} : Offscreen::Size{1080, 1920};
    Offscreen screen(*size);
    SampleGame game;
    Module<GameResManager>::Instance()->LoadLocalizationTxt();
    if (const auto all = Localization::Languages(); !std::count(all.begin(), all.end(), language))
        throw Fault("There is no language " + language);
    Localization::SetLanguage(language);
    TestVideos::Use();
    TestStore::Use();
    Object& back = Object::Create("back", &Canvas::Main().Owner());
    auto& picture = back.Add<Image>();
    picture.SetSprite("common_background_bg_1");
    picture.covers = true;
    back.rect->StretchToParent();

    int taken = 0;
    std::vector<Picture> pictures; // for the sheet
    UIManager& ui = UIManager::Instance();
    auto take = [&](const char* name) {
        taken++;
        screen.Run(0);
        if (toFolder)
            faulty = !WriteFile(Concat(output, "/", name, ".png"), EncodePng(screen.Picture())) || faulty;
        else
            pictures.push_back({name, screen.Picture()});
        Faults faults = LayoutFaults();
        for (int tries = 0; tries < 4 && !faults.empty(); tries++) { // something may just fly past
            screen.Run(0.7, false);
            faults = LayoutFaults();
        }
        for (const std::string& fault : faults) std::fprintf(stderr, "%s: %s\n", name, fault.c_str());
        faulty = faulty || !faults.empty();
        ui.ClearAll();
        ClearQueue(); // an unopened chest would come again
        screen.Run(0);
    };
    for (const EWindow id : WindowIds()) {
        if (GetString(id) && (only.empty() || only == NameOf(id)) && ui.ShowSample(id)) {
            screen.Run(1.2);
            ui.Owner().Find("rewards")->SetActive(false); // which some windows give at once
            take(NameOf(id));
        }
    }
    for (auto& other : kOthers) {
        if (!only.empty() && only != other.name) continue;
        other.show(ui);
        screen.Run(1.2);
        take(other.name);
    }
    if (taken == 0) throw Fault("There is no window " + only);
    if (toFolder) return faulty;
    Destroy(back);
    ImageData result = only.empty() ? MakeSheet(screen, std::move(pictures)) : std::move(pictures[0].image);
    return WriteFile(output, EncodePng(result)) && !faulty ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
