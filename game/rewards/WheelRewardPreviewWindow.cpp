#include "game/data/GameDataHub.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/rewards/WheelItemView.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/openings/WheelWindowData.h"

using namespace engine;

namespace game {

// A list of the prizes on a wheel, which is easier to read than the wheel itself.
class WheelRewardPreviewWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Wheel;
    static WheelRewardPreviewWindowData Sample() { return {EWheelType::SuperWheel}; }

private:
    void OnEnterBegin(const std::any& opened) override {
        const auto* data = OpenedWith<WheelRewardPreviewWindowData>(opened);
        if (!data) return;
        const WheelDataKeeper& keeper = *Module<WheelDataKeeper>::Instance();
        const auto& wheel =
            data->wheelType == EWheelType::SuperWheel ? keeper.superWheelInfo : keeper.freeWheelInfo;
        if (wheel) SetupView(wheel->wheelItemIdList);
    }

    void SetupView(const std::vector<int>& ids) { // ten, as there are cells
        const auto cells = rewards->AllInChildren<EquipItemView>(true);
        for (std::size_t i = 0; i < std::min(ids.size(), cells.size()); i++)
            if (const auto* row = FindRow<WheelData>(ids[i])) Show(*cells[i], *row);
    }

    static void Show(EquipItemView& cell, const WheelData& row) {
        constexpr float kShardScale = 0.8f;
        cell.SetNewItem(PrizeOf(row));
        const bool isShards =
            row.rewardType == EItemType::Fragment || row.rewardType == EItemType::FragmentCard;
        if (isShards) cell.SetIconScale(kShardScale); // until SetNewItem resets it
    }

    Part<> rewards{this, "rewards"};
};
REGISTER_WINDOW(WheelRewardPreview, WheelRewardPreviewWindow, Popup, "Popup/WheelRewardPreview",
                "转盘奖励预览界面")

}
