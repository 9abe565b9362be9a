// A popup for developers: for a test play, they choose among all balls and pins here, owned or not. A tap has
// chosen one already, whatever closes the popup; "use" lets a play that is under way take it at once.
#include "engine/canvas/Button.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/equipment/CardGroups.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/PageView.h"

using namespace engine;

namespace game {

class MatchChangeEquipWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    void OnCreate() override {
        pages->changing.Connect(this, &MatchChangeEquipWindow::OnPage);
        balls->fill = [this](Object& card, int group, int index) {
            FillBall(card.Need<EquipItemView>(), *ballRows[std::size_t(group)][std::size_t(index)]);
        };
        pins->fill = [this](Object& card, int, int index) {
            FillPin(card.Need<EquipItemView>(), *pinRows[std::size_t(index)]);
        };
    }

private:
    void OnEnterBegin(const std::any&) override {
        FindRows();
        pages->ChangeTo(0, false);
        OnPage(0);
        SignalMgr::Raise<EGameEvent::MatchChangeEquipShow>();
    }
    void OnLeaveEnd() override { SignalMgr::Raise<EGameEvent::MatchChangeEquipHide>(); }

    void FindRows() {
        for (auto& rows : ballRows) rows.clear();
        pinRows.clear();
        for (const EquipmentData& row : Tables().GetAllData<EquipmentData>()) {
            if (row.equipType == EquipType::Ball) ballRows.at(std::size_t(row.ballType)).push_back(&row);
            if (row.equipType == EquipType::Pin) pinRows.push_back(&row);
        }
        std::ranges::sort(pinRows, [](const EquipmentData* l, const EquipmentData* r) {
            return GameUtil::SortEquipmentDataDescend(*l, *r);
        });
    }

    void OnPage(int page) {
        if (page == 0)
            ShowBalls();
        else
            ShowPins();
    }
    void ShowBalls() {
        std::vector<CardGroups::Group> groups;
        for (std::size_t type = 0; type < ballRows.size(); type++)
            groups.push_back(
                {LocalizeKey::Get(GameUtil::BallTypeKey(EBallType(type))), int(ballRows[type].size())});
        balls->Show(std::move(groups));
    }
    // The chosen pins, or the first before that.
    int SelectedPin() const { return usedPin < 0 && !pinRows.empty() ? pinRows.front()->id : usedPin; }
    void ShowPins() { // below a title that says how heavy the selected ones are
        const auto* row = FindRow<EquipmentData>(SelectedPin());
        pins->Show({{row ? LocalizeKey::Get(GameUtil::PinIntroKey(*row)) : "", int(pinRows.size())}});
    }

    void FillBall(EquipItemView& card, const EquipmentData& row) {
        card.SetNewEquipmentData(&row);
        card.SetUse(row.id == usedBall);
        card.clickHandler = [this, id = row.id](EquipItemBase&) {
            usedBall = id;
            TestModel().ballId = id;
            ShowBalls();
        };
    }
    void FillPin(EquipItemView& card, const EquipmentData& row) {
        card.SetEquipData(row);
        card.SetUse(row.id == usedPin);
        card.SetSelected(row.id == SelectedPin());
        card.clickHandler = [this, id = row.id](EquipItemBase&) {
            usedPin = id;
            TestModel().pinId = id;
            ShowPins();
        };
    }
    // What the test play throws, and at what.
    static EquipDataKeeper::TestModel& TestModel() { return Equipment().testModel; }

    void OnUse() {
        SignalMgr::Raise<EGameEvent::TestPlayDataUpdated>();
        Close();
    }

    Part<PageView> pages{this, "pages"};
    Part<CardGroups> balls{this, "balls"}, pins{this, "pins"};
    Part<Button> useBtn{this, "use", &MatchChangeEquipWindow::OnUse};
    std::array<std::vector<const EquipmentData*>, 4> ballRows; // by EBallType
    std::vector<const EquipmentData*> pinRows;
    // What was chosen here; -1: nothing yet, so that no card is marked as TestModel's first ball and pins.
    int usedBall = -1, usedPin = -1;
};
REGISTER_WINDOW(MatchChangeEquip, MatchChangeEquipWindow, Popup, "Popup/MatchChangeEquip", "匹配换装备界面")

}
