// Opens every window of the game without a display, one after another, and puts their pictures on one
// sheet.
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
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
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "tools/src/Command.h"
#include "tools/stage/LayoutRules.h"

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/windows OUT.png|DIR [--language English] [--only ShowReward] [--size 1080x1920]

Draws all windows on one sheet, or one picture of it in full size; into a folder, all in full size.
Names what is cut off, covered, hard to read or not translated, and ends with 1 when anything was wrong.
)";

struct Options {
    std::string output; // a picture, or a folder for many
    std::string language = "English";
    std::string only;           // the one window to draw; empty: all
    Offscreen::Size size{0, 0}; // 0: as it fits what is drawn

    bool IsFolder() const { return !output.ends_with(".png"); }
    Offscreen::Size ScreenSize() const {
        if (size.width > 0) return size;
        const bool isForSheet = only.empty() && !IsFolder(); // which has about a hundred small pictures
        return isForSheet ? Offscreen::Size{540, 960} : Offscreen::Size{1080, 1920};
    }
};

// Nothing when they make no sense.
std::optional<Options> ParseOptions(std::span<char*> words) {
    Options options;
    std::vector<std::string> outputs;
    const bool isRead = ReadOptions(
        words, {{"--language", options.language}, {"--only", options.only}, {"--size", options.size}},
        &outputs);
    if (!isRead || outputs.size() != 1) return {};
    options.output = outputs[0];
    return options;
}

struct Picture {
    std::string name;
    ImageData image;
};

std::shared_ptr<void> loading; // keeps the panel for loading in sight until its picture has been taken

// What the interface shows beside its windows: the name for --only, and how to show it.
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
    {"ShowLoading", [](UIManager& ui) { loading = ui.ShowLoading(); }},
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

constexpr int kCellWidth = 270, kCellHeight = 530; // on the sheet, in pixels

// A picture, and its name below it. `unit`: a pixel in units of the canvas.
void AddCell(Object& sheet, Picture picture, float unit) {
    Object& cell = Object::Create(picture.name, &sheet);
    RectTransform::Of(cell);
    Object& image = Object::Create("picture", &cell);
    image.Add<Image>().SetTexture(
        std::make_shared<Texture>(std::move(picture.image), Texture::Options{.mipmaps = true}));
    image.rect->SetSize(Vec2{kCellWidth - 10, 462} * unit);
    image.rect->SetAnchoredPosition(Vec2{0, 20} * unit); // from the cell's middle
    Object& label = Object::Create("name", &cell);
    auto& text = label.Add<Text>();
    TextStyle style = text.Style();
    style.size = 20 * unit;
    text.SetStyle(style);
    text.SetText(picture.name);
    label.rect->SetSize(Vec2{kCellWidth - 10, 30} * unit);
    label.rect->SetAnchoredPosition(Vec2{0, -236} * unit);
}

ImageData MakeSheet(Offscreen& screen, std::vector<Picture> pictures) {
    constexpr int kColumns = 8;
    const int columns = std::min(kColumns, int(pictures.size()));
    const int rows = (int(pictures.size()) + columns - 1) / columns;
    Screen::SetSize(columns * kCellWidth, rows * kCellHeight);
    Canvas& canvas = Canvas::Main();
    canvas.FollowScreen();
    const float unit = 1 / canvas.Scale();

    Object& sheet = Object::Create("sheet", &canvas.Owner());
    RectTransform::Of(sheet).StretchToParent();
    auto& grid = sheet.Add<LayoutGroup>();
    grid.arrangement = Arrangement::Grid;
    grid.columns = columns;
    grid.cellSize = Vec2{kCellWidth, kCellHeight} * unit;
    for (Picture& picture : pictures) AddCell(sheet, std::move(picture), unit);
    screen.Run(0);
    return screen.Picture();
}

// So that windows without a background of their own don't stand on black.
Object& MakeBackground() {
    Object& back = Object::Create("back", &Canvas::Main().Owner());
    auto& picture = back.Add<Image>();
    picture.SetSprite("common_background_bg_1");
    picture.covers = true;
    back.rect->StretchToParent();
    return back;
}

// Opens one window after another, takes its picture and judges it.
class Photographer {
public:
    Photographer(Offscreen& screen, const Options& options) : screen(screen), options(options) {}

    void TakeWindows() {
        for (const EWindow id : WindowIds()) {
            if (!GetString(id) || !IsWanted(NameOf(id)) || !ui.ShowSample(id)) continue;
            screen.Run(kOpens);
            ui.Owner().Find("rewards")->SetActive(
                false); // they show themselves again; some windows give some
            Take(NameOf(id));
        }
    }
    void TakeOthers() {
        for (const auto& other : kOthers) {
            if (!IsWanted(other.name)) continue;
            other.show(ui);
            screen.Run(kOpens);
            Take(other.name);
        }
    }

    int taken = 0;
    std::vector<Picture> pictures; // for the sheet; those for a folder are written at once

private:
    static constexpr double kOpens = 1.2; // seconds

    bool IsWanted(std::string_view name) const { return options.only.empty() || options.only == name; }

    void Take(const char* name) {
        taken++;
        screen.Run(0);
        if (!options.IsFolder())
            pictures.push_back({name, screen.Picture()});
        else if (!WriteFile(Concat(options.output, "/", name, ".png"), EncodePng(screen.Picture())))
            isFaulty = true; // as errors in the log make it (Command.h)
        Judge(name);
        loading.reset();
        ui.ClearAll();
        ClearQueue(); // an unopened chest would come again
        screen.Run(0);
    }

    void Judge(const char* name) {
        constexpr int kMostTries = 4; // something may just fly past
        Faults faults = LayoutFaults();
        for (int tries = 0; tries < kMostTries && !faults.empty(); tries++) {
            screen.Run(0.7, false);
            faults = LayoutFaults();
        }
        for (const std::string& fault : faults) std::fprintf(stderr, "%s: %s\n", name, fault.c_str());
        if (!faults.empty()) isFaulty = true;
    }

    Offscreen& screen;
    const Options& options;
    UIManager& ui = UIManager::Instance();
};

}

int main(int count, char** words) try {
    const std::span arguments(words + 1, words + count);
    const std::optional<Options> options = ParseOptions(arguments);
    if (!options) return PrintHelp(kUsage, arguments);
    PrintLog(LogLevel::Warning);
    Offscreen screen(options->ScreenSize());
    SampleGame game;
    Module<GameResManager>::Instance()->LoadLocalizationTxt();
    const auto languages = Localization::Languages();
    if (!std::ranges::count(languages, options->language))
        throw Fault("There is no language " + options->language);
    Localization::SetLanguage(options->language);
    TestVideos::Use();
    TestStore::Use();

    Object& back = MakeBackground();
    Photographer photographer(screen, *options);
    photographer.TakeWindows();
    photographer.TakeOthers();
    if (photographer.taken == 0) throw Fault("There is no window " + options->only);
    if (options->IsFolder()) return isFaulty;
    Destroy(back);
    std::vector<Picture>& pictures = photographer.pictures;
    const ImageData result =
        options->only.empty() ? MakeSheet(screen, std::move(pictures)) : std::move(pictures[0].image);
    const bool isWritten = WriteFile(options->output, EncodePng(result));
    return isWritten && !isFaulty ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
