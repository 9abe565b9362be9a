#include "game/match/CardController.h"

#include "common/records/AccountRecords.h"
#include "common/rules/CardPrice.h"
#include "engine/base/Clock.h"
#include "engine/scene/Layout.h"
#include "game/api/AccountRoutes.h"
#include "game/api/ReportRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(CardController)

namespace {

const std::optional<MatchResultResponse>& Result() { return Match().matchResult; }
// How many the player may still open today. Below 0, there are none.
int FreeCards() { return Player().MaxFreeAwardCount - Player().UsedNormalCardCount; }
int VideoCards() { return Player().MatchAdAwardMaxCount - Player().MatchAdAwardCount; }
// With some results, the server gives the first gold card for free.
bool IsGoldFree() { return Player().FirstFreeOpenCard; }

EquipQuality BestClassInRow() {
    const auto& won = Result()->soloRewardInfo;
    return won ? BestClass(won->cardItems, Tables().GetAllData<EquipmentData>()) : EquipQuality::D;
}

// All that lies under the cards: "500 coins, Comet and 3 shards".
std::string NamesOf(const std::vector<Item>& items) {
    std::vector<std::string> names;
    for (const Item& item : items) {
        const std::string amount = GameUtil::FormatCurrency(item.num);
        if (item.type == EItemType::Coin) names.push_back(LocalizeKey::Format("amount_coins", amount));
        if (item.type == EItemType::Cash) names.push_back(LocalizeKey::Format("amount_cash", amount));
        if (item.type == EItemType::Equip && FindRow<EquipmentData>(item.id))
            names.push_back(GameUtil::GetItemName(item));
        if (item.type == EItemType::FragmentCard || item.type == EItemType::Material)
            names.push_back(LocalizeKey::Format("item_count", GameUtil::GetItemName(item),
                                                GameUtil::GetCountString(item.num)));
    }
    return GameUtil::ListOf(names);
}

}

void CardController::OnCreate() {
    for (auto& child : row->Children()) {
        auto& card = child->Need<UICardItemView>();
        card.tapped.Connect(this, &CardController::OnClickCard);
        card.priceTapped.Connect(this, &CardController::OnCostOpenCard);
        cards.push_back(&card);
    }
}

void CardController::OnUpdate() {
    if (goldAt > 0 && Clock::GameTime() >= goldAt) {
        ShowGoldCard();
        TellReady();
    }
    const bool hasFreeCards = matchType == EMatchType::Solo && Result() && Result()->win;
    if (hasFreeCards && Player().NormalCardColdTime.IsOver()) RenewFreeCards();
}

// ---- which part is shown

void CardController::SetupByMatchType(EMatchType type, const std::string& whyLost) {
    matchType = type;
    Reset();
    if (!Result()) return;
    const auto& won = Result()->soloRewardInfo;
    const bool isPaid = type == EMatchType::Solo || type == EMatchType::BigWin;
    // Without cards, the victory has only brought back what the player had put in.
    const bool hasNoCards = Result()->win && isPaid && won && won->cardItems.empty();
    if (!Result()->counts || hasNoCards) {
        ShowTip(WhyNotCounted());
        ready.Raise();
    } else if (type == EMatchType::FriendChallenge) {
        ShowTip(Result()->isShort ? "result_gone" : "result_friend");
    } else if (!Result()->win && !whyLost.empty()) {
        friendTip->SetActive(true);
        friendTipText->SetText(whyLost);
    } else if (!Result()->win) {
        if (type != EMatchType::Tournament || !OffersRestart()) ShowLosePanel();
    } else if (type == EMatchType::Tournament) {
        ShowTournamentRewards();
    } else {
        ShowRows();
    }
}

void CardController::Reset() {
    unanswered.reset();
    firstOpenCard = false;
    hasGuided = false;
    currentOpenIndex = 0;
    goldAt = 0;
    for (Object* part : {cardPanel.Get(), losePanel.Get(), friendTip.Get(), contains.Get()})
        part->SetActive(false);
}

void CardController::ShowTip(const char* key) {
    friendTip->SetActive(true);
    friendTipText->SetKey(key);
}

// The key of a text: somebody has left too early for a victory, or nothing is won or lost.
const char* CardController::WhyNotCounted() const {
    const bool isShort = Result()->isShort;
    switch (matchType) {
    case EMatchType::Tournament:
        return isShort ? "result_short_cup" : "result_void_cup";
    case EMatchType::FriendChallenge:
        return isShort ? "result_short_friend" : "result_void_friend";
    case EMatchType::BigWin:
        return isShort ? "result_short_bet" : "result_void_bet";
    default:
        return isShort ? "result_short" : "result_void_fee";
    }
}

bool CardController::OffersRestart() {
    const auto& cup = Cups().tournamentInfo;
    return cup && cup->canWatchAd && RewardVideo::AreThere();
}

void CardController::Refresh() {
    if (cardPanel->IsActiveSelf() && matchType != EMatchType::Tournament) RefresRemainCountTxt();
}

// ---- after a victory

// In a cup, the prizes are known: their cards lie open.
void CardController::ShowTournamentRewards() {
    const auto& rewards = Result()->tourRewardList;
    if (rewards.empty()) return;
    cardPanel->SetActive(true);
    ApplyStyle(*cardPanel, "cards-prizes");
    over->SetText("");
    row->SetActive(true);
    count->SetKey("result_rewards");
    plate->SetActive(true);
    for (std::size_t i = 0; i < cards.size(); i++) {
        cards[i]->Owner().SetActive(i < rewards.size());
        if (i >= rewards.size()) continue;
        cards[i]->Initialize(int(i));
        cards[i]->DisplayCardItem(rewards[i], true);
    }
}

// The blue row or, when no free card is left for today, the gold one.
void CardController::ShowRows() {
    cardPanel->SetActive(true);
    hintText->SetKey("tap_to_turn_card");
    const EquipQuality best = BestClassInRow();
    holdsGood = best >= EquipQuality::B;
    const auto& won = Result()->soloRewardInfo;
    containsText->SetText(won ? LocalizeKey::Format("card_contains", NamesOf(won->cardItems)) : "");
    containsCrest->SetSprite(GameResManager::GetQualityBackgroundBar(int(best)));
    containsLetter->SetText(GameUtil::GetQualityLetter(int(best)));
    if (matchType != EMatchType::BigWin && FreeCards() > 0) return ShowBlueCards();
    ShowGoldCard();
    TellReady();
}

void CardController::ShowBlueCards() {
    firstOpenCard = true;
    ApplyStyle(*cardPanel, "cards-blue");
    for (std::size_t i = 0; i < cards.size(); i++) cards[i]->Initialize(int(i));
    RefresRemainCountTxt();
}

const MatchRewardCostData* CardController::Price() const {
    return NextCardPrice(Tables().GetAllData<MatchRewardCostData>(), currentOpenIndex);
}
bool CardController::OpenByVideo() const {
    const MatchRewardCostData* price = Price();
    return price && price->canWatchAd && RewardVideo::AreThere();
}

// The key of a text that says what opens a gold card. `byVideo` is the one for videos.
const char* CardController::GoldHint(const char* byVideo) const {
    if (IsGoldFree()) return "card_one_free";
    return OpenByVideo() ? byVideo : "card_tap_price";
}

void CardController::ShowGoldCard() {
    goldAt = 0;
    firstOpenCard = false;
    ApplyStyle(*cardPanel, "cards-gold");
    contains->SetActive(true);
    containsCrest->Owner().SetActive(holdsGood);
    for (std::size_t i = 0; i < cards.size(); i++) {
        cards[i]->Initialize(int(i));
        cards[i]->SetGoldCard(OpenByVideo() && !IsGoldFree());
    }
    hintText->SetKey(GoldHint("tap_to_turn_card"));
    ShowPrices();
    RefresRemainCountTxt();
    if (OpenByVideo()) RewardVideo::Offer(EVideoChannel::arena_video);
}

// On all closed cards.
void CardController::ShowPrices() {
    const bool hasPrice = !firstOpenCard && !IsGoldFree();
    const MatchRewardCostData* price = hasPrice ? Price() : nullptr;
    for (UICardItemView* card : cards)
        if (!card->IsOpen()) card->SetOpenMethod(price);
}

static std::string TextOfCount(bool isBlue) {
    if (!isBlue) return LocalizeKey::Format("left_card_ad_count", std::max(VideoCards(), 0));
    const int free = std::max(FreeCards(), 0);
    if (!Perks().IsSubscription()) return LocalizeKey::Format("free_flops_time", free);
    const std::string withOwn = Concat(std::max(free - 1, 0), "<color=#48F138>+1</color>");
    return LocalizeKey::Format("free_flops_time", withOwn);
}

// How many cards of this kind the player may still open today. If none, this is said in place of the row.
void CardController::RefresRemainCountTxt() {
    const bool isLimited = Player().IsAdCountLimit && OpenByVideo();
    const bool isOver = !firstOpenCard && isLimited && VideoCards() <= 0;
    std::string notice;
    if (isOver) notice = LocalizeKey::Get(FreeCards() > 0 ? "card_ad_count_over" : "card_count_over");
    over->SetText(notice);
    row->SetActive(!isOver);
    hint->SetActive(!isOver);
    plate->SetActive(!isOver && (firstOpenCard || isLimited));
    count->SetText(TextOfCount(firstOpenCard));
}

void CardController::TellReady() {
    const bool isOneFree = (firstOpenCard && currentOpenIndex == 0) || IsGoldFree();
    if (!isOneFree || !row->IsActive()) ready.Raise();
}

// A new day brings new free cards, also to players who look at a result.
void CardController::RenewFreeCards() {
    constexpr double kDaySeconds = 24 * 3600;
    Player().UsedNormalCardCount = 0;
    Player().NormalCardColdTime = Countdown(kDaySeconds);
    const bool isGoldUntouched = cardPanel->IsActive() && !firstOpenCard && currentOpenIndex == 0;
    if (isGoldUntouched && !unanswered) // the blue row comes after all
        SetupByMatchType(matchType);
    else
        Refresh();
}

// ---- the guide to the first card

void CardController::TryGuideOpenCard() {
    if (!Player().guideOpenCard || !Result() || !Result()->win || !cardPanel->IsActive()) return;
    const bool isOneFree = firstOpenCard || IsGoldFree();
    if (!isOneFree) return;
    hasGuided = true;
    GuideManager::StartGuideOpenCard();
    GuideManager::guideOpenCardStage = GuideManager::GUIDE_OPEN_CARD_1;
    GuideManager::GuideRect(row->rect, true);
    GuideManager::SetGuidePop(EFrameType::Up, row->rect, "guide_open_card");
    hint->SetActive(false); // the guide stands there, and says the same
    GAHelper::TutorialLog("fte_19");
}

void CardController::FinishGuideOpenCard() {
    if (!GuideManager::guidingOpenCard) return;
    GuideManager::HideGuide();
    GuideManager::FinishGuideOpenCard();
    hint->SetActive(true);
}

// ---- opening

void CardController::OnClickCard(UICardItemView& card) {
    constexpr int kAnyCard = -1; // under the blue cards, it makes no difference which one is opened
    static constexpr const char* kSteps[] = {"fte_20", "fte_21", "fte_22", "fte_23"};
    if (hasGuided && currentOpenIndex < std::ssize(kSteps)) GAHelper::TutorialLog(kSteps[currentOpenIndex]);
    if (unanswered) return Open(*unanswered->card, unanswered->attempt);
    if (!firstOpenCard) return OnClickGoldCard(card);
    GAHelper::DesignEvent("first_click_card");
    Open(card, {kAnyCard});
}

void CardController::OnClickGoldCard(UICardItemView& card) {
    if (IsGoldFree())
        Open(card, {card.cardIndex});
    else if (!OpenByVideo())
        card.PointAtPrice(); // nobody pays by accident
    else if (RewardVideo::IsReady())
        CardOpening::Watch(Guarded(this, [this, &card] { Open(card, {card.cardIndex, true}); }));
    else
        UIManager::Instance().ShowTip(LocalizeKey::videoNotReady(), true);
    GAHelper::DesignEvent("click_card");
    RewardVideo::ReportClick(EVideoChannel::arena_video);
}

// Each card that is opened changes the price of the others: only the one that the player has seen is paid.
void CardController::OnCostOpenCard(UICardItemView& card, int seen) {
    if (unanswered) return Open(*unanswered->card, unanswered->attempt);
    const MatchRewardCostData* price = Price();
    if (price && price->openCost == seen && CardOpening::CanPay(*price)) Open(card, {card.cardIndex});
}

void CardController::Open(UICardItemView& card, CardOpening::Try attempt) {
    const auto opened = [this, &card](const RewardItem& reward) { // the cards are there as long as this
        unanswered.reset();
        OnOpenCardFinish(card, reward);
    };
    const auto failed = [this, &card, attempt](EErrorCode code) {
        const bool mayBeOpen = code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout ||
                               code == EErrorCode::DeserializeFailed; // on the server
        unanswered.reset();
        if (mayBeOpen) unanswered = Unanswered{&card, attempt};
        FinishGuideOpenCard(); // the player may go on without the card
        ready.Raise();
    };
    CardOpening::Open(attempt, Guarded(this, opened), Guarded(this, failed));
}

void CardController::OnOpenCardFinish(UICardItemView& card, const RewardItem& reward) {
    constexpr double kSecondsUntilGold = 2; // in which the player sees the reward
    constexpr int kHints = 4;               // after so many cards, players know how it goes
    card.DisplayCardItem(reward, false);
    if (hasGuided && currentOpenIndex == 0) NetworkManager::FinishTutorial(ETutorialType::OpenCard);
    FinishGuideOpenCard();
    currentOpenIndex++;
    if (firstOpenCard) {
        for (UICardItemView* other : cards) other->SetInteractable(false);
        goldAt = Clock::GameTime() + kSecondsUntilGold;
    } else if (IsGoldFree()) {
        Player().FirstFreeOpenCard = false;
        for (UICardItemView* other : cards)
            if (other != &card && !other->IsOpen()) other->SetGoldCard(OpenByVideo());
    }
    hintText->SetKey(firstOpenCard ? "continue_to_choose" : GoldHint("continue_to_choose"));
    ShowPrices();
    RefresRemainCountTxt();
    if (currentOpenIndex >= kHints) hint->SetActive(false);
    TellReady();
    Bonus().CheckSyncSkyFallPackage();
}

// ---- after a defeat

static bool HasAllBalls() {
    const EquipDataKeeper& keeper = Equipment();
    for (EBallType type : {EBallType::Weight, EBallType::Speed, EBallType::Size, EBallType::Trail})
        for (const EquipmentData* row : keeper.BallConfigList(type))
            if (!keeper.IsBallOwned(row->id)) return false;
    return true;
}

// Leads to a ball that can be made better or, without any, to new ones in the shop.
void CardController::ShowLosePanel() {
    losePanel->SetActive(true);
    const EquipItem* item = Equipment().GetBallUpgradeItem();
    const auto* row = item ? FindRow<EquipmentData>(item->id) : nullptr;
    ballPart->SetActive(row);
    chestPart->SetActive(!row);
    levelUp->Owner().SetActive(row);
    const bool hasAll = !row && HasAllBalls();
    getEquip->Owner().SetActive(!hasAll);
    if (!row) return advice->SetKey(hasAll ? "result_all_balls" : "result_new_balls");
    const std::string& name = LocalizeKey::Get(row->name);
    ball->SetSprite(GameResManager::GetEquipSprite(row->id));
    ballName->SetText(name);
    advice->SetText(LocalizeKey::Format("result_level_up", name));
}

static void GetStronger(const char* event, const MainLobbyWindowData& where, EMatchType type) {
    NetworkManager::EventLog(LogEventType::BreezeUp, event);
    GAHelper::DesignEvent(event);
    UIManager::Instance().BackToMainPage(ShowOption::Data(where));
    if (type == EMatchType::Tournament) NetworkManager::GetTournamentInfo({}); // the defeat has changed it
}

void CardController::OnEquipLevelup() {
    if (const EquipItem* item = Equipment().GetBallUpgradeItem())
        Equipment().CaCheBall = *item; // the page with balls shows this one
    GetStronger("click_strong_upgrade", {.page = ELobbyPage::Equip}, matchType);
}
void CardController::OnGetEquip() {
    GetStronger("click_strong_buy",
                {.page = ELobbyPage::Shop, .shopWindowData = ShopWindowData{.page = EShopPage::Box}},
                matchType);
}

}
