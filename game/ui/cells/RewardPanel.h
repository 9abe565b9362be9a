// Covers the screen and shows what the player has won. A tap goes on; where the prize flies somewhere then,
// another tap ends the flight. What has only just appeared stays, since that tap was for something else.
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
    std::function<void()> leaveCall; // at each tap on single rewards, and again when the panel has gone

    // Each of these replaces what is in sight, but single rewards wait for one another, each for a moment.
    // `done` is called when the last one begins to show.
    void ShowReward(const std::vector<RewardItem>& rewards, std::function<void()> done);
    // All at once; with a target they become one that flies there.
    void ShowRewards(const std::vector<RewardItem>& rewards, engine::RectTransform* target);
    // A ball in large, which a tap sends to the target.
    void ShowBall(const RewardItem& reward, engine::RectTransform& target);
    void ShowUpgradeEquip(const EquipItem& item); // a ball that has reached another class
    void ShowSevenDayGuideBall(int equipId);      // what waits on the seventh day; ends with a signal
    void ShowPackageAnim();                       // a package, which then flies into the lobby's shop

    void Tap();                      // anywhere, or the back key
    std::vector<RewardItem> Clear(); // closes at once, and returns the rewards that nobody has seen yet
    bool IsAllSeen() const { return waiting.empty() && (phase == Phase::Leaving || MayBeTapped()); }

    void OnCreate() override;
    void OnUpdate() override;

private:
    // A tap goes on from the first two. The others fly away at it, and have arrived at another one. Single
    // rewards also follow each other, and a package flies, by themselves.
    enum class Mode { Single, Upgrade, Ball, Guide, Batch, Package };
    enum class Phase { Shown, Flying, Leaving };
    void Open(Mode newMode);
    bool IsOpen() const { return Owner().IsActiveSelf() && phase != Phase::Leaving; }
    bool MayBeTapped() const;
    void GoOn();
    void Leave();
    void OnLeft();

    // ---- single rewards
    void ShowNext(); // the first of `waiting`, which there must be
    bool HasBeenSeen() const;
    void FillPurse();

    // ---- flights
    void SendBall();
    void SendGuideBall();
    void EndGuide();
    void SendPackage();
    void ShrinkAway(engine::Object& prize, float delay, float seconds);
    void Unveil(float delay, float seconds);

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
    std::vector<RewardItem> inSight;
    double shownAt = 0; // in game time: since when they are in sight
    Phase phase{};

    struct Waiting {
        RewardItem reward;
        std::function<void()> shown; // called when it begins to show
    };
    std::deque<Waiting> waiting; // single rewards
    bool isPurseDue = false;     // the money in sight has yet to be counted into the purse

    engine::TaskHandle flight; // waits for the guide's ball or the package, which the lobby lets fly
    engine::Vec2 ballHome;     // place and size in the layout
    engine::Vec3 ballScale;
    engine::Vec3 ballTarget; // in the world
};

}
