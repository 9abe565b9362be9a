// The sequences of Tween.h. Each is a tween whose motion is its time line.
#include "engine/tween/TweenRun.h"

namespace engine {

using detail::TweenRun;

namespace {

// Moves the tweens of a sequence, and calls its calls, as they lie on its time line.
class TimeLine final : public detail::TweenMotion {
public:
    struct Item { // a tween, or a call, which takes no time
        double start, end;
        std::shared_ptr<TweenRun> run;
        std::function<void()> call;
    };
    void Add(Item item) {
        latest = item.start;
        length = std::max(length, item.end);
        items.insert(std::ranges::upper_bound(items, item.start, {}, &Item::start), std::move(item));
    }

    void Show(Entity&, double amount, bool isQuiet) override {
        const double from = place, to = amount * length;
        place = to;
        if (to > from)
            for (std::size_t i = 0; i < items.size(); i++) Pass(i, from, to, isQuiet);
        else if (to < from)
            for (std::size_t i = items.size(); i-- > 0;) Pass(i, from, to, isQuiet);
    }
    void Restart(Entity&) override {
        for (std::size_t i = items.size(); i-- > 0;)
            if (items[i].run) items[i].run->Rewind();
        place = -1;
    }

    double length = 0;
    double latest = 0; // where the last added one starts

private:
    void Pass(std::size_t i, double from, double to, bool isQuiet) {
        if (std::max(from, to) < items[i].start || std::min(from, to) >= items[i].end) return;
        const Item item = items[i];
        if (item.run)
            item.run->MoveTo(to >= item.end ? item.run->Total() : to - item.start, isQuiet);
        else if (!isQuiet && from != item.start) // else it was called on the way here
            RunGuarded("sequence", item.call);
    }

    std::vector<Item> items; // by start; what they call may add others
    double place = -1;       // before the start, so that calls there are still to come
};

TimeLine& TimeLineOf(TweenRun& sequence) { return static_cast<TimeLine&>(*sequence.motion); }

}

Sequence Sequence::Create(Entity& owner) {
    Sequence sequence;
    static_cast<Tween&>(sequence) = Start(owner, std::make_unique<TimeLine>(), 0);
    sequence.SetEase(Ease::Linear);
    return sequence;
}

Sequence& Sequence::Add(std::optional<float> at, const Tween& tween) {
    const auto r = Find(), added = tween.run.lock();
    if (!r || !added || added == r || added->mover != TweenRun::Mover::Frames) return *this;
    added->mover = TweenRun::Mover::Sequence;
    if (added->cycles < 0) added->cycles = 1; // a sequence has an end of its own
    TimeLine& line = TimeLineOf(*r);
    const double start = at ? double(*at) : line.length;
    line.Add({start, start + added->Total(), added, {}});
    r->SetDuration(float(line.length));
    return *this;
}

Sequence& Sequence::Append(std::function<void()> call) {
    if (const auto r = Find()) {
        TimeLine& line = TimeLineOf(*r);
        line.Add({line.length, line.length, nullptr, std::move(call)});
    }
    return *this;
}

Sequence& Sequence::Join(const Tween& tween) {
    const auto r = Find();
    return r ? Insert(float(TimeLineOf(*r).latest), tween) : *this;
}

Sequence& Sequence::AppendInterval(float seconds) {
    if (const auto r = Find()) {
        TimeLine& line = TimeLineOf(*r);
        line.length += std::max(0.f, seconds);
        r->SetDuration(float(line.length));
    }
    return *this;
}

}
