#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/social/RankBoards.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LeagueBoardView)

void LeagueBoardView::OnCreate() {
    time->ended.Connect(this, [this] { timeOver.Raise(); });
    selfNewRankItemView->tell = [this](const PlayerRankData& data) {
        tapped(data, selfNewRankItemView->Owner());
    };
}

void LeagueBoardView::Show(const RankData& ranking, double timeLeft, bool walks) {
    time->CountDown(Countdown(timeLeft));
    walking.Kill();
    Fill(ranking);
    empty->SetActive(ranking.rankList.empty());
    own->SetActive(ranking.selfData.has_value());
    if (!ranking.selfData) return;
    const PlayerRankData& mine = *ranking.selfData;
    level = mine.level;
    selfNewRankItemView->SetData(mine, true);
    ShowName();
    const int count = int(rows.size());
    if (mine.rankPos < 1 || mine.rankPos > count) return list->SetPosition({0, 1}); // the best
    const bool hasMoved = walks && mine.lastRankPos >= 1;
    Walk(hasMoved ? std::min(mine.lastRankPos, count) : mine.rankPos, mine.rankPos);
}

void LeagueBoardView::ShowName() {
    selfNewRankItemView->ShowWay();
    const auto* league = FindRow<EloData>(level - 1);
    if (!league) return;
    badge->SetSprite(GameResManager::GetEloIconById(league->id));
    name->SetText(LocalizeKey::Get(league->nameKey));
}

void LeagueBoardView::Fill(const RankData& ranking) {
    using enum EPromotionType;
    Object& content = list->Content()->Owner();
    DestroyChildren(content);
    rows.clear();
    if (!ranking.isRiseAble && !ranking.rankList.empty()) Instantiate("Cell/LeagueTop", &content);
    const int own = ranking.selfData ? ranking.selfData->rankPos : 0;
    for (std::size_t i = 0; i < ranking.rankList.size(); i++) {
        const PlayerRankData& data = ranking.rankList[i];
        Object* row = Instantiate("Cell/LeagueRow", &content);
        if (!row) return;
        auto& view = row->Need<RankNewItemView>();
        view.SetData(data, int(i) + 1 == own);
        view.tell = [this, row](const PlayerRankData& pressed) { tapped(pressed, *row); };
        rows.emplace_back(*row);
        if (i + 1 == ranking.rankList.size()) break;
        const auto way = EPromotionType(data.promotionType),
                   next = EPromotionType(ranking.rankList[i + 1].promotionType);
        if (way == Promote && next != Promote) AddBorder("border-up");
        if (way != Demote && next == Demote) AddBorder("border-down");
    }
    content.rect->Rebuild();
    places.clear();
    for (const auto& row : rows) places.push_back(row->LocalPosition().y);
}

void LeagueBoardView::AddBorder(const char* style) {
    if (Object* border = Instantiate("Cell/LeagueBorder", &list->Content()->Owner()))
        ApplyStyle(*border, style);
}

// ---- the way to a new place: rows change places with the player's own, what lies between them stays

void LeagueBoardView::Walk(int from, int to) {
    constexpr float kWaits = 0.4f, kSeconds = 1, kLarger = 1.05f;
    PutRows(float(from), from, to);
    if (from == to) return;
    Object& mine = *rows[std::size_t(to) - 1];
    mine.SetLocalScale({kLarger, kLarger, 1});
    walking = Tween::Number(*this, -kWaits, kSeconds, kWaits + kSeconds, [this, from, to](float time) {
        PutRows(std::lerp(float(from), float(to), std::max(time, 0.0f) / kSeconds), from, to);
    });
    walking.SetEase(Ease::Linear).OnComplete([row = Handle(mine)] {
        if (row) row->SetLocalScale({1, 1, 1});
    });
}

// The top of a rank's row; between two ranks, it is interpolated.
float LeagueBoardView::TopOf(float place) const {
    const float at = std::clamp(place - 1, 0.0f, float(places.size() - 1));
    const auto before = std::size_t(at), after = std::min(before + 1, places.size() - 1);
    return std::lerp(places[before], places[after], at - float(before));
}

void LeagueBoardView::PutRows(float own, int from, int to) {
    const auto put = [&](int row, float place) {
        Object& object = *rows[std::size_t(row) - 1];
        const Vec3 now = object.LocalPosition();
        object.SetLocalPosition({now.x, TopOf(place), now.z});
    };
    // Those who are passed give way by one place.
    for (int row = std::min(from, to); row <= std::max(from, to); row++) {
        if (row == to) continue;
        const float passed = std::clamp(to < from ? float(row) - own : own - float(row), 0.0f, 1.0f);
        put(row, to < from ? float(row) - 1 + passed : float(row) + 1 - passed);
    }
    put(to, own);

    constexpr float kRow = 150; // no further than it takes to see the player's
    const float seen = list->Owner().rect->Size().y, hidden = list->Content()->Size().y - seen;
    const float distance = places.front() - TopOf(own) + kRow - seen;
    if (hidden > 0) list->SetPosition({0, 1 - std::clamp(distance / hidden, 0.0f, 1.0f)});
}

void LeagueBoardView::OnLevels() {
    UIManager::Instance().ShowPopupWindow(EWindow::LadderCoinWnd, ShowOption::Data(std::vector{level - 1}));
}

}
