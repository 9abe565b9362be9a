#include "game/social/LeagueBoardView.h"

#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/LeaguesData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LeagueBoardView)

void LeagueBoardView::OnCreate() {
    time->ended.Connect(this, [this] { timeOver.Raise(); });
    selfNewRankItemView->tell = [this](const PlayerRankData& data) {
        tapped(data, selfNewRankItemView->Owner());
    };
}

void LeagueBoardView::Show(const RankData& ranking, double secondsLeft, bool walks) {
    time->CountDown(Countdown(secondsLeft));
    walking.Kill();
    Fill(ranking);
    empty->SetActive(ranking.rankList.empty());
    own->SetActive(ranking.selfData.has_value());
    if (!ranking.selfData) return; // our server always tells it, and with it which league this is
    const PlayerRankData& mine = *ranking.selfData;
    level = mine.level;
    selfNewRankItemView->ShowBelowList(mine);
    ShowLeague();
    const int count = int(rows.size());
    if (mine.rankPos < 1 || mine.rankPos > count) return list->SetPosition({0, 1}); // to the top
    const bool hadPlace = mine.lastRankPos >= 1;
    Walk(walks && hadPlace ? std::min(mine.lastRankPos, count) : mine.rankPos, mine.rankPos);
}

void LeagueBoardView::ShowLeague() {
    const auto* league = FindRow<EloData>(level - 1);
    if (!league) return;
    badge->SetSprite(GameResManager::GetEloIconById(league->id));
    name->SetText(LocalizeKey::Get(league->nameKey));
}

void LeagueBoardView::Fill(const RankData& ranking) {
    Object& content = list->Content()->Owner();
    DestroyChildren(content);
    rows.clear();
    const bool isHighest = !ranking.isRiseAble; // a line says that nobody can go up from here
    if (isHighest && !ranking.rankList.empty()) NeedNew("Cell/LeagueTop", content);
    const int ownPlace = ranking.selfData ? ranking.selfData->rankPos : 0;
    for (std::size_t i = 0; i < ranking.rankList.size(); i++) {
        const PlayerRankData& data = ranking.rankList[i];
        auto& row = NeedNew("Cell/LeagueRow", content).Need<RankNewItemView>();
        row.SetData(data, int(i) + 1 == ownPlace);
        row.tell = [this, &row](const PlayerRankData& pressed) { tapped(pressed, row.Owner()); };
        rows.emplace_back(row.Owner());
        if (i + 1 < ranking.rankList.size()) AddBorders(data, ranking.rankList[i + 1]);
    }
    content.rect->Rebuild();
    heights.clear();
    for (const auto& row : rows) heights.push_back(row->LocalPosition().y);
}

void LeagueBoardView::AddBorders(const PlayerRankData& above, const PlayerRankData& below) {
    using enum EPromotionType;
    const auto add = [this](const char* style) {
        ApplyStyle(NeedNew("Cell/LeagueBorder", list->Content()->Owner()), style);
    };
    const auto way = EPromotionType(above.promotionType), nextWay = EPromotionType(below.promotionType);
    if (way == Promote && nextWay != Promote) add("border-up");
    if (way != Demote && nextWay == Demote) add("border-down");
}

// ---- the player's row walks to its new place. The list has the new order from the beginning: the player's
// row begins at its old place, and those between the two places lie one place aside until it has passed them.
// Show calls Walk only with places that have a row.

void LeagueBoardView::Walk(int from, int to) {
    constexpr float kWaitSeconds = 0.4f, kWalkSeconds = 1, kLarger = 1.05f;
    PutRows(float(from), from, to);
    if (from == to) return;
    Object& mine = *rows[std::size_t(to) - 1];
    mine.SetLocalScale({kLarger, kLarger, 1});
    const auto putRowsAt = [this, from, to](float seconds) { // below 0, it still waits
        PutRows(std::lerp(float(from), float(to), std::max(seconds, 0.0f) / kWalkSeconds), from, to);
    };
    walking = Tween::Number(*this, -kWaitSeconds, kWalkSeconds, kWaitSeconds + kWalkSeconds, putRowsAt);
    walking.SetEase(Ease::Linear).OnComplete([row = Handle(mine)] {
        if (row) row->SetLocalScale({1, 1, 1});
    });
}

void LeagueBoardView::PutRows(float ownPlace, int from, int to) {
    const auto put = [&](int row, float place) {
        Object& object = *rows[std::size_t(row) - 1];
        const Vec3 now = object.LocalPosition();
        object.SetLocalPosition({now.x, HeightOf(place), now.z});
    };
    const bool goesUp = to < from;
    for (int row = std::min(from, to); row <= std::max(from, to); row++) {
        if (row == to) continue;
        // 0 before the player's row has come, 1 once it has passed
        const float passed = std::clamp(goesUp ? float(row) - ownPlace : ownPlace - float(row), 0.0f, 1.0f);
        put(row, goesUp ? float(row) - 1 + passed : float(row) + 1 - passed);
    }
    put(to, ownPlace);
    ScrollTo(ownPlace);
}

// Only as far down as it takes to see the row.
void LeagueBoardView::ScrollTo(float place) {
    constexpr float kRow = 150; // and some space below it
    const float seen = list->Owner().rect->Size().y, hidden = list->Content()->Size().y - seen;
    const float distance = heights.front() - HeightOf(place) + kRow - seen;
    if (hidden > 0) list->SetPosition({0, 1 - std::clamp(distance / hidden, 0.0f, 1.0f)});
}

float LeagueBoardView::HeightOf(float place) const {
    const float index = std::clamp(place - 1, 0.0f, float(heights.size() - 1));
    const auto before = std::size_t(index), after = std::min(before + 1, heights.size() - 1);
    return std::lerp(heights[before], heights[after], index - float(before));
}

void LeagueBoardView::OnLevels() {
    UIManager::Instance().ShowPopupWindow(EWindow::LadderCoinWnd, ShowOption::Data(LeaguesData{level - 1}));
}

}
