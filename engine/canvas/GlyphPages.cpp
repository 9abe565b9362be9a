#include "engine/canvas/GlyphPages.h"

#include "engine/render/Gl.h"
#include "engine/render/Texture.h"
#include "engine/text/GlyphAtlas.h"

namespace engine {

static std::vector<std::unique_ptr<Texture>> pages; // made when they are first asked for

Texture& GlyphPage(int page) {
    if (pages.empty()) gl::AtContextEnd([] { pages.clear(); });
    for (int next = int(pages.size()); next <= page; next++) {
        constexpr int kSize = Glyphs::kPageSize;
        pages.push_back(std::make_unique<Texture>(Texture::Format::Field, kSize, kSize, Texture::Options{}));
        pages.back()->Update(0, 0, kSize, kSize, Glyphs::Page(next));
    }
    return *pages[std::size_t(page)];
}

void UpdateGlyphPages() {
    for (int page = 0; page < int(pages.size()); page++) {
        const auto changed = Glyphs::TakeChangedRows(page);
        if (!changed) continue;
        const auto [first, count] = *changed;
        const auto* pixels = Glyphs::Page(page) + std::size_t(first) * Glyphs::kPageSize;
        pages[std::size_t(page)]->Update(0, first, Glyphs::kPageSize, count, pixels);
    }
}

}
