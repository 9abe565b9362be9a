// The balls that are taken along, and below them all that there are.
#include "engine/canvas/ScrollView.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/equipment/CardGroups.h"
#include "game/equipment/EquipGuide.h"
#include "game/equipment/LineUpView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

constexpr EBallType kTypes[] = {EBallType::Weight, EBallType::Speed, EBallType::Size, EBallType::Trail};

}

class EquipBallPage final : public EquipPageView {
public:
    void OnCreate() override {
        balls->fillLead = [this](Object& lead) {
            if (!lineUp) {
                lineUp = lead.Need<LineUpView>();
                lineUp->modeChanged.Connect(this, &EquipBallPage::ShowBalls);
            }
            if (!lineUp->IsBusy()) lineUp->RefreshView();
        };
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
        if (lineUp && lineUp->IsActive()) lineUp->RefreshView();
        ShowBalls();
    }

    RectTransform* JumpTo(int ballId) override {
        if (lineUp && lineUp->IsBusy()) return lineUp->JumpTo(ballId);
        for (int group = 0; group < int(rows.size()); group++) {
            const auto& list = rows[std::size_t(group)];
            const auto found = std::ranges::find(list, ballId, &EquipmentData::id);
            if (found == list.end()) continue;
            Object* card = balls->JumpTo(group, int(found - list.begin()));
            return card ? card->rect : nullptr;
        }
        return nullptr;
    }

private:
    // While the line-up changes, it is alone and stays in its place. Then the list is where it was.
    void ShowBalls() {
        const bool isAlone = lineUp && lineUp->IsBusy();
        if (isAlone && !left) left = balls->List().Scrolled();
        rows.clear();
        std::vector<CardGroups::Group> groups;
        for (EBallType type : kTypes) {
            if (isAlone) break;
            rows.push_back(Equipment().BallConfigList(type));
            groups.push_back({LocalizeKey::Get(GameUtil::BallTypeKey(type)), int(rows.back().size()),
                              GameUtil::BallIntroKey(type)});
        }
        back->SetActive(!isAlone);
        balls->Owner().Need<ScrollView>().vertical = !isAlone;
        balls->Show(std::move(groups));
        if (!isAlone && left) balls->List().ScrollTo(*std::exchange(left, std::nullopt));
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

    void OnClickBallItem(EquipItemBase& card) {
        const int id = card.equipConfig->id;
        const bool compares = Module<UserInfoKeeper>::Instance()->displayCompareToggle &&
                              !Equipment().IsEquipInUse(id) && !card.equipConfig->expBall;
        Equipment().curSelectBallId = id;
        if (EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_CHOOSE_BALL))
            GuideManager::guideEquipStage = GuideManager::GUIDE_EQUIP_GOTO_LEVELUP;
        UIManager::Instance().ShowPopupWindow(compares ? EWindow::EquipBallCompare : EWindow::EquipBallPopup);
        static_cast<EquipItemView&>(card).SetViewed();
    }

    void OnChangeEquipBall(const EquipItem& ball) {
        if (!Equipment().GetEquipItem(ball.uuid)) return;
        left = balls->List().Scrolled();
        balls->List().JumpTo(0); // or the line-up may not be there
        if (lineUp) lineUp->Replace(ball);
    }

    Part<CardGroups> balls{this, "balls"};
    Part<> back{this, "back"};
    Handle<LineUpView> lineUp;
    std::vector<std::vector<const EquipmentData*>> rows;
    Connection changeBall;
    std::optional<float> left; // how far the list was scrolled
};
REGISTER_COMPONENT(EquipBallPage)

}
