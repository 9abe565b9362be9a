// Rows of the rankings, and what a tap on them opens.
#pragma once
#include "common/records/RankRecords.h"
#include "engine/canvas/Button.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

// A medal, or the number.
void ShowPlace(int place, bool isOwn, engine::Image& medal, engine::Text& number);

// A place in a ranking of players, clubs or nations.
class RankItemView final : public View {
public:
    void SetData(ERankType type, const PlayerRankData& data, bool isSelf);
    std::function<void(const PlayerRankData&)> tell;

private:
    void ShowClub(const OtherClubDetail& club, bool isSelf);
    void OnClick() {
        if (tell) tell(playerRankData);
    }

    PlayerRankData playerRankData;
    Part<engine::Button> item{this, ".", &RankItemView::OnClick};
    Part<engine::Image> medal{this, "medal"}, emblem{this, "emblem"}, clubNation{this, "clubNation"},
        icon{this, "icon"};
    Part<engine::Text> place{this, "place"}, clubName{this, "clubName"}, members{this, "members"},
        bonus{this, "bonus"}, score{this, "score"};
    Part<PlayerBadge> player{this, "player"};
    Part<> club{this, "club"}, nationPanel{this, "nationPanel"};
    Part<engine::Image> nationImg{this, "nationImg"};
};

// A player of the league.
class RankNewItemView final : public View {
public:
    void SetData(const PlayerRankData& data, bool isSelf);
    void ShowWay(); // where the player is heading, in the row that stays below the others
    std::function<void(const PlayerRankData&)> tell;

private:
    void OnClick() {
        if (tell) tell(playerRankData);
    }

    PlayerRankData playerRankData;
    Part<engine::Button> item{this, ".", &RankNewItemView::OnClick};
    Part<engine::Image> medal{this, "medal"};
    Part<engine::Text> place{this, "place"}, reward{this, "reward"};
    Part<PlayerBadge> player{this, "player"};
    Part<> prize{this, "prize"}, gifts{this, "gifts"};
};

// One of last season's best.
class LastTopPlayerItemView final : public View {
public:
    void SetData(ERankType type, const PlayerRankData& data);
    std::function<void(const PlayerRankData&)> tell;

private:
    void OnClick() {
        if (tell) tell(playerRankData);
    }

    PlayerRankData playerRankData;
    Part<engine::Button> item{this, ".", &LastTopPlayerItemView::OnClick};
    Part<engine::Image> emblem{this, "emblem"}, clubNation{this, "clubNation"}, icon{this, "icon"};
    Part<engine::Text> clubName{this, "clubName"}, score{this, "score"};
    Part<PlayerBadge> player{this, "player"};
    Part<> club{this, "club"};
};

// The same in the ranking of nations.
class LastTopNationItemView final : public View {
public:
    void SetData(const PlayerRankData& data);

private:
    Part<engine::Image> nationImg{this, "flag"};
};

class RankPlayerBubble final : public BubblePopupWindow {
public:
    void SetData(const PlayerInfo& shown); // for other players, it also offers to make friends

private:
    void OnView();
    void OnAdd();

    std::string userId;
    Part<engine::Button> view{this, "view", &RankPlayerBubble::OnView},
        add{this, "add", &RankPlayerBubble::OnAdd};
};

}
