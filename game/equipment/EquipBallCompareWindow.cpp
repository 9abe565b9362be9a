// The popup that compares a ball which the player has chosen with one that is in use: the first of the same
// type.
#include "engine/base/Event.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/equipment/BallParts.h"
#include "game/ui/cells/AttributeBars.h"
#include "game/ui/cells/BallProgress.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/showcase/ShowcaseView.h"

using namespace engine;

namespace game {

namespace {

class ComparedBall final : public View {
public:
    Part<UICostButton> levelUp{this, "levelUp"};
    Part<ShowcaseView> stage{this, "stage"}; // the window sets the ball up there
    Event<int> opened;                       // the player wants to see more of the ball; gives its id
    int id = -1;                             // a row of EquipmentData

    void Show(const EquipmentData& row) {
        id = row.id;
        const EquipItem* ball = Equipment().GetBall(id);
        nameTxt->SetKey(row.name);
        const EquipQuality quality = ball ? ClassOf(*ball) : row.equipQuality;
        card->SetSprite(GameResManager::GetQualityBackground(int(quality)));
        crest->Show(quality);
        lvlTxt->SetText(GameUtil::GetLevelString(ball ? ball->level : row.baseLevel));
        coinAddTxt->SetText(CoinBonus(row));
        stage->color = ball ? Color() : kNotOwned;
        const auto step = ball ? NextStep(*ball) : std::nullopt;
        const bool isReady = step && step->IsReady();
        if (ball)
            expSlider->ShowStep(*ball);
        else
            expSlider->ShowEmpty(row);
        arrow->SetActive(isReady);
        ShowStep(*levelUp, step, [this] { opened.Raise(id); }, StepClick::Leads);
        attributes->Show(ball ? GetEquipAttributeInfo(*ball) : GetEquipAttributeInfo(row),
                         isReady ? AttributeBars::EShown::WithNext : AttributeBars::EShown::Now);
    }

private:
    void OnTap(const CanvasTouch&) {
        AudioManager::Instance().PlayEffect(AudioEnum::click);
        opened.Raise(id);
    }

    Part<TouchArea> touches{this, "stage", &ComparedBall::OnTap};
    Part<Text> nameTxt{this, "name"}, lvlTxt{this, "level"}, coinAddTxt{this, "coins"};
    Part<Image> card{this, "card"};
    Part<CrestView> crest{this, "crest"};
    Part<BallProgress> expSlider{this, "exp"};
    Part<> arrow{this, "arrow"};
    Part<AttributeBars> attributes{this, "attributes"};
};
REGISTER_COMPONENT(ComparedBall)

}

class EquipBallCompareWindow final : public WindowBase, public IGuide {
public:
    static constexpr EWindow kBehind = EWindow::Equip;

    void OnCreate() override {
        for (auto* side : {&equipBall, &selectBall})
            (*side)->opened.Connect(this, &EquipBallCompareWindow::OpenBall);
    }

    std::vector<EGuideProxyType> GetGuideType() override { return {EGuideProxyType::BallUpgrade}; }
    RectTransform* GetGuideItem(EGuideProxyType type, int) override {
        return type == EGuideProxyType::BallUpgrade ? selectBall->levelUp->Owner().rect : nullptr;
    }

private:
    void OnEnterBegin(const std::any&) override {
        changed = SignalMgr::Subscribe<EGameEvent::ChangeBall>(this, &EquipBallCompareWindow::RefreshView);
        RefreshView();
    }
    void OnLeaveBegin() override {
        changed.Reset();
        SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    }

    void RefreshView() {
        const auto* row = Equipment().curSelectedEquipmentData();
        if (!row) return;
        const EquipItem* rival = RivalOf(*row);
        const auto* rivalRow = rival ? FindRow<EquipmentData>(rival->id) : nullptr;
        equipBall->Owner().SetActive(rivalRow);
        if (rivalRow) ShowInUse(*rivalRow);
        coinSign->SetActive(row->coinAdd > 0 || (rivalRow && rivalRow->coinAdd > 0));
        ShowChosen(*row);
    }

    // The ball in use that this one would stand in for; null when none is in use.
    static const EquipItem* RivalOf(const EquipmentData& row) {
        const EquipItem* sameType = Equipment().GetCurrentEquipItem(row.ballType);
        return sameType ? sameType : Equipment().currentBall();
    }

    void ShowInUse(const EquipmentData& row) {
        equipBall->Show(row);
        equipBall->stage->Show([id = row.id](EquipDisplaySceneControl& scene) {
            constexpr bool isPreview = false, isCompared = true;
            if (const EquipItem* ball = Equipment().GetBall(id))
                scene.SetupBowlingBall(*ball, isPreview, isCompared);
        });
    }

    void ShowChosen(const EquipmentData& row) {
        selectBall->Show(row);
        selectBall->stage->Show([id = row.id](EquipDisplaySceneControl& scene) {
            if (const EquipItem* ball = Equipment().GetBall(id))
                scene.SetupCompareBowlingBall(*ball);
            else if (const auto* config = FindRow<EquipmentData>(id))
                scene.SetupCompareBowlingBall(*config);
        });
        const bool isOwned = Equipment().IsBallOwned(row.id);
        useBtn->Owner().SetActive(isOwned);
        obtainBtn->Owner().SetActive(!isOwned);
        if (isOwned)
            lockMask->Hide();
        else
            lockMask->Show(row);
    }

    void OnUse() {
        const EquipItem* ball = Equipment().GetBall(selectBall->id);
        if (!ball) return;
        const EquipItem chosen = *ball; // the list may change while the window closes
        Close();
        SignalMgr::Raise<EGameEvent::ChangeEquipBall>(chosen);
    }

    void OnObtain() {
        if (const auto* row = FindRow<EquipmentData>(selectBall->id)) OfferChest(row->equipQuality);
    }

    // While the comparison is open, the popup shows the ball `compareBallId`.
    void OpenBall(int id) {
        GuideManager::SetGuidePopToggle(false);
        Equipment().compareBallId = id;
        UIManager::Instance().ShowPopupWindow(EWindow::EquipBallPopup);
    }

    Part<ComparedBall> equipBall{this, "inUse"}, selectBall{this, "chosen"};
    Part<UnlockView> lockMask{this, "unlock"};
    Part<> coinSign{this, "coin"};
    Part<Button> useBtn{this, "use", &EquipBallCompareWindow::OnUse},
        obtainBtn{this, "obtain", &EquipBallCompareWindow::OnObtain};
    Connection changed;
};
REGISTER_WINDOW(EquipBallCompare, EquipBallCompareWindow, Popup, "Popup/EquipBallCompare", "球比较界面")

}
