// The rows of the "Ranks" window (RankBoardView and LeagueBoardView show them), and the bubble that a tap on
// one opens.
#pragma once
#include "common/records/RankRecords.h"
#include "engine/canvas/Button.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

// Shows a place from 1 on: the first three as a medal, all others as a number. 0, for who has no place yet,
// is "-".
void ShowPlace(int place, bool isOwn, engine::Image& medal, engine::Text& number);

using RankTap = std::function<void(const PlayerRankData& data, engine::Object& row)>;

// What rows have in common that can be tapped.
class RankRow : public View {
public:
    std::function<void(const PlayerRankData&)> tell; // called by a tap, with what the row shows

protected:
    PlayerRankData playerRankData; // what it shows

private:
    void OnClick() {
        if (tell) tell(playerRankData);
    }
    Part<engine::Button> item{this, ".", &RankRow::OnClick};
};

// On RankBoardView: a place in this season's ranking of players, clubs or nations.
class RankItemView final : public RankRow {
public:
    // `isSelf`: it is the player's own row, or that of the player's club or nation.
    void SetData(ERankType type, const PlayerRankData& data, bool isSelf);

private:
    void ShowClub(const OtherClubDetail& club, bool isSelf);

    Part<engine::Image> medal{this, "medal"}, emblem{this, "emblem"}, clubNation{this, "clubNation"},
        icon{this, "icon"};
    Part<engine::Text> place{this, "place"}, clubName{this, "clubName"}, members{this, "members"},
        bonus{this, "bonus"}, score{this, "score"};
    Part<PlayerBadge> player{this, "player"};
    Part<> club{this, "club"}, nationPanel{this, "nationPanel"};
    Part<engine::Image> nationImg{this, "nationImg"};
};

// On LeagueBoardView: a player's place in the league, with the rewards for it. Its colour tells whether the
// player is going up or down.
class RankNewItemView final : public RankRow {
public:
    void SetData(const PlayerRankData& data, bool isSelf);
    void ShowBelowList(const PlayerRankData& own); // the player's own row, which also says it in words

private:
    Part<engine::Image> medal{this, "medal"};
    Part<engine::Text> place{this, "place"}, reward{this, "reward"};
    Part<PlayerBadge> player{this, "player"};
    Part<> prize{this, "prize"}, gifts{this, "gifts"};
};

// On RankBoardView: one of last season's three best players or clubs.
class LastTopPlayerItemView final : public RankRow {
public:
    void SetData(ERankType type, const PlayerRankData& data);

private:
    Part<engine::Image> emblem{this, "emblem"}, clubNation{this, "clubNation"}, icon{this, "icon"};
    Part<engine::Text> clubName{this, "clubName"}, score{this, "score"};
    Part<PlayerBadge> player{this, "player"};
    Part<> club{this, "club"};
};

// One of last season's three best nations.
class LastTopNationItemView final : public View {
public:
    void SetData(const PlayerRankData& data);

private:
    Part<engine::Image> nationImg{this, "flag"};
};

// Opens beside a player's row. It leads to the player's profile or, except for one's own row, makes friends.
class RankPlayerBubble final : public BubblePopupWindow {
public:
    void SetData(const PlayerInfo& shown);

private:
    void OnView();
    void OnAdd();

    std::string userId;
    Part<engine::Button> view{this, "view", &RankPlayerBubble::OnView},
        add{this, "add", &RankPlayerBubble::OnAdd};
};

}
