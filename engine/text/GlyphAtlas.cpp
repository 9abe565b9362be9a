#include "engine/text/GlyphAtlas.h"
#include "engine/base/Guard.h"
#include "engine/base/Localization.h"
#include "engine/base/MainThread.h"
#include "engine/base/Worker.h"
#include "engine/text/Fonts.h"
#include "engine/text/Shaping.h"

#include <hb.h>

#include <condition_variable>
#include <deque>
#include <set>

namespace engine::Glyphs {
namespace {

using Key = std::uint64_t;
Key MakeKey(FontId font, std::uint32_t glyph) {
    return Key(Fonts::Get(font).version) << 40 | Key(Fonts::IdOfFile(font)) << 32 | glyph;
}

struct Order {
    Key key;
    std::string file;
    std::uint32_t glyph;
};
struct Made {
    Key key;
    GlyphField field;
};

// Blank until another font has taken the place of one that can't be used.
GlyphField Make(GlyphRenderer& renderer, const std::string& file, std::uint32_t glyph) {
    std::optional<GlyphField> field;
    RunGuarded("letters", [&] { field = renderer.Render(file, glyph); });
    if (!field) Fonts::GiveUp(file);
    return std::move(field).value_or(GlyphField());
}

// Makes what is ordered, what is wanted now first, and hands it over in batches.
class Maker {
public:
    explicit Maker(std::function<void(Made&&)> deliver) : deliver(std::move(deliver)) {}
    ~Maker() {
        {
            std::lock_guard lock(mutex);
            stopping = true;
        }
        wake.notify_one();
        if (thread.joinable()) thread.join();
    }

    void Add(Order order, bool now) {
        if (!thread.joinable()) thread = std::thread([this] { Run(); });
        {
            std::lock_guard lock(mutex);
            (now ? orders : later).push_back(std::move(order));
            open += now;
        }
        wake.notify_one();
    }

    // Until all that is wanted now has been delivered, or this time has passed.
    void Await(std::chrono::duration<double> most) {
        {
            std::unique_lock lock(mutex);
            served.wait_for(lock, most, [this] { return !open; });
        }
        Deliver();
    }

private:
    static constexpr std::size_t kBatch = 32;

    void Run() {
        GlyphRenderer renderer;
        std::vector<Made> made;
        std::set<Key> seen;
        int urgent = 0; // orders that somebody waits for, served since the last delivery
        std::unique_lock lock(mutex);
        while (true) {
            bool idle = orders.empty() && (urgent || later.empty());
            if (idle || made.size() >= kBatch) {
                if (!made.empty()) MainThread::Post([this] { Deliver(); });
                std::ranges::move(made, std::back_inserter(ready));
                made.clear();
                open -= std::exchange(urgent, 0);
                served.notify_one();
            }
            wake.wait(lock, [this] { return stopping || !orders.empty() || !later.empty(); });
            if (stopping) return;
            std::deque<Order>& queue = orders.empty() ? later : orders;
            Order order = std::move(queue.front());
            queue.pop_front();
            urgent += &queue == &orders;
            if (!seen.insert(order.key).second) continue;
            lock.unlock();
            made.push_back({order.key, Make(renderer, order.file, order.glyph)});
            lock.lock();
        }
    }

    void Deliver() {
        std::vector<Made> batch;
        {
            std::lock_guard lock(mutex);
            batch.swap(ready);
        }
        for (Made& glyph : batch) deliver(std::move(glyph));
    }

    std::function<void(Made&&)> deliver;
    std::mutex mutex;
    std::condition_variable wake, served;
    std::deque<Order> orders, later;
    int open = 0; // orders that haven't been served
    std::vector<Made> ready;
    bool stopping = false;
    std::thread thread;
};

// Rows of glyphs, each as high as its first one; a glyph goes where it wastes least.
class PagePacker {
public:
    struct Spot {
        int x, y;
    };
    std::optional<Spot> Place(int width, int height) {
        Row* best = nullptr;
        for (Row& row : rows)
            if (row.height >= height && row.height <= height + kWaste && row.used + width <= kPageSize &&
                (!best || row.height < best->height))
                best = &row;
        if (!best) {
            if (bottom + height > kPageSize) return std::nullopt;
            best = &rows.emplace_back(Row{bottom, height, 0});
            bottom += height;
        }
        int x = best->used;
        best->used += width;
        return Spot{x, best->top};
    }

private:
    static constexpr int kWaste = 10;
    struct Row {
        int top, height, used;
    };
    std::vector<Row> rows;
    int bottom = 0;
};

struct AtlasPage {
    std::vector<std::uint8_t> pixels = std::vector<std::uint8_t>(std::size_t(kPageSize) * kPageSize);
    PagePacker packer;
    int changedFrom = 0, changedTo = kPageSize; // a new page is new as a whole
};

class Atlas {
public:
    const Glyph* Find(FontId font, std::uint32_t glyph) {
        auto [found, added] = glyphs.try_emplace(MakeKey(font, glyph));
        Entry& entry = found->second;
        if (entry.ready) return &entry.glyph;
        if (synchronous) {
            if (!renderer) renderer = std::make_unique<GlyphRenderer>();
            Store({found->first, Make(*renderer, Fonts::Get(font).file, glyph)});
            return &entry.glyph;
        }
        if (added) maker.Add({found->first, Fonts::Get(font).file, glyph}, true);
        if (!prepared) Prepare();
        return nullptr;
    }

    void Await(double most) { maker.Await(std::chrono::duration<double>(most)); }

    bool synchronous = false;
    int revision = 0;
    std::vector<std::unique_ptr<AtlasPage>> pages;

private:
    struct Entry {
        Glyph glyph;
        bool ready = false;
    };

    void Prepare() {
        prepared = true;
        Fonts::Prepare();
        Worker::Run([] {}, [this] { PrepareTexts(); }); // after that
        languageChanges = Localization::changed.Add([this] {
            MainThread::Post([this] { PrepareTexts(); }); // once the fonts have followed
        });
        for (FontId role : {Fonts::kHeavy, Fonts::kBody, Fonts::kDisplay, Fonts::kNote}) {
            const FontId font = Fonts::Own(role);
            for (char32_t c = '!'; c < 0x100; c++) {
                hb_codepoint_t glyph;
                if ((c < 0x7f || c > 0xa0) && hb_font_get_nominal_glyph(Fonts::Get(font).shaper, c, &glyph))
                    maker.Add({MakeKey(font, glyph), Fonts::Get(font).file, glyph}, false);
            }
        }
    }

    // All that the game says in this language, so that no window waits for its letters.
    void PrepareTexts() {
        TextStyle plain;
        plain.markup = false;
        plain.font = Fonts::Own(plain.font);
        const ShapedText all = Shape(Localization::Letters(), plain);
        for (const ShapedRun& run : all.runs)
            for (const ShapedGlyph& each : std::span(all.glyphs).subspan(run.firstGlyph, run.glyphCount))
                maker.Add({MakeKey(run.font, each.glyph), Fonts::Get(run.font).file, each.glyph}, false);
    }

    void Store(Made made) {
        Entry& entry = glyphs[made.key];
        if (entry.ready) return;
        entry.ready = true;
        revision++;
        const GlyphField& field = made.field;
        if (field.pixels.empty() || field.width > kPageSize || field.height > kPageSize) return;
        if (pages.empty()) pages.push_back(std::make_unique<AtlasPage>());
        auto spot = pages.back()->packer.Place(field.width, field.height);
        if (!spot) {
            if (pages.size() > std::numeric_limits<decltype(Glyph::page)>::max()) return;
            pages.push_back(std::make_unique<AtlasPage>());
            spot = pages.back()->packer.Place(field.width, field.height);
        }
        AtlasPage& page = *pages.back();
        auto [x, y] = spot.value();
        for (int row = 0; row < field.height; row++)
            std::copy_n(&field.pixels[std::size_t(row) * field.width], field.width,
                        &page.pixels[std::size_t(y + row) * kPageSize + x]);
        page.changedFrom = std::min(page.changedFrom, y);
        page.changedTo = std::max(page.changedTo, y + field.height);
        entry.glyph = {std::int16_t(field.left),
                       std::int16_t(field.top),
                       std::uint16_t(x),
                       std::uint16_t(y),
                       std::uint16_t(field.width),
                       std::uint16_t(field.height),
                       std::uint8_t(pages.size() - 1)};
    }

    std::unordered_map<Key, Entry> glyphs;
    std::unique_ptr<GlyphRenderer> renderer;
    bool prepared = false;
    Connection languageChanges;
    Maker maker{[this](Made&& made) { Store(std::move(made)); }};
};

Atlas& TheAtlas() {
    static Atlas atlas;
    return atlas;
}

}

const Glyph* Find(FontId font, std::uint32_t glyph) { return TheAtlas().Find(font, glyph); }
int Revision() { return TheAtlas().revision; }
void Await(double most) { TheAtlas().Await(most); }
void SetSynchronous(bool synchronous) { TheAtlas().synchronous = synchronous; }
const std::uint8_t* Page(int page) { return TheAtlas().pages.at(page)->pixels.data(); }

std::optional<std::pair<int, int>> TakeChangedRows(int index) {
    AtlasPage& page = *TheAtlas().pages.at(index);
    if (page.changedFrom >= page.changedTo) return std::nullopt;
    std::pair rows(page.changedFrom, page.changedTo - page.changedFrom);
    page.changedFrom = kPageSize;
    page.changedTo = 0;
    return rows;
}

}
