// The list of test scenes. One takes the list's place until back is pressed, above what it logs.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/makers/scenes/TestScene.h"

#include <deque>

namespace game {

class TestScenes final : public View {
public:
    void Show();
    void ShowWanted(); // the scene that has begun the test play, if one has
    void Leave() {
        while (GoOut()) {
        }
    }
    engine::Event<> left;

    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override { StopListening(); }

private:
    struct Entry {
        const char* name;
        bool needsLane = false; // of a play; without one, the test play begins
    };
    static const std::vector<Entry> kScenes;
    static inline const Entry* wanted = nullptr;
    struct Lines;

    void AddButton(engine::Object& parent, const std::string& text, engine::Vec2 size,
                   std::function<void()> click);
    void Choose(const Entry& entry);
    void Begin(const Entry& entry);
    void End();
    void StopListening();
    void Press(char key);
    void ShowLog();
    bool GoOut(); // to the list, or out of it; false where nothing is open
    void OnLeave() { GoOut(); }

    engine::Handle<TestScene> running;
    std::shared_ptr<Lines> lines;
    std::deque<std::string> shown;
    Part<> menu{this, "menu"}, names{this, "names"}, scene{this, "scene"}, stage{this, "stage"},
        keys{this, "keys"};
    Part<engine::Text> title{this, "title"}, log{this, "written"};
    Part<engine::ScrollView> logView{this, "lines"};
    Part<engine::Button> leave{this, "leave", &TestScenes::OnLeave};
};

}
