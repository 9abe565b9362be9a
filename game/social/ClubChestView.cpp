/*
 * Shows the one chest that the player can have next and opens or buys it. ChestOf derives the
 * chest from the club's counts each time, for Show, OnUpdate and OnChest alike, so no choice is
 * stored that could grow stale. Free chests are opened by a request and gold ones go through a
 * purchase; both end in OnOpened. While none is free and the countdown is over, OnUpdate keeps
 * asking the server for the club's state.
 */
#include "game/social/ClubChestView.h"

#include "common/records/ClubRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/animation/Animator.h"
#include "engine/base/Clock.h"
#include "engine/scene/Layout.h"
#include "game/api/ClubRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/Offers.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubWindowData.h"
#include "game/social/PageRequests.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ClubChestView)

namespace {

enum class ClubChest {
    Daily,  // free
    Shared, // free too: another member has bought it for all
    Gold,   // for sale, for the whole club
    Later   // one to wait for
};

// The order is the priority: free chests come before the one that costs money. With counts of 0
// daily, 2 shared and 1 gold it gives Shared, and Gold only once the shared ones are used up. A
// gold chest that can't be bought counts as Later.
ClubChest ChestOf(const ClubDetail& club) {
    if (club.freeBoxCount > 0) return ClubChest::Daily;
    if (club.inviteBoxCount > 0) return ClubChest::Shared;
    const bool isGoldSold = club.payBoxCount > 0 && CanBeHad(CostType::CP);
    return isGoldSold ? ClubChest::Gold : ClubChest::Later;
}

bool IsFree(ClubChest chest) { return chest == ClubChest::Daily || chest == ClubChest::Shared; }

std::string Describe(ClubChest chest) {
    if (chest == ClubChest::Shared) return LocalizeKey::Get("club_chest_shared");
    if (chest == ClubChest::Gold) return LocalizeKey::Get("club_all_share");
    // A chest to wait for is described like the daily one, since that is what comes next.
    return LocalizeKey::Format("club_daily_free", 1);
}

}

void ClubChestView::Show(const ClubDetail& club) {
    const ClubChest chest = ChestOf(club);
    const bool isFree = IsFree(chest), isGold = chest == ClubChest::Gold;
    const char* style = isFree ? "chest-free" : "chest-later";
    ApplyStyle(Owner(), isGold ? "chest-sold" : style);
    about->SetText(Describe(chest));
    const auto* box = FindRow<BoxData>(isGold ? ClubConfig().clubChestPurchase : ClubConfig().clubChest);
    if (box) picture->SetSprite(GameResManager::GetChestIcon(box->resource));
    auto& hops = picture->Owner().Need<Animator>();
    // Plays only when the state has to change; otherwise each refresh would start the hop from the
    // beginning.
    if (hops.IsIn("hop") != isFree) hops.Play(isFree ? "hop" : "rest");
    // Daily and shared chests are counted together, so 1 and 2 show x3. Gold ones are counted
    // alone, and zero shows no number.
    const int chests = isGold ? club.payBoxCount : club.freeBoxCount + club.inviteBoxCount;
    count->SetText(chests > 0 ? Concat('x', chests) : "");
    openText->SetText(
        isGold ? LocalizeKey::Format("club_open", GameUtil::GetCpPrice(ClubConfig().clubChestPurchasePoint))
               : LocalizeKey::freeOpen());
    open->SetInteractable(isFree || isGold);
    freeDot->ShowIf(isFree);
    time->CountDown(Clubs().BoxCD);
}

void ClubChestView::OnUpdate() {
    constexpr double kSecondsBetweenQuestions = 5;
    const auto& club = Clubs().CurClubInfo;
    // Asks only when the answer could bring something new: there is a club, no free chest is at
    // hand, and the countdown has run out.
    if (!club || IsFree(ChestOf(*club)) || !Clubs().BoxCD.IsOver()) return;
    const bool isAsking = question && question->Requesting();
    // Runs each frame, so two things hold it back: a question still open, and 5 seconds since the
    // last one was sent. Asked at 100 and answered at 101, it asks again at 105 at the earliest.
    if (isAsking || Clock::RealTime() < asksAgainAt) return;
    asksAgainAt = Clock::RealTime() + kSecondsBetweenQuestions;
    AskAgain();
}
void ClubChestView::AskAgain() { question = Handle<IRequest>(NetworkManager::ClubDashboardRequest({})); }

void ClubChestView::OnChest() {
    const auto& club = Clubs().CurClubInfo;
    if (!club) return;
    // Works out the chest anew at the tap, as the counts may have changed since Show. The button
    // can be tapped for a chest that has just gone.
    const ClubChest chest = ChestOf(*club);
    if (chest == ClubChest::Later) return;
    if (chest == ClubChest::Gold)
        return IAPManager::Instance().PurchaseClubBoxCash(ClubConfig().clubChestPurchasePoint,
                                                          Guarded(this, &ClubChestView::OnPurchase));
    RequestFor(
        *this,
        [isDaily = chest == ClubChest::Daily](auto reply) {
            return NetworkManager::OpenClubFreeBoxRequest(isDaily, std::move(reply));
        },
        [this](const std::vector<BoxItem>& boxes) { OnOpened(boxes); });
}

void ClubChestView::OnOpened(const std::vector<BoxItem>& boxes) {
    UIManager::Instance().ShowBoxReward(boxes);
    RaiseMoneyChanged();
}

void ClubChestView::OnPurchase(EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply) {
    // A payment can pass the check and still bring no reply; without one there are no rewards to
    // show.
    if (!CheckPayment(code) || !reply) return;
    // The reply lists only the items, so they are wrapped as a single box of the purchased kind to
    // share OnOpened with the free chests.
    OnOpened({{ClubConfig().clubChestPurchase, reply->chestRewardItems}});
    SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
    // Fetches the new counts right away, without waiting for the pause in OnUpdate.
    AskAgain();
}

}
