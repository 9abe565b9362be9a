// The pages of the atlas from which letters are drawn (see GlyphAtlas.h), as copies on the graphics card.
#pragma once

namespace engine {

class Texture;

Texture& GlyphPage(int page);
void UpdateGlyphPages(); // copies what has changed; call it before the pages are drawn

}
