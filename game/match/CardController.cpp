#include "game/match/CardController.h"

#include "common/records/AccountRecords.h"
#include "common/rules/CardPrice.h"
#include "engine/base/Clock.h"
#include "engine/scene/Layout.h"
#include "game/api/AccountRoutes.h"
#include "game/api/ReportRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/core/service/Module.h"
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
#include "game/match/CardOpening.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(CardController)

namespace {

const std::optional<MatchResultResponse>& Result() {
    return Module<MatchInfoKeeper>::Instance()->matchResult;
}
int FreeCards() { return Player().MaxFreeAwardCount - Player().UsedNormalCardCount; }
int VideoCards() { return Player().MatchAdAwardMaxCount - Player().MatchAdAwardCount; }
EquipQuality ClassInRow() {
    const auto& won = Result()->soloRewardInfo;
    return won ? BestClass(won->cardItems, Module<GameDataHub>::Instance()->GetAllData<EquipmentData>())
               : EquipQuality::D;
}

// All that the row holds: each gold card brings one of them.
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
        card.opened.Connect(this, &CardController::OnClickCard);
        card.bought.Connect(this, &CardController::OnCostOpenCard);
        cards.push_back(&card);
    }
}

void CardController::SetupByMatchType(EMatchType type, const std::string& whyLost) {
    matchType = type;
    unanswered.reset();
    firstOpenCard = wentStraightToGold = hasGuided = false;
    currentOpenIndex = 0;
    goldAt = 0;
    for (Object* hidden : {cardPanel.Get(), losePanel.Get(), friendTip.Get(), contains.Get()})
        hidden->SetActive(false);
    if (!Result()) return;
    const auto& cup = Module<TournamentDataKeeper>::Instance()->tournamentInfo;
    const auto& won = Result()->soloRewardInfo;
    const bool isPaid = type == EMatchType::Solo || type == EMatchType::BigWin;
    const bool isEmpty = Result()->win && isPaid && won && won->cardItems.empty();
    if (!Result()->counts || isEmpty) {
        TellWhyNotCounted();
    } else if (type == EMatchType::FriendChallenge) {
        friendTip->SetActive(true);
        friendTipText->SetKey(Result()->isShort ? "result_gone" : "result_friend");
    } else if (!Result()->win && !whyLost.empty()) {
        friendTip->SetActive(true);
        friendTipText->SetText(whyLost);
    } else if (!Result()->win)
        losePanel->SetActive(type != EMatchType::Tournament || !cup || !cup->canWatchAd ||
                             !RewardVideo::AreThere());
    else if (type == EMatchType::Tournament)
        ShowTournamentRewards();
    else
        ShowRows();
    if (losePanel->IsActiveSelf()) ShowLosePanel();
}

void CardController::TellWhyNotCounted() {
    const bool isShort = Result()->isShort;
    friendTip->SetActive(true);
    switch (matchType) {
    case EMatchType::Tournament:
        friendTipText->SetKey(isShort ? "result_short_cup" : "result_void_cup");
        break;
    case EMatchType::FriendChallenge:
        friendTipText->SetKey(isShort ? "result_short_friend" : "result_void_friend");
        break;
    case EMatchType::BigWin:
        friendTipText->SetKey(isShort ? "result_short_bet" : "result_void_bet");
        break;
    default:
        friendTipText->SetKey(isShort ? "result_short" : "result_void_fee");
    }
    ready.Raise();
}

void CardController::Refresh() {
    if (cardPanel->IsActiveSelf() && matchType != EMatchType::Tournament) RefresRemainCountTxt();
}

// ---- after a win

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

void CardController::ShowRows() {
    cardPanel->SetActive(true);
    hintText->SetKey("tap_to_turn_card");
    const EquipQuality best = ClassInRow();
    holdsGood = best >= EquipQuality::B;
    const auto& won = Result()->soloRewardInfo;
    containsText->SetText(won ? LocalizeKey::Format("card_contains", NamesOf(won->cardItems)) : "");
    containsCrest->SetSprite(GameResManager::GetQualityBackgroundBar(int(best)));
    containsLetter->SetText(GameUtil::GetQualityLetter(int(best)));
    if (matchType == EMatchType::BigWin || FreeCards() <= 0) {
        wentStraightToGold = true;
        ShowGoldCard();
        return TellReady();
    }
    firstOpenCard = true;
    ApplyStyle(*cardPanel, "cards-blue");
    for (std::size_t i = 0; i < cards.size(); i++) {
        cards[i]->Owner().SetActive(true);
        cards[i]->Initialize(int(i));
    }
    RefresRemainCountTxt();
}

const MatchRewardCostData* CardController::Price() const {
    return NextCardPrice(Module<GameDataHub>::Instance()->GetAllData<MatchRewardCostData>(),
                         currentOpenIndex);
}
bool CardController::OpenByVideo() const {
    const MatchRewardCostData* price = Price();
    return price && price->canWatchAd && RewardVideo::AreThere();
}

// What opens a gold card. `byVideo`: where a tap on it does.
const char* CardController::GoldHint(const char* byVideo) const {
    return Player().FirstFreeOpenCard ? "card_one_free" : OpenByVideo() ? byVideo : "card_tap_price";
}

void CardController::ShowGoldCard() {
    goldAt = 0;
    firstOpenCard = false;
    ApplyStyle(*cardPanel, "cards-gold");
    contains->SetActive(true);
    containsCrest->Owner().SetActive(holdsGood);
    for (std::size_t i = 0; i < cards.size(); i++) {
        cards[i]->Owner().SetActive(true);
        cards[i]->Initialize(int(i));
        cards[i]->SetGoldCard(OpenByVideo() && !Player().FirstFreeOpenCard);
    }
    hintText->SetKey(GoldHint("tap_to_turn_card"));
    ShowPrices();
    RefresRemainCountTxt();
    if (OpenByVideo()) RewardVideo::Offer(EVideoChannel::arena_video);
}

// On all that are closed.
void CardController::ShowPrices() {
    const bool hasPrice = !firstOpenCard && !Player().FirstFreeOpenCard;
    const MatchRewardCostData* price = hasPrice ? Price() : nullptr;
    for (UICardItemView* card : cards)
        if (!card->IsOpen()) card->SetOpenMethod(price);
}

void CardController::RefresRemainCountTxt() {
    const bool isLimited = Player().IsAdCountLimit && OpenByVideo(),
               isOver = !firstOpenCard && isLimited && VideoCards() <= 0;
    over->SetText(isOver ? LocalizeKey::Get(FreeCards() > 0 ? "card_ad_count_over" : "card_count_over") : "");
    row->SetActive(!isOver);
    hint->SetActive(!isOver);
    plate->SetActive(!isOver && (firstOpenCard || isLimited));
    if (!firstOpenCard)
        count->SetText(LocalizeKey::Format("left_card_ad_count", std::max(VideoCards(), 0)));
    else if (Module<PerttyManager>::Instance()->IsSubscription()) // one of them is theirs
        count->SetText(LocalizeKey::Format(
            "free_flops_time", Concat(std::max(FreeCards() - 1, 0), "<color=#48F138>+1</color>")));
    else
        count->SetText(LocalizeKey::Format("free_flops_time", std::max(FreeCards(), 0)));
}

// Nobody leaves a free card behind.
void CardController::TellReady() {
    const bool isOneFree = (firstOpenCard && currentOpenIndex == 0) || Player().FirstFreeOpenCard;
    if (!isOneFree || !row->IsActive()) ready.Raise();
}

void CardController::OnUpdate() {
    if (goldAt > 0 && Clock::GameTime() >= goldAt) {
        ShowGoldCard();
        TellReady();
    }
    if (matchType != EMatchType::Solo || !Result() || !Result()->win) return;
    if (!Player().NormalCardColdTime.IsOver()) return;
    constexpr double kDay = 24 * 3600;
    Player().UsedNormalCardCount = 0;
    Player().NormalCardColdTime = Countdown(kDay);
    if (wentStraightToGold && currentOpenIndex == 0)
        SetupByMatchType(matchType);
    else
        Refresh();
}

// ---- the guide to the first card

void CardController::TryGuideOpenCard() {
    if (!Player().guideOpenCard || !Result() || !Result()->win || !cardPanel->IsActive()) return;
    if (!firstOpenCard && !Player().FirstFreeOpenCard) return; // nobody is led to a price
    hasGuided = true;
    GuideManager::StartGuideOpenCard();
    GuideManager::guideOpenCardStage = GuideManager::GUIDE_OPEN_CARD_1;
    GuideManager::GuideRect(row->rect, true);
    GuideManager::SetGuidePop(EFrameType::Up, row->rect, "guide_open_card");
    hint->SetActive(false); // the guide says it, and stands there
    GAHelper::TutorialLog("fte_19");
}

void CardController::FinishGuideOpenCard() {
    if (!GuideManager::guidingOpenCard) return;
    GuideManager::HideGuide();
    GuideManager::FinishGuideOpenCard();
    hint->SetActive(true);
}

// ---- opening

void CardController::Open(UICardItemView& card, const CardOpening::Try& attempt) {
    const auto opened = [this, &card](const RewardItem& reward) {
        unanswered.reset();
        OnOpenCardFinish(card, reward);
    };
    const auto failed = [this, &card, attempt](EErrorCode code) {
        // It may be open on the server.
        const bool isUnclear = code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout ||
                               code == EErrorCode::DeserializeFailed;
        unanswered = isUnclear ? std::optional(Unanswered{&card, attempt}) : std::nullopt;
        FinishGuideOpenCard(); // the player may go on without it
        ready.Raise();
    };
    CardOpening::Open(attempt, Guarded(this, opened), Guarded(this, failed));
}

void CardController::OnClickCard(UICardItemView& card) {
    constexpr int kAnyCard = -1;
    static constexpr const char* kSteps[] = {"fte_20", "fte_21", "fte_22", "fte_23"};
    if (hasGuided && currentOpenIndex < std::ssize(kSteps)) GAHelper::TutorialLog(kSteps[currentOpenIndex]);
    if (unanswered) return Open(*unanswered->card, unanswered->attempt);
    if (firstOpenCard) {
        GAHelper::DesignEvent("first_click_card");
        return Open(card, {kAnyCard});
    }
    if (Player().FirstFreeOpenCard)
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

// Each card that is opened changes the price of the others.
void CardController::OnCostOpenCard(UICardItemView& card, int seen) {
    if (unanswered) return Open(*unanswered->card, unanswered->attempt);
    const MatchRewardCostData* price = Price();
    if (price && price->openCost == seen && CardOpening::CanPay(*price)) Open(card, {card.cardIndex});
}

void CardController::OnOpenCardFinish(UICardItemView& card, const RewardItem& reward) {
    constexpr double kSeen = 2;
    constexpr int kHints = 4;
    card.DisplayCardItem(reward, false);
    if (hasGuided && currentOpenIndex == 0) NetworkManager::FinishTutorial(ETutorialType::OpenCard);
    FinishGuideOpenCard();
    currentOpenIndex++;
    if (firstOpenCard) {
        for (UICardItemView* other : cards) other->SetInteractable(false);
        goldAt = Clock::GameTime() + kSeen;
    } else if (std::exchange(Player().FirstFreeOpenCard, false)) {
        for (UICardItemView* other : cards)
            if (other != &card && !other->IsOpen()) other->SetGoldCard(OpenByVideo());
    }
    hintText->SetKey(firstOpenCard ? "continue_to_choose" : GoldHint("continue_to_choose"));
    ShowPrices();
    RefresRemainCountTxt();
    if (currentOpenIndex >= kHints) hint->SetActive(false);
    TellReady();
    Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
}

// ---- after a defeat

static bool HasAllBalls() {
    const EquipDataKeeper& keeper = *Module<EquipDataKeeper>::Instance();
    return std::ranges::all_of(
        std::array{EBallType::Weight, EBallType::Speed, EBallType::Size, EBallType::Trail},
        [&](EBallType type) {
            return std::ranges::all_of(keeper.BallConfigList(type),
                                       [&](const EquipmentData* row) { return keeper.IsBallOwned(row->id); });
        });
}

void CardController::ShowLosePanel() {
    const EquipItem* item = Module<EquipDataKeeper>::Instance()->GetBallUpgradeItem();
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

namespace {
void GetStronger(const char* event, const MainLobbyWindowData& where, EMatchType type) {
    NetworkManager::EventLog(LogEventType::BreezeUp, event);
    GAHelper::DesignEvent(event);
    UIManager::Instance().BackToMainPage(ShowOption::Data(where));
    if (type == EMatchType::Tournament) NetworkManager::GetTournamentInfo({});
}
}

void CardController::OnEquipLevelup() {
    if (const EquipItem* item = Module<EquipDataKeeper>::Instance()->GetBallUpgradeItem())
        Module<EquipDataKeeper>::Instance()->CaCheBall = *item;
    GetStronger("click_strong_upgrade", {.page = ELobbyPage::Equip}, matchType);
}
void CardController::OnGetEquip() {
    GetStronger("click_strong_buy",
                {.page = ELobbyPage::Shop, .shopWindowData = ShopWindowData{.page = EShopPage::Box}},
                matchType);
}

}
