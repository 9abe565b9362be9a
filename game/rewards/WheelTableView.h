// A wheel of fortune: a disc of ten prizes, which turns slowly until the player spins it. The server says
// where it stops. WheelWindow has one on each of its two pages.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/WheelRecords.h"
#include "engine/animation/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Task.h"
#include "engine/tween/Ease.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

class WheelTableView final : public View {
public:
    engine::Event<> switched; // the player wants to see the other wheel
    engine::Event<> outdated; // the window is to ask the server about the wheels

    void SetWheelData(const WheelInfo& info); // during a spin it does nothing; WheelSpinFinish follows
    float Angle() const; // where the disc stands, 0..360: at 36 times i, place i is at the pointer

    COMPONENT_FIELDS()
    void OnCreate() override {
        otherBtn->clicked.Connect(this, [this] { switched.Raise(); });
    }
    void OnUpdate() override;
    void OnDisable() override { // nothing turns any more
        if (stage == Stage::Spinning) EndSpin();
    }

private:
    // ---- what can be won, and for what
    void ShowPrizes(const std::vector<int>& ids);
    void ShowPrice();
    void ShowVideoPrice();
    void OnPreview();

    // ---- turning
    void SetAngle(float degrees);
    void Turn(float speed); // by as much as one frame takes
    void Tick();

    // ---- a spin
    void OnSpin(EWheelSpinType seen); // the price that the button showed
    void SpinRequest();
    bool OnRefused(EErrorCode code);
    void OnSpun(int place, const std::vector<RewardItem>& rewards);
    engine::Task WheelSpinAnimation(int place);
    engine::Task KeepSpeed(float speed);
    engine::Task SlowDown(int place, float speed);
    void ShowWon();
    void EndSpin(); // in its time, or when the wheel leaves

    // Set by the layout, in degrees and seconds.
    float rotateSpeed = 90, rotateMaxSpeed = 360, rotateAcceleration = 270;
    engine::Vec2 spinDurationRange{3, 4}; // at full speed: the least and the longest time
    float spinSlowMinTime = 1;            // the least time for slowing down
    bool clockwise = true;
    engine::Ease deaccelerateEase = engine::Ease::OutQuad; // the only one that begins at full speed

    std::optional<WheelInfo> info; // none: the server is to tell
    enum class Stage {
        Still,    // until SetWheelData, which also follows each spin
        Waiting,  // for the player: it turns slowly
        Asking,   // the server for the prize: it still turns slowly
        Spinning, // until the prize has been shown
    } stage{};
    bool IsInSpin() const { return stage == Stage::Asking || stage == Stage::Spinning; }
    std::vector<RewardItem> won; // the prize, until it is shown
    int lastPlace = 0;           // the place that was at the pointer in the last frame

    Part<> wheelTable{this, "disc"}, pointer{this, "pointer"}, spinResultEffect{this, "result"},
        price{this, "spin/price/currency"}, left{this, "spin/left"};
    Part<engine::Animator> lights{this, "lights"};
    Part<engine::Image> priceIcon{this, "spin/price/currency"};
    Part<engine::Text> spinBtnTxt{this, "spin/price/cost"}, adRemainCntTxt{this, "spin/left"};
    Part<UICostButton> spin{this, "spin"};
    Part<engine::Button> previewBtn{this, "preview", &WheelTableView::OnPreview}, otherBtn{this, "other"};
};

}
