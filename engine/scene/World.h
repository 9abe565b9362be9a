// The frame of the scene world: which step runs when. Other parts of the engine add steps of their own.
#pragma once
#include <functional>

namespace engine {

class Component;

enum class Phase {
    Events, // work posted by other threads, input, completions
    Update, // OnStart, OnUpdate
    Tasks,  // step-wise tasks
    Tweens,
    Late,   // OnLateUpdate
    Layout, // canvas rectangles and texts
    Render, // cameras
    Canvas, // drawn over what they show
    End,    // "end of frame" tasks; then what was destroyed is freed
};

class World {
public:
    // Runs all phases once; `realSeconds` since the last frame. Whoever only wants a later frame's picture
    // leaves out the drawing.
    static void RunFrame(float realSeconds, bool draw = true);
    // Adds a step behind the phase's own work. It runs guarded.
    static void AddStep(Phase phase, const char* name, std::function<void()> step);

    static void Pause(bool paused);
    static void Focus(bool focused);
    // Tells every component, then destroys all scenes: the end of the program, or of a test.
    static void Quit();

    template <class T> static T* Find(); // first component of a type on an active object; see Scene.h

private:
    friend class Component;
    friend class Object;
    friend class Scene;
    friend void Destroy(class Object& object);
    friend void Destroy(Component& component);
    static void Schedule(Component& component);
    static void StartPending();
    static void RunUpdates(bool late);
    static void FreeDestroyed();
};

}
