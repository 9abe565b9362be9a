// How long texts take to be laid out, and letters to be drawn for the first time.
#include "engine/text/GlyphAtlas.h"
#include "engine/text/TextLayout.h"

#include <benchmark/benchmark.h>

using namespace engine;

// The number only changes the text; style and box are the same for all labels.
static TextLayout MakeLabel(int number) {
    TextStyle style;
    style.outline = style.shadow = 4;
    style.wrap = TextWrap::Late;
    style.minScale = 0.75f;
    TextLayout label;
    label.SetText("Label " + std::to_string(number));
    label.SetStyle(style);
    label.SetBox({240, 100});
    return label;
}

static void HundredNewLabels(benchmark::State& state) {
    Glyphs::SetSynchronous(true);
    // Each round has the same 100 texts, from Label 0 to Label 3663, but in new objects, so no
    // label can fall back on its own earlier layout.
    for (auto _ : state)
        for (int i = 0; i < 100; i++) benchmark::DoNotOptimize(MakeLabel(i * 37).Quads().size());
}
BENCHMARK(HundredNewLabels)->Unit(benchmark::kMicrosecond);

static void HundredUnchangedLabels(benchmark::State& state) {
    Glyphs::SetSynchronous(true);
    std::vector<TextLayout> labels;
    // Made before the loop: the rounds only ask the same labels again, with nothing set in
    // between.
    for (int i = 0; i < 100; i++) labels.push_back(MakeLabel(i * 37));
    for (auto _ : state)
        for (TextLayout& label : labels) benchmark::DoNotOptimize(label.Quads().size());
}
BENCHMARK(HundredUnchangedLabels)->Unit(benchmark::kMicrosecond);

static void GlyphFields(benchmark::State& state) {
    GlyphRenderer renderer;
    std::string file = Fonts::Get(Fonts::kHeavy).file;
    std::uint32_t glyph = 0;
    // Goes through 40 to 99 and begins again, so that no round draws the same one as the round
    // before. The renderer is asked directly, without the atlas.
    for (auto _ : state) benchmark::DoNotOptimize(renderer.Render(file, 40 + glyph++ % 60).has_value());
}
BENCHMARK(GlyphFields)->Unit(benchmark::kMicrosecond);
