// The chosen ball beside the one in use that it would stand in for.
#include "engine/base/Event.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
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
    Event<int> opened; // to see more of it
    int id = -1;       // an EquipmentData

    void Show(const EquipmentData& row) {
        id = row.id;
        const EquipItem* ball = Equipment().GetBall(id);
        nameTxt->SetKey(row.name);
        const int quality = int(ball ? ClassOf(*ball) : row.equipQuality);
        card->SetSprite(GameResManager::GetQualityBackground(quality));
        crest->Show(quality);
        lvlTxt->SetText(GameUtil::GetLevelString(ball ? ball->level : row.baseLevel));
        coinAddTxt->SetText(CoinBonus(row));
        stage->color = ball ? Color() : kNotOwned;
        const auto step = ball ? NextStep(*ball) : std::nullopt;
        const bool isReady = step && step->IsReady();
        ball ? expSlider->ShowStep(*ball) : expSlider->ShowEmpty(row);
        arrow->SetActive(isReady);
        ShowStep(*levelUp, step, [this] { opened.Raise(id); }, false);
        attributes->Show(ball ? GetEquipAttributeInfo(*ball) : GetEquipAttributeInfo(row),
                         isReady ? AttributeBars::EShown::WithNext : AttributeBars::EShown::Now);
    }
    void ShowInScene(void (*setup)(EquipDisplaySceneControl&, const EquipmentData&, const EquipItem*)) {
        stage->Show([id = id, setup](EquipDisplaySceneControl& scene) {
            if (const auto* row = FindRow<EquipmentData>(id)) setup(scene, *row, Equipment().GetBall(id));
        });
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
    Part<ShowcaseView> stage{this, "stage"};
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
        const auto& inUse = Equipment().useEquipBallList;
        const EquipItem* rival = Equipment().GetCurrentEquipItem(row->ballType);
        if (!rival && !inUse.empty()) rival = &inUse.front();
        equipBall->Owner().SetActive(rival);
        if (const auto* rivalRow = rival ? FindRow<EquipmentData>(rival->id) : nullptr) {
            equipBall->Show(*rivalRow);
            equipBall->ShowInScene([](auto& scene, auto&, const EquipItem* ball) {
                if (ball) scene.SetupBowlingBall(*ball, false, true);
            });
        }
        coinSign->SetActive(row->coinAdd > 0 || (rival && FindRow<EquipmentData>(rival->id)->coinAdd > 0));
        const bool isOwned = Equipment().IsBallOwned(row->id);
        selectBall->Show(*row);
        selectBall->ShowInScene([](auto& scene, const EquipmentData& config, const EquipItem* ball) {
            ball ? scene.SetupCompareBowlingBall(*ball) : scene.SetupCompareBowlingBall(config);
        });
        useBtn->Owner().SetActive(isOwned);
        obtainBtn->Owner().SetActive(!isOwned);
        if (isOwned)
            lockMask->Hide();
        else
            lockMask->Show(*row);
    }

    void OnUse() {
        const EquipItem* ball = Equipment().GetBall(selectBall->id);
        if (!ball) return;
        const EquipItem chosen = *ball;
        Close();
        SignalMgr::Raise<EGameEvent::ChangeEquipBall>(chosen);
    }

    void OnObtain() {
        if (const auto* row = FindRow<EquipmentData>(selectBall->id)) OfferChest(row->equipQuality);
    }

    // The popup shows this ball as long as the comparison is open.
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
