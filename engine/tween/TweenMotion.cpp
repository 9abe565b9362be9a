// What the tweens of Tween.h move, except on the canvas.
#include "engine/scene/Object.h"
#include "engine/tween/TweenRun.h"

namespace engine {

namespace {

using detail::TweenMotion;

// Moves up to four floats from where Begin found them to `to`. Show reads the property afresh each
// time, for the parts that aren't to move.
class PropertyMotion final : public TweenMotion {
public:
    PropertyMotion(const TweenProperty& property, const Vec4& to) : property(property), to(to) {}
    void Begin(Entity& target) override { from = property.read(target); }
    void Show(Entity& target, double amount, bool) override {
        const Vec4 now = property.read(target);
        const auto at = [&](float Vec4::* part) {
            // A NaN part gets back what it has now, not what it had at the start, so writing the
            // whole Vec4 doesn't undo what others did to it meanwhile. With `to` = {5, NaN, NaN,
            // NaN}, just x moves.
            if (std::isnan(to.*part)) return now.*part; // see kKeep
            // The end is taken as given, since Lerp may miss it by a rounding error.
            return amount == 1 ? to.*part : Lerp(from.*part, to.*part, float(amount));
        };
        property.write(target, {at(&Vec4::x), at(&Vec4::y), at(&Vec4::z), at(&Vec4::w)});
    }

private:
    TweenProperty property;
    Vec4 from, to;
};

// Needs no Begin, as its start is given, and leaves the entity alone. `show` is also called for
// quiet moves, such as a restart.
class NumberMotion final : public TweenMotion {
public:
    NumberMotion(float from, float to, std::function<void(float)> show)
        : from(from), to(to), show(std::move(show)) {}
    void Show(Entity&, double amount, bool) override {
        show(amount == 1 ? to : Lerp(from, to, float(amount)));
    }

private:
    float from, to;
    std::function<void(float)> show;
};

void Turn(Object& object, const Quat& rotation, Space space) {
    if (space == Space::World)
        object.SetRotation(rotation);
    else
        object.SetLocalRotation(rotation);
}

// Works out each rotation from `from`, not from the one shown last, so errors don't add up and a
// tween can run backwards. The casts to Object hold because Tween::Rotate takes nothing else.
class Rotation final : public TweenMotion {
public:
    Rotation(Vec3 degrees, RotateMode mode, Space space) : degrees(degrees), mode(mode), space(space) {}

    void Begin(Entity& target) override {
        auto& object = static_cast<Object&>(target);
        from = space == Space::World ? object.Rotation() : object.LocalRotation();
        if (mode != RotateMode::Shortest) return;
        // `turn * from` is Euler(degrees), which is how At arrives there at amount 1.
        Quat turn = Quat::Euler(degrees) * from.Inverse();
        if (turn.w < 0) turn = {-turn.x, -turn.y, -turn.z, -turn.w}; // the same, the shorter way round
        axis = {turn.x, turn.y, turn.z};
        // w is the cosine of half the angle, and the length of x, y, z its sine. For a quarter
        // turn both are about 0.707: atan2 gives 45 degrees, doubled 90. As w isn't negative here,
        // the angle is at most 180.
        angle = ToDegrees(2 * std::atan2(axis.Length(), turn.w));
    }
    void Show(Entity& target, double amount, bool) override {
        Turn(static_cast<Object&>(target), At(float(amount)), space);
    }

private:
    Quat At(float amount) const {
        switch (mode) {
        case RotateMode::Shortest:
            return Quat::AngleAxis(angle * amount, axis) * from;
        case RotateMode::Full:
            // Goes angle by angle, so whole turns count: from 0 to 360 about y, amount 0.5 shows
            // 180, where Shortest wouldn't move.
            return Quat::Euler(Lerp(from.ToEuler(), degrees, amount));
        case RotateMode::AddWorld:
            // On the left, the turn goes about the axes of the space; on the right, as in
            // AddLocal, about the target's own. Degrees are scaled before they become a
            // quaternion, so 720 makes two turns.
            return Quat::Euler(degrees * amount) * from;
        case RotateMode::AddLocal:
            return from * Quat::Euler(degrees * amount);
        }
        return from;
    }

    Vec3 degrees;
    RotateMode mode;
    Space space;
    Quat from;       // where the target was
    Vec3 axis;       // of the shortest way; zero where the target needn't turn, which AngleAxis allows
    float angle = 0; // and how far it goes about that
};

// Goes along a curve through points, with equal lengths of the way for equal amounts. So its length is
// measured by samples at the beginning.
class PathMotion final : public TweenMotion {
public:
    explicit PathMotion(TweenPath path) : path(std::move(path)) {}

    // Must run just once, which TweenRun::NoteStart sees to: it adds to the points and the
    // samples.
    void Begin(Entity& target) override {
        auto& object = static_cast<Object&>(target);
        Vec3 start = path.space == Space::World ? object.Position() : object.LocalPosition();
        std::vector<Vec3>& points = path.points;
        const bool beginsElsewhere = points.empty() || (points[0] - start).Length() > 1e-4f;
        // Each Bezier piece is given as two control points and an end, so the first one still
        // lacks its start.
        if (path.kind == TweenPath::Kind::Bezier || beginsElsewhere) points.insert(points.begin(), start);

        AddSample(points[0]);
        int steps = path.kind == TweenPath::Kind::Linear ? 1 : std::max(1, path.resolution);
        std::size_t stride = path.kind == TweenPath::Kind::Bezier ? 3 : 1;
        // Step 0 is left out, being the end of the piece before. Points that don't fill a Bezier
        // piece are dropped: of 6, i = 0 uses four, then 3 + 3 < 6 fails.
        for (std::size_t i = 0; i + stride < points.size(); i += stride)
            for (int step = 1; step <= steps; step++) AddSample(Point(i, float(step) / float(steps)));
        if (samples.size() == 1) AddSample(points[0]); // Show wants two
    }

    void Show(Entity& target, double amount, bool) override {
        auto& object = static_cast<Object&>(target);
        // There is no way beyond the ends, neither for eases nor for incremental cycles.
        const float at = std::clamp(float(amount), 0.f, 1.f) * samples.back().length;
        // The search leaves out the first and the last sample, so `next` has one before it and is
        // never past the end. For lengths 0, 2, 5 and at = 3 it stops at 5, and the place is a
        // third of the way from 2 to 5.
        const auto next =
            std::ranges::lower_bound(samples.begin() + 1, samples.end() - 1, at, {}, &Sample::length);
        const Sample &a = next[-1], &b = *next;
        const float step = b.length - a.length;
        const Vec3 place = step > 0 ? Lerp(a.point, b.point, (at - a.length) / step) : b.point;
        const Vec3 ahead = b.point - a.point;
        if (path.space == Space::World)
            object.SetPosition(place);
        else
            object.SetLocalPosition(place);
        if (path.turn != TweenPath::Turn::None && ahead != Vec3{}) Turn(object, Facing(ahead), path.space);
    }

private:
    struct Sample {
        Vec3 point;
        float length; // of the way so far
    };

    // Lengths never fall from one sample to the next, which the search in Show relies on.
    void AddSample(Vec3 point) {
        float length = samples.empty() ? 0 : samples.back().length + (point - samples.back().point).Length();
        samples.push_back({point, length});
    }
    // At `t` (0..1) of the way from point i to the next one.
    Vec3 Point(std::size_t i, float t) const {
        const std::vector<Vec3>& p = path.points;
        const float u = 1 - t;
        switch (path.kind) {
        case TweenPath::Kind::Linear:
            return p[i + 1]; // in one step
        case TweenPath::Kind::Bezier:
            return p[i] * (u * u * u) + p[i + 1] * (3 * u * u * t) + p[i + 2] * (3 * u * t * t) +
                   p[i + 3] * (t * t * t);
        case TweenPath::Kind::CatmullRom:
            break;
        }
        // The curve also depends on the points before and after, which are made up at the ends.
        const Vec3 b = p[i], c = p[i + 1];
        // A missing neighbour is mirrored: for b = 0 and c = 1, a is -1 and d is 2.
        const Vec3 a = i > 0 ? p[i - 1] : b * 2 - c, d = i + 2 < p.size() ? p[i + 2] : c * 2 - b;
        return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) +
                (b * 3 - a - c * 3 + d) * (t * t * t)) *
               0.5f;
    }
    Quat Facing(Vec3 ahead) const {
        if (path.turn == TweenPath::Turn::Full) return Quat::LookRotation(ahead);
        // Going left, the object is turned about y and keeps its upper side up. For ahead = (-1,
        // 1) the angle is 45, not 135, and the half turn then points it to the left.
        const bool isMirrored = path.turn == TweenPath::Turn::SideScroller && ahead.x < 0;
        const float angle = ToDegrees(std::atan2(ahead.y, isMirrored ? -ahead.x : ahead.x));
        return Quat::Euler({0, isMirrored ? 180.f : 0.f, 0}) * Quat::Euler({0, 0, angle});
    }

    TweenPath path;
    std::vector<Sample> samples;
};

}

Tween Tween::Of(Entity& target, const TweenProperty& property, const Vec4& to, float seconds) {
    return Start(target, std::make_unique<PropertyMotion>(property, to), seconds);
}

Tween Tween::Number(Entity& owner, float from, float to, float seconds, std::function<void(float)> show) {
    return Start(owner, std::make_unique<NumberMotion>(from, to, std::move(show)), seconds);
}

Tween Tween::Rotate(Object& target, Vec3 degrees, float seconds, RotateMode mode, Space space) {
    return Start(target, std::make_unique<Rotation>(degrees, mode, space), seconds);
}

Tween Tween::Along(Object& target, TweenPath path, float seconds) {
    return Start(target, std::make_unique<PathMotion>(std::move(path)), seconds);
}

}
