#include "engine/tween/Tween.h"

#include "engine/scene/Object.h"
#include "engine/tween/TweenRun.h"

#include <algorithm>

namespace engine {

std::span<const char* const> NamesOf(CycleMode) {
    static const char* const names[] = {"restart", "yoyo", "incremental"};
    return names;
}
std::span<const char* const> NamesOf(RotateMode) {
    static const char* const names[] = {"shortest", "full", "add-world", "add-local"};
    return names;
}
std::span<const char* const> NamesOf(Space) {
    static const char* const names[] = {"world", "local"};
    return names;
}
std::span<const char* const> NamesOf(TweenPath::Kind) {
    static const char* const names[] = {"linear", "catmull-rom", "bezier"};
    return names;
}
std::span<const char* const> NamesOf(TweenPath::Turn) {
    static const char* const names[] = {"none", "full", "top-down", "side-scroller"};
    return names;
}

using detail::TweenRun;

// ---- what moves; see also TweenMotion.cpp

Tween Tween::Start(Entity& owner, std::unique_ptr<detail::TweenMotion> motion, float seconds) {
    auto run = std::make_shared<TweenRun>();
    run->SetOwner(owner);
    run->motion = std::move(motion);
    run->duration = std::max(0.f, seconds);
    detail::runs.push_back(run);
    Tween tween;
    tween.run = run;
    return tween;
}

namespace {
Vec4 Widen(Vec3 v) { return {v.x, v.y, v.z, 0}; }
Vec3 Narrow(const Vec4& v) { return {v.x, v.y, v.z}; }
Object& AsObject(Entity& entity) { return static_cast<Object&>(entity); }
}

constinit const TweenProperty Tween::kPosition{
    [](Entity& e) { return Widen(AsObject(e).Position()); },
    [](Entity& e, const Vec4& v) { AsObject(e).SetPosition(Narrow(v)); }};
constinit const TweenProperty Tween::kLocalPosition{
    [](Entity& e) { return Widen(AsObject(e).LocalPosition()); },
    [](Entity& e, const Vec4& v) { AsObject(e).SetLocalPosition(Narrow(v)); }};
constinit const TweenProperty Tween::kScale{
    [](Entity& e) { return Widen(AsObject(e).LocalScale()); },
    [](Entity& e, const Vec4& v) { AsObject(e).SetLocalScale(Narrow(v)); }};

Tween Tween::Move(Object& target, Vec3 to, float seconds, Space space) {
    return Of(target, space == Space::World ? kPosition : kLocalPosition, Widen(to), seconds);
}

Tween Tween::Scale(Object& target, Vec3 to, float seconds) { return Of(target, kScale, Widen(to), seconds); }

// ---- settings

// Does nothing once it has ended.
template <class F> Tween& Tween::With(F&& change) {
    const auto alive = run.lock();
    if (alive && !alive->isDead) change(*alive);
    return *this;
}

template <class T> Tween& Tween::Set(T TweenRun::* setting, T value) {
    return With([&](TweenRun& r) { r.*setting = std::move(value); });
}

Tween& Tween::SetDelay(float seconds) { return Set(&TweenRun::delay, std::max(0.f, seconds)); }
Tween& Tween::SetEase(Ease ease) { return Set(&TweenRun::ease, ease); }
Tween& Tween::SetRealTime() { return Set(&TweenRun::isInRealTime, true); }
Tween& Tween::SetKept() { return Set(&TweenRun::isKept, true); }
Tween& Tween::SetCycles(int count, CycleMode mode) {
    return With([&](TweenRun& r) {
        constexpr float kShortest = 0.001f; // of an endless one's cycle, by which times are divided
        r.cycles = count < 0 ? kEndless : std::max(1, count);
        r.mode = mode;
        if (count < 0) r.duration = std::max(r.duration, kShortest);
    });
}
Tween& Tween::SetFrom() {
    return With([](TweenRun& r) {
        if (!r.owner) return;
        r.NoteStart();
        r.isInverse = true;
        r.motion->Show(*r.owner, 1, true);
    });
}

Tween& Tween::OnStart(std::function<void()> call) { return Set(&TweenRun::onStart, std::move(call)); }
Tween& Tween::OnUpdate(std::function<void()> call) { return Set(&TweenRun::onUpdate, std::move(call)); }
Tween& Tween::OnCycle(std::function<void()> call) { return Set(&TweenRun::onCycle, std::move(call)); }
Tween& Tween::OnComplete(std::function<void()> call) { return Set(&TweenRun::onComplete, std::move(call)); }
Tween& Tween::OnRewind(std::function<void()> call) { return Set(&TweenRun::onRewind, std::move(call)); }

// ---- control

void Tween::Pause() { Set(&TweenRun::isPlaying, false); }
void Tween::Resume() {
    With([](TweenRun& r) { r.isPlaying = r.stage != TweenRun::Stage::Ended || r.isBackwards; });
}
void Tween::Rewind() {
    With([](TweenRun& r) {
        r.Rewind();
        r.isPlaying = false;
    });
}
void Tween::Restart() {
    With([](TweenRun& r) {
        r.Rewind();
        r.isBackwards = false;
        r.isPlaying = true;
    });
}
void Tween::PlayForwards() {
    With([](TweenRun& r) {
        r.isBackwards = false;
        r.isPlaying = r.stage != TweenRun::Stage::Ended;
    });
}
void Tween::PlayBackwards() {
    With([](TweenRun& r) {
        r.isBackwards = true;
        r.isPlaying = r.time > 0;
    });
}
void Tween::Complete() {
    With([](TweenRun& r) {
        const bool isEndless = r.cycles < 0;
        if (isEndless) r.cycles = 1 + int(std::max(0., r.time - r.delay) / r.duration);
        r.isPlaying = false;
        r.MoveTo(r.Total(), false);
        if (r.IsOver()) r.isDead = true;
    });
}
void Tween::Kill(bool complete) {
    if (complete) Complete();
    With([](TweenRun& r) { r.isDead = true; });
}

bool Tween::IsAlive() const {
    const auto alive = run.lock();
    return alive && alive->IsAlive();
}
bool Tween::IsPlaying() const {
    const auto alive = run.lock();
    return alive && alive->IsAlive() && alive->isPlaying;
}
detail::WaitAwaiter Tween::Done() const {
    return Until([tween = *this] {
        const auto alive = tween.run.lock();
        return !alive || !alive->IsAlive() || alive->stage == TweenRun::Stage::Ended;
    });
}

void Tween::KillAll(const Entity& target, bool complete) {
    // Listeners of those that are completed may destroy the target, and start others.
    const EntityId id = target.Id();
    const std::size_t count = detail::runs.size();
    for (std::size_t i = 0; i < count; i++) {
        const std::shared_ptr<TweenRun> run = detail::runs[i];
        if (run->isDead || run->isNested || !run->IsOf(id)) continue;
        Tween tween;
        tween.run = run;
        tween.Kill(complete);
    }
}
bool Tween::IsAnyPlaying(const Entity& target) {
    return std::ranges::any_of(detail::runs, [&](auto& run) {
        return run->isPlaying && !run->isNested && run->IsAlive() && run->IsOf(target.Id());
    });
}

// ---- sequences

namespace {

// Moves the tweens of a sequence, and calls its calls, as they lie on its time line.
class TimeLine final : public detail::TweenMotion {
public:
    void Show(Entity&, double amount, bool isQuiet) override {
        const double from = place, to = amount * length;
        place = to;
        if (to > from) GoForwards(from, to, isQuiet);
        if (to < from) GoBackwards(from, to, isQuiet);
    }
    void Restart(Entity&) override {
        for (std::size_t i = items.size(); i-- > 0;) // by index: it may call somebody who adds others
            if (items[i].run) items[i].run->Rewind();
        place = -1;
    }

    // Either a tween or a call.
    void Add(double start, std::shared_ptr<TweenRun> run, std::function<void()> call) {
        Item item{start, start, run, nullptr};
        if (run)
            item.end = start + run->Total();
        else
            item.call = std::make_shared<std::function<void()>>(std::move(call));
        items.insert(std::ranges::upper_bound(items, start, {}, &Item::start), item);
        latest = start;
        length = std::max(length, item.end);
    }

    double length = 0;
    double latest = 0; // where the last added one starts

private:
    struct Item {
        double start, end;
        std::shared_ptr<TweenRun> run;
        std::shared_ptr<std::function<void()>> call; // where there is no run
    };

    // Both take a copy of each item, since what it calls may add others.
    void GoForwards(double from, double to, bool isQuiet) {
        for (std::size_t i = 0; i < items.size(); i++) {
            const Item item = items[i];
            if (to < item.start || from >= item.end) continue;
            if (item.run)
                item.run->MoveTo(to >= item.end ? item.run->Total() : to - item.start, isQuiet);
            else if (!isQuiet)
                RunGuarded("sequence", *item.call);
        }
    }
    void GoBackwards(double from, double to, bool isQuiet) {
        for (std::size_t i = items.size(); i-- > 0;) {
            const Item item = items[i];
            if (from < item.start || to >= item.end) continue;
            if (item.run)
                item.run->MoveTo(to - item.start, isQuiet);
            else if (!isQuiet && from > item.start)
                RunGuarded("sequence", *item.call);
        }
    }

    std::vector<Item> items; // by start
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

Sequence& Sequence::Add(std::optional<float> at, const Tween* tween, std::function<void()> call) {
    With([&](TweenRun& r) {
        TimeLine& line = TimeLineOf(r);
        std::shared_ptr<TweenRun> added;
        if (tween) {
            added = tween->run.lock();
            if (!added || added->isDead || added->isNested || added.get() == &r) return;
            added->isNested = true;
            if (added->cycles < 0) added->cycles = 1; // a sequence has an end of its own
        }
        line.Add(at ? double(*at) : line.length, std::move(added), std::move(call));
        r.duration = float(line.length);
    });
    return *this;
}

Sequence& Sequence::Join(const Tween& tween) {
    const auto alive = run.lock();
    return alive ? Insert(float(TimeLineOf(*alive).latest), tween) : *this;
}

Sequence& Sequence::AppendInterval(float seconds) {
    With([&](TweenRun& r) {
        TimeLine& line = TimeLineOf(r);
        line.length += std::max(0.f, seconds);
        r.duration = float(line.length);
    });
    return *this;
}

}
