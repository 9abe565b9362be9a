// Movements over time. They begin with the next tween phase, follow game time, and end when their target is
// destroyed. A Tween is a handle: using one that has ended does nothing.
//
//     Tween::Scale(panel, {1, 1, 1}, 0.2f).SetEase(Ease::OutBack).OnComplete(Guarded(this, &Panel::Shown));
//     Tween::MoveLocal(arrow, {kKeep, 20, kKeep}, 1).SetCycles(Tween::kEndless, CycleMode::Yoyo);
//     co_await Tween::Number(*this, 0, total, 0.5f, [this](float value) { ShowTotal(value); }).Done();
#pragma once
#include "engine/math/Vectors.h"
#include "engine/scene/Task.h"
#include "engine/tween/Ease.h"

#include <limits>
#include <vector>

namespace engine {

class CanvasGroup;
class Graphic;
class Image;
class Object;
class RectTransform;
class ScrollView;
class Slider;
class Text;

namespace detail {
class TweenMotion;
struct TweenRun;
struct TweenSettings;
}

inline constexpr float kKeep = std::numeric_limits<float>::quiet_NaN(); // an axis that a tween leaves alone

enum class CycleMode { Restart, Yoyo, Incremental }; // Incremental goes on from where the last one ended
enum class RotateMode {
    Shortest,
    Full,     // each angle runs to its number, also past 360 degrees
    AddWorld, // by so many degrees about the world's axes
    AddLocal
};
enum class Space { World, Local };

struct TweenPath {
    // Bezier: two control points before each way point; points left over don't count.
    enum class Kind { Linear, CatmullRom, Bezier };
    enum class Turn { None, Full, TopDown, SideScroller }; // the last two turn about z only
    std::vector<Vec3> points;                              // after the place where the target stands
    Kind kind = Kind::CatmullRom;
    Turn turn = Turn::None;
    Space space = Space::World;
    int resolution = 10; // for each segment of a curve
};
std::span<const char* const> NamesOf(CycleMode);
std::span<const char* const> NamesOf(RotateMode);
std::span<const char* const> NamesOf(Space);
std::span<const char* const> NamesOf(TweenPath::Kind);
std::span<const char* const> NamesOf(TweenPath::Turn);

// A value of one kind of entity, in up to four parts; only for targets of that kind.
struct TweenProperty {
    Vec4 (*read)(Entity& target);
    void (*write)(Entity& target, const Vec4& value);
};

class Tween {
public:
    static constexpr int kEndless = -1;

    Tween() = default;
    static Tween Move(Object& target, Vec3 to, float seconds, Space space = Space::World);
    static Tween MoveLocal(Object& target, Vec3 to, float seconds) {
        return Move(target, to, seconds, Space::Local);
    }
    static Tween Scale(Object& target, Vec3 to, float seconds);
    static Tween Rotate(Object& target, Vec3 degrees, float seconds, RotateMode mode = RotateMode::Shortest,
                        Space space = Space::Local);
    static Tween Along(Object& target, TweenPath path, float seconds);
    static Tween Number(Entity& owner, float from, float to, float seconds, std::function<void(float)> show);
    static Tween Of(Entity& target, const TweenProperty& property, const Vec4& to, float seconds);

    // ---- on the canvas
    static Tween Anchored(RectTransform& target, Vec2 to, float seconds);
    static Tween Size(RectTransform& target, Vec2 to, float seconds); // beyond what the anchors give
    static Tween Fade(Graphic& target, float alpha, float seconds);
    static Tween Fade(CanvasGroup& target, float alpha, float seconds);
    static Tween Tint(Graphic& target, const Color& to, float seconds);
    static Tween Fill(Image& target, float to, float seconds);
    static Tween Slide(Slider& target, float value, float seconds);
    static Tween Scroll(ScrollView& target, Vec2 position, float seconds);
    // The new text comes from the left; digits run through the places that it hasn't reached yet.
    static Tween Scramble(Text& target, std::string to, float seconds);

    // What they change, for those who also set it themselves.
    static const TweenProperty kPosition, kLocalPosition, kScale; // of an Object
    static const TweenProperty kAnchoredPosition, kSizeDelta;     // of a RectTransform
    static const TweenProperty kGroupAlpha;                       // of a CanvasGroup

    // ---- settings, before it starts
    Tween& SetDelay(float seconds);
    Tween& SetEase(Ease ease);
    Tween& SetCycles(int count, CycleMode mode = CycleMode::Restart);
    Tween& SetFrom();     // jumps to the end value now, and moves back to where the target was
    Tween& SetRealTime(); // regardless of the time scale
    Tween& SetKept();     // stays usable after its end, until its target goes

    // One listener each. Guard what may be gone before the target. Any may kill the tween; only those of
    // OnComplete and OnRewind can move it elsewhere, such as by Restart.
    Tween& OnStart(std::function<void()> call); // after the delay
    Tween& OnUpdate(std::function<void()> call);
    Tween& OnCycle(std::function<void()> call); // at the end of each
    Tween& OnComplete(std::function<void()> call);
    Tween& OnRewind(std::function<void()> call); // back at the start

    // ---- control
    void Pause();
    void Resume();
    void Rewind(); // to the start, delay included, and waits there
    void Restart();
    void PlayForwards();
    void PlayBackwards();
    void Complete(); // jumps to the end; an endless one to that of its cycle, its last from then on
    void Kill(bool complete = false);

    bool IsAlive() const;   // neither ended nor killed
    bool IsPlaying() const; // the delay counts
    detail::WaitAwaiter Done() const;

    // An object stands for its components too.
    static void KillAll(const Entity& target, bool complete = false);
    static bool IsAnyPlaying(const Entity& target);

private:
    friend class Sequence;
    explicit Tween(std::weak_ptr<detail::TweenRun> run) : run(std::move(run)) {}
    static Tween Start(Entity& owner, std::unique_ptr<detail::TweenMotion> motion, float seconds);
    std::shared_ptr<detail::TweenRun> Find() const;
    template <class T> Tween& Set(T detail::TweenSettings::* setting, T value);
    std::weak_ptr<detail::TweenRun> run; // the list of all tweens keeps it until it ends
};

// Tweens and calls on one time line. A tween that is added has its settings by then, and belongs to the
// sequence from then on.
class Sequence : public Tween {
public:
    static Sequence Create(Entity& owner);

    Sequence& Append(const Tween& tween) { return Add({}, tween); }
    Sequence& Join(const Tween& tween); // starts together with what was added last
    Sequence& Insert(float at, const Tween& tween) { return Add(at, tween); }
    Sequence& Append(std::function<void()> call);
    Sequence& AppendInterval(float seconds);

private:
    Sequence& Add(std::optional<float> at, const Tween& tween); // without a time: after all others
};

}
