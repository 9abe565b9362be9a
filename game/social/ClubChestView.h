// The chest of the player's club, on ClubHomeView.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/RewardRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/net/IRequest.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/RedDotControl.h"

namespace game {

struct ClubDetail;
struct PurchaseVerifyResponse;

class ClubChestView final : public View {
public:
    void Show(const ClubDetail& club);
    void OnUpdate() override; // once the time until the next free chest is over, asks the server for it

private:
    void OnChest(); // opens it, or buys it
    void OnOpened(const std::vector<BoxItem>& boxes);
    void OnPurchase(EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply);
    void AskAgain(); // the server, how the club is now

    engine::Handle<IRequest> question; // the last one; it may still wait for its answer
    double asksAgainAt = 0;            // on the real-time clock
    Part<engine::Image> picture{this, "chest"};
    Part<engine::Text> count{this, "chests"}, about{this, "chestText"}, openText{this, "openChest/label"};
    Part<CountdownLabel> time{this, "time"};
    Part<RedDotControl> freeDot{this, "freeDot"};
    Part<engine::Button> open{this, "openChest", &ClubChestView::OnChest};
};

}
