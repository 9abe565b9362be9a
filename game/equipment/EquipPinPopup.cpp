// The popup with one set of pins. Arrows lead through all: the player's own, then those to be had.
#include "engine/canvas/Button.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/EquipGuide.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/showcase/ShowcaseView.h"

using namespace engine;

namespace game {

class EquipPinPopup final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Equip;

    void OnUpdate() override {
        const EquipItem* pin = Pin();
        // For pins that are the player's for good, GetPinDuration is never below 0.
        if (pin && Equipment().GetPinDuration(pin->uuid) < 0) Equipment().UpdatePinDuration();
        const bool isOwned = Pin() != nullptr; // no longer, once their time is over
        if (isOwned == wasOwned)
            ShowTime();
        else
            RefreshView();
    }

private:
    void OnEnterBegin(const std::any&) override {
        RefreshView();
        bought = SignalMgr::Subscribe<EGameEvent::OnBuyPinDuration>(this, &EquipPinPopup::RefreshView);
    }
    void OnEnterEnd(const std::any&) override {
        if (!EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_PIN_CHOOSE_PIN)) return;
        GAHelper::TutorialLog("fte_45");
        if (equipBtn->Owner().IsActive())
            EquipGuide::GoOn(GuideManager::GUIDE_EQUIP_PIN_USE, equipBtn->Owner().rect);
        else
            EquipGuide::LeavePins(); // they are in use already
    }
    void OnLeaveBegin() override {
        if (EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_PIN_USE)) EquipGuide::LeavePins();
        bought.Reset();
        SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    }

    // Ids of EquipmentData, in the order of the page behind.
    static std::vector<int> AllPins() {
        std::vector<int> pins;
        for (const EquipItem& pin : Equipment().ownPinList()) pins.push_back(pin.id);
        for (const EquipmentData* row : Equipment().unAcquirePinList()) pins.push_back(row->id);
        return pins;
    }
    static int Selected() { return Equipment().curSelectPinId; } // the id of the shown pins
    // Null when the player doesn't have them.
    static const EquipItem* Pin() { return Equipment().GetPin(Selected()); }

    void RefreshView() {
        const std::vector<int> pins = AllPins();
        if (pins.empty()) return;
        if (std::ranges::count(pins, Selected()) == 0) Equipment().curSelectPinId = pins.front();
        leftArrow->Owner().SetActive(Selected() != pins.front());
        rightArrow->Owner().SetActive(Selected() != pins.back());
        const auto* row = FindRow<EquipmentData>(Selected());
        if (!row) return;
        const EquipItem* pin = Pin();
        wasOwned = pin;
        if (pin) Equipment().MarkEquipViewed(pin->uuid);
        ShowButtons(*row);
        ShowPins(*row, *selectPinNameTxt, *weightTxt, *selectCardImg, *coinAddView, *stage);
        ShowTime();
    }

    void ShowButtons(const EquipmentData& row) {
        const EquipItem* pin = Pin();
        const bool isInUse = pin && pin->uuid == Equipment().currentPinUuid();
        const bool isSold = !row.duration.empty();
        inUseGo->SetActive(isInUse);
        equipBtn->Owner().SetActive(pin && !isInUse);
        midExtendBtn->Owner().SetActive(isSold && !pin);
        extendBtn->Owner().SetActive(isSold && pin && pin->remainDuration >= 0);
    }

    void ShowTime() {
        const EquipItem* pin = Pin();
        const std::string text = pin ? TimeLeftOf(*pin) : LocalizeKey::pinNotAcquire();
        if (text != durationTxt->Shown()) durationTxt->SetText(text);
    }

    void Page(int way) { // 1: to the next pins, -1: to those before
        const std::optional<int> next = NeighbourOf(Selected(), AllPins(), way);
        if (!next) return;
        Equipment().curSelectPinId = *next;
        RefreshView();
    }
    void OnLeftArrow() { Page(-1); }
    void OnRightArrow() { Page(1); }

    void OnEquipPin() {
        const EquipItem* pin = Pin();
        if (!pin) return;
        Request([uuid = pin->uuid](auto reply) { return NetworkManager::EquipItem(uuid, reply); },
                &EquipPinPopup::RefreshView, SyncIfRefused(*this)); // such as when their time is over
        if (!EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_PIN_USE)) return;
        GAHelper::TutorialLog("fte_46");
        EquipGuide::EndPins();
    }

    void OnExtend() {
        if (const auto* row = FindRow<EquipmentData>(Selected())) OfferTime(*row);
    }

    using Self = EquipPinPopup;
    Part<Button> equipBtn{this, "equip", &Self::OnEquipPin}, extendBtn{this, "extend", &Self::OnExtend},
        midExtendBtn{this, "midExtend", &Self::OnExtend}, leftArrow{this, "left", &Self::OnLeftArrow},
        rightArrow{this, "right", &Self::OnRightArrow};
    Part<> inUseGo{this, "inUse"}, coinAddView{this, "coins"};
    Part<CrestView> selectCardImg{this, "crest"};
    Part<Text> selectPinNameTxt{this, "title"}, weightTxt{this, "weight"}, durationTxt{this, "time"};
    Part<ShowcaseView> stage{this, "stage"};
    Connection bought;
    bool wasOwned = false; // whether the shown pins were the player's at the last RefreshView
};
REGISTER_WINDOW(EquipPinPopup, EquipPinPopup, Popup, "Popup/EquipPinPopup", "选择瓶子界面")

}
