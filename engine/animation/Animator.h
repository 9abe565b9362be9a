// Shows an object in one of several states. Each moves the object's parts along keys, and tells of moments on
// the way. Layouts describe them:
//
//     <Animator>
//         <states>
//             <state name="hidden"><tracks><track property="alpha" keys="0 0"/></tracks></state>
//             <state name="shout" on="strike" next="hidden">
//                 <tracks><track target="word" property="scale" keys="0 0; 0.3 1; 1.5 1"/></tracks>
//                 <events><event at="0.3" name="landed"/></events>
//             </state>
//         </states>
//     </Animator>
//
// It begins with the first state whenever its object appears, unless one was played while it was hidden.
#pragma once
#include "engine/base/Event.h"
#include "engine/math/Curve.h"
#include "engine/scene/Object.h"
#include "engine/tween/Ease.h"

namespace engine {

class Animator final : public Component {
public:
    static constexpr int kUpdateOrder = -20; // before components that follow the parts

    // Keys are relative to the pose in which the part was before it was first animated: those before Scale
    // are added to it (turns in degrees), scale and alpha multiplied with it. The part returns to it in the
    // first state that has no track for it. Each part can turn about one axis only.
    enum class Property { X, Y, Z, TurnX, TurnY, TurnZ, Scale, ScaleX, ScaleY, Alpha, Active };
    struct Pose {
        Vec3 place;
        Quat turn;
        Vec3 scale;
        float alpha;
        bool isActive;
    };

    struct Track {
        Handle<Object> target; // without one, the animator's own object
        Property property = Property::Scale;
        Curve keys;                  // "seconds value; …"
        Ease ease = Ease::InOutSine; // from each key to the next; linear: as the curve goes
        FIELDS(target, property, keys, ease)
        float At(float time) const;
    };
    struct Moment {
        float at = 0;
        std::string name;
        FIELDS(at, name)
    };
    struct State {
        std::string name;
        std::string on;   // the trigger that leads here, from any state
        std::string next; // the state that follows at its end
        bool loops = false;
        std::vector<Track> tracks;
        std::vector<Moment> events;
        FIELDS(name, on, next, loops, tracks, events)
        float Length() const; // up to the last key or event
    };

    void SetTrigger(std::string_view name);   // leads to its state with the next frame
    void ResetTrigger(std::string_view name); // not any more, if that hasn't happened yet
    // Shows the state at once, from `part` (0..1) of its length. With a speed of 0 it stands still there.
    void Play(std::string_view state, float part = 0);
    bool IsIn(std::string_view state) const { return current && current->name == state; }
    float Length(std::string_view state) const; // in seconds

    float speed = 1;
    Event<const std::string&> happened; // gets the event's name

    COMPONENT_FIELDS()
    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;

private:
    struct Rest {
        Handle<Object> target;
        Property property;
        Pose pose; // before this property was animated
    };
    const State* Find(std::string_view name) const; // logged when there is none
    Object* TargetOf(const Track& track) const;     // null once it is gone
    void Enter(const State& state, float from);
    void FollowTriggers();
    void Advance(float seconds);
    void TellEvents();
    void Show(const State& state);

    std::vector<State> states;      // never changes once it plays
    const State* current = nullptr; // null from when the object is hidden until it plays again
    float time = 0;                 // since it began
    float toldUpTo = -1;            // events up to here have been told; -1: none
    std::vector<Rest> rests;
    std::vector<std::string> triggers; // that are set
};
std::span<const char* const> NamesOf(Animator::Property);

}
