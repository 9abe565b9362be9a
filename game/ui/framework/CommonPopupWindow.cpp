// The popup for messages. Players who lack coins or cash are also offered some.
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

using namespace engine;

namespace game {

namespace {

// How players get more of a currency that they lack.
struct Lack {
    CurrencyType currency;
    EVideoChannel channel; // of a video that brings some
    const std::string& (*content)();
    const char* contentWithoutShop; // a text's key
    void (UIManager::*goToShop)();
};
constexpr Lack kLackCoin{CurrencyType::Coin, EVideoChannel::coin_not_video, LocalizeKey::coinNotEnough,
                         "coin_not_enough_here", &UIManager::GotoCoinShop};
constexpr Lack kLackCash{CurrencyType::Cash, EVideoChannel::cash_not_video, LocalizeKey::cashNotEnough,
                         "cash_not_enough_here", &UIManager::GoToCashShop};

const Lack* LackIn(const CommonPopupWindowData& message) {
    if (message.lackCoin) return &kLackCoin;
    return message.lackCash ? &kLackCash : nullptr;
}

// Where real money can be paid, the shop sells both; else coins, to players with enough cash.
bool CanBeBought(const Lack& lack) {
    const auto isCoinsForCash = [](const ShopData& row) {
        return row.shopItemType == ShopItemType::Coins && row.costType == CostType::Cash &&
               row.cost <= Player().cash;
    };
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    return CanBeHad(CostType::CP) ||
           (&lack == &kLackCoin && hub && std::ranges::any_of(hub->GetAllData<ShopData>(), isCoinsForCash));
}

void GoToGifts() { UIManager::Instance().GoToGifts(); }

class CommonPopupWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    static CommonPopupWindowData Sample() { return {.lackCash = true}; }

    void OnUpdate() override {
        if (HasGifts())
            video->SetInteractable(true);
        else
            RewardVideo::UpdateButton(*video);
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

    CommonPopupWindowData data; // empty once it is answered; every message has a content
    const Lack* lack = nullptr; // if the message is about lacking money
    // What brings more of it at once, on the button "video": a video or, on devices without videos, gifts
    // that wait in the bonus window.
    const FreeRewardData* videoReward = nullptr;
    int giftAmount = 0;
    bool HasGifts() const { return giftAmount > 0; }

    // ---- coming

    void OnEnterBegin(const std::any& opened) override {
        Take(opened);
        titlePlate->SetActive(!data.title.empty());
        closeGo->SetActive(lack);
        title->SetText(data.title);
        content->SetText(data.content);
        ShowAnswers();
        float height = 0; // of the sheet's middle above the screen's
        if (data.isFinal) height = WayFromFinger();
        sheet->rect->SetAnchoredPosition({0, height});
    }

    void Take(const std::any& opened) {
        const bool isUnanswered = !data.content.empty(); // a message that comes first has taken its window
        if (isUnanswered) UIManager::Instance().PutBackMessage(std::move(data));
        const auto* given = OpenedWith<CommonPopupWindowData>(opened);
        data = given ? *given : CommonPopupWindowData();
        Taps::NoteChange(Owner()); // it may follow another message in the same place
        lack = LackIn(data);
        videoReward = nullptr;
        giftAmount = 0;
        if (lack) OfferMore();
    }

    void ShowAnswers() {
        okLabel->SetText(data.okString);
        ok->Owner().SetActive(!data.okString.empty());
        ok->Owner().Need<DeliberateClick>().SetEnabled(data.isFinal);
        noLabel->SetText(data.noString);
        no->Owner().SetActive(!data.noString.empty());
        video->Owner().SetActive(videoReward || HasGifts());
        videoSign->SetSprite(HasGifts() ? "glyph-gift" : "glyph-monitor-play");

        const auto mark = [](const Part<Button>& button, bool isMain) {
            ApplyStyle(button->Owner(), isMain ? "main-ready" : "main-idle");
        };
        mark(video, HasGifts());
        mark(ok, !HasGifts() && !data.isNoMain);
        mark(no, data.isNoMain);
        answers->reversed = data.isNoMain;
        answers->Owner().rect->MarkLayout();
    }

    // How far up the window has to lie, so that a finger that taps on where it has asked touches no answer.
    float WayFromFinger() const {
        constexpr float kTapsOn = 150; // how far such a finger may stray
        const float clear = ok->Owner().rect->Size().y / 2 + kTapsOn;
        const float finger = Owner().ToLocal(Canvas::Main().FromScreen(Input::Pointer())).y;
        const float above = sheet->ToLocal(ok->Owner().Position()).y - finger;
        return std::abs(above) > clear ? 0 : std::copysign(clear, above) - above;
    }

    // ---- ways to more money

    void OfferMore() {
        const bool isSold = CanBeBought(*lack);
        data.content = isSold ? lack->content() : LocalizeKey::Get(lack->contentWithoutShop);
        FindFreeRewards();
        if (isSold) {
            data.okString = LocalizeKey::gotoStore();
            data.okHandler = [go = lack->goToShop] { (UIManager::Instance().*go)(); };
        } else if (!HasGifts()) {
            data.okString = LocalizeKey::Get("lobby_bonus");
            data.okHandler = GoToGifts;
        }
        RewardVideo::Offer(lack->channel);
        videoIcon->SetSprite(GameResManager::GetCurrencySprite(lack->currency));
        videoAmount->SetText(GameUtil::FormatCurrency(videoReward ? videoReward->rewardNum : giftAmount));
    }

    void FindFreeRewards() {
        const GameDataHub* hub = Module<GameDataHub>::Instance();
        const BonusWheelDataKeeper* keeper = Module<BonusWheelDataKeeper>::Instance();
        if (!hub || !keeper) return;
        const auto wanted = lack == &kLackCash ? EBonusRewardType::Cash : EBonusRewardType::Coin;
        for (const FreeRewardData& row : hub->GetAllData<FreeRewardData>()) {
            const bool isReady = keeper->GetFreeRewardInfo(row.id) && keeper->GetFreeRewardCD(row.id) <= 0;
            if (row.rewardType != wanted || !isReady) continue;
            if (!RewardVideo::AreThere())
                giftAmount += row.rewardNum;
            else if (row.isWatchAd)
                videoReward = &row;
        }
    }

    void OnWatchAd() {
        if (HasGifts()) return Answer(GoToGifts);
        if (!videoReward) return; // the button is only there with one of both
        if (lack == &kLackCash) GAHelper::DesignEvent("cash_not_video");
        // By the end of the video, another message may be there: it stays, and the reward comes anyway.
        const auto close = WhileShown(&CommonPopupWindow::Close);
        RewardVideo::Watch(lack->channel, this, [this, id = videoReward->id, close] {
            AskForFreeReward(id);
            close();
        });
    }
    void AskForFreeReward(int id) {
        SendWithRetry([popup = Handle<CommonPopupWindow>(*this)] { return bool(popup); },
                      [id](auto reply) { return NetworkManager::GetFreeReward(id, reply); },
                      Guarded(this, &CommonPopupWindow::OnFreeReward), {.answer = AnswerBonusRefusal});
    }
    void OnFreeReward(const std::optional<RewardItem>& reward) {
        if (reward) UIManager::Instance().ShowReward(*reward);
        RaiseMoneyChanged();
    }

    // ---- answers

    void OnClickOk() { Answer(data.okHandler); }
    void OnNoClick() { Answer(data.noHandler); }
    void Answer(PopupHandler handler) {
        data = {};
        Close(); // first: the handler may open the next message
        if (handler) handler();
    }
    bool MayLeave() const override { return true; } // also where it has no such button
    void OnBack() override {
        const bool hasOneAnswer = data.noString.empty() && !data.closeHandler && !lack;
        if (hasOneAnswer)
            OnClickOk();
        else
            Close();
    }
    void OnLeaveBegin() override {
        const PopupHandler unanswered = data.Unanswered();
        data = {}; // first, for the same reason
        if (unanswered) unanswered();
    }
};

REGISTER_WINDOW(CommonPopup, CommonPopupWindow, Popup, "Popup/CommonPopup", "通用提示界面")

}

}
