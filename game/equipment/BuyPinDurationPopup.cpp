// Sells pins for a time, or more time with those that the player has. There are three offers for each set of
// pins.
#include "engine/canvas/Button.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/BallParts.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {

// The arrays of widgets below have this size, and their index is the number of the offer that is
// sent to the server.
constexpr int kOffers = 3;

// Whether the table has a time and a price for each offer.
bool IsComplete(const EquipmentData& pin) {
    // The shortest of the three lists decides, since RefreshView and Buy read the same index from
    // each of them.
    return std::min({pin.duration.size(), pin.cost.size(), pin.costType.size()}) >= kOffers;
}

}

// Opens with a row of the equipment table, draws its offers, and sends a purchase when one is
// clicked. `pin` is the state that all steps share: RefreshView draws from it, Buy needs it, and
// OnBought uses it to find the pins and draws everything again, as a first purchase turns the
// title from getting pins into adding time.
class BuyPinDurationPopup final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::EquipPinPopup;
    static EquipmentData Sample() {
        constexpr int kCoralPins = 34;
        return RowOf<EquipmentData>(kCoralPins);
    }

    void OnUpdate() override { ShowTimeLeft(); }

private:
    void OnEnterBegin(const std::any& data) override {
        const auto* row = OpenedWith<EquipmentData>(data);
        // Looks the row up again by its id, so that `pin` points into the table and not into the
        // data of this opening. A row with too few offers leaves it null.
        pin = row && IsComplete(*row) ? FindRow<EquipmentData>(row->id) : nullptr;
        RefreshView();
    }

    void ShowTimeLeft() {
        const EquipItem* owned = pin ? Equipment().GetPin(pin->id) : nullptr;
        remaining->SetActive(owned);
        const std::string text = owned ? TimeLeftOf(*owned) : "";
        // This runs at every update, but the text changes only now and then, so the widget is
        // touched only when it has to be.
        if (text != remainDurationTxt->Shown()) remainDurationTxt->SetText(text);
    }

    void RefreshView() {
        if (!pin) return;
        const bool isOwned = Equipment().IsPinOwned(pin->id);
        titleTxt->SetKey(isOwned ? "equip_more_time" : "equip_get");
        nameTxt->SetKey(pin->name);
        pinIcon->SetSprite(GameResManager::GetEquipSprite(pin->id));
        cardBg->SetSprite(GameResManager::GetQualityBackground(int(pin->equipQuality)));
        cardImg->Show(pin->equipQuality);
        // The clocks are filled in proportion to the longest offer: with 24, 72 and 168 hours,
        // they show about 0.14, 0.43 and 1. The lower bound of 1 avoids a division by zero when
        // all durations are 0.
        const int longest = std::max(1, *std::ranges::max_element(pin->duration));
        for (std::size_t i = 0; i < kOffers; i++) {
            // The table counts in hours, the text is made from seconds. Widening before the
            // multiplication keeps long durations from overflowing an int.
            durationTxt[i]->SetText("+" + GameUtil::GetDurationString(std::int64_t(pin->duration[i]) * 3600));
            clocks[i]->fill = float(pin->duration[i]) / float(longest);
            costs[i]->Sell({.type = pin->costType[i], .num = pin->cost[i]}, "",
                           [this, sold = pin, i] { Buy(*sold, i); });
        }
        ShowTimeLeft();
    }

    void Buy(const EquipmentData& sold, std::size_t offer) {
        if (!pin) return; // the price is still that of an earlier opening
        // Offers are counted from 1 here: the first one for class "s" is "buy_pin_s1". The event
        // comes before the check of the player's money, so it counts clicks, not purchases.
        GAHelper::DesignEvent(Concat("buy_pin_", QualityEvent(sold.equipQuality), offer + 1));
        if (!GameUtil::CanPayOrTell(sold.costType[offer], sold.cost[offer])) return;
        // Sends the id and the number of the offer, but no price.
        Request([id = sold.id,
                 offer = int(offer)](auto reply) { return NetworkManager::BuyPinDuration(id, offer, reply); },
                &BuyPinDurationPopup::OnBought);
    }

    // `pin` is checked again, as the reply comes later than the click and the popup may have been
    // opened without pins since.
    void OnBought() {
        // Whoever buys pins has just looked at them.
        if (const EquipItem* bought = pin ? Equipment().GetPin(pin->id) : nullptr)
            Equipment().MarkEquipViewed(bought->uuid);
        SignalMgr::Raise<EGameEvent::OnBuyPinDuration>();
        RaiseMoneyChanged();
        RefreshView();
        UIManager::Instance().ShowTip(LocalizeKey::extendDurationSuccess(), true);
    }

    void OnLeaveEnd() override {
        constexpr int kQuestionAboutOwning = 8; // whether the player would rather have pins for good
        OfferQuestion(kQuestionAboutOwning);
    }

    Part<Text> titleTxt{this, "title"}, nameTxt{this, "name"}, remainDurationTxt{this, "left"};
    Part<> remaining{this, "remaining"};
    Part<Image> pinIcon{this, "icon"}, cardBg{this, "card"};
    Part<CrestView> cardImg{this, "crest"};
    Part<Text> durationTxt[kOffers]{{this, "first/time"}, {this, "second/time"}, {this, "third/time"}};
    Part<Image> clocks[kOffers]{
        {this, "first/clock/part"}, {this, "second/clock/part"}, {this, "third/clock/part"}};
    Part<UICostButton> costs[kOffers]{{this, "first/buy"}, {this, "second/buy"}, {this, "third/buy"}};
    const EquipmentData* pin = nullptr; // null: nothing is sold
};
REGISTER_WINDOW(BuyPinDuration, BuyPinDurationPopup, Popup, "Popup/BuyPinDuration", "购买瓶子时间界面")

}
