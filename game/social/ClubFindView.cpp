#include "game/social/ClubFindView.h"

#include "common/Find.h"
#include "common/rules/ClubConditions.h"
#include "game/api/ClubRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubRows.h"
#include "game/social/ClubWindowData.h"
#include "game/social/PageRequests.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ClubFindView)

void ClubFindView::OnCreate() {
    search->validate = GameUtil::WithoutSurrogates;
    search->submitted.Connect(this, &ClubFindView::OnSearch);
    search->changed.Connect(this, [this](const std::string& wanted) {
        const bool wasCleared = Trim(wanted).empty() && Clubs().areSearched;
        if (wasCleared) Recommend({});
    });
    list->AddKind<ClubItem>(
        "Cell/ClubRow",
        [this](ClubItem& row, int index) {
            const OtherClubDetail& club = clubs[std::size_t(index)];
            row.RefreshItem(club, &club == Selected());
        },
        [this](ClubItem&, int clubId) { Select(clubId); });
    scroll->dragEnded.Connect(this, &ClubFindView::OnPullEnd);
    pull = NeedNew("Cell/ClubPull", scroll->Content()->Owner());
}

void ClubFindView::Select(int clubId) {
    if (selected == clubId) return;
    selected = clubId;
    RefreshView();
}

const OtherClubDetail* ClubFindView::Selected() const {
    if (clubs.empty()) return nullptr;
    const OtherClubDetail* chosen = FindBy(clubs, selected, &OtherClubDetail::clubId);
    return chosen ? chosen : &clubs[0];
}

void ClubFindView::RefreshView() {
    clubs = Clubs().ClubList;
    ShowHead(Selected());
    chestText->SetText(LocalizeKey::Format("club_daily_free", 1));
    create->LeadTo({CostType::Cash, ClubConfig().createClub}, LocalizeKey::Get("club_found"),
                   [this] { OnCreateClub(); });
    list->Show(int(clubs.size()), ListView::Place::Kept);
    empty->SetActive(clubs.empty() && Clubs().isListKnown);
    emptyText->SetText(LocalizeKey::Get(Clubs().areSearched ? "club_sreach_null" : "club_now_none"));
}

void ClubFindView::ShowHead(const OtherClubDetail* club) {
    emblem->SetSprite(GameResManager::GetClubSprite(club ? club->clubIcon : 0));
    name->SetText(club ? club->clubName : "--");
    leader->SetActive(club);
    president->SetText(club ? PlayerName(club->clubPreside) : "");
    std::string text = club ? club->clubIntroduce : "";
    if (club && text.empty()) text = LocalizeKey::Get("club_no_introduce");
    introduction->SetText(text);
    join->Owner().SetActive(club);
}

// ---- pulling the list down brings other clubs

static constexpr float kPullHeight = 144.5f; // how far it has to be pulled, and where it waits

void ClubFindView::ShowPull(PullTipState state) {
    pullState = state;
    const bool isLoading = state == PullTipState::WaitLoad;
    pull->SetActive(state != PullTipState::None);
    NeedChild(*pull, "arrow").SetActive(!isLoading);
    NeedChild(*pull, "waiting").SetActive(isLoading);
    NeedChild(*pull, "hint").Need<engine::Text>().SetKey(isLoading ? "club_loading" : "club_refresh");
}

void ClubFindView::OnUpdate() {
    RectTransform& content = *scroll->Content();
    if (pullState == PullTipState::WaitLoad)
        return content.SetAnchoredPosition({content.AnchoredPosition().x, -kPullHeight});
    const bool isPulled = scroll->IsDragged() && content.AnchoredPosition().y < -kPullHeight;
    const PullTipState state = isPulled ? PullTipState::WaitRelease : PullTipState::None;
    if (state != pullState) ShowPull(state);
}

void ClubFindView::OnPullEnd() {
    if (pullState != PullTipState::WaitRelease) return;
    ShowPull(PullTipState::WaitLoad);
    Recommend([] { TipTerm("activity_refresh_successfully"); });
}

void ClubFindView::Recommend(std::function<void()> done) {
    const auto answer = [this](EErrorCode code) {
        ShowPull(PullTipState::None);
        // Then the player needn't be told anything: their new club is about to be shown.
        return code == EErrorCode::ClubPlayerJoined;
    };
    RequestFor(
        *this, [](auto reply) { return NetworkManager::RecommendClubRequest(std::move(reply)); },
        [this, done] {
            ShowPull(PullTipState::None);
            if (done) done();
        },
        {.answer = answer});
}

void ClubFindView::OnSearch() {
    const std::string wanted(Trim(search->Value()));
    if (wanted.empty()) return TipTerm("club_name_null");
    RequestFor(
        *this, [wanted](auto reply) { return NetworkManager::SearchClubRequest(wanted, std::move(reply)); },
        [this] { OnFound(); });
}

void ClubFindView::OnFound() {
    selected = 0;
    RefreshView();
}

// ---- founding a club, or joining one

void ClubFindView::OnCreateClub() {
    if (Player().cash < ClubConfig().createClub) return UIManager::Instance().ShowLackCashPopup();
    UIManager::Instance().ShowPopupWindow(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Create));
}

void ClubFindView::OnJoin() {
    const OtherClubDetail* club = Selected();
    if (!club) return TipTerm("club_none_join");
    if (!Clubs().RejoinCD.IsOver())
        return UIManager::Instance().ShowCommonPopupOK("", GameUtil::TroubleText(EErrorCode::ClubJoinCD),
                                                       LocalizeKey::ok());
    if (Player().eloScore < LeastRating(*club))
        return Tip(GameUtil::TroubleText(EErrorCode::ClubRankNotEnough));
    if (AsksFirst(*club)) {
        UIManager::Instance().ShowPopupWindow(EWindow::ClubVerificationWnd, ShowOption::Data(*club));
        return;
    }
    RequestAnyway([id = club->clubId](
                      auto reply) { return NetworkManager::JoinApplyRequest(id, "", std::move(reply)); },
                  [] { TipTerm("club_join_success"); });
}

}
