// Runs the scenes frame by frame. Each frame is a row of phases, always in the same order. Other parts of the
// engine, such as the canvas and the cameras, add steps of their own to a phase.
#pragma once
#include <functional>

namespace engine {

class Component;
struct ComponentType;

// In the order in which they run.
enum class Phase {
    Events, // work posted by other threads, input, completions
    Update, // OnStart and OnUpdate of components
    Tasks,  // coroutines go on (see Task.h)
    Tweens,
    Late,   // OnLateUpdate of components, also OnStart of those that came since Update
    Layout, // canvas rectangles and texts get their places
    Render, // cameras draw the scenes
    Canvas, // is drawn over what the cameras have drawn
    End,    // tasks that wait for the end of the frame; then destroyed objects are freed
};

class World {
public:
    // Runs all phases once. `realSeconds` is the time since the last frame. Without `draw`, the phases Render
    // and Canvas are left out: for those who only need the picture of a later frame, or none.
    static void RunFrame(float realSeconds, bool draw = true);
    // Adds a step that runs in each frame from now on, after the phase's own work and earlier steps. When it
    // throws, that is logged under `name`, and the frame goes on. Always true, so that a file can add its
    // steps by initialising a constant.
    static bool AddStep(Phase phase, const char* name, std::function<void()> step);

    // Tell every active component that the program pauses or goes on, and gains or loses the keyboard.
    static void Pause(bool paused);
    static void Focus(bool focused);
    // Tells them that the program ends, then destroys all scenes. A test ends like this, too.
    static void Quit();

    template <class T> static T* Find(); // the first T on an active object, or null; defined in Scene.h

private:
    friend class Component;
    static void Schedule(Component& component); // its OnStart is due, then its updates in each frame
    static void StartScheduled();
    static void CallUpdates(bool ComponentType::* isOverridden, void (Component::*update)());
    static void FreeDestroyed(); // in Object.cpp, beside Destroy
};

}
