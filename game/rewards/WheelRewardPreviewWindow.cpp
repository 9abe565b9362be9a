#include "common/tables/RewardTables.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/WheelDataKeeper.h"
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

    void SetupView(const std::vector<int>& ids) {
        const auto cells = rewards->AllInChildren<EquipItemView>(true);
        for (std::size_t i = 0; i < std::min(ids.size(), cells.size()); i++)
            if (const auto* row = FindRow<WheelData>(ids[i])) Show(*cells[i], *row);
    }

    static void Show(EquipItemView& cell, const WheelData& row) {
        constexpr float kShardScale = 0.8f;
        cell.SetNewItem(PrizeOf(row));
        const bool isShards =
            row.rewardType == EItemType::Fragment || row.rewardType == EItemType::FragmentCard;
        if (isShards) cell.SetIconScale(kShardScale);
    }
    static Item PrizeOf(const WheelData& row) {
        switch (row.rewardType) {
        case EItemType::Coin:
        case EItemType::Cash:
            return {.type = row.rewardType, .num = row.numOrId};
        case EItemType::Fragment: // of one ball: here, PiecesQuality is the id of its shards
            return {.id = row.PiecesQuality, .type = row.rewardType, .num = row.numOrId};
        case EItemType::FragmentCard: // for all balls of a class, which the cell finds in the wheel's row
            return {.id = row.id, .type = row.rewardType, .num = row.numOrId};
        default:
            return {.id = row.numOrId, .type = row.rewardType, .num = 1};
        }
    }

    Part<> rewards{this, "rewards"};
};
REGISTER_WINDOW(WheelRewardPreview, WheelRewardPreviewWindow, Popup, "Popup/WheelRewardPreview",
                "转盘奖励预览界面")

}
