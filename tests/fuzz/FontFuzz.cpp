// A server can send fonts: whatever they hold must give letters or nothing, soon and within bounds. It begins
// with the font that the variable LANECREST_FONT names.
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/text/FontFile.h"
#include "engine/text/GlyphField.h"

#include <cstring>
#include <hb.h>
#include <unistd.h>

using namespace engine;

// Defined by libFuzzer itself, which is why it is only declared here.
extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned int) {
    static const std::string sample = ReadFile(std::getenv("LANECREST_FONT")).value();
    // A random input this short would hardly pass as a font, so the sample takes its place, cut to
    // maxSize if need be, and is changed like any other below.
    if (size < 64) {
        size = std::min(sample.size(), maxSize);
        std::memcpy(data, sample.data(), size);
    }
    return LLVMFuzzerMutate(data, size, maxSize);
}

static void ShapeText(const std::string& file) {
    const FontPointer font = OpenFont(file);
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf8(buffer, "Strike! שלום ສະບາຍດີ 12", -1, 0, -1);
    // Sets the direction, script and language, which shaping needs to know.
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(font.get(), buffer, nullptr, 0);
    hb_buffer_destroy(buffer);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The process number keeps fuzzers that run side by side from overwriting each other's file.
    static const std::string file = Concat("/dev/shm/font-fuzz-", getpid()); // in memory
    WriteFile(file, {reinterpret_cast<const char*>(data), size});
    ShapeText(file);
    GlyphRenderer renderer;
    // Glyphs are asked for by number, so this reaches outlines even if the font maps no characters
    // to them.
    for (std::uint32_t glyph = 0; glyph < 8; glyph++) renderer.Render(file, glyph);
    unlink(file.c_str());
    return 0;
}
