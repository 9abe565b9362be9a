// Says for a moment which achievements have just been reached, and leads to their rewards. It is part of a
// page that has room for it, and waits until nothing lies in front of that.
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

    void ShowNew(); // those that it hasn't told yet
    void Show(const std::vector<AchievementItem>& reached);
    void Hide();
    void SetSeen(bool isSeen);
    void Open(Claim claim);
    void OnView() { Open(Plain); }
    void OnVideo() { Open(WithVideo); }

    engine::Handle<engine::Object> covers; // makes room for it
    Part<> notice, several;                // in place of the picture when there are several
    Part<engine::Image> icon;
    Part<engine::Text> name;
    Part<engine::Button> view, video;
    Part<MonoTransition> enter, leave;
    double seen = 0; // seconds for which it was
    double next = 0; // real time at which it looks again
    bool isShown = false;
};

}
