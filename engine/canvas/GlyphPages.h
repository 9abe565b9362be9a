// Letters are drawn from the pages of an atlas (see GlyphAtlas.h). These are copies of them on the graphics
// card.
#pragma once

namespace engine {

class Texture;

Texture& GlyphPage(int page);
void UpdateGlyphPages(); // copies what has changed; call it before the pages are drawn

}
