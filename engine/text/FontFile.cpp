#include "engine/text/FontFile.h"

#include <algorithm>
#include <hb-ot.h>

namespace engine {

namespace {

constexpr hb_tag_t Tag(const char (&name)[5]) { return HB_TAG(name[0], name[1], name[2], name[3]); }

// The tables that flat letters need. Those of colours, pictures, variations and state machines have ways of
// their own to take long.
constexpr hb_tag_t kTables[] = {Tag("CFF "), Tag("GDEF"), Tag("GPOS"), Tag("GSUB"), Tag("OS/2"),
                                Tag("cmap"), Tag("glyf"), Tag("head"), Tag("hhea"), Tag("hmtx"),
                                Tag("kern"), Tag("loca"), Tag("maxp")};

// Called by the library: gives the tables of `whole` that are needed.
hb_blob_t* TakeTable(hb_face_t*, hb_tag_t tag, void* whole) {
    const bool isNeeded = std::ranges::find(kTables, tag) != std::end(kTables);
    return isNeeded ? hb_face_reference_table(static_cast<hb_face_t*>(whole), tag) : hb_blob_get_empty();
}

class Table {
public:
    Table(hb_font_t* font, hb_tag_t tag)
        : blob(hb_face_reference_table(hb_font_get_face(font), tag), hb_blob_destroy) {
        unsigned size = 0;
        const char* start = hb_blob_get_data(blob.get(), &size);
        data = {start, size};
    }
    // Of so many bytes, the highest first; 0 beyond the end.
    std::uint32_t Number(std::size_t at, std::size_t size) const {
        if (at + size > data.size()) return 0;
        std::uint32_t number = 0;
        for (const char byte : data.substr(at, size)) number = number << 8 | std::uint8_t(byte);
        return number;
    }

private:
    std::unique_ptr<hb_blob_t, void (*)(hb_blob_t*)> blob;
    std::string_view data;
};

// Counts of how many others a glyph is made, as the tables "glyf" and "loca" tell. These parts can have parts
// in turn: a few bytes are enough for billions.
class PartCounter {
public:
    explicit PartCounter(hb_font_t* font)
        : outlines(font, Tag("glyf")), places(font, Tag("loca")),
          isLong(Table(font, Tag("head")).Number(50, 2) != 0) {} // there it tells how long places are

    // False as soon as there are too many.
    bool AreFew(std::uint32_t glyph) {
        const std::size_t begin = PlaceOf(glyph), end = PlaceOf(glyph + 1);
        const bool hasParts = begin < end && outlines.Number(begin, 2) >= 0x8000; // a negative count
        if (!hasParts) return true;
        constexpr std::size_t kHeader = 10; // that count, and the glyph's bounds
        constexpr std::uint32_t kHasMore = 0x20;
        std::size_t at = begin + kHeader;
        while (true) {
            const std::uint32_t flags = outlines.Number(at, 2), part = outlines.Number(at + 2, 2);
            left--;
            if (left < 0 || !AreFew(part)) return false;
            if (!(flags & kHasMore)) return true;
            at += LengthOfPart(flags);
        }
    }

private:
    static std::size_t LengthOfPart(std::uint32_t flags) {
        constexpr std::uint32_t kHasWords = 1, kHasScale = 8, kHasTwoScales = 0x40, kHasMatrix = 0x80;
        const std::size_t length = flags & kHasWords ? 8 : 6; // for its place: words or bytes
        if (flags & kHasScale) return length + 2;
        if (flags & kHasTwoScales) return length + 4;
        return flags & kHasMatrix ? length + 8 : length;
    }

    std::size_t PlaceOf(std::size_t glyph) const {
        return isLong ? places.Number(glyph * 4, 4) : places.Number(glyph * 2, 2) * 2;
    }

    const Table outlines, places;
    const bool isLong;
    int left = 100; // parts that it may still have
};

}

// Takes the blob over.
static FontPointer MakeFont(hb_blob_t* blob) {
    hb_face_t* whole = hb_face_create(blob, 0);
    hb_blob_destroy(blob); // which `whole` keeps, as the font does `face` and that does `whole`
    hb_face_t* face = hb_face_create_for_tables(
        TakeTable, whole, [](void* data) { hb_face_destroy(static_cast<hb_face_t*>(data)); });
    FontPointer font(hb_font_create(face), hb_font_destroy);
    hb_face_destroy(face);
    return font;
}

FontPointer OpenFont(const std::string& file) { return MakeFont(hb_blob_create_from_file(file.c_str())); }

bool IsUsable(hb_font_t* font) {
    constexpr int kMostEms = 4;
    hb_face_t* face = hb_font_get_face(font);
    if (hb_face_get_glyph_count(face) == 0) return false;
    const auto isPossible = [&](hb_ot_metrics_tag_t tag) {
        hb_position_t value = 0;
        hb_ot_metrics_get_position_with_fallback(font, tag, &value);
        return std::abs(std::int64_t(value)) <= std::int64_t(hb_face_get_upem(face)) * kMostEms;
    };
    return isPossible(HB_OT_METRICS_TAG_CAP_HEIGHT) && isPossible(HB_OT_METRICS_TAG_HORIZONTAL_ASCENDER) &&
           isPossible(HB_OT_METRICS_TAG_HORIZONTAL_DESCENDER) &&
           isPossible(HB_OT_METRICS_TAG_HORIZONTAL_LINE_GAP);
}

bool IsFont(std::string_view data) {
    const FontPointer font = MakeFont(
        hb_blob_create(data.data(), unsigned(data.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr));
    return IsUsable(font.get());
}

bool IsSimple(hb_font_t* font, std::uint32_t glyph) { return PartCounter(font).AreFew(glyph); }

}
