// A page of the wheel window: a disc of ten prizes, and the button that spins it. The server says where it
// stops.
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
    engine::Event<> switched; // to the other wheel
    engine::Event<> outdated; // the server knows more about this wheel

    void SetWheelData(const WheelInfo& info);
    float Angle() const; // of the disc, 0..360; place i is at the pointer at 36 times i

    COMPONENT_FIELDS()
    void OnCreate() override {
        otherBtn->clicked.Connect(this, [this] { switched.Raise(); });
    }
    void OnUpdate() override;
    void OnDisable() override { // nothing turns any more
        if (!wheelReady) EndSpin();
    }

private:
    void ShowPrice();
    void ShowWaiting();
    void SetAngle(float degrees);
    void Turn(float speed); // for this frame
    void Tick();

    void OnPreview();
    void OnSpin(EWheelSpinType seen); // what the button said that it takes
    void SpinRequest();
    void OnSpun(int place, const std::vector<RewardItem>& rewards);
    bool OnRefused(EErrorCode code);
    engine::Task WheelSpinAnimation(int place);
    void ShowWon();
    void EndSpin(); // in its time, or when the wheel leaves
    engine::Task SlowDown(int place, float speed);

    // Degrees and seconds.
    float rotateSpeed = 90, rotateMaxSpeed = 360, rotateAcceleration = 270;
    engine::Vec2 spinDurationRange{3, 4}; // at full speed
    float spinSlowMinTime = 1;
    bool clockwise = true;
    engine::Ease deaccelerateEase = engine::Ease::OutQuad; // the only one that goes on at the same speed

    std::optional<WheelInfo> info;
    bool wheelReady = false;     // turns slowly
    bool isSpinning = false;     // from the question where it stops to the prize
    std::vector<RewardItem> won; // and not shown yet
    int lastPlace = 0;           // that was at the pointer
    std::int64_t coinBefore = 0, cashBefore = 0;

    Part<> wheelTable{this, "disc"}, pointer{this, "pointer"}, spinResultEffect{this, "result"},
        price{this, "spin/price/currency"}, left{this, "spin/left"};
    Part<engine::Animator> lights{this, "lights"};
    Part<engine::Image> priceIcon{this, "spin/price/currency"};
    Part<engine::Text> spinBtnTxt{this, "spin/price/cost"}, adRemainCntTxt{this, "spin/left"};
    Part<UICostButton> spin{this, "spin"};
    Part<engine::Button> previewBtn{this, "preview", &WheelTableView::OnPreview}, otherBtn{this, "other"};
};

}
