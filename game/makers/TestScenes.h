// The makers' test scenes, inside the log window and the window of the test play. First there is a list of
// them. The one that is chosen takes the list's place, above what it logs, until "leave" is pressed.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/makers/scenes/TestScene.h"

#include <deque>

namespace game {

class TestScenes final : public View {
public:
    void Show(); // the list
    // Some scenes need a lane. Chosen where there is none, they begin the test play. Its window calls this,
    // which begins the scene that was chosen so, if any.
    void ShowWanted();
    void Leave();         // ends the scene and hides the list; does nothing where neither is shown
    engine::Event<> left; // the list has been hidden

    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override { StopListening(); }

private:
    static inline std::string wanted; // a scene; empty: none. See ShowWanted
    struct Lines;

    void AddButton(engine::Object& parent, const std::string& text, engine::Vec2 size,
                   std::function<void()> click);
    void Choose(const std::string& name);
    void Begin(const std::string& name);
    void AddKeys();
    void End();
    void Press(char key);
    void Listen();
    void StopListening();
    void ShowLog();
    void GoOut(); // from the scene to the list, or from the list to the window

    engine::Handle<TestScene> running;
    std::shared_ptr<Lines> lines; // what has been logged since the last frame; null while no scene runs
    std::deque<std::string> shown;
    Part<> menu{this, "menu"}, names{this, "names"}, scene{this, "scene"}, stage{this, "stage"},
        keys{this, "keys"};
    Part<engine::Text> title{this, "title"}, log{this, "written"};
    Part<engine::ScrollView> logView{this, "lines"};
    Part<engine::Button> leave{this, "leave", &TestScenes::GoOut};
};

}
