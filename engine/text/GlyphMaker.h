// Makes the distance fields of glyphs on a thread of its own, for GlyphAtlas. The main thread calls it.
#pragma once
#include "engine/text/GlyphField.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace engine::Glyphs {

using GlyphKey = std::uint64_t; // of a glyph of one font file

struct MadeGlyph {
    GlyphKey key;
    GlyphField field;
};

// Blank when the file can't be used: another font takes its place then (Fonts::GiveUp).
GlyphField MakeGlyph(GlyphRenderer& renderer, const std::string& file, std::uint32_t glyph);

class GlyphMaker {
public:
    struct Order {
        GlyphKey key;
        std::string file;
        std::uint32_t glyph;
    };

    // `deliver` gets the glyphs, on the main thread. This has to live until the main thread ends.
    explicit GlyphMaker(std::function<void(MadeGlyph&&)> deliver) : deliver(std::move(deliver)) {}
    ~GlyphMaker();

    // Those that a text on the screen waits for come first. What was ordered before isn't made again.
    void Add(Order order, bool isAwaited);
    // Returns when all that is awaited has been delivered, or after this time.
    void Await(double mostSeconds);

private:
    struct Batch { // is delivered as a whole
        std::vector<MadeGlyph> glyphs;
        int awaited = 0; // orders
    };
    void Run();
    void HandOver(Batch& batch);
    void Deliver();

    const std::function<void(MadeGlyph&&)> deliver;
    std::thread thread; // begins with the first order
    std::mutex mutex;   // of the following
    std::condition_variable hasChanged, isServed;
    std::deque<Order> awaited, later;
    int awaitedCount = 0; // orders whose glyphs aren't `ready` yet
    std::vector<MadeGlyph> ready;
    bool isStopping = false;
};

}
