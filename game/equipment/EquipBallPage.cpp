// The page of EquipWindow with balls: the line-up of those that are taken along to a play, and below it all
// balls in groups by their type.
#include "engine/canvas/ScrollView.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/CardGroups.h"
#include "game/equipment/EquipGuide.h"
#include "game/equipment/LineUpView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

class EquipBallPage final : public EquipPageView {
public:
    void OnCreate() override {
        balls->fillLead = [this](Object& lead) { FillLineUp(lead); };
        balls->fill = [this](Object& card, int group, int index) {
            FillBall(card.Need<EquipItemView>(), *rows[std::size_t(group)][std::size_t(index)]);
        };
    }
    void OnEnable() override {
        changeBall =
            SignalMgr::Subscribe<EGameEvent::ChangeEquipBall>(this, &EquipBallPage::OnChangeEquipBall);
    }
    void OnDisable() override { changeBall.Reset(); }

    void RefreshView() override {
        if (IsLineUpAlone()) lineUp->RefreshView(); // else the list fills it
        ShowBalls();
    }

    RectTransform* JumpTo(int ballId) override {
        if (IsLineUpAlone()) return lineUp->JumpTo(ballId);
        for (int group = 0; group < int(rows.size()); group++) {
            const auto& list = rows[std::size_t(group)];
            const auto found = std::ranges::find(list, ballId, &EquipmentData::id);
            if (found != list.end()) return balls->JumpTo(group, int(found - list.begin()));
        }
        return nullptr;
    }

private:
    // While the player changes the line-up, it is alone on the page, which can't be scrolled. After that,
    // the list is where it was before.
    bool IsLineUpAlone() const { return lineUp && lineUp->IsBusy(); }
    void ShowBalls() {
        const bool isAlone = IsLineUpAlone();
        if (isAlone) RememberPlace();
        rows.clear();
        std::vector<CardGroups::Group> groups;
        if (!isAlone) groups = FindGroups();
        back->SetActive(!isAlone);
        balls->Owner().Need<ScrollView>().vertical = !isAlone;
        balls->Show(std::move(groups));
        if (!isAlone) ReturnToPlace();
    }

    void RememberPlace() {
        if (!scrolledBefore) scrolledBefore = balls->List().Scrolled();
    }
    void ReturnToPlace() {
        const auto distance = std::exchange(scrolledBefore, std::nullopt);
        if (distance) balls->List().ScrollTo(*distance);
    }

    // One for each type; also fills `rows`.
    std::vector<CardGroups::Group> FindGroups() {
        std::vector<CardGroups::Group> groups;
        for (EBallType type : kBallTypes) {
            rows.push_back(Equipment().BallConfigList(type));
            groups.push_back({LocalizeKey::Get(GameUtil::BallTypeKey(type)), int(rows.back().size()),
                              GameUtil::BallIntroKey(type)});
        }
        return groups;
    }

    void FillLineUp(Object& lead) {
        if (!lineUp) {
            lineUp = lead.Need<LineUpView>();
            lineUp->modeChanged.Connect(this, &EquipBallPage::ShowBalls);
        }
        if (!lineUp->IsBusy()) lineUp->RefreshView();
    }

    void FillBall(EquipItemView& card, const EquipmentData& row) {
        if (const EquipItem* owned = Equipment().GetBall(row.id)) {
            card.SetNewEquipItemInList(*owned);
        } else {
            card.SetNewEquipmentData(&row);
            card.SetLockInfo();
        }
        card.clickHandler = Guarded(this, &EquipBallPage::OnClickBallItem);
    }

    // Opens the popup with this ball, or first a comparison, if the player has switched that on.
    void OnClickBallItem(EquipItemBase& card) {
        const int id = card.equipConfig->id; // FillBall has set it
        const bool compares =
            Player().displayCompareToggle && !Equipment().IsEquipInUse(id) && !card.equipConfig->expBall;
        Equipment().curSelectBallId = id;
        if (EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_CHOOSE_BALL))
            EquipGuide::GoOn(GuideManager::GUIDE_EQUIP_GOTO_LEVELUP);
        UIManager::Instance().ShowPopupWindow(compares ? EWindow::EquipBallCompare : EWindow::EquipBallPopup);
        static_cast<EquipItemView&>(card).SetViewed();
    }

    // A popup asks to use this ball. The line-up lets the player choose which other one makes room for it.
    void OnChangeEquipBall(const EquipItem& ball) {
        if (!Equipment().GetEquipItem(ball.uuid)) return;
        RememberPlace();
        balls->List().JumpTo(0); // the list only has the line-up while that is in sight
        if (lineUp) lineUp->Replace(ball);
        if (!IsLineUpAlone()) ShowBalls(); // there is nothing to choose: back to where the list was
    }

    Part<CardGroups> balls{this, "balls"};
    Part<> back{this, "back"};
    Handle<LineUpView> lineUp; // null until it is first seen
    // The balls by group; none while the line-up is alone.
    std::vector<std::vector<const EquipmentData*>> rows;
    // How far the list was scrolled before the line-up was alone.
    std::optional<float> scrolledBefore;
    Connection changeBall;
};
REGISTER_COMPONENT(EquipBallPage)

}
