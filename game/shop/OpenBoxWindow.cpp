// Opens a chest whose contents the player has already been given: a tap for each, then all of them together.
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/ScrollView.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GAHelper.h"
#include "game/shop/ChestAnimationControl.h"
#include "game/shop/ChestSale.h"
#include "game/shop/RewardFacts.h"
#include "game/ui/cells/ClosedChest.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

namespace {

// Where the chest stands: closed, and open below its rewards.
struct Place {
    float y, scale;
};
constexpr Place kClosed{-160, 1.17f}, kOpen{-470, 1};
constexpr float kCardSeconds = 0.35f, kCardScale = 1.95f, kLandSeconds = 0.3f, kLandPause = 0.05f;
constexpr double kOpensAtLatest = 2; // whatever its chest does

}

class OpenBoxWindow final : public WindowBase, public ClosedChest {
public:
    static constexpr EWindow kBehind = EWindow::Shop;
    static constexpr bool kShowsGains = true;
    static OpenBoxWindowData Sample();

    void OnCreate() override;
    std::any Unseen() const override { return stage == Stage::Summary ? std::any() : chest; }
    // Until all has been seen, the key goes on like a tap.
    bool MayLeave() const override { return stage != Stage::Summary || WindowBase::MayLeave(); }
    void OnBack() override { stage == Stage::Summary ? Close() : OnClickOpen(); }
    std::int64_t Holds(ERewardItemType money) const override;

private:
    enum class Stage { Closed, Opening, Revealing, Summary };

    void OnEnterBegin(const std::any& data) override;
    void OnLeaveBegin() override {
        if (chest.isTutorialOpen) GAHelper::TutorialLog("fte_31");
        opening.Stop();
        if (chestAnimationControl) chestAnimationControl->WaitOpen({});
        gotShopInfo.Reset();
        See(chest.rewardList.size()); // whether they were or not
    }
    void OnLeaveEnd() override {
        ShowNextUnseen();
        SignalMgr::Raise<EGameEvent::OnCloseOpenBox>();
    }

    void Setup();
    void See(std::size_t count) { // purses count the money among these
        curOpenIndex = count;
        RaiseMoneyChanged();
    }
    const ShopData* Sold() const { return chest.shopId ? FindRow<ShopData>(chest.shopId) : nullptr; }
    void RefreshView() { sale->Show(Sold()); }
    void MoveChest(const Place& place, float seconds);

    void OnClickOpen();
    void Open();
    Task OpenAnyway();
    void Reveal();
    void DisplayRewardItem(const RewardItem& reward);
    void DisplayAllReward();
    void OnBought(const BoughtChest& bought);

    Part<Button> openBtn{this, "tap", &OpenBoxWindow::OnClickOpen};
    Part<> boxTrans{this, "boxTrans"}, boxPlace{this, "boxTrans/chest"}, light{this, "light"},
        remaining{this, "remaining"}, display{this, "display"}, all{this, "all"}, lowered{this, "lowered"},
        cells{this, "cells"}, again{this, "again"}, close{this, "close"};
    Part<Text> left{this, "left"}, hint{this, "hint"};
    Part<Image> shine{this, "shine"}, beams{this, "beams"};
    Part<EquipItemView> displayItemView{this, "display/item"};
    Part<RewardFacts> facts{this, "facts"};
    Part<ScrollView> items{this, "items"};
    Part<ChestSale> sale{this, "again"};

    OpenBoxWindowData chest;
    Handle<ChestAnimationControl> chestAnimationControl;
    Stage stage{};
    std::size_t curOpenIndex = 0; // how many have been seen
    TaskHandle opening;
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
    ShopState::openedChest = true;
    if (const auto* given = OpenedWith<OpenBoxWindowData>(data)) chest = *given;
    sale->endsTutorial = chest.isTutorialOpen;
    Setup();
    if (chest.isTutorialOpen) GAHelper::TutorialLog("fte_30");
    gotShopInfo = SignalMgr::Subscribe<EGameEvent::OnGetShopInfo>(this, &OpenBoxWindow::RefreshView);
}

std::int64_t OpenBoxWindow::Holds(ERewardItemType money) const {
    std::int64_t sum = 0;
    for (std::size_t i = curOpenIndex; i < chest.rewardList.size(); i++)
        if (chest.rewardList[i].type == money) sum += chest.rewardList[i].num;
    return sum;
}

void OpenBoxWindow::OnBought(const BoughtChest& bought) {
    if (!UIManager::Instance().GetPopupWindow(WindowId())) return ChestSale::Open(bought); // left meanwhile
    chest.rewardList = bought.rewards;
    Setup();
}

// ---- the chest

void OpenBoxWindow::Setup() {
    stage = Stage::Closed;
    See(0);
    opening.Stop();
    for (const Part<>* part : {&display, &all, &light}) (*part)->SetActive(false);
    openBtn->Owner().SetActive(true);
    remaining->SetActive(true);
    left->SetText(std::to_string(chest.rewardList.size()));
    hint->Owner().SetActive(true);
    hint->SetKey("tap_to_open");
    MoveChest(kClosed, 0);
    RefreshView();
    const auto* box = FindRow<BoxData>(Sold() ? Sold()->itemId : chest.boxId);
    chestAnimationControl = box ? ChestAnimationControl::Make(*box, *boxPlace) : nullptr;
    if (!chestAnimationControl) return DisplayAllReward(); // nothing to tap on
    chestAnimationControl->ShowChest();
}

void OpenBoxWindow::MoveChest(const Place& place, float seconds) {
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
    if (stage == Stage::Closed) return Open();
    if (stage != Stage::Revealing) return; // it is about to open
    if (curOpenIndex >= chest.rewardList.size()) return DisplayAllReward();
    if (chestAnimationControl) chestAnimationControl->ContinueOpen();
    Reveal();
}

void OpenBoxWindow::Open() {
    stage = Stage::Opening;
    hint->Owner().SetActive(false);
    if (!chestAnimationControl) return Reveal();
    chestAnimationControl->OpenChest();
    if (!chestAnimationControl->needWaitOpenEvent) return Reveal();
    chestAnimationControl->WaitOpen(Guarded(this, &OpenBoxWindow::Reveal));
    opening = StartTask(*this, OpenAnyway());
}

Task OpenBoxWindow::OpenAnyway() {
    co_await Seconds(kOpensAtLatest);
    Reveal();
}

// ---- what was in it

void OpenBoxWindow::Reveal() {
    if (stage == Stage::Opening) {
        opening.Stop();
        if (chestAnimationControl) chestAnimationControl->WaitOpen({});
        stage = Stage::Revealing;
        light->SetActive(true);
        MoveChest(kOpen, kCardSeconds);
    }
    if (chest.rewardList.empty()) return DisplayAllReward();
    See(curOpenIndex + 1);
    DisplayRewardItem(chest.rewardList[curOpenIndex - 1]);
    left->SetText(std::to_string(chest.rewardList.size() - curOpenIndex));
    hint->Owner().SetActive(true);
    hint->SetKey(curOpenIndex < chest.rewardList.size() ? "tap_for_next" : "tap_for_all");
}

// It flies out of the chest and grows; then what is to be known about it.
void OpenBoxWindow::DisplayRewardItem(const RewardItem& reward) {
    display->SetActive(true);
    displayItemView->SetNewRewardItem(reward);
    Object& card = displayItemView->Owner();
    Tween::KillAll(card, true);
    constexpr float kHome = 380, kFrom = 0.15f;
    card.rect->SetAnchoredPosition({0, kOpen.y + 60});
    card.SetLocalScale({kFrom, kFrom, 1});
    Tween::Anchored(*card.rect, {0, kHome}, kCardSeconds).SetEase(Ease::OutBack);
    Tween::Scale(card, {kCardScale, kCardScale, 1}, kCardSeconds).SetEase(Ease::OutBack);

    const Color colour = ClassColour(reward);
    for (auto [picture, alpha] : {std::pair(shine.Get(), 0.9f), {beams.Get(), 0.55f}}) {
        Tween::KillAll(*picture);
        picture->color = {colour.r, colour.g, colour.b, 0};
        Tween::Fade(*picture, alpha, kCardSeconds).SetDelay(kCardSeconds / 2);
    }
    facts->Show(reward, kCardSeconds);
}

void OpenBoxWindow::DisplayAllReward() {
    stage = Stage::Summary;
    See(chest.rewardList.size());
    for (const Part<>* part : {&display, &remaining, &light}) (*part)->SetActive(false);
    openBtn->Owner().SetActive(false);
    hint->Owner().SetActive(false);
    all->SetActive(true);
    items->SetPosition({0, 1});
    DestroyChildren(*cells);
    float delay = kCardSeconds / 2;
    for (const RewardItem& reward : chest.rewardList) {
        Object& cell = *Instantiate("Cell/EquipItem", cells.Get());
        cell.Need<EquipItemView>().SetNewRewardItem(reward);
        cell.SetLocalScale({0, 0, 1});
        Tween::Scale(cell, {1, 1, 1}, kLandSeconds).SetDelay(delay).SetEase(Ease::OutBack);
        delay += kLandPause;
    }
    items->Content()->Rebuild();
    const float room = items->Owner().rect->Size().y - items->Content()->Size().y;
    const float top = -std::max(0.f, room / 3); // few would leave most of the screen empty
    lowered->rect->SetAnchoredPosition({0, top});
    constexpr float kAbove = 230;
    MoveChest({lowered->rect->Size().y / 2 + top - kAbove, 0.5f}, kCardSeconds);
    for (const Part<>* part : {&again, &close}) { // not under the tap that led here
        CanvasGroup& group = CanvasGroup::Of(**part);
        Tween::KillAll(group);
        group.alpha = 0;
        group.blocksTouches = false;
        Tween::Fade(group, 1, 0.2f).SetDelay(kCardSeconds).OnComplete([&group] {
            group.blocksTouches = true;
        });
    }
}

}
