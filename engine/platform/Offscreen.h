// The program without a display, for tools that take pictures and for scripted runs. Time goes on only as
// told, and the player's own files stay out of it: both for the rest of the process, which may open another.
#pragma once
#include "engine/base/TempFolder.h"
#include "engine/render/ImageData.h"
#include "engine/render/Window.h"

namespace engine {

class Offscreen {
public:
    struct Size {
        int width = 1080, height = 1920;
    };
    static std::optional<Size> ParseSize(std::string_view text); // "1080x1920"; nothing when it is none

    // Throws a fault that says why when this machine can't draw.
    Offscreen(int width, int height);
    explicit Offscreen(Size size) : Offscreen(size.width, size.height) {}
    ~Offscreen();

    void Run(double seconds, bool draw = true); // at least one frame, of 60 a second; only the last is drawn
    ImageData Picture();                        // of the last frame that was drawn

private:
    TempFolder data; // in place of the player's folder
    std::unique_ptr<Window> window;
};

}
