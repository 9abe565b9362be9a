// The pages of the glyph atlas on the graphics card.
#pragma once

namespace engine {

class Texture;

Texture& GlyphPage(int page);
void UpdateGlyphPages(); // before drawing: takes over glyphs that were made since

}
