// Covers the screen and shows what the player has won. A tap goes on, or ends the flight that the last one
// began. What has only just appeared stays: taps that were meant for something else must not take it away.
#pragma once
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/scene/Task.h"
#include "game/ui/cells/CompoundView.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/cells/NumberChange.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/framework/widgets/LevelStarView.h"

#include <deque>

namespace game {

class RewardPanel final : public View {
public:
    std::function<void()> leaveCall; // at each tap on single rewards, and when the panel has gone

    // One after another, each for a moment, after those that still wait. `done` is called when the last one
    // begins to show.
    void ShowReward(const std::vector<RewardItem>& rewards, std::function<void()> done);
    // A ball in large, which a tap sends to the target.
    void ShowBall(const RewardItem& reward, engine::RectTransform& target);
    // All at once; with a target they become one that flies there.
    void ShowRewards(const std::vector<RewardItem>& rewards, engine::RectTransform* target);
    void ShowUpgradeEquip(const EquipItem& item);
    void ShowSevenDayGuideBall(int equipId); // what waits on the seventh day; ends with a signal
    void ShowPackageAnim();                  // a package, which then flies into the lobby's shop
    void Tap();                              // anywhere, or the back key
    std::vector<RewardItem> Clear();         // gives those that nobody has seen yet
    bool IsAllSeen() const { return waiting.empty() && (leaving || MayBeTapped()); }

    void OnCreate() override;
    void OnUpdate() override;

private:
    enum class Mode { Single, Upgrade, Ball, Guide, Batch, Package };
    void Open(Mode newMode);
    void ShowNext();
    void FillPurse();         // once it is known what the player has
    bool HasBeenSeen() const; // a single reward, for long enough
    bool MayBeTapped() const; // what is shown
    void GoOn();              // to rewards that still wait, else leaves
    void FlyAway(engine::Object& what, float delay, float seconds);
    void Unveil(float delay, float seconds); // shows where a prize flies to
    void Leave();
    void OnLeft();
    void OnPackageShowed();
    void EndGuide();

    Part<engine::TouchArea> area{this, ".", &RewardPanel::Tap};
    Part<engine::CanvasGroup> veil{this, "veil"};
    Part<EquipItemView> item{this, "item"}, ball{this, "ball"};
    Part<CompoundView> batch{this, "batch"};
    Part<> upgrade{this, "upgrade"}, guideTexts{this, "guide"}, package{this, "package"}, hint{this, "hint"},
        purse{this, "purse"};
    Part<engine::Image> purseIcon{this, "purse/icon"};
    Part<NumberChange> purseNumber{this, "purse/number"};
    Part<engine::Image> oldCard{this, "upgrade/old"}, newCard{this, "upgrade/new"},
        equipIcon{this, "upgrade/icon"}, newClass{this, "upgrade/class"};
    Part<engine::Text> equipName{this, "upgrade/name"}, newLetter{this, "upgrade/class/letter"};
    Part<LevelStarView> equipStars{this, "upgrade/stars"};
    Part<MonoTransition> enterTransition{this, "enter"}, leaveTransition{this, "leave"};

    Mode mode{};
    struct Waiting {
        RewardItem reward;
        std::function<void()> shown;
    };
    std::deque<Waiting> waiting;
    std::vector<RewardItem> inSight;
    double shownAt = 0; // in game time, as is seen
    bool leaving = false, tapped = false;
    bool isCounted = true;     // the money in sight, in the purse
    engine::TaskHandle flight; // which the lobby draws
    engine::Vec2 ballHome;
    engine::Vec3 ballTarget, ballScale;
};

}
