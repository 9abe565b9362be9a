// Draws a layout or scene to a PNG, without a display, at a chosen size, language and moment.
#include "engine/assets/ImageFile.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"
#include "engine/text/GlyphAtlas.h"

#include <cstdio>
#include <cstdlib>

using namespace engine;

namespace {

constexpr const char* kUsage =
    "usage: tools/picture LAYOUT OUT.png [--size 1080x1920] [--language English] [--at SECONDS]\n"
    "LAYOUT is a path below assets/layouts: Window/Shop, Scene/Lane\n";

struct Request {
    std::string layout, output, language = "English";
    int width = 1080, height = 1920;
    double moment = 0.5;
};

bool Parse(int count, char** words, Request& request) {
    std::vector<std::string> paths;
    for (int i = 1; i < count; i++) {
        std::string word = words[i];
        if (!word.starts_with("--")) {
            paths.push_back(word);
            continue;
        }
        if (++i == count) return false;
        if (word == "--size") {
            if (std::sscanf(words[i], "%dx%d", &request.width, &request.height) != 2) return false;
        } else if (word == "--language") {
            request.language = words[i];
        } else if (word == "--at") {
            request.moment = std::atof(words[i]);
        } else {
            return false;
        }
    }
    if (paths.size() != 2) return false;
    request.layout = paths[0];
    request.output = paths[1];
    return true;
}

}

int main(int count, char** words) {
    Request request;
    if (!Parse(count, words, request)) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    std::string error;
    auto window = Window::Open({"picture", 16, 16, true}, error);
    if (!window) {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 1;
    }
    Clock::SetStepped(true);
    Camera::SetQuality({}); // also where the processor draws
    Glyphs::SetSynchronous(true);
    Screen::SetSize(request.width, request.height);
    Localization::SetLanguage(request.language);

    constexpr float kStep = 1 / 60.f;
    if (request.layout.starts_with("Scene/"))
        Scene::Load(request.layout.substr(6), LoadMode::Single);
    else if (!Instantiate(request.layout, &Canvas::Main().Owner()))
        return 1;
    for (int left = std::max(1, int(request.moment / kStep)); left > 0; left--) {
        Input::NextFrame();
        World::RunFrame(kStep, left == 1);
    }
    bool written = WriteFile(request.output, EncodePng(Screen::Picture()->Read()));
    bool complete = Layout::TakeProblems().empty();
    World::Quit();
    Screen::Close();
    return written && complete ? 0 : 1;
}
