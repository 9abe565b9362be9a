// Opens before each try of the daily challenge: it shows the balls, what can be won, and how many tries are
// left. Some tries are free; when they are used up, a store may sell more.
#include "common/tables/ShopTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/BowlingChallengePlay.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/cells/PurseView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

// A row of the list of prizes: so many pins bring this reward.
class BowlingChallengeRewardItem final : public View {
public:
    // Each of the three parts of a row takes this long, 0.6 seconds together. ShowRewards spaces
    // the rows by it too, so a change here alters the pace of the whole list.
    static constexpr float kPartSeconds = 0.2f;

    void Setup(const ScoreReward& step, bool isFree) {
        plate->SetSprite(isFree ? "pill-dark" : "pill-violet");
        pinNumber->SetText(std::to_string(step.score));
        // A row has room for one reward: further items of the step aren't shown, and an empty list
        // leaves the cell as it was made.
        if (!step.rewardItems.empty()) reward->SetRewardItem(step.rewardItems[0]);
    }
    // The pins, the line from them, and the reward, one after the other.
    void ShowAnimation(float delay) {
        // Everything is hidden at once, not by the tweens: these wait for their delay, and until
        // then the row would be seen complete.
        pins->alpha = 0;
        line->fill = 0;
        reward->Owner().SetLocalScale({});
        Tween::Fade(*pins, 1, kPartSeconds).SetDelay(delay);
        Tween::Fill(*line, 1, kPartSeconds).SetDelay(delay + kPartSeconds);
        Tween::Scale(reward->Owner(), {1, 1, 1}, kPartSeconds).SetDelay(delay + 2 * kPartSeconds);
    }

private:
    Part<CanvasGroup> pins{this, "pins"};
    Part<Text> pinNumber{this, "pins/number"};
    Part<Image> line{this, "line"};
    Part<UICommonItemView_S> reward{this, "reward"};
    Part<Image> plate{this, "reward/plate"};
};
REGISTER_COMPONENT(BowlingChallengeRewardItem)

class BowlingChallengeWindow final : public WindowBase {
public:
    static void FillSample() {
        const auto cash = [](int pins, int count) {
            return ScoreReward{pins, {{.type = ERewardItemType::Cash, .num = count}}};
        };
        // The prizes run from the most pins to the fewest, 10, 8, 6, 4, because ShowRewards takes
        // the first one as the best.
        Challenge().StoreInfo(
            {.endTime = 12 * 3600 - 600,
             .freeCount = 2,
             .isOpen = true,
             .cfgInfo = DailyChallengeCfg{.pinId = 30,
                                          .scene = 1,
                                          .shapes = {1},
                                          .ballList = {{11, 1}, {19, 1}, {17, 1}},
                                          .freeRewards = {cash(10, 20), cash(8, 8), cash(6, 4), cash(4, 1)},
                                          .identifierId = kChallengeTriesProduct}});
    }
    // Connected once here, while Setup can start the countdown again and again. Connecting there
    // would add another call of OnNextDay each time.
    void OnCreate() override { left->ended.Connect(this, &BowlingChallengeWindow::OnNextDay); }
    void OnBack() override { UIManager::Instance().BackToMainPage(); }

private:
    void OnEnterBegin(const std::any&) override {
        if (Challenge().Opended()) Setup(); // always so in a play, which begins with today's challenge
    }

    // Runs on entering and again from Renew during the same visit, so each step must replace what
    // an earlier run left. It needs an opened challenge, which both callers check first.
    void Setup() {
        const DailyChallengeCfg& config = Challenge().CurrentUseConfig();
        // An unknown scene only leaves the two pictures unchanged; the rest doesn't depend on it.
        if (const auto* hall = FindRow<SceneConfigData>(config.scene)) {
            background->SetSprite(hall->eloBackground);
            picture->SetSprite(GameResManager::GetMapGroundTexture(*hall));
        }
        left->CountDown(Challenge().nextChallenge);
        ApplyStyle(Owner(), Challenge().IsForFee() ? "try-paid" : "try-free");
        ShowBalls(config);
        ShowRewards();
        ShowTries();
    }

    void ShowBalls(const DailyChallengeCfg& config) {
        // Without this, a second Setup would put the same balls behind the first ones.
        DestroyChildren(*balls);
        for (const BallBase& ball : config.ballList)
            NeedNew("Cell/CommonItem", *balls)
                .Need<UICommonItemView_S>()
                .SetRewardItem(EItemType::Equip, ball.id);
    }

    void ShowRewards() {
        const std::vector<ScoreReward> steps = Challenge().GetCurrentScoreRewards();
        DestroyChildren(*rewards);
        float delay = 0;
        for (const ScoreReward& step : steps) {
            auto& row = NeedNew("Cell/ChallengeReward", *rewards).Need<BowlingChallengeRewardItem>();
            row.Setup(step, !Challenge().IsForFee());
            row.ShowAnimation(delay);
            // The next row begins just as the reward of this one starts to grow. Four rows start
            // at 0, 0.4, 0.8 and 1.2 seconds, and the last is complete at 1.8.
            delay += 2 * BowlingChallengeRewardItem::kPartSeconds;
        }
        // Relies on the best prize coming first. Without prizes it passes 0, which no score of 0
        // or more is below, so the plain introduction appears.
        ShowIntroduction(steps.empty() ? 0 : steps[0].score);
    }
    // `best`: how many pins bring the highest prize.
    void ShowIntroduction(int best) {
        const int last = Challenge().lastScore; // -1 before the first try
        // With a best of 10, a last score of 7 or even 0 invites to try again; 10 or -1 gives the
        // introduction.
        const bool canDoBetter = last >= 0 && last < best;
        if (canDoBetter)
            info->SetText(Concat(LocalizeKey::Format("challenge_latest_knock", last), "\n",
                                 LocalizeKey::Get("challenge_try_again")));
        else
            info->SetText(LocalizeKey::Get("challenge_intro"));
    }

    void ShowTries() {
        const bool isFree = Challenge().CanFreePlay(), isPaid = Challenge().AlreadyPaid();
        // A free or a paid try is enough to start. The button for buying is decided separately
        // below, so it doesn't depend on this one.
        start->Owner().SetActive(isFree || isPaid);
        // If there are both free and paid tries, the free one is named, as OnStartPlay also asks
        // for the free one first.
        NeedInside<Text>(start->Owner()).SetKey(isFree ? "free_challenge" : "challenge");
        remain->Owner().SetActive(!isFree);
        pay->Owner().SetActive(Challenge().IsSold() && Challenge().CanBuy());
        // Price and purse are filled in even while the button is hidden, so GetCost is asked in
        // every state.
        pay->Sell(Challenge().GetCost(), LocalizeKey::Get("challenge_3_more"), [this] { OnPay(); });
        purse->ShowFor(Challenge().GetCost().type);
        SayWhatIsLeft();
    }
    void SayWhatIsLeft() { // of paid tries, or else of those that can be bought
        // The order counts: a player with paid tries left reads their number, even if more could
        // be bought. The last branch is reached only when tries are sold and can still be bought.
        if (Challenge().AlreadyPaid())
            remain->SetText(LocalizeKey::Format("challenge_remain", Challenge().GetRemainPaidCount()));
        else if (!Challenge().IsSold())
            remain->SetKey("challenges_exhausted");
        else if (!Challenge().CanBuy())
            remain->SetKey("purchase_exhausted");
        else
            remain->SetText(
                LocalizeKey::Format("challenge_purchase_time", Challenge().GetRemainNeedPayCount()));
    }

    void OnStartPlay() {
        // Read once and copied into `send`, so that the analytics and the server are told the
        // same, even if the challenge data changes in between.
        const bool isFree = Challenge().CanFreePlay();
        GAHelper::StartPlayBowlingChallenge(isFree);
        auto send = [isFree](auto reply) { return NetworkManager::StartDailyChallenge(isFree, reply); };
        Request(send, &BowlingChallengeWindow::OnStarted,
                {.answer = GameUtil::IfRefused([this] { Renew(); })});
    }
    void OnPay() {
        const DailyChallengeCfg& config = Challenge().CurrentUseConfig();
        // The answer may come after the player has left, so `isOpen` is taken now, for this visit,
        // and asked before the window is touched.
        IAPManager::Instance().PurchaseChallengeChance(
            config.identifierId, config.productId, [isOpen = ThisOpening(), this](EErrorCode code, auto&) {
                if (!isOpen()) return; // the tries that were bought wait for the next visit
                // Comes before the check of the payment, so the buttons and counts are redrawn
                // after a failed purchase too.
                ShowTries();
                // A payment that passes leads straight into a try, without a tap on `start`.
                // OnStartPlay finds out for itself whether that try is free.
                if (CheckPayment(code)) OnStartPlay();
            });
    }
    // The content of the reply isn't used, only its arrival. Free tries come through here as well,
    // despite the name of BeginPlayAfterPay.
    void OnStarted(const std::optional<StartChallengeRsp>&) {
        // Only developers open the window without a play.
        if (auto play = Module<BowlingChallengePlay>::Instance()) play->BeginPlayAfterPay();
    }
    // After a refusal, shows how many tries the server knows of. After a lost reply this would be wrong:
    // the server has begun a try then, and the next attempt gets it.
    void Renew() {
        // The arguments of the answer are ignored: Setup reads from Challenge(). That is why
        // Opended is asked again here, and not only on entering.
        NetworkManager::GetDailyChallengeInfo([isOpen = ThisOpening(), this](auto...) {
            if (isOpen() && Challenge().Opended()) Setup();
        });
    }

    // Another challenge has begun. The lobby leads to it.
    void OnNextDay() {
        // The lobby is shown only from OnRefreshed, after the request, and not directly when the
        // countdown ends.
        Request(&NetworkManager::GetDailyChallengeInfo, &BowlingChallengeWindow::OnRefreshed);
    }
    void OnRefreshed(const std::optional<ChallengeInfo>&) { UIManager::Instance().BackToMainPage(); }

    using Self = BowlingChallengeWindow;
    Part<Image> background{this, "background"}, picture{this, "picture"};
    Part<CountdownLabel> left{this, "left"};
    // These hold nothing but the cells made by ShowBalls and ShowRewards. Whatever else is put
    // inside is destroyed by the next Setup.
    Part<> balls{this, "balls"}, rewards{this, "rewards"};
    Part<Text> info{this, "info"}, remain{this, "remain"};
    // Has no handler here, unlike `start` and `back`: ShowTries hands it over together with the
    // price.
    Part<UICostButton> pay{this, "pay"};
    Part<PurseView> purse{this, "purse"};
    Part<Button> start{this, "start", &Self::OnStartPlay}, back{this, "back", &Self::OnBack};
};
REGISTER_WINDOW(BowlingChallenge, BowlingChallengeWindow, Page, "BowlingChallenge", "挑战活动")

}
