#include "engine/text/GlyphAtlas.h"

#include "engine/base/Localization.h"
#include "engine/base/MainThread.h"
#include "engine/text/GlyphMaker.h"
#include "engine/text/Shaping.h"

#include <hb.h>

namespace engine::Glyphs {
namespace {

GlyphKey MakeKey(FontId font, std::uint32_t glyph) {
    return GlyphKey(Fonts::Get(font).version) << 40 | GlyphKey(Fonts::IdOfFile(font)) << 32 | glyph;
}

class AtlasPage {
public:
    // False when it is full.
    bool Add(const GlyphField& field, Glyph& glyph) {
        Shelf* const shelf = FindShelf(field.width, field.height);
        if (!shelf) return false;
        for (int row = 0; row < field.height; row++)
            std::copy_n(&field.pixels[std::size_t(row) * field.width], field.width,
                        &pixels[std::size_t(shelf->top + row) * kPageSize + shelf->used]);
        changedFrom = std::min(changedFrom, shelf->top);
        changedTo = std::max(changedTo, shelf->top + field.height);
        glyph = {.left = std::int16_t(field.left),
                 .top = std::int16_t(field.top),
                 .x = std::uint16_t(shelf->used),
                 .y = std::uint16_t(shelf->top),
                 .width = std::uint16_t(field.width),
                 .height = std::uint16_t(field.height)};
        shelf->used += field.width;
        return true;
    }

    std::vector<std::uint8_t> pixels = std::vector<std::uint8_t>(std::size_t(kPageSize) * kPageSize);
    int changedFrom = 0, changedTo = kPageSize; // rows of pixels; of a new page all are new

private:
    struct Shelf { // as high as its first glyph; others go where they waste least
        int top, height, used;
    };
    Shelf* FindShelf(int width, int height) {
        constexpr int kMostWaste = 10;
        Shelf* best = nullptr;
        for (Shelf& shelf : shelves) {
            const bool fits = shelf.height >= height && shelf.height <= height + kMostWaste &&
                              shelf.used + width <= kPageSize;
            if (fits && (!best || shelf.height < best->height)) best = &shelf;
        }
        const int bottom = shelves.empty() ? 0 : shelves.back().top + shelves.back().height;
        if (best || bottom + height > kPageSize) return best;
        return &shelves.emplace_back(Shelf{.top = bottom, .height = height, .used = 0});
    }
    std::vector<Shelf> shelves;
};

struct Atlas {
    const Glyph* Find(FontId font, std::uint32_t glyph) {
        const auto [found, isNew] = glyphs.try_emplace(MakeKey(font, glyph));
        const auto& [key, entry] = *found;
        if (entry) return &*entry;
        if (isSynchronous) {
            if (!renderer) renderer = std::make_unique<GlyphRenderer>();
            Store({key, MakeGlyph(*renderer, Fonts::Get(font).file, glyph)});
            return &*entry;
        }
        if (isNew) Order(font, glyph, true);
        return nullptr;
    }

    void Order(FontId font, std::uint32_t glyph, bool isAwaited) {
        maker.Add({MakeKey(font, glyph), Fonts::Get(font).file, glyph}, isAwaited);
    }

    void Store(MadeGlyph made) {
        std::optional<Glyph>& entry = glyphs[made.key];
        if (entry) return;
        entry.emplace(); // blank, unless there is room for it
        revision++;
        const GlyphField& field = made.field;
        if (field.pixels.empty() || field.width > kPageSize || field.height > kPageSize) return;
        if (pages.empty() || !pages.back()->Add(field, *entry)) {
            constexpr std::size_t kMostPages = std::numeric_limits<decltype(Glyph::page)>::max() + 1;
            if (pages.size() == kMostPages) return; // more than any language needs
            pages.push_back(std::make_unique<AtlasPage>());
            pages.back()->Add(field, *entry);
        }
        entry->page = std::uint8_t(pages.size() - 1);
    }

    bool isSynchronous = false;
    int revision = 0;
    std::vector<std::unique_ptr<AtlasPage>> pages;
    std::unordered_map<GlyphKey, std::optional<Glyph>> glyphs; // nothing while one is made
    std::unique_ptr<GlyphRenderer> renderer;                   // when synchronous
    GlyphMaker maker{[this](MadeGlyph&& made) { Store(std::move(made)); }};
};

Atlas& TheAtlas() {
    static Atlas atlas;
    return atlas;
}

// All that the game says in this language.
void OrderTexts() {
    TextStyle plain;
    plain.markup = false;
    plain.font = Fonts::Own(plain.font);
    const ShapedText all = Shape(Localization::Letters(), plain);
    for (const ShapedRun& run : all.runs)
        for (const ShapedGlyph& each : std::span(all.glyphs).subspan(run.firstGlyph, run.glyphCount))
            TheAtlas().Order(run.font, each.glyph, false);
}

// Orders what texts are likely to need, so that they needn't wait for it.
void Prepare() {
    Fonts::Prepare(OrderTexts);
    static const Connection languageChanges = Localization::changed.Add([] {
        MainThread::Post(OrderTexts); // once the fonts have followed
    });
    for (FontId role : {Fonts::kHeavy, Fonts::kBody, Fonts::kDisplay, Fonts::kNote}) {
        const FontId font = Fonts::Own(role);
        for (char32_t letter = '!'; letter < 0x100; letter++) {
            const bool isVisible = letter < 0x7f || letter > 0xa0;
            hb_codepoint_t glyph;
            if (isVisible && hb_font_get_nominal_glyph(Fonts::Get(font).shaper, letter, &glyph))
                TheAtlas().Order(font, glyph, false);
        }
    }
}

}

const Glyph* Find(FontId font, std::uint32_t glyph) {
    const Glyph* found = TheAtlas().Find(font, glyph);
    static bool isPrepared = false;
    if (!found && !isPrepared) {
        isPrepared = true;
        Prepare();
    }
    return found;
}
int Revision() { return TheAtlas().revision; }
void Await(double most) { TheAtlas().maker.Await(most); }
void SetSynchronous(bool synchronous) { TheAtlas().isSynchronous = synchronous; }
const std::uint8_t* Page(int page) { return TheAtlas().pages.at(page)->pixels.data(); }

std::optional<Rows> TakeChangedRows(int index) {
    AtlasPage& page = *TheAtlas().pages.at(index);
    if (page.changedFrom >= page.changedTo) return std::nullopt;
    const Rows rows{page.changedFrom, page.changedTo - page.changedFrom};
    page.changedFrom = kPageSize;
    page.changedTo = 0;
    return rows;
}

}
