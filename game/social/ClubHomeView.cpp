#include "common/tables/RewardTables.h"
#include "common/tables/ShopTables.h"
#include "engine/animation/Animator.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "game/api/ClubRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Offers.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubActions.h"
#include "game/social/ClubPages.h"
#include "game/social/ClubRows.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/FriendActions.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ClubHomeView)

namespace {

// The daily chest, and those that other members have bought for all.
int FreeChests(const ClubDetail& club) { return club.freeBoxCount + club.inviteBoxCount; }

// What the chest on this page is: free, or else the gold one that a member buys for all, or else one to wait
// for.
enum class ClubChest { Free, Gold, Later };

ClubChest ChestOf(const ClubDetail& club) {
    if (FreeChests(club) > 0) return ClubChest::Free;
    const bool isGoldSold = club.payBoxCount > 0 && CanBeHad(CostType::CP);
    return isGoldSold ? ClubChest::Gold : ClubChest::Later;
}

const char* ChestStyleOf(ClubChest chest) {
    switch (chest) {
    case ClubChest::Free:
        return "chest-free";
    case ClubChest::Gold:
        return "chest-sold";
    case ClubChest::Later:
        break;
    }
    return "chest-later";
}

std::string ExplainChest(const ClubDetail& club) {
    if (club.inviteBoxCount > 0 && club.freeBoxCount == 0) return LocalizeKey::Get("club_chest_shared");
    if (ChestOf(club) == ClubChest::Gold) return LocalizeKey::Get("club_all_share");
    return LocalizeKey::Format("club_daily_free", 1);
}

PlayerInfo PlayerOf(const ClubMember& member) {
    return {.name = member.name,
            .userId = member.userId,
            .facebookId = member.facebookId,
            .nationId = member.nationId,
            .eloScore = member.eloScore,
            .avatarId = member.avatarId,
            .avatarUrl = member.avatarUrl};
}

}

void ClubHomeView::OnCreate() {
    list->AddKind<ClubMemberItem>(
        "Cell/ClubMember",
        [](auto& row, int index) { row.RefreshItem(Clubs().CurClubInfo->membersList[std::size_t(index)]); },
        [this](auto& row, MemberAction action) {
            if (action == MemberAction::Challenge) return ChallengeClubMember(PlayerOf(row.Member()));
            bubble->RefreshView(row.Member(), row.Owner());
        });
}

void ClubHomeView::RefreshView() {
    if (!Clubs().CurClubInfo) return;
    const ClubDetail& club = *Clubs().CurClubInfo;
    ShowClubHead(club, *emblem, *name, *president, *notice);
    manage->Owner().SetActive(Clubs().CanManage());
    requests->ShowCount(club.conditionVerify ? int(club.applyList.size()) : 0);
    level->SetText(GameUtil::GetLevelString(club.buffLevel));
    points->SetText(GameUtil::FormatCurrency(club.clubIntegral));
    memberCount->SetText(LocalizeKey::Format("club_member_count", club.membersCount, club.maxMembers));
    list->Show(int(club.membersList.size()), ListView::Place::Kept);
    ShowChest();
    ShowLatest();
    chat->RefreshView();
}

void ClubHomeView::ShowLatest() {
    const auto& messages = Clubs().ChatStack;
    const auto& lines = latest->Children();
    silence->SetActive(messages.empty());
    for (std::size_t i = 0; i < lines.size(); i++) {
        const std::size_t back = lines.size() - i; // the newest is the last one
        lines[i]->SetActive(back <= messages.size());
        if (back <= messages.size())
            lines[i]->Need<ClubChatItem>().RefreshItem(messages[messages.size() - back]);
    }
}

void ClubHomeView::OnUpdate() {
    // As the chat fades in, the page below fades out.
    content->alpha = chat->IsActive() ? 1 - CanvasGroup::Of(chat->Owner()).alpha : 1;
    content->interactable = !chat->IsActive();
    CheckChestTime();
}

// ---- the chest

void ClubHomeView::ShowChest() {
    const ClubDetail& club = *Clubs().CurClubInfo; // RefreshView has looked whether there is one
    const ClubChest kind = ChestOf(club);
    const bool isFree = kind == ClubChest::Free, isGold = kind == ClubChest::Gold;
    ApplyStyle(*chestWell, ChestStyleOf(kind));
    const auto* box = FindRow<BoxData>(isGold ? ClubConfig().clubChestPurchase : ClubConfig().clubChest);
    if (box) chest->SetSprite(GameResManager::GetChestIcon(box->resource));
    auto& hops = chest->Owner().Need<Animator>();
    if (hops.IsIn("hop") != isFree) hops.Play(isFree ? "hop" : "rest");
    const int count = isGold ? club.payBoxCount : FreeChests(club);
    chests->SetText(count > 0 ? Concat('x', count) : "");
    chestText->SetText(ExplainChest(club));
    openText->SetText(
        isGold ? LocalizeKey::Format("club_open", GameUtil::GetCpPrice(ClubConfig().clubChestPurchasePoint))
               : LocalizeKey::freeOpen());
    openChest->SetInteractable(isFree || isGold);
    freeDot->ShowIf(isFree);
    time->CountDown(Clubs().BoxCD);
}

// Once the time until the next free chest is over, asks the server for it.
void ClubHomeView::CheckChestTime() {
    constexpr double kSecondsBetweenQuestions = 5;
    if (!Clubs().CurClubInfo || FreeChests(*Clubs().CurClubInfo) > 0 || !Clubs().BoxCD.IsOver()) return;
    if (isAsking || Clock::RealTime() < asksAgainAt) return;
    asksAgainAt = Clock::RealTime() + kSecondsBetweenQuestions;
    AskAgain();
}

void ClubHomeView::AskAgain() {
    const auto answered = [this](EErrorCode, const std::string&) { isAsking = false; };
    isAsking = NetworkManager::ClubDashboardRequest(Guarded(this, answered)) != nullptr;
}

void ClubHomeView::OnChest() {
    if (!Clubs().CurClubInfo) return;
    const ClubDetail& club = *Clubs().CurClubInfo;
    const ClubChest kind = ChestOf(club);
    if (kind == ClubChest::Later) return;
    if (kind == ClubChest::Gold)
        return IAPManager::Instance().PurchaseClubBoxCash(ClubConfig().clubChestPurchasePoint,
                                                          Guarded(this, &ClubHomeView::OnPurchase));
    RequestFor(
        *this,
        [isFree = club.freeBoxCount > 0](auto reply) {
            return NetworkManager::OpenClubFreeBoxRequest(isFree, std::move(reply));
        },
        [this](const std::vector<BoxItem>& boxes) { OnChestOpened(boxes); });
}

void ClubHomeView::OnChestOpened(const std::vector<BoxItem>& boxes) {
    UIManager::Instance().ShowBoxReward(boxes);
    RaiseMoneyChanged();
}

void ClubHomeView::OnPurchase(EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply) {
    if (!CheckPayment(code) || !reply) return;
    OnChestOpened({{ClubConfig().clubChestPurchase, reply->chestRewardItems}});
    SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
    AskAgain();
}

void ClubHomeView::OnBenefits() { UIManager::Instance().ShowPopupWindow(EWindow::ClubBuffWnd); }

}
