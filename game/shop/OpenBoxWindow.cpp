// The popup in which a player opens a chest. The first tap opens it, each further tap shows one reward, and
// the last one shows all of them together, with a button to buy another chest. The rewards are in the
// player's account from the beginning, so nothing is lost when the popup is left early.
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/ScrollView.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GAHelper.h"
#include "game/shop/ChestAnimationControl.h"
#include "game/shop/ChestSale.h"
#include "game/shop/RewardFacts.h"
#include "game/ui/cells/ClosedChest.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

namespace {

struct ChestPlace {
    float y, scale;
};
constexpr ChestPlace kPlaceWhenClosed{-160, 1.17f};
constexpr ChestPlace kPlaceWhenOpen{-470, 1}; // below the reward that is shown

constexpr float kRevealSeconds = 0.35f;      // for a reward to fly out of the chest
constexpr double kLongestOpeningSeconds = 2; // then the first reward comes, even if the animation hangs

}

class OpenBoxWindow final : public WindowBase, public ClosedChest {
public:
    static constexpr EWindow kBehind = EWindow::Shop;
    static constexpr bool kShowsGains = true;
    static OpenBoxWindowData Sample();

    void OnCreate() override;
    // If the popup is taken away before the summary, it opens with the same chest again.
    std::any Unseen() const override { return stage == Stage::Summary ? std::any() : chest; }
    // Before the summary there is no button to close it, but the back key works: see OnBack.
    bool MayLeave() const override { return stage != Stage::Summary || WindowBase::MayLeave(); }
    void OnBack() override;
    std::int64_t Holds(ERewardItemType money) const override;

private:
    enum class Stage {
        Closed,    // the chest waits for the first tap
        Opening,   // its animation runs
        Revealing, // each tap shows the next reward
        Summary,   // all rewards are shown together
    };

    void OnEnterBegin(const std::any& data) override;
    void OnLeaveBegin() override;
    void OnLeaveEnd() override;

    void ShowClosedChest();
    void MoveChest(const ChestPlace& place, float seconds);
    const ShopData* FindOffer() const { return chest.shopId ? FindRow<ShopData>(chest.shopId) : nullptr; }
    void RefreshView() { sale->Show(FindOffer()); }

    void OnClickOpen();
    void OpenChest();
    Task OpenAfterLongestWait();
    void StopWaitingForChest();
    void OnChestOpen();

    void RevealNext();
    void LetCardFade();
    void DisplayRewardItem(const RewardItem& reward);
    void SetSeenCount(std::size_t count);

    void DisplayAllReward();
    void FillSummary();
    void PlaceSummary();
    void FadeInButtons();
    void OnBought(const BoughtChest& bought);

    Part<Button> openBtn{this, "tap", &OpenBoxWindow::OnClickOpen};
    Part<> boxTrans{this, "boxTrans"}, boxPlace{this, "boxTrans/chest"}, light{this, "light"};
    Part<> remaining{this, "remaining"}; // how many rewards are still in the chest
    Part<Text> left{this, "left"}, hint{this, "hint"};

    Part<> display{this, "display"}; // the reward that was revealed last
    Part<EquipItemView> displayItemView{this, "display/item"};
    Part<Image> shine{this, "shine"}, beams{this, "beams"};
    Part<RewardFacts> facts{this, "facts"};

    Part<> all{this, "all"}, lowered{this, "lowered"}, cells{this, "cells"}; // the summary
    Part<ScrollView> items{this, "items"};
    Part<> again{this, "again"}, close{this, "close"};
    Part<ChestSale> sale{this, "again"};

    OpenBoxWindowData chest;
    Handle<ChestAnimationControl> chestAnimationControl; // null when the chest has no pictures
    Stage stage{};
    std::size_t seenCount = 0; // the first so many of the chest's rewards have been seen
    TaskHandle longestWait;
    Connection gotShopInfo;
};
REGISTER_WINDOW(OpenBox, OpenBoxWindow, Popup, "OpenBox", "开宝箱界面")

OpenBoxWindowData OpenBoxWindow::Sample() {
    constexpr int kSummitChest = 20;
    const auto ball = [](int id, int number) {
        return RewardItem{.type = ERewardItemType::Equip,
                          .itemId = id,
                          .num = number,
                          .equipItem = EquipItem{.uuid = "new", .id = id, .level = 1, .remainDuration = -1}};
    };
    return {.rewardList = {{.type = ERewardItemType::Coin, .num = 3800},
                           ball(17, 1),
                           ball(11, 2),
                           ball(9, 1),
                           {.type = ERewardItemType::Fragment, .itemId = 12, .num = 8},
                           {.type = ERewardItemType::Fragment, .itemId = 5, .num = 14},
                           ball(36, 1),
                           {.type = ERewardItemType::Material, .itemId = 2, .num = 3},
                           ball(5, 1),
                           {.type = ERewardItemType::Cash, .num = 60}},
            .shopId = kSummitChest};
}

void OpenBoxWindow::OnCreate() {
    sale->place = ChestSale::Place::Opening;
    sale->bought.Connect(this, &OpenBoxWindow::OnBought);
    sale->refused.Connect(this, [this] { Close(); });
}

void OpenBoxWindow::OnEnterBegin(const std::any& data) {
    shopState.openedChest = true;
    if (const auto* given = OpenedWith<OpenBoxWindowData>(data)) chest = *given;
    sale->endsTutorial = chest.isTutorialOpen;
    ShowClosedChest();
    if (chest.isTutorialOpen) GAHelper::TutorialLog("fte_30");
    gotShopInfo = SignalMgr::Subscribe<EGameEvent::OnGetShopInfo>(this, &OpenBoxWindow::RefreshView);
}

// Until all rewards have been seen, the back key does the same as a tap.
void OpenBoxWindow::OnBack() {
    if (stage == Stage::Summary)
        Close();
    else
        OnClickOpen();
}

void OpenBoxWindow::OnLeaveBegin() {
    if (chest.isTutorialOpen) GAHelper::TutorialLog("fte_31");
    StopWaitingForChest();
    gotShopInfo.Reset();
    SetSeenCount(chest.rewardList.size()); // from now on purses count all the money
}

void OpenBoxWindow::OnLeaveEnd() {
    ShowNextQueued(); // the next window that waits, such as another chest
    SignalMgr::Raise<EGameEvent::OnCloseOpenBox>();
}

// ---- money: purses leave out what the player hasn't seen yet

void OpenBoxWindow::SetSeenCount(std::size_t count) {
    seenCount = count;
    RaiseMoneyChanged();
}

std::int64_t OpenBoxWindow::Holds(ERewardItemType money) const {
    std::int64_t sum = 0;
    for (std::size_t i = seenCount; i < chest.rewardList.size(); i++)
        if (chest.rewardList[i].type == money) sum += chest.rewardList[i].num;
    return sum;
}

// ---- the chest

void OpenBoxWindow::ShowClosedChest() {
    stage = Stage::Closed;
    SetSeenCount(0);
    StopWaitingForChest();
    for (const Part<>* part : {&display, &all, &light}) (*part)->SetActive(false);
    openBtn->Owner().SetActive(true);
    remaining->SetActive(true);
    left->SetText(std::to_string(chest.rewardList.size()));
    hint->Owner().SetActive(true);
    hint->SetKey("tap_to_open");
    MoveChest(kPlaceWhenClosed, 0);
    RefreshView();

    const ShopData* offer = FindOffer();
    const auto* box = FindRow<BoxData>(offer ? offer->itemId : chest.boxId);
    chestAnimationControl = box ? ChestAnimationControl::Make(*box, *boxPlace) : nullptr;
    if (!chestAnimationControl) return DisplayAllReward(); // there is no chest to tap on
    chestAnimationControl->ShowChest();
}

void OpenBoxWindow::MoveChest(const ChestPlace& place, float seconds) {
    Tween::KillAll(*boxTrans);
    if (seconds <= 0) {
        boxTrans->rect->SetAnchoredPosition({0, place.y});
        boxTrans->SetLocalScale({place.scale, place.scale, 1});
        return;
    }
    Tween::Anchored(*boxTrans->rect, {0, place.y}, seconds).SetEase(Ease::InOutCubic);
    Tween::Scale(*boxTrans, {place.scale, place.scale, 1}, seconds).SetEase(Ease::InOutCubic);
}

void OpenBoxWindow::OnClickOpen() {
    AudioManager::Instance().PlayEffect(AudioEnum::click);
    if (stage == Stage::Closed) return OpenChest();
    if (stage != Stage::Revealing) return; // the first reward comes by itself
    if (seenCount >= chest.rewardList.size()) return DisplayAllReward();
    if (chestAnimationControl) chestAnimationControl->ContinueOpen();
    RevealNext();
}

void OpenBoxWindow::OpenChest() {
    stage = Stage::Opening;
    hint->Owner().SetActive(false);
    if (!chestAnimationControl) return OnChestOpen();
    chestAnimationControl->OpenChest();
    if (!chestAnimationControl->needWaitOpenEvent) return OnChestOpen();
    chestAnimationControl->WaitOpen(Guarded(this, &OpenBoxWindow::OnChestOpen));
    longestWait = StartTask(*this, OpenAfterLongestWait());
}

Task OpenBoxWindow::OpenAfterLongestWait() {
    co_await Seconds(kLongestOpeningSeconds);
    OnChestOpen();
}

void OpenBoxWindow::StopWaitingForChest() {
    longestWait.Stop();
    if (chestAnimationControl) chestAnimationControl->WaitOpen({});
}

void OpenBoxWindow::OnChestOpen() {
    StopWaitingForChest();
    stage = Stage::Revealing;
    light->SetActive(true);
    MoveChest(kPlaceWhenOpen, kRevealSeconds);
    if (chest.rewardList.empty()) return DisplayAllReward();
    RevealNext();
}

// ---- one reward after the other

// Only called while there is a next one.
void OpenBoxWindow::RevealNext() {
    LetCardFade();
    const RewardItem& next = chest.rewardList[seenCount];
    SetSeenCount(seenCount + 1);
    DisplayRewardItem(next);
    const std::size_t leftCount = chest.rewardList.size() - seenCount;
    left->SetText(std::to_string(leftCount));
    hint->Owner().SetActive(true);
    hint->SetKey(leftCount > 0 ? "tap_for_next" : "tap_for_all");
}

// The card that is shown, if any, stays in sight for a moment behind what takes its place.
void OpenBoxWindow::LetCardFade() {
    constexpr float kSeconds = 0.2f;
    if (!display->IsActive()) return;
    const Object& card = displayItemView->Owner();
    Object& copy = NeedNew("Cell/EquipItem", *display->Parent());
    copy.SetSiblingIndex(display->SiblingIndex());
    copy.Need<EquipItemView>().SetNewRewardItem(chest.rewardList[seenCount - 1]);
    copy.rect->SetAnchoredPosition(card.rect->AnchoredPosition());
    copy.SetLocalScale(card.LocalScale());
    CanvasGroup& group = CanvasGroup::Of(copy);
    group.blocksTouches = false;
    Tween::Fade(group, 0, kSeconds).OnComplete([&copy] { engine::Destroy(copy); });
}

// The reward flies out of the chest and grows. Then its facts appear below it.
void OpenBoxWindow::DisplayRewardItem(const RewardItem& reward) {
    constexpr float kStartY = kPlaceWhenOpen.y + 60, kStartScale = 0.15f;
    constexpr float kEndY = 380, kEndScale = 1.95f;
    display->SetActive(true);
    displayItemView->SetNewRewardItem(reward);
    Object& card = displayItemView->Owner();
    Tween::KillAll(card, true);
    card.rect->SetAnchoredPosition({0, kStartY});
    card.SetLocalScale({kStartScale, kStartScale, 1});
    Tween::Anchored(*card.rect, {0, kEndY}, kRevealSeconds).SetEase(Ease::OutBack);
    Tween::Scale(card, {kEndScale, kEndScale, 1}, kRevealSeconds).SetEase(Ease::OutBack);

    const Color colour = ClassColour(reward);
    const auto fadeIn = [&colour](Image& picture, float alpha) {
        Tween::KillAll(picture);
        picture.color = {colour.r, colour.g, colour.b, 0};
        Tween::Fade(picture, alpha, kRevealSeconds).SetDelay(kRevealSeconds / 2);
    };
    fadeIn(*shine, 0.9f);
    fadeIn(*beams, 0.55f);
    facts->Show(reward, kRevealSeconds);
}

// ---- all rewards together

void OpenBoxWindow::DisplayAllReward() {
    LetCardFade();
    stage = Stage::Summary;
    SetSeenCount(chest.rewardList.size());
    for (const Part<>* part : {&display, &remaining, &light}) (*part)->SetActive(false);
    openBtn->Owner().SetActive(false);
    hint->Owner().SetActive(false);
    all->SetActive(true);
    FillSummary();
    PlaceSummary();
    FadeInButtons();
}

// The rewards pop up one after the other.
void OpenBoxWindow::FillSummary() {
    constexpr float kGrowSeconds = 0.3f, kSecondsBetweenCells = 0.05f;
    items->SetPosition({0, 1}); // to the top
    DestroyChildren(*cells);
    float delay = kRevealSeconds / 2;
    for (const RewardItem& reward : chest.rewardList) {
        Object& cell = NeedNew("Cell/EquipItem", *cells);
        cell.Need<EquipItemView>().SetNewRewardItem(reward);
        cell.SetLocalScale({0, 0, 1});
        Tween::Scale(cell, {1, 1, 1}, kGrowSeconds).SetDelay(delay).SetEase(Ease::OutBack);
        delay += kSecondsBetweenCells;
    }
    items->Content()->Rebuild();
}

// The fewer rewards there are, the lower they stand, or most of the screen would be empty below them. The
// chest shrinks, and moves above them.
void OpenBoxWindow::PlaceSummary() {
    constexpr float kChestBelowTop = 230, kChestScale = 0.5f;
    const float emptyHeight = items->Owner().rect->Size().y - items->Content()->Size().y;
    const float y = -std::max(0.f, emptyHeight / 3);
    lowered->rect->SetAnchoredPosition({0, y});
    MoveChest({lowered->rect->Size().y / 2 + y - kChestBelowTop, kChestScale}, kRevealSeconds);
}

// At first the buttons take no touches, so that one tap too many on the chest doesn't press them.
void OpenBoxWindow::FadeInButtons() {
    for (const Part<>* part : {&again, &close}) {
        CanvasGroup& group = CanvasGroup::Of(**part);
        Tween::KillAll(group);
        group.alpha = 0;
        group.blocksTouches = false;
        Tween::Fade(group, 1, 0.2f).SetDelay(kRevealSeconds).OnComplete([&group] {
            group.blocksTouches = true; // the tween ends with its group, so the group is still there
        });
    }
}

// The player has bought another chest with the button in the summary.
void OpenBoxWindow::OnBought(const BoughtChest& bought) {
    const bool hasLeft = !UIManager::Instance().GetPopupWindow(WindowId());
    if (hasLeft) return ChestSale::Open(bought);
    chest.rewardList = bought.rewards;
    ShowClosedChest();
}

}
