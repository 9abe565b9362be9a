// Chooses how much is drawn, so that the graphics keep up with the screen. Camera.cpp measures, and asks.
#pragma once
#include "engine/render/SceneRenderer.h"

#include <array>
#include <cstdint>
#include <optional>

namespace engine {

// Begins with the best quality, and goes down a step when most frames of a second take too long. It never
// goes up again: a picture that keeps changing is worse than a plain one.
class QualityChoice {
public:
    explicit QualityChoice(RenderQuality first = {}) : quality(first) {}
    const RenderQuality& Now() const { return quality; }
    // How long the graphics card has drawn a frame. True when the quality has fallen now.
    bool NoteDrawing(double milliseconds);
    // The same, where the card can't tell: the time from frame to frame, most of which waits for the screen.
    bool NoteFrame(double milliseconds);

private:
    RenderQuality quality;
    int frames = 0, slowFrames = 0; // since they were last judged
};

// Measures the graphics card's time from Begin to End. The result comes some frames later, so that nothing
// waits for it, and never where the card has no clock. It lives no longer than the graphics.
class DrawTimer {
public:
    DrawTimer();
    ~DrawTimer();
    DrawTimer(const DrawTimer&) = delete;
    DrawTimer& operator=(const DrawTimer&) = delete;
    void Begin();
    void End();
    std::optional<double> TakeMilliseconds();
    bool HasClock() const { return queries[0] != 0; }

private:
    std::array<std::uint32_t, 4> queries{}; // OpenGL's names, used in turn; 0 without a clock
    std::uint32_t begun = 0, taken = 0;     // how many measurements, since the start
    bool isRunning = false;
};

}
