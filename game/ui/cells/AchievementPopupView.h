// Says for a moment which achievements have just been reached, and leads to their rewards. It is part of a
// page, and waits until nothing lies in front of that.
#pragma once
#include "common/records/AchievementRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/transition/Transition.h"

namespace game {

class AchievementPopupView final : public View {
public:
    // How the achievements' window, which is opened with one as an int, takes the first reward.
    enum Claim { Plain = 1, WithVideo }; // a video doubles it

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void ShowNext();
    void Show(const std::vector<AchievementItem>& reached);
    void Hide();
    void SetVisible(bool isVisible);
    void Open(Claim claim);
    void OnView() { Open(Plain); }
    void OnVideo() { Open(WithVideo); }

    engine::Handle<engine::Object> covers; // what the notice covers: it vanishes meanwhile
    Part<> notice{this, "notice"},
        several{this, "several"}; // the latter in place of the icon of a single one
    Part<engine::Image> icon{this, "icon"};
    Part<engine::Text> name{this, "name"};
    Part<engine::Button> view{this, "view", &AchievementPopupView::OnView},
        video{this, "video", &AchievementPopupView::OnVideo};
    Part<MonoTransition> enter{this, "enter"}, leave{this, "leave"};
    bool isShown = false;   // has come, and not yet begun to leave
    double secondsSeen = 0; // with nothing in front of the page
    double nextLook = 0;    // for achievements, in real time
};

}
