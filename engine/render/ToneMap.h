// From a picture that holds light to screen colours: glow around bright spots, film curve, darker corners.
#pragma once
#include <memory>
#include <vector>

namespace engine {

class RenderTarget;
struct Environment;

class ToneMap {
public:
    ToneMap(int width, int height, bool glow);
    ~ToneMap();
    // `over`: what the screen holds shows through where the light has no alpha.
    void Draw(RenderTarget& light, RenderTarget& screen, const Environment& environment, bool over);

private:
    std::vector<std::unique_ptr<RenderTarget>> halves; // each half as wide as the one before
};

}
