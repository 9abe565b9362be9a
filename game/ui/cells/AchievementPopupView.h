// Says for a moment which achievements have just been reached, and leads to their rewards.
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
    void CheckShowAccomplishedAchievements(); // those that it hasn't shown yet
    void Show(const std::vector<AchievementItem>& reached);

    void OnCreate() override;
    void OnUpdate() override;

private:
    // What the achievements' window is opened with: how it takes the first reward.
    enum Claim { Plain = 1, WithVideo };

    static bool IsPlaying(); // nothing may cover the lane then
    void Hide();
    void GiveWay();
    void OnView();
    void OnCancel();

    Part<engine::Image> achieveIcon;
    Part<engine::Text> achieveNameTxt;
    Part<> multiAchievePanel; // in place of them when there are several
    Part<engine::Button> viewBtn, cancelBtn;
    Part<MonoTransition> showTransition, hideTransition;
    double shownAt = 0;
    bool showing = false, waits = false;
};

}
