#include "common/tables/RewardTables.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/Taps.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/scene/Layout.h"
#include "game/api/BonusRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Offers.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/actions/BonusErrors.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/BonusWindowData.h"

using namespace engine;

namespace game {

namespace {

// What a missing currency needs.
struct Lack {
    CurrencyType currency;
    EVideoChannel channel;
    const std::string& (*content)();
    const char* whereNoneIsSold;
    void (UIManager::*goToShop)();
};
constexpr Lack kLackCoin{CurrencyType::Coin, EVideoChannel::coin_not_video, LocalizeKey::coinNotEnough,
                         "coin_not_enough_here", &UIManager::GotoCoinShop};
constexpr Lack kLackCash{CurrencyType::Cash, EVideoChannel::cash_not_video, LocalizeKey::cashNotEnough,
                         "cash_not_enough_here", &UIManager::GoToCashShop};

// The shop takes real money for cash, and cash for coins.
bool HasPriceOf(const Lack& lack) {
    const auto isBought = [](const ShopData& row) {
        return row.shopItemType == ShopItemType::Coins && row.costType == CostType::Cash &&
               row.cost <= Player().cash;
    };
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    return CanBeHad(CostType::CP) ||
           (&lack == &kLackCoin && hub && std::ranges::any_of(hub->GetAllData<ShopData>(), isBought));
}

class CommonPopupWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    static CommonPopupWindowData Sample() { return {.lackCash = true}; }
    void OnUpdate() override {
        gifts > 0 ? video->SetInteractable(true) : RewardVideo::UpdateButton(*video);
        if (data.isOver && data.isOver()) Answer(data.overHandler);
    }

private:
    Part<> sheet{this, "sheet"}, titlePlate{this, "title"}, closeGo{this, "close"};
    Part<Text> title{this, "title"}, content{this, "content"};
    Part<Button> ok{this, "ok", &CommonPopupWindow::OnClickOk}, no{this, "no", &CommonPopupWindow::OnNoClick};
    Part<LayoutGroup> answers{this, "answers"};
    Part<Text> okLabel{this, "ok"}, noLabel{this, "no"};
    Part<Button> video{this, "video", &CommonPopupWindow::OnWatchAd};
    Part<Image> videoIcon{this, "video/icon"}, videoSign{this, "video/sign"};
    Part<Text> videoAmount{this, "video"};

    CommonPopupWindowData data;
    const Lack* lack = nullptr;
    const FreeRewardData* offer = nullptr; // for a video
    int gifts = 0;                         // where there are none: how much waits on the bonus page

    void OnEnterBegin(const std::any& opened) override {
        if (!data.content.empty()) UIManager::Instance().ShowNext(std::move(data)); // nobody has answered yet
        auto* given = OpenedWith<CommonPopupWindowData>(opened);
        data = given ? *given : CommonPopupWindowData();
        Taps::NoteChange(Owner()); // it may follow another message in the same place
        lack = data.lackCoin ? &kLackCoin : data.lackCash ? &kLackCash : nullptr;
        offer = nullptr;
        gifts = 0;
        if (lack) OfferMore();
        titlePlate->SetActive(!data.title.empty());
        closeGo->SetActive(lack);
        title->SetText(data.title);
        content->SetText(data.content);
        okLabel->SetText(data.okString);
        ok->Owner().SetActive(!data.okString.empty());
        ok->Owner().Need<DeliberateClick>().SetEnabled(data.isFinal);
        noLabel->SetText(data.noString);
        no->Owner().SetActive(!data.noString.empty());
        video->Owner().SetActive(offer || gifts > 0);
        videoSign->SetSprite(gifts > 0 ? "glyph-gift" : "glyph-monitor-play");
        ApplyStyle(video->Owner(), gifts > 0 ? "main-ready" : "main-idle");
        ApplyStyle(ok->Owner(), gifts > 0 || data.isNoMain ? "main-idle" : "main-ready");
        ApplyStyle(no->Owner(), data.isNoMain ? "main-ready" : "main-idle");
        answers->reversed = data.isNoMain;
        answers->Owner().rect->MarkLayout();
        sheet->rect->SetAnchoredPosition({0, data.isFinal ? Evade() : 0});
    }

    // How far up it has to lie, so that a finger that taps on where it has asked touches no answer.
    float Evade() const {
        constexpr float kTapsOn = 150; // as far as it may stray
        const float clear = ok->Owner().rect->Size().y / 2 + kTapsOn;
        const float finger = Owner().ToLocal(Canvas::Main().FromScreen(Input::Pointer())).y;
        const float above = sheet->ToLocal(ok->Owner().Position()).y - finger;
        return std::abs(above) > clear ? 0 : std::copysign(clear, above) - above;
    }

    void OfferMore() {
        const bool isSold = HasPriceOf(*lack);
        data.content = isSold ? lack->content() : LocalizeKey::Get(lack->whereNoneIsSold);
        const GameDataHub* hub = Module<GameDataHub>::Instance();
        const BonusWheelDataKeeper* keeper = Module<BonusWheelDataKeeper>::Instance();
        const auto isReady = [keeper](int id) { // or the video would be watched for nothing
            return keeper->GetFreeRewardInfo(id) && keeper->GetFreeRewardCD(id) <= 0;
        };
        if (hub && keeper)
            for (const FreeRewardData& row : hub->GetAllData<FreeRewardData>()) {
                if (int(row.rewardType) != int(lack->currency) || !isReady(row.id)) continue;
                if (!RewardVideo::AreThere())
                    gifts += row.rewardNum;
                else if (row.isWatchAd)
                    offer = &row;
            }
        if (isSold || gifts == 0) { // else the gifts are the way
            data.okString = isSold ? LocalizeKey::gotoStore() : LocalizeKey::Get("lobby_bonus");
            const auto go =
                isSold ? lack->goToShop : &UIManager::GoToCashShop; // without a store, to the gifts
            data.okHandler = [go] { (UIManager::Instance().*go)(); };
        }
        RewardVideo::Offer(lack->channel);
        videoIcon->SetSprite(GameResManager::GetCurrencySprite(lack->currency));
        videoAmount->SetText(GameUtil::FormatCurrency(offer ? offer->rewardNum : gifts));
    }
    void OnClickOk() { Answer(data.okHandler); }
    void OnNoClick() { Answer(data.noHandler); }
    void Answer(PopupHandler handler) {
        data = {};
        Close(); // first: the handler may open the next message
        if (handler) handler();
    }
    void OnLeaveBegin() override {
        if (PopupHandler unanswered = std::exchange(data, {}).Unanswered()) unanswered();
    }
    bool MayLeave() const override { return true; } // also where it has no such button
    void OnBack() override {
        const bool hasOneAnswer = data.noString.empty() && !data.closeHandler && !lack;
        hasOneAnswer ? OnClickOk() : Close();
    }

    void OnWatchAd() {
        if (gifts > 0)
            return Answer([] {
                UIManager::Instance().ShowPopupWindow(
                    EWindow::Bonus, ShowOption::Data(BonusWindowData{EBonusPage::FreeReward}));
            });
        if (lack == &kLackCash) GAHelper::DesignEvent("cash_not_video");
        // Who has watched it gets the reward, even if another message came meanwhile.
        auto onWatched = [this, id = offer->id, close = WhileShown(&CommonPopupWindow::Close)] {
            SendWithRetry([popup = Handle<CommonPopupWindow>(*this)] { return bool(popup); },
                          [id](auto reply) { return NetworkManager::GetFreeReward(id, reply); },
                          Guarded(this, &CommonPopupWindow::OnFreeReward), {.answer = AnswerBonusRefusal});
            close();
        };
        RewardVideo::Watch(lack->channel, this, onWatched);
    }
    void OnFreeReward(const std::optional<RewardItem>& reward) {
        if (reward) UIManager::Instance().ShowReward(*reward);
        RaiseMoneyChanged();
    }
};

REGISTER_WINDOW(CommonPopup, CommonPopupWindow, Popup, "Popup/CommonPopup", "通用提示界面")

}

}
