#include "engine/platform/Offscreen.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/base/Worker.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/Gl.h"
#include "engine/scene/World.h"
#include "engine/text/GlyphAtlas.h"

#include <cstdlib>

namespace engine {

std::optional<Offscreen::Size> Offscreen::ParseSize(std::string_view text) {
    constexpr int kMostPixels = 8192; // on a side
    const auto sides = Split(text, "x");
    if (sides.size() != 2) return std::nullopt;
    const Size size{ParseNumber<int>(sides[0]).value_or(0), ParseNumber<int>(sides[1]).value_or(0)};
    const bool fits =
        std::min(size.width, size.height) > 0 && std::max(size.width, size.height) <= kMostPixels;
    return fits ? std::optional(size) : std::nullopt;
}

Offscreen::Offscreen(int width, int height) {
    std::string error;
    window = Window::Open({.title = "offscreen", .width = 16, .height = 16, .hidden = true}, error);
    if (!window) throw Fault(error);
    setenv("SDL_AUDIODRIVER", "dummy", 0); // silent
    Assets::SetFolders({}, data.path);
    Settings::Open(data / "settings.json");
    Clock::SetStepped(true);
    Worker::SetSynchronous(true);
    Glyphs::SetSynchronous(true);
    Camera::SetQuality({}); // also where the processor draws
    Screen::SetSize(width, height);
}

Offscreen::~Offscreen() {
    World::Quit();
    Screen::Close();
}

void Offscreen::Run(double seconds, bool draw) {
    constexpr double kStep = 1 / 60.;
    const long count = std::max(1L, std::lround(seconds / kStep));
    for (long i = 1; i <= count; i++) {
        const bool isLast = i == count;
        Input::NextFrame();
        World::RunFrame(float(kStep), draw && isLast);
    }
    if (draw) glFinish(); // drivers would keep what it takes until somebody looks at the frame
}

ImageData Offscreen::Picture() { return Screen::Picture()->Read(); } // the constructor has got graphics

}
