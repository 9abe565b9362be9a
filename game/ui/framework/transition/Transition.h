// How parts of a window come, go and change, set up in its layout:
//
//     <object name="enter"><TransitionCombiner/>
//         <ScaleTransition target="panel" initValue="0.8" duration="0.25" ease="out-back"/>
//         <FadeTransition target="panel" initValue="0" duration="0.15"/>
//     </object>
#pragma once
#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

namespace game {

// Where a transition begins on the time line of a TransitionCombiner.
enum class ECombineType {
    Insert, // at its `insertPosition`
    Append  // after all that come before it
};
std::span<const char* const> NamesOf(ECombineType);

// The base of all of them; a combiner is one, too.
class MonoTransition : public engine::Component {
public:
    engine::Event<> onStart, onComplete;

    void Play(); // from the start
    // Plays, and ends once that is over, however it ends.
    engine::Task PlayUntilFinish();
    void Pause();
    void Resume();
    void Stop(bool finish = false); // where it stands (to and fro: where it began), or at its end
    virtual void ResetState() {}    // shows the start, where the layout says how that looks

    virtual float Length() = 0; // in seconds, one cycle of an endless one
    virtual bool IsEndless() const { return false; }
    bool IsPlaying() const { return state == State::Playing; }
    // Also when it was stopped, or when somebody else has ended what moves.
    bool IsFinished() const { return state == State::Finished || (IsPlaying() && !IsMoving()); }

    // ---- set by the layout
    ECombineType combineType = ECombineType::Insert;
    float insertPosition = 0; // seconds
    bool autoPlay = false;    // whenever its object appears

    COMPONENT_FIELDS()
    void OnEnable() override {
        if (autoPlay) Play();
    }
    void OnDisable() override { Stop(true); } // what it moves is whole when it appears again

protected:
    virtual void OnPlay() = 0; // ends with Finish()
    virtual void OnStop(bool finish) = 0;
    virtual void OnPause() = 0;
    virtual void OnResume() = 0;
    virtual bool IsMoving() const = 0;
    void Finish();

private:
    enum class State { Idle, Playing, Paused, Finished } state = State::Idle;
};

// Plays all other transitions of its object and those of its child objects on one time line. None of them is
// a combiner. An endless one goes on after the combiner has finished, until its object disappears.
class TransitionCombiner final : public MonoTransition {
public:
    float Length() override;
    void ResetState() override;

private:
    struct Entry {
        engine::Handle<MonoTransition> transition;
        float position;
    };
    void Combine(); // once, when it is first needed: what is added later is left out
    void Add(MonoTransition& member);
    engine::Task RunTimeLine();
    void OnPlay() override;
    void OnStop(bool finish) override;
    void TellBegun(void (MonoTransition::*call)());
    void OnPause() override { TellBegun(&MonoTransition::Pause); }
    void OnResume() override { TellBegun(&MonoTransition::Resume); }
    bool IsMoving() const override { return timeLine.IsRunning(); }

    std::vector<Entry> entries; // in the order of their positions
    float length = 0;
    bool isCombined = false;
    std::size_t begun = 0; // the first so many of the entries have been played
    engine::TaskHandle timeLine;
};

}
