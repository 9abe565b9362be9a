// Draws a layout, a scene or a window of the running game to a PNG, without a display.
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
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

#include <atomic>
#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/picture LAYOUT OUT.png [--size 1080x1920] [--language English] [--at SECONDS]
       [--press BUTTON[,BUTTON]] [--device phone|desktop]

LAYOUT is a path below assets/layouts: Window/Shop, Scene/Lane. A window of the game is opened as in the game, with data
to look at, a popup above what it is opened from. A phone has videos and a store. Ends with 1 when anything was wrong.
)";

struct Options {
    std::string layout, output, language = "English";
    Offscreen::Size size;
    double moment = 1.2; // seconds after which it is drawn; by then transitions are over
    std::vector<std::string> presses;
    bool isPhone = true;
};

// False when they make no sense.
bool ParseOptions(int count, char** words, Options& request) {
    std::vector<std::string> paths;
    for (int i = 1; i < count; i++) {
        std::string_view word = words[i];
        if (!word.starts_with("--")) {
            paths.emplace_back(word);
            continue;
        }
        if (++i == count) return false;
        if (word == "--size") {
            auto size = Offscreen::ParseSize(words[i]);
            if (!size) return false;
            request.size = *size;
        } else if (word == "--language") {
            request.language = words[i];
        } else if (word == "--press") {
            request.presses = Split(words[i], ",");
        } else if (word == "--device") {
            request.isPhone = std::string_view(words[i]) != "desktop";
        } else if (word == "--at") {
            auto moment = ParseNumber<double>(words[i]);
            if (!moment || !(*moment >= 0 && *moment < 3600)) return false;
            request.moment = *moment;
        } else {
            return false;
        }
    }
    if (paths.size() != 2) return false;
    request.layout = paths[0];
    request.output = paths[1];
    return true;
}

void Open(const std::string& layout) {
    if (layout.starts_with("Scene/")) {
        Scene::Load(layout.substr(6), LoadMode::Single);
    } else if (auto id = FindWindow(layout)) {
        UIManager::Instance().ShowBehind(*id);
        UIManager::Instance().ShowSample(*id);
    } else {
        Instantiate(layout, &Canvas::Main().Owner());
    }
}

// Presses the button of that name, or the tab with that text. False, and told, when neither is seen.
bool Press(const std::string& name) {
    const Object& all = UIManager::Instance().Owner();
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
    constexpr int kBytes = 4; // of a pixel
    const auto& pixels = picture.pixels;
    // Whether each pixel is like the one before it.
    return std::equal(pixels.begin() + kBytes, pixels.end(), pixels.begin());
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
    if (!ParseOptions(count, words, request)) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    std::atomic<bool> faulty = false;
    SetLogSink([&](LogLevel level, const std::string& line) {
        if (level == LogLevel::Info) return;
        std::fprintf(stderr, "%s\n", line.c_str());
        if (level == LogLevel::Error) faulty = true;
    });
    if (!Layout::Exists(request.layout)) {
        std::fprintf(stderr, "There is no layout \"%s\".\n", request.layout.c_str());
        return 1;
    }
    Offscreen screen(request.size);
    if (request.isPhone) {
        TestVideos::Use();
        TestStore::Use();
    }
    SampleGame game;
    Module<GameResManager>::Instance()->LoadLocalizationTxt();
    if (!UseLanguage(request.language)) return 2;
    Open(request.layout);
    screen.Run(request.moment);
    for (const std::string& name : request.presses) {
        if (!Press(name)) return 1;
        screen.Run(request.moment);
    }
    const ImageData picture = screen.Picture();
    const bool isWritten = WriteFile(request.output, EncodePng(picture));
    if (IsEmpty(picture)) {
        std::fprintf(
            stderr,
            "%s shows nothing by itself at this moment. What stands on a lane is seen with tools/level,"
            " and some parts only once a window has filled them.\n",
            request.layout.c_str());
        return 1;
    }
    return isWritten && !faulty ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
