// The treasure that is open now. Some days it is a board of chests, of which the player opens one after
// another for cash; on others a ring of prizes, of which each draw brings one or ten.
#include "engine/base/Clock.h"
#include "engine/canvas/Taps.h"
#include "engine/render/Texture.h"
#include "engine/scene/Layout.h"
#include "game/api/ActivityRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/DownloadImage.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/ActivityManager.h"
#include "game/events/FindTreasureView.h"
#include "game/events/TreasureBoard.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

using namespace engine;

namespace game {

namespace {

const char* TitleOf(EActivityType type) {
    switch (type) {
    case EActivityType::FindTreasure:
        return "treasure_hunt";
    case EActivityType::GhostTreasure:
        return "treasure_ghost";
    default:
        return "treasure_lucky";
    }
}

}

class ActivityWnd final : public WindowBase {
public:
    static void FillSample();

    void OnCreate() override {
        board->itemCall = [this](int chest) { OnGetAward(chest); };
        board->refreshCall = [this](int cost) { OnItemRefresh(cost); };
        ring->draw = [this](int count) { OnGetAward(count); };
    }
    void OnUpdate() override { close->SetInteractable(!IsDrawing()); }

private:
    static bool IsDrawing() { return Treasures().IsFindAwardAnim; } // the ring shows what a draw has brought

    void OnEnterBegin(const std::any&) override {
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::ActivityRefresh>(this, &ActivityWnd::OnChanged);
        subscriptions.Add<EGameEvent::ChangeLanguage>(this, &ActivityWnd::RefreshView);
        SignalMgr::Raise<EGameEvent::HideBottom>();
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        RefreshView();
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        EndOpening();
        SignalMgr::Raise<EGameEvent::ShowBottom>();
    }

    // The prize that the player is just winning is shown first; its end raises the signal again.
    void OnChanged() {
        if (opening || IsDrawing()) return;
        const EActivityType before = shown;
        RefreshView();
        if (shown != before) changedAt = Clock::RealTime();
    }
    void RefreshView() {
        const ActivityData* current = Treasures().CurrentActivityData();
        if (!current) return Close();
        shown = current->type;
        ApplyStyle(Owner(), current->type == EActivityType::GhostTreasure ? "dress-ghost" : "dress-usual");
        title->SetKey(TitleOf(current->type));
        title->Owner().SetActive(true);
        imgTitle->Owner().SetActive(false);
        const bool isHunt = current->type == EActivityType::FindTreasure;
        board->Owner().SetActive(!isHunt);
        ring->Owner().SetActive(isHunt);
        boardEnds->Owner().SetActive(!isHunt);
        boardEnds->CountDown(Treasures().LeftTime);
        if (!isHunt) return board->RefreshView();
        ring->PlayAwardEnd(); // of a draw that is still being shown
        ring->RefreshView();
        if (!current->icon.empty()) DownloadTitle(current->icon);
    }

    // The server may have a picture for the title. It takes the place of the words.
    void DownloadTitle(const std::string& address) {
        DownloadImage(address, [isOpen = ThisOpening(), this, address](ImageData picture) {
            const ActivityData* current = Treasures().CurrentActivityData();
            if (!isOpen() || !current || current->icon != address || picture.IsEmpty()) return;
            imgTitle->SetTexture(std::make_shared<Texture>(std::move(picture)));
            imgTitle->Owner().SetActive(true);
            title->Owner().SetActive(false);
        });
    }

    // What the player can pay for now, or null. When another treasure has just taken the place of the last
    // one, a tap may still be meant for that.
    const ActivityData* Payable() const {
        return !opening && Taps::IsNoticed(changedAt) ? Treasures().CurrentActivityData() : nullptr;
    }

    // `id`: the place of a chest, or how many prizes of the ring. At most one of the two treasures is there.
    void OnGetAward(int id) {
        if (!Payable()) return;
        if (Treasures().luckyData)
            OpenChest(*Treasures().luckyData, id);
        else if (Treasures().findData)
            DrawFromRing(*Treasures().findData, id);
    }

    // ---- the board

    void OpenChest(const LuckyTreasureRefreshData& data, int chest) {
        place = chest;
        auto send = [type = data.type, chest, cost = data.lotteryCost](auto reply) {
            return NetworkManager::LuckTreasureRewardRequest(type, chest, cost, reply);
        };
        Request(send, &ActivityWnd::OnOpened);
    }
    void OnOpened(const std::optional<ActivityRewardResponse>& reply) {
        if (!reply) return RefreshView();
        opening = reply->items;
        StartTask(*this, ShowOpened()); // it ends with the window, which is switched off then
    }
    Task ShowOpened() {
        co_await board->Open(place);
        EndOpening();
    }
    // Shows the prize, once the chest is open or the window leaves.
    void EndOpening() {
        if (!opening) return;
        const std::vector<RewardItem> prizes = std::move(*opening);
        opening.reset();
        UIManager::Instance().ShowReward(prizes, {});
        TellOfTreasurePrize();
    }

    // The player buys a new board, with all chests closed.
    void OnItemRefresh(int cost) {
        const ActivityData* current = Payable();
        if (!current) return;
        auto send = [type = current->type, cost](auto reply) {
            return NetworkManager::ActivityRefreshRequest({type}, cost, reply);
        };
        Request(send, &ActivityWnd::OnRefreshed);
    }
    void OnRefreshed() {
        SignalMgr::Raise<EGameEvent::ActivityRefresh>();
        TipTerm("activity_refresh_successfully");
    }

    // ---- the ring

    void DrawFromRing(const FindTreasureRefreshData& data, int count) {
        const int cost = count == 1 ? data.basicCost : data.premimCost;
        auto send = [type = data.type, count, cost](auto reply) {
            return NetworkManager::FindTreasureRewardRequest(type, count, cost, reply);
        };
        Request(send, &ActivityWnd::OnDrawn);
    }
    void OnDrawn(const std::optional<ActivityRewardResponse>& reply) {
        if (!reply) return RefreshView();
        ring->PlayAwardStart(reply->items);
    }

    EActivityType shown{};
    double changedAt = 0; // when another treasure came by itself, on the real-time clock
    int place = 0;        // of the chest that was tapped
    std::optional<std::vector<RewardItem>> opening; // its prize, from the server's answer until that is shown
    Subscriptions subscriptions;

    Part<Image> background{this, "background"}, imgTitle{this, "imgTitle"};
    Part<Text> title{this, "title"};
    Part<LuckyTreasureView> board{this, "board"};
    Part<FindTreasureView> ring{this, "ring"};
    Part<CountdownLabel> boardEnds{this, "boardEnds"};
    Part<Button> close{this, "close"};
};
REGISTER_WINDOW(ActivityWnd, ActivityWnd, Popup, "Popup/ActivityWnd", "运营活动界面")

void ActivityWnd::FillSample() {
    const auto item = [](int place, ETokenItemType type, ERewardItemType reward, int id, int num) {
        return TreasureItem{
            .id = place, .type = type, .award = RewardItem{.type = reward, .itemId = id, .num = num}};
    };
    LuckyTreasureRefreshData data;
    data.timer = 2 * 24 * 3600;
    data.enterIcon = "13";
    data.balls = {70, 13, 20, 27};
    data.items = {item(0, ETokenItemType::Coin, ERewardItemType::Coin, 0, 2000),
                  item(2, ETokenItemType::Equip, ERewardItemType::Equip, 25, 1),
                  item(4, ETokenItemType::Cash, ERewardItemType::Cash, 0, 25),
                  item(7, ETokenItemType::Material, ERewardItemType::Material, 2, 3)};
    data.lotteryCost = 90;
    data.refreshCost = 30;
    Treasures().RefreshData(ServerActivityData{.luckyData = data});
}

}
