// The page of EquipWindow with pins: those that the player has, for good or for a time, and then all others.
// The chosen ones stand on a lane above, with their facts.
#include "engine/canvas/Button.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/CardGroups.h"
#include "game/equipment/EquipPageView.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/showcase/ShowcaseView.h"

using namespace engine;

namespace game {

class EquipPinPage final : public EquipPageView {
public:
    void OnCreate() override {
        pins->fill = [this](Object& card, int group, int index) {
            Fill(card.Need<EquipItemView>(), group, std::size_t(index));
        };
        durationTxt->ended.Connect(this, &EquipPinPage::OnTimeOver);
    }

    void RefreshView() override {
        owned = Equipment().ownPinList();
        others = Equipment().unAcquirePinList();
        if (Equipment().curSelectPinId < 0 && !owned.empty()) Equipment().curSelectPinId = owned.front().id;
        pins->Show({{LocalizeKey::Get("equip_owned"), int(owned.size())},
                    {LocalizeKey::pinNotAcquire(), int(others.size())}});
        RefreshDescView();
    }

    RectTransform* JumpTo(int id) override {
        const auto mine = std::ranges::find(owned, id, &EquipItem::id);
        const auto other = std::ranges::find(others, id, &EquipmentData::id);
        if (mine != owned.end()) return pins->JumpTo(kOwned, int(mine - owned.begin()));
        if (other != others.end()) return pins->JumpTo(kOthers, int(other - others.begin()));
        return nullptr;
    }

    std::vector<int> News() const override {
        std::vector<int> news;
        for (const EquipItem& pin : owned)
            if (Equipment().IsNewEquipment(pin.uuid)) news.push_back(pin.id);
        return news;
    }

private:
    enum { kOwned, kOthers }; // the groups of cards

    void Fill(EquipItemView& card, int group, std::size_t index) {
        if (group == kOwned) {
            card.SetEquipItem(owned[index]);
        } else {
            card.SetEquipData(*others[index]);
            card.SetLockInfo();
        }
        // The tables know all pins here, so the card has a row.
        card.SetSelected(card.equipConfig->id == Equipment().curSelectPinId);
        card.clickHandler = Guarded(this, &EquipPinPage::OnClickPinItem);
    }

    void OnClickPinItem(EquipItemBase& card) {
        Equipment().curSelectPinId = card.equipConfig->id;
        static_cast<EquipItemView&>(card).SetViewed();
        RefreshView();
        UIManager::Instance().ShowPopupWindow(EWindow::EquipPinPopup);
    }

    const EquipmentData* Chosen() const {
        const int id = Equipment().curSelectPinId;
        return id < 0 ? nullptr : FindRow<EquipmentData>(id);
    }

    // ---- the chosen pins

    void RefreshDescView() {
        const EquipmentData* row = Chosen();
        if (!row) return;
        ShowPins(*row, *selectPinNameTxt, *weightTxt, *crest, *coinAddView, *pinDisplay);
        const EquipItem* pin = Equipment().GetPin(row->id); // null: the player doesn't have them
        const bool isInUse = pin && pin->uuid == Equipment().currentPinUuid();
        inUseGo->SetActive(isInUse);
        equipBtn->Owner().SetActive(pin && !isInUse);
        ShowTime(*row, pin);
    }

    void ShowTime(const EquipmentData& row, const EquipItem* pin) {
        const bool isForGood = pin && pin->remainDuration < 0;
        extendBtn->Owner().SetActive(!isForGood && !row.duration.empty()); // some are never sold
        extendTxt->SetKey(pin ? "equip_more_time" : "equip_get");
        timePanel->SetActive(pin);
        durationTxt->Stop();
        if (isForGood)
            timeTxt->SetText(LocalizeKey::durationInfinite());
        else if (pin)
            durationTxt->CountDown(Countdown(double(Equipment().GetPinDuration(pin->uuid))));
    }

    void OnTimeOver() {
        Equipment().UpdatePinDuration();
        RefreshView();
    }

    void OnEquipPin() {
        const EquipItem* pin = Equipment().GetPin(Equipment().curSelectPinId);
        if (!pin) return;
        Request([uuid = pin->uuid](auto reply) { return NetworkManager::EquipItem(uuid, reply); },
                Guarded(this, &EquipPinPage::RefreshView));
    }

    void OnExtend() {
        if (const EquipmentData* row = Chosen()) OfferTime(*row);
    }

    Part<CardGroups> pins{this, "pins"};
    Part<ShowcaseView> pinDisplay{this, "stage"};
    Part<CrestView> crest{this, "crest"};
    Part<Text> selectPinNameTxt{this, "name"}, weightTxt{this, "weight"}, timeTxt{this, "time"},
        extendTxt{this, "extend"};
    Part<CountdownLabel> durationTxt{this, "time"};
    Part<> inUseGo{this, "inUse"}, coinAddView{this, "coins"}, timePanel{this, "time"};
    Part<Button> equipBtn{this, "equip", &EquipPinPage::OnEquipPin},
        extendBtn{this, "extend", &EquipPinPage::OnExtend};

    std::vector<EquipItem> owned;
    std::vector<const EquipmentData*> others;
};
REGISTER_COMPONENT(EquipPinPage)

}
