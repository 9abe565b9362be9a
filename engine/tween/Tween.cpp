#include "engine/tween/Tween.h"

#include "engine/base/Clock.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"
#include "engine/tween/TweenMotion.h"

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

namespace detail {

namespace {
// An entity, and the object that it belongs to.
struct Mark {
    EntityId entity, object;
    Mark() = default;
    explicit Mark(EntityId id) : entity(id), object(id) {
        if (auto* component = dynamic_cast<Component*>(Entity::Find(id))) object = component->Owner().Id();
    }
    bool Is(EntityId id) const { return id != EntityId{} && (id == entity || id == object); }
};
}

struct TweenRun {
    Handle<Entity> owner;
    Mark target;
    std::unique_ptr<TweenMotion> motion;

    float delay = 0, duration = 0;
    int cycles = 1;
    CycleMode mode = CycleMode::Restart;
    Ease ease = Ease::Default;
    bool inverse = false, realTime = Clock::IsHeld(), kept = false;
    std::function<void()> onStart, onUpdate, onCycle, onComplete, onRewind;

    double time = 0;                          // delay included
    std::int64_t frame = Clock::FrameCount(); // its time counts from the end of this one
    bool untouched = true;                    // nothing is shown yet
    bool noted = false, begun = false, ended = false;
    bool playing = true, backwards = false, nested = false, dead = false;

    double Total() const {
        return cycles < 0 ? std::numeric_limits<double>::infinity() : delay + double(duration) * cycles;
    }

    void Note() {
        if (!std::exchange(noted, true)) motion->Begin(*owner);
    }
    // To a place on its time line, with all that lies between.
    void MoveTo(double to, bool quiet) {
        if (dead || !owner) return;
        to = std::clamp(to, 0., Total());
        (untouched || to >= time) ? Forwards(to, quiet) : Backwards(to, quiet);
    }
    void Rewind() {
        if (noted && owner) inverse ? motion->Show(*owner, 1, true) : motion->Restart(*owner);
        time = 0;
        untouched = true;
        begun = ended = false;
        frame = Clock::FrameCount();
    }
    void Advance() {
        double step = frame == Clock::FrameCount() ? 0 : realTime ? Clock::RealDelta() : Clock::FrameDelta();
        MoveTo(backwards ? time - step : time + step, false);
        if (backwards && time <= 0) playing = false;
    }

private:
    struct Moment {
        std::int64_t cycle;
        double part; // of the cycle
    };
    Moment At(double when) const {
        double local = std::max(0., when - delay);
        if (when >= Total()) return {cycles - 1, 1};
        if (duration <= 0) return {0, 0};
        double cycle = std::floor(local / duration);
        return {std::int64_t(cycle), std::clamp(local / duration - cycle, 0., 1.)};
    }
    void Show(Moment moment, bool quiet) {
        bool back = mode == CycleMode::Yoyo && moment.cycle % 2 == 1;
        float part = float(back ? 1 - moment.part : moment.part);
        double amount = Apply(ease, part);
        if (mode == CycleMode::Incremental) amount += double(moment.cycle);
        motion->Show(*owner, inverse ? 1 - amount : amount, quiet);
    }
    void Call(const std::function<void()>& call, bool quiet) {
        if (call && !quiet && !dead && owner) RunGuarded("tween", call);
    }

    void Forwards(double to, bool quiet) {
        if (to < delay) {
            time = to;
            return;
        }
        Note();
        if (!std::exchange(begun, true)) Call(onStart, quiet);
        Moment now = At(untouched ? 0 : time), then = At(to);
        untouched = false;
        for (; now.cycle < then.cycle && !dead && owner; now.cycle++) {
            Show({now.cycle, 1}, quiet);
            Call(onCycle, quiet);
            if (mode == CycleMode::Restart && owner) motion->Restart(*owner);
        }
        if (dead || !owner) return;
        Show(then, quiet);
        time = to;
        Call(onUpdate, quiet);
        if (to < Total() || ended) return;
        ended = true;
        playing = false;
        Call(onCycle, quiet);
        Call(onComplete, quiet);
    }
    void Backwards(double to, bool quiet) {
        if (begun) {
            Moment now = At(time), then = At(to);
            for (; now.cycle > then.cycle && !dead && owner; now.cycle--) {
                Show({now.cycle, 0}, quiet);
                if (mode == CycleMode::Restart && owner) Show({now.cycle - 1, 1}, true);
            }
            if (dead || !owner) return;
            Show(then, quiet);
        }
        time = to;
        ended = false;
        Call(onUpdate, quiet);
        if (to <= 0) Call(onRewind, quiet);
    }
};

namespace {

std::vector<std::shared_ptr<TweenRun>> runs; // in order of their start

class TimeLine final : public TweenMotion {
public:
    void Show(Entity&, double amount, bool quiet) override {
        double to = amount * length, from = std::exchange(place, to);
        if (to > from) {
            for (std::size_t i = 0; i < items.size(); i++) {
                Item item = items[i];
                if (to < item.start || from >= item.end) continue;
                if (item.run)
                    item.run->MoveTo(to >= item.end ? item.run->Total() : to - item.start, quiet);
                else if (!quiet)
                    RunGuarded("sequence", *item.call);
            }
        } else if (to < from) {
            for (std::size_t i = items.size(); i-- > 0;) {
                Item item = items[i];
                if (from < item.start || to >= item.end) continue;
                if (item.run)
                    item.run->MoveTo(to - item.start, quiet);
                else if (!quiet && from > item.start)
                    RunGuarded("sequence", *item.call);
            }
        }
    }
    void Restart(Entity&) override {
        for (std::size_t i = items.size(); i-- > 0;)
            if (items[i].run) items[i].run->Rewind();
        place = -1;
    }

    void Add(double start, std::shared_ptr<TweenRun> run, std::function<void()> call) {
        Item item{start, start, run, nullptr};
        if (run)
            item.end = start + run->Total();
        else
            item.call = std::make_shared<std::function<void()>>(std::move(call));
        auto place = std::upper_bound(items.begin(), items.end(), start,
                                      [](double at, const Item& other) { return at < other.start; });
        items.insert(place, item);
        latest = start;
        length = std::max(length, item.end);
    }

    double length = 0, latest = 0; // where the last added one starts

private:
    struct Item {
        double start, end;
        std::shared_ptr<TweenRun> run;
        std::shared_ptr<std::function<void()>> call; // where there is no run
    };
    std::vector<Item> items; // by start
    double place = -1;
};

void AdvanceAll() {
    std::size_t count = runs.size(); // those that start meanwhile wait for the next frame
    for (std::size_t i = 0; i < count; i++) {
        TweenRun& run = *runs[i];
        if (run.dead || run.nested) continue;
        if (!run.owner)
            run.dead = true;
        else if (run.playing && !RunGuarded("tween", [&] { run.Advance(); }))
            run.dead = true;
        else if (run.ended && !run.playing && !run.kept)
            run.dead = true;
    }
    auto isOver = [](auto& run) { return run->dead || run->nested; };
    if (std::none_of(runs.begin(), runs.end(), isOver)) return;
    // What they hold may start others when it is freed.
    std::vector<std::shared_ptr<TweenRun>> over;
    std::copy_if(runs.begin(), runs.end(), std::back_inserter(over), isOver);
    std::erase_if(runs, isOver);
}
const bool registered = (World::AddStep(Phase::Tweens, "tweens", AdvanceAll), true);

}

}

using detail::TweenRun;

Tween Tween::Start(Entity& owner, std::unique_ptr<detail::TweenMotion> motion, float seconds) {
    auto run = std::make_shared<TweenRun>();
    run->owner = owner;
    run->target = detail::Mark(owner.Id());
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

Tween Tween::Rotate(Object& target, Vec3 degrees, float seconds, RotateMode mode, Space space) {
    return Start(target, detail::MakeRotation(degrees, mode, space), seconds);
}

Tween Tween::Along(Object& target, TweenPath path, float seconds) {
    return Start(target, detail::MakePathMotion(std::move(path)), seconds);
}

Tween Tween::Number(Entity& owner, float from, float to, float seconds, std::function<void(float)> show) {
    return Start(owner, detail::MakeNumberMotion(from, to, std::move(show)), seconds);
}

Tween Tween::Of(Entity& target, const TweenProperty& property, const Vec4& to, float seconds) {
    return Start(target, detail::MakePropertyMotion(property, to), seconds);
}

// ---- settings

template <class F> Tween& Tween::With(F&& change) {
    if (auto alive = run.lock(); alive && !alive->dead) change(*alive);
    return *this;
}

Tween& Tween::SetDelay(float seconds) {
    return With([&](TweenRun& r) { r.delay = std::max(0.f, seconds); });
}
Tween& Tween::SetEase(Ease ease) {
    return With([&](TweenRun& r) { r.ease = ease; });
}
Tween& Tween::SetCycles(int count, CycleMode mode) {
    return With([&](TweenRun& r) {
        constexpr float kShortest = 0.001f;
        r.cycles = count < 0 ? kEndless : std::max(1, count);
        r.mode = mode;
        if (count < 0) r.duration = std::max(r.duration, kShortest);
    });
}
Tween& Tween::SetFrom() {
    return With([](TweenRun& r) {
        if (!r.owner) return;
        r.Note();
        r.inverse = true;
        r.motion->Show(*r.owner, 1, true);
    });
}
Tween& Tween::SetRealTime() {
    return With([](TweenRun& r) { r.realTime = true; });
}
Tween& Tween::SetKept() {
    return With([](TweenRun& r) { r.kept = true; });
}

Tween& Tween::OnStart(std::function<void()> call) {
    return With([&](TweenRun& r) { r.onStart = std::move(call); });
}
Tween& Tween::OnUpdate(std::function<void()> call) {
    return With([&](TweenRun& r) { r.onUpdate = std::move(call); });
}
Tween& Tween::OnCycle(std::function<void()> call) {
    return With([&](TweenRun& r) { r.onCycle = std::move(call); });
}
Tween& Tween::OnComplete(std::function<void()> call) {
    return With([&](TweenRun& r) { r.onComplete = std::move(call); });
}
Tween& Tween::OnRewind(std::function<void()> call) {
    return With([&](TweenRun& r) { r.onRewind = std::move(call); });
}

// ---- control

void Tween::Pause() {
    With([](TweenRun& r) { r.playing = false; });
}
void Tween::Resume() {
    With([](TweenRun& r) { r.playing = !r.ended || r.backwards; });
}
void Tween::Rewind() {
    With([](TweenRun& r) {
        r.Rewind();
        r.playing = false;
    });
}
void Tween::Restart() {
    With([](TweenRun& r) {
        r.Rewind();
        r.backwards = false;
        r.playing = true;
    });
}
void Tween::PlayForwards() {
    With([](TweenRun& r) {
        r.backwards = false;
        r.playing = !r.ended;
    });
}
void Tween::PlayBackwards() {
    With([](TweenRun& r) {
        r.backwards = true;
        r.playing = r.time > 0;
    });
}
void Tween::Complete() {
    With([](TweenRun& r) {
        if (r.cycles < 0) r.cycles = 1 + int(std::max(0., r.time - r.delay) / r.duration);
        r.playing = false;
        r.MoveTo(r.Total(), false);
        if (r.ended && !r.playing && !r.kept) r.dead = true;
    });
}
void Tween::Kill(bool complete) {
    if (complete) Complete();
    With([](TweenRun& r) { r.dead = true; });
}

bool Tween::IsAlive() const {
    auto alive = run.lock();
    return alive && !alive->dead && alive->owner;
}
bool Tween::IsPlaying() const {
    auto alive = run.lock();
    return alive && !alive->dead && alive->owner && alive->playing;
}
detail::WaitAwaiter Tween::Done() const {
    return Until([tween = *this] {
        auto alive = tween.run.lock();
        return !alive || alive->dead || !alive->owner || alive->ended;
    });
}

void Tween::KillAll(const Entity& target, bool complete) {
    const EntityId id = target.Id(); // a call may destroy it
    for (std::size_t i = 0, count = detail::runs.size(); i < count; i++) {
        std::shared_ptr<TweenRun> run = detail::runs[i];
        if (run->dead || run->nested || !run->target.Is(id)) continue;
        Tween tween;
        tween.run = run;
        tween.Kill(complete);
    }
}
bool Tween::IsAnyPlaying(const Entity& target) {
    return std::any_of(detail::runs.begin(), detail::runs.end(), [&](auto& run) {
        return run->playing && !run->dead && !run->nested && run->owner && run->target.Is(target.Id());
    });
}

// ---- sequences

Sequence Sequence::Create(Entity& owner) {
    Sequence sequence;
    static_cast<Tween&>(sequence) = Start(owner, std::make_unique<detail::TimeLine>(), 0);
    sequence.SetEase(Ease::Linear);
    return sequence;
}

Sequence& Sequence::Add(std::optional<float> at, const Tween* tween, std::function<void()> call) {
    With([&](TweenRun& r) {
        auto& line = static_cast<detail::TimeLine&>(*r.motion);
        std::shared_ptr<TweenRun> added;
        if (tween) {
            added = RunOf(*tween);
            if (!added || added->dead || added->nested || added.get() == &r) return;
            added->nested = true;
            if (added->cycles < 0) added->cycles = 1; // a sequence has an end of its own
        }
        line.Add(at ? *at : line.length, std::move(added), std::move(call));
        r.duration = float(line.length);
    });
    return *this;
}

Sequence& Sequence::Join(const Tween& tween) {
    auto alive = run.lock();
    return alive ? Insert(float(static_cast<detail::TimeLine&>(*alive->motion).latest), tween) : *this;
}

Sequence& Sequence::AppendInterval(float seconds) {
    With([&](TweenRun& r) {
        auto& line = static_cast<detail::TimeLine&>(*r.motion);
        line.length += std::max(0.f, seconds);
        r.duration = float(line.length);
    });
    return *this;
}

}
