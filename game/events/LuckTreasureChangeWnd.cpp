// A board of treasures hides one of four balls. Here the player chooses these four: one of each type, out
// of the best. The tabs are the types; the list below them has all balls of the chosen type.
#include "game/api/ActivityRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/events/TreasureCells.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/GridRows.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/TabBar.h"

using namespace engine;

namespace game {

namespace {
constexpr int kBallsInLine = 4;
}

class EquipLineItem final : public View {
public:
    std::function<void(int ball)> tell; // which was tapped; ListView sets it

    void RefreshLineItem(int index, const std::vector<const EquipmentData*>& balls, int chosen) {
        FillGridRow<TreasureBall>(Owner(), index, kBallsInLine, balls, [&](auto& cell, auto* ball) {
            cell.Show(*ball, false);
            cell.SetChecked(ball->id == chosen);
            cell.tell = [this, id = ball->id] { tell(id); };
        });
    }
};
REGISTER_COMPONENT(EquipLineItem)

class LuckTreasureChangeWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::ActivityWnd;

    void OnCreate() override {
        for (int type = 0; auto* cell : Cells()) {
            cell->tell = [this, type] { toggles->Choose(type); };
            type++;
        }
        toggles->chosen.Connect(this, &LuckTreasureChangeWnd::RefreshView);
        list->AddKind<EquipLineItem>(
            "Cell/TreasureLine",
            [this](EquipLineItem& line, int index) {
                line.RefreshLineItem(index, candidates, pool[std::size_t(toggles->Current())]);
            },
            [this](EquipLineItem&, int ball) { OnChoose(ball); });
    }

private:
    // Above the list, the chosen balls, by type. The layout has as many tabs.
    std::vector<TreasureBall*> Cells() const { return itemsEquip->AllInChildren<TreasureBall>(); }

    void OnEnterBegin(const std::any&) override {
        const auto& data = Treasures().luckyData;
        pool = data ? data->balls : std::vector<int>();
        if (data && data->luckyType == ELuckyTreasureType::New) // the server refuses choices then
            GameLog::LogError("wrong type: ", int(data->luckyType));
        pool.resize(Cells().size()); // one for each type, whatever the server says; it refuses a 0
        toggles->Choose(0, false);
        RefreshView(0);
    }

    void RefreshView(int type) { // an EBallType, as the tabs are
        const auto cells = Cells();
        for (std::size_t i = 0; i < pool.size(); i++) {
            if (const auto* row = FindRow<EquipmentData>(pool[i])) cells[i]->Show(*row, true);
            cells[i]->SetSelected(int(i) == type);
        }
        candidates.clear();
        for (const EquipmentData* row : Equipment().BallConfigList(EBallType(type)))
            if (row->equipQuality == EquipQuality::S && !row->isPackageBall) candidates.push_back(row);
        list->Show(RowsFor(candidates.size(), kBallsInLine));
    }

    void OnChoose(int ball) {
        const int type = toggles->Current();
        if (pool[std::size_t(type)] == ball) return;
        pool[std::size_t(type)] = ball;
        RefreshView(type);
    }

    void OnConfirmClick() {
        const auto& data = Treasures().luckyData;
        if (!data || data->balls == pool) return Close();
        const auto send = [balls = pool](auto reply) {
            return NetworkManager::LuckyTreasureChangeRequest(balls, reply);
        };
        Request(send, &LuckTreasureChangeWnd::OnChangeResponse);
    }
    void OnChangeResponse(bool isSuccess) {
        TipTerm(isSuccess ? "treasure_changed" : "treasure_not_changed");
        if (isSuccess) Close();
    }

    std::vector<int> pool;                        // the chosen balls, by type
    std::vector<const EquipmentData*> candidates; // the balls in the list; rows of the tables

    Part<> itemsEquip{this, "itemsEquip"};
    Part<TabBar> toggles{this, "tabs"};
    Part<ListView> list{this, "list"};
    Part<Button> confirm{this, "confirm", &LuckTreasureChangeWnd::OnConfirmClick};
};
REGISTER_WINDOW(LuckTreasureChangeWnd, LuckTreasureChangeWnd, Popup, "Popup/LuckTreasureChangeWnd",
                "幸运宝藏更换球界面")

}
