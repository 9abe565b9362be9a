// One tween as it runs, on a time line from 0 to its end, and what it moves. Internal to the tweens: a Tween
// is a handle of it.
#pragma once
#include "engine/base/Clock.h"
#include "engine/tween/Tween.h"

namespace engine::detail {

class TweenMotion {
public:
    virtual ~TweenMotion() = default;
    virtual void Begin(Entity& /*target*/) {} // notes where the target is; once, before the first Show
    // 0 is the start, 1 the end; some eases and incremental cycles go beyond. Quiet: without calls.
    virtual void Show(Entity& target, double amount, bool isQuiet) = 0;
    virtual void Restart(Entity& target) { Show(target, 0, true); }
};

// What it was told to do; see Tween.
struct TweenSettings {
    float delay = 0, duration = 0; // seconds; the duration is that of one cycle
    int cycles = 1;                // negative: endless
    CycleMode mode = CycleMode::Restart;
    Ease ease = Ease::Default;
    bool isInverse = false; // from the end to the start; see Tween::SetFrom
    bool isInRealTime = Clock::IsHeld();
    bool isKept = false; // after its end, for a restart
    std::function<void()> onStart, onUpdate, onCycle, onComplete, onRewind;
};

struct TweenRun : TweenSettings {
    Handle<Entity> owner; // it ends with this one
    std::unique_ptr<TweenMotion> motion;

    // ---- where it stands; Rewind resets the first three
    double time = 0;                          // with the delay
    std::int64_t frame = Clock::FrameCount(); // its time counts from the end of this one
    enum class Stage {
        Waiting, // until the first delay is over; nothing has been shown
        Running,
        Ended // at the end; it leaves that when it goes backwards
    } stage = Stage::Waiting;
    bool isPlaying = true, isBackwards = false; // as long as frames move it
    enum class Mover {
        Frames,
        Sequence,
        Nobody // any more: it has been killed, or is used up
    } mover = Mover::Frames;

    bool IsAlive() const { return mover != Mover::Nobody && owner; }
    bool IsUsedUp() const { return stage == Stage::Ended && !isPlaying && !isKept; }
    bool IsOf(const EntityId& target) const; // the owner, or the object that it belongs to
    void SetOwner(Entity& entity);
    double Total() const; // length of its time line
    void SetDuration(float seconds);

    void NoteStart(); // where the target is, once
    void Advance();   // by the time of a frame
    // Goes to a place on its time line, forwards or backwards, through all that lies between. Quiet: without
    // onStart and the like.
    void MoveTo(double to, bool isQuiet);
    void Rewind();

private:
    struct Moment {
        std::int64_t cycle;
        double part; // of the cycle
    };
    Moment At(double when) const;
    void Show(Moment moment, bool isQuiet);
    void Call(const std::function<void()>& call, bool isQuiet);
    void Begin(bool isQuiet);
    void Forwards(double to, bool isQuiet);
    void End(bool isQuiet);
    void Backwards(double to, bool isQuiet);

    EntityId ownerId, objectId;
    bool hasNotedStart = false;
};

extern std::vector<std::shared_ptr<TweenRun>> runs; // those that frames move, in the order of their start

}
