// Turns a picture of light into one of screen colours, as film does: bright spots glow, corners are dark.
#pragma once
#include <memory>
#include <vector>

namespace engine {

class RenderTarget;
struct Environment;

class ToneMap {
public:
    ToneMap(int width, int height);
    ~ToneMap();
    // `isOver`: what the screen holds is seen where the light has no alpha.
    void Draw(RenderTarget& light, RenderTarget& screen, const Environment& environment, bool isOver);

private:
    void DrawGlow(RenderTarget& light);

    // Copies of the light, each half as wide as the one before. Adding them up again, from the smallest on,
    // spreads it: the first one is the glow then. Tiny pictures have none.
    std::vector<std::unique_ptr<RenderTarget>> halves;
};

}
