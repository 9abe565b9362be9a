#include "engine/text/GlyphMaker.h"

#include "engine/base/Guard.h"
#include "engine/base/MainThread.h"
#include "engine/text/Fonts.h"

#include <set>

namespace engine::Glyphs {

GlyphField MakeGlyph(GlyphRenderer& renderer, const std::string& file, std::uint32_t glyph) {
    std::optional<GlyphField> field;
    RunGuarded("letters", [&] { field = renderer.Render(file, glyph); });
    if (!field) Fonts::GiveUp(file);
    return std::move(field).value_or(GlyphField());
}

GlyphMaker::~GlyphMaker() {
    {
        std::lock_guard lock(mutex);
        isStopping = true;
    }
    hasChanged.notify_one();
    if (thread.joinable()) thread.join();
}

void GlyphMaker::Add(Order order, bool isAwaited) {
    if (!thread.joinable()) thread = std::thread([this] { Run(); });
    {
        std::lock_guard lock(mutex);
        if (isAwaited) {
            awaited.push_back(std::move(order));
            awaitedCount++;
        } else {
            later.push_back(std::move(order));
        }
    }
    hasChanged.notify_one();
}

void GlyphMaker::Await(double mostSeconds) {
    {
        std::unique_lock lock(mutex);
        isServed.wait_for(lock, std::chrono::duration<double>(mostSeconds),
                          [this] { return awaitedCount == 0; });
    }
    Deliver();
}

void GlyphMaker::Run() {
    constexpr std::size_t kMostTogether = 32;
    GlyphRenderer renderer;
    std::set<GlyphKey> known;
    Batch batch;
    std::unique_lock lock(mutex); // but for the time in which a glyph is made
    while (true) {
        // What a text waits for goes out once no more is awaited; the rest can wait until the batch is full.
        const bool isComplete = awaited.empty() && (batch.awaited > 0 || later.empty());
        if (isComplete || batch.glyphs.size() >= kMostTogether) HandOver(batch);
        hasChanged.wait(lock, [this] { return isStopping || !awaited.empty() || !later.empty(); });
        if (isStopping) return;
        const bool isAwaited = !awaited.empty();
        std::deque<Order>& queue = isAwaited ? awaited : later;
        const Order order = std::move(queue.front());
        queue.pop_front();
        if (isAwaited) batch.awaited++;
        if (!known.insert(order.key).second) continue;
        lock.unlock();
        batch.glyphs.push_back({order.key, MakeGlyph(renderer, order.file, order.glyph)});
        lock.lock();
    }
}

void GlyphMaker::HandOver(Batch& batch) {
    if (!batch.glyphs.empty()) MainThread::Post([this] { Deliver(); });
    std::ranges::move(batch.glyphs, std::back_inserter(ready));
    awaitedCount -= batch.awaited;
    batch = {};
    isServed.notify_one();
}

void GlyphMaker::Deliver() {
    std::vector<MadeGlyph> batch;
    {
        std::lock_guard lock(mutex);
        batch.swap(ready);
    }
    for (MadeGlyph& glyph : batch) deliver(std::move(glyph));
}

}
