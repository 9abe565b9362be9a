#include "engine/text/GlyphAtlas.h"

#include "engine/base/Localization.h"
#include "engine/base/MainThread.h"
#include "engine/base/Worker.h"
#include "engine/text/GlyphMaker.h"
#include "engine/text/Shaping.h"

#include <hb.h>

namespace engine::Glyphs {
namespace {

GlyphKey MakeKey(FontId font, std::uint32_t glyph) {
    return GlyphKey(Fonts::Get(font).version) << 40 | GlyphKey(Fonts::IdOfFile(font)) << 32 | glyph;
}

// Finds places on a page, in rows as high as their first glyph. Another one goes where it wastes least.
class PagePacker {
public:
    struct Spot {
        int x, y;
    };
    // Nothing when the page is full.
    std::optional<Spot> Place(int width, int height) {
        constexpr int kMostWaste = 10;
        Row* best = nullptr;
        for (Row& row : rows) {
            const bool fits =
                row.height >= height && row.height <= height + kMostWaste && row.used + width <= kPageSize;
            if (fits && (!best || row.height < best->height)) best = &row;
        }
        if (!best) {
            if (bottom + height > kPageSize) return std::nullopt;
            best = &rows.emplace_back(Row{.top = bottom, .height = height, .used = 0});
            bottom += height;
        }
        const Spot spot{best->used, best->top};
        best->used += width;
        return spot;
    }

private:
    struct Row {
        int top, height, used;
    };
    std::vector<Row> rows;
    int bottom = 0; // of the last one
};

struct AtlasPage {
    std::vector<std::uint8_t> pixels = std::vector<std::uint8_t>(std::size_t(kPageSize) * kPageSize);
    PagePacker packer;
    int changedFrom = 0, changedTo = kPageSize; // rows; of a new page all are new
};

class Atlas {
public:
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
        if (!isPrepared) Prepare();
        return nullptr;
    }

    void Await(double most) { maker.Await(std::chrono::duration<double>(most)); }

    bool isSynchronous = false;
    int revision = 0;
    std::vector<std::unique_ptr<AtlasPage>> pages;

private:
    void Order(FontId font, std::uint32_t glyph, bool isAwaited) {
        maker.Add({MakeKey(font, glyph), Fonts::Get(font).file, glyph}, isAwaited);
    }

    // Orders what texts are likely to need, so that they needn't wait for it.
    void Prepare() {
        isPrepared = true;
        Fonts::Prepare();
        Worker::Run([] {}, [this] { PrepareTexts(); }); // jobs run in turn: after that of the line before
        languageChanges = Localization::changed.Add([this] {
            MainThread::Post([this] { PrepareTexts(); }); // once the fonts have followed
        });
        for (FontId role : {Fonts::kHeavy, Fonts::kBody, Fonts::kDisplay, Fonts::kNote}) {
            const FontId font = Fonts::Own(role);
            for (char32_t letter = '!'; letter < 0x100; letter++) {
                const bool isVisible = letter < 0x7f || letter > 0xa0;
                hb_codepoint_t glyph;
                if (isVisible && hb_font_get_nominal_glyph(Fonts::Get(font).shaper, letter, &glyph))
                    Order(font, glyph, false);
            }
        }
    }

    // All that the game says in this language.
    void PrepareTexts() {
        TextStyle plain;
        plain.markup = false;
        plain.font = Fonts::Own(plain.font);
        const ShapedText all = Shape(Localization::Letters(), plain);
        for (const ShapedRun& run : all.runs)
            for (const ShapedGlyph& each : std::span(all.glyphs).subspan(run.firstGlyph, run.glyphCount))
                Order(run.font, each.glyph, false);
    }

    void Store(MadeGlyph made) {
        std::optional<Glyph>& entry = glyphs[made.key];
        if (entry) return;
        entry.emplace(); // blank, unless there is room for it
        revision++;
        const GlyphField& field = made.field;
        if (field.pixels.empty() || field.width > kPageSize || field.height > kPageSize) return;
        const std::optional<PagePacker::Spot> spot = FindRoom(field);
        if (!spot) return;
        Draw(field, *spot, *pages.back());
        *entry = {.left = std::int16_t(field.left),
                  .top = std::int16_t(field.top),
                  .x = std::uint16_t(spot->x),
                  .y = std::uint16_t(spot->y),
                  .width = std::uint16_t(field.width),
                  .height = std::uint16_t(field.height),
                  .page = std::uint8_t(pages.size() - 1)};
    }

    // On the last page, which may be made for it; nothing when there are as many as there can be.
    std::optional<PagePacker::Spot> FindRoom(const GlyphField& field) {
        constexpr std::size_t kMostPages = std::numeric_limits<decltype(Glyph::page)>::max() + 1;
        if (pages.empty()) pages.push_back(std::make_unique<AtlasPage>());
        const auto spot = pages.back()->packer.Place(field.width, field.height);
        if (spot || pages.size() >= kMostPages) return spot;
        pages.push_back(std::make_unique<AtlasPage>());
        return pages.back()->packer.Place(field.width, field.height);
    }

    static void Draw(const GlyphField& field, PagePacker::Spot spot, AtlasPage& page) {
        for (int row = 0; row < field.height; row++)
            std::copy_n(&field.pixels[std::size_t(row) * field.width], field.width,
                        &page.pixels[std::size_t(spot.y + row) * kPageSize + spot.x]);
        page.changedFrom = std::min(page.changedFrom, spot.y);
        page.changedTo = std::max(page.changedTo, spot.y + field.height);
    }

    std::unordered_map<GlyphKey, std::optional<Glyph>> glyphs; // nothing while one is made
    std::unique_ptr<GlyphRenderer> renderer;                   // when synchronous
    bool isPrepared = false;
    Connection languageChanges;
    GlyphMaker maker{[this](MadeGlyph&& made) { Store(std::move(made)); }};
};

Atlas& TheAtlas() {
    static Atlas atlas; // never goes while the program runs, so that what comes later may refer to it
    return atlas;
}

}

const Glyph* Find(FontId font, std::uint32_t glyph) { return TheAtlas().Find(font, glyph); }
int Revision() { return TheAtlas().revision; }
void Await(double most) { TheAtlas().Await(most); }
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
