// Draws a layout, a scene or a window of the running game to a PNG, without a display.
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Offscreen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/data/GameResManager.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/Command.h"

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/picture LAYOUT OUT.png [--size 1080x1920] [--language English] [--at SECONDS]
       [--press BUTTON[,BUTTON]] [--device phone|desktop]

LAYOUT is a path below assets/layouts: Window/Shop, Scene/Lane. A window of the game is opened as in the game, with data
to look at, a popup above what it is opened from. A phone has videos and a store. Ends with 1 when anything was wrong.
)";

// What the command line asks for. ParseOptions fills it, and what isn't named there keeps the
// value given here.
struct Options {
    std::string layout, output, language = "English";
    Offscreen::Size size;
    double moment = 1.2; // seconds after which it is drawn; by then transitions are over
    std::vector<std::string> presses;
    bool isPhone = true;
};

// False when they make no sense.
bool ParseOptions(std::span<char* const> words, Options& request) {
    std::string presses, device = "phone";
    // Text that isn't a number becomes -1, so the one range check below refuses it together with
    // negative times. 0 is taken, 3600 is not.
    const auto readMoment = [&](const char* value) {
        request.moment = ParseNumber<double>(value).value_or(-1);
        return request.moment >= 0 && request.moment < 3600;
    };
    std::vector<std::string> paths;
    const std::vector<Option> known{
        {"--size", request.size}, {"--language", request.language},
        {"--at", readMoment},     {"--press", presses},
        {"--device", device},
    };
    // Only the two bare words, LAYOUT and then OUT.png, end up in paths; one more or one less
    // refuses the whole line.
    if (!ReadOptions(words, known, &paths) || paths.size() != 2) return false;
    if (device != "phone" && device != "desktop") return false;
    request.layout = paths[0];
    request.output = paths[1];
    // "Buy,Close" becomes two presses, made in that order. Without the option the list has to stay
    // empty, since main presses whatever is in it.
    if (!presses.empty()) request.presses = Split(presses, ",");
    request.isPhone = device == "phone";
    return true;
}

// Chooses by the path: a scene is loaded, a window goes through UIManager, and anything else is
// put on the main canvas as it is.
void Open(const std::string& layout) {
    if (layout.starts_with("Scene/")) {
        // Cuts off the six characters of "Scene/", so "Scene/Lane" loads "Lane".
        Scene::Load(layout.substr(6), LoadMode::Single);
    } else if (auto id = FindWindow(layout)) {
        // What lies behind comes first, so that a popup opened afterwards stands above it.
        UIManager::Instance().ShowBehind(*id);
        UIManager::Instance().ShowSample(*id);
    } else {
        Instantiate(layout, &Canvas::Main().Owner());
    }
}

// Presses the button of that name, or the tab with that text. False, and told, when neither is seen.
bool Press(const std::string& name) {
    const Object& all = UIManager::Instance().Owner();
    // Buttons are searched before tabs, so a button wins when a tab's text is the same as its
    // name. The first match is clicked and ends the search, as the list was gathered before the
    // click.
    for (Button* button : all.AllInChildren<Button>(false))
        if (button->Owner().name == name) {
            button->Click();
            return true;
        }
    for (Toggle* tab : all.AllInChildren<Toggle>(false)) {
        const auto* text = tab->Owner().GetInChildren<Text>();
        if (text && text->Shown() == name) {
            tab->Click();
            return true;
        }
    }
    std::fprintf(stderr, "There is no button \"%s\" to press.\n", name.c_str());
    return false;
}

// Whether all of it has one colour.
bool IsEmpty(const ImageData& picture) {
    constexpr int kBytes = 4; // of a pixel: each is compared with the one before it
    // Compares the bytes from the fifth on with those four places earlier. With three pixels,
    // bytes 4 to 11 are held against 0 to 7, so equality passes from pixel to pixel back to the
    // first. One different byte makes the picture count as drawn.
    return std::equal(picture.pixels.begin() + kBytes, picture.pixels.end(), picture.pixels.begin());
}

// Told, with those that there are, when there is no such language.
bool UseLanguage(const std::string& wanted) {
    const auto languages = Localization::Languages();
    if (std::ranges::count(languages, wanted) > 0) {
        Localization::SetLanguage(wanted);
        return true;
    }
    std::fprintf(stderr, "There is no language \"%s\", only:", wanted.c_str());
    for (auto& language : languages) std::fprintf(stderr, " \"%s\"", language.c_str());
    std::fputs("\n", stderr);
    return false;
}

}

int main(int count, char** words) try {
    Options request;
    const std::span arguments(words + 1, words + count);
    if (!ParseOptions(arguments, request)) return PrintHelp(kUsage, arguments);
    PrintLog(LogLevel::Warning);
    // Asked before the screen and the game are set up, so a misspelt path ends early with a plain
    // message.
    if (!Layout::Exists(request.layout)) {
        std::fprintf(stderr, "There is no layout \"%s\".\n", request.layout.c_str());
        return 1;
    }
    // Declared before the game, so it is destroyed after it.
    Offscreen screen(request.size);
    if (request.isPhone) {
        TestVideos::Use();
        TestStore::Use();
    }
    SampleGame game;
    Module<GameResManager>::Instance()->LoadLocalizationTxt();
    if (!UseLanguage(request.language)) return 2;
    Open(request.layout);
    // Runs once before the first press and once after each, so that every press meets a settled
    // screen. With two presses and the usual 1.2 there are three runs of 1.2.
    screen.Run(request.moment);
    for (const std::string& name : request.presses) {
        // A missing button ends the program before anything is written, so a picture already at
        // that path stays as it was.
        if (!Press(name)) return 1;
        screen.Run(request.moment);
    }
    const ImageData picture = screen.Picture();
    // Written before the check for emptiness: a picture of one colour can still be looked at,
    // though the program ends with 1.
    if (!WriteFile(request.output, EncodePng(picture))) throw Fault(request.output + " can't be written");
    if (IsEmpty(picture)) {
        std::fprintf(
            stderr,
            "%s shows nothing by itself at this moment. What stands on a lane is seen with tools/level,"
            " and some parts only once a window has filled them.\n",
            request.layout.c_str());
        return 1;
    }
    return isFaulty ? 1 : 0; // by what PrintLog has seen
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
