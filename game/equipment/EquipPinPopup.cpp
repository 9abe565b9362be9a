// One set of pins after another: the player's own, then all others.
#include "engine/canvas/Button.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/EquipGuide.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/showcase/ShowcaseView.h"

using namespace engine;

namespace game {

namespace {
constexpr float kForGood = std::numeric_limits<float>::max();
}

class EquipPinPopup final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Equip;

    void OnUpdate() override {
        const EquipItem* pin = Pin();
        if (pin && Equipment().GetPinDuration(pin->uuid) < 0) Equipment().UpdatePinDuration();
        wasOwned == bool(Pin()) ? ShowTime() : RefreshView(); // the page behind may have dropped it
    }

private:
    void OnEnterBegin(const std::any&) override {
        RefreshView();
        bought = SignalMgr::Subscribe<EGameEvent::OnBuyPinDuration>(this, &EquipPinPopup::RefreshView);
    }
    void OnEnterEnd(const std::any&) override {
        if (!EquipGuide::IsPinAt(GuideManager::GUIDE_EQUIP_PIN_CHOOSE_PIN)) return;
        GAHelper::TutorialLog("fte_45");
        if (equipBtn->Owner().IsActive())
            EquipGuide::PinGoOn(GuideManager::GUIDE_EQUIP_PIN_USE, equipBtn->Owner().rect);
        else
            EquipGuide::PinEnd(); // they are in use already
    }
    void OnLeaveBegin() override {
        if (EquipGuide::IsPinAt(GuideManager::GUIDE_EQUIP_PIN_USE)) EquipGuide::PinEnd();
        bought.Reset();
        SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    }

    // Rows of EquipmentData, in the order of the pin page.
    static std::vector<int> AllPins() {
        std::vector<int> pins;
        for (const EquipItem& pin : Equipment().ownPinList()) pins.push_back(pin.id);
        for (const EquipmentData* row : Equipment().unAcquirePinList()) pins.push_back(row->id);
        return pins;
    }
    static int& Selected() { return Equipment().curSelectPinId; }
    static const EquipItem* Pin() { return Equipment().GetPin(Selected()); }

    void RefreshView() {
        const std::vector<int> pins = AllPins();
        if (pins.empty()) return;
        if (std::ranges::count(pins, Selected()) == 0) Selected() = pins.front();
        leftArrow->Owner().SetActive(Selected() != pins.front());
        rightArrow->Owner().SetActive(Selected() != pins.back());

        const EquipmentData& row = *FindRow<EquipmentData>(Selected());
        const EquipItem* pin = Pin();
        wasOwned = pin;
        if (pin) Equipment().MarkEquipViewed(pin->uuid);
        const bool isInUse = pin && pin->uuid == Equipment().currentPinUuid();
        inUseGo->SetActive(isInUse);
        equipBtn->Owner().SetActive(pin && !isInUse);
        midExtendBtn->Owner().SetActive(!pin && !row.duration.empty());
        extendBtn->Owner().SetActive(pin && !row.duration.empty() &&
                                     Equipment().GetPinDuration(pin->uuid) != kForGood);
        selectPinNameTxt->SetKey(row.name);
        selectCardImg->Show(int(row.equipQuality));
        coinAddView->SetActive(row.coinAdd > 0);
        coinAddTxt->SetText(GameUtil::GetBonusString(row.coinAdd));
        weightTxt->SetText(LocalizeKey::Get(GameUtil::PinIntroKey(row)));
        stage->Show([id = row.id](EquipDisplaySceneControl& scene) { scene.SetupBowlingPin(id); });
        ShowTime();
    }

    void ShowTime() {
        const EquipItem* pin = Pin();
        const float left = pin ? Equipment().GetPinDuration(pin->uuid) : 0;
        const std::string text = !pin               ? LocalizeKey::pinNotAcquire()
                                 : left == kForGood ? LocalizeKey::durationInfinite()
                                                    : GameUtil::GetDurationString(std::int64_t(left));
        if (text != durationTxt->Shown()) durationTxt->SetText(text);
    }

    void Page(int way) {
        const std::vector<int> pins = AllPins();
        const auto at = std::ranges::find(pins, Selected()) - pins.begin() + way;
        if (at < 0 || at >= std::ssize(pins)) return;
        Selected() = pins[std::size_t(at)];
        RefreshView();
    }
    void OnLeftArrow() { Page(-1); }
    void OnRightArrow() { Page(1); }

    void OnEquipPin() {
        const EquipItem* pin = Pin();
        if (!pin) return;
        const auto answer = [this](EErrorCode code) {
            return AnswerRefusal(*this, code);
        }; // its time is over
        Request([uuid = pin->uuid](auto reply) { return NetworkManager::EquipItem(uuid, reply); },
                &EquipPinPopup::RefreshView, {.answer = answer});
        if (!EquipGuide::IsPinAt(GuideManager::GUIDE_EQUIP_PIN_USE)) return;
        GAHelper::TutorialLog("fte_46");
        GuideManager::HideGuide();
        GuideManager::FinishGuideEquipPin();
    }

    void OnExtend() {
        const auto* row = FindRow<EquipmentData>(Selected());
        if (!row) return;
        GAHelper::DesignEvent("get_button_pin_" + QualityEvent(row->equipQuality));
        UIManager::Instance().ShowPopupWindow(EWindow::BuyPinDuration, ShowOption::Data(*row));
    }

    using Self = EquipPinPopup;
    Part<Button> equipBtn{this, "equip", &Self::OnEquipPin}, extendBtn{this, "extend", &Self::OnExtend},
        midExtendBtn{this, "midExtend", &Self::OnExtend}, leftArrow{this, "left", &Self::OnLeftArrow},
        rightArrow{this, "right", &Self::OnRightArrow};
    Part<> inUseGo{this, "inUse"}, coinAddView{this, "coins"};
    Part<CrestView> selectCardImg{this, "crest"};
    Part<Text> selectPinNameTxt{this, "title"}, weightTxt{this, "weight"}, durationTxt{this, "time"},
        coinAddTxt{this, "coins"};
    Part<ShowcaseView> stage{this, "stage"};
    Connection bought;
    bool wasOwned = false; // when it was last drawn
};
REGISTER_WINDOW(EquipPinPopup, EquipPinPopup, Popup, "Popup/EquipPinPopup", "选择瓶子界面")

}
