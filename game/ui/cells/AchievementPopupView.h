// A notice that says for a moment which achievements have just been reached, and leads to their rewards. It
// is part of a page that has room for it, and waits until nothing lies in front of that page.
#pragma once
#include "common/records/AchievementRecords.h"
#include "game/ui/framework/View.h"

namespace engine {
class Button;
class Image;
class Text;
}

namespace game {

class MonoTransition;

class AchievementPopupView final : public View {
public:
    AchievementPopupView();

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    // What the achievements' window is opened with: how it takes the first reward.
    enum Claim { Plain = 1, WithVideo };

    void ShowNext();
    void Show(const std::vector<AchievementItem>& reached);
    void Hide();
    void SetVisible(bool isVisible);
    void Open(Claim claim);
    void OnView() { Open(Plain); }
    void OnVideo() { Open(WithVideo); }

    engine::Handle<engine::Object> covers; // what the notice covers: it vanishes meanwhile
    Part<> notice, several;                // `several` stands in place of the picture if there are several
    Part<engine::Image> icon;
    Part<engine::Text> name;
    Part<engine::Button> view, video;
    Part<MonoTransition> enter, leave;
    bool isShown = false;   // has come, and not yet begun to leave
    double secondsSeen = 0; // with nothing in front of the page
    double nextLook = 0;    // for achievements, in real time
};

}
