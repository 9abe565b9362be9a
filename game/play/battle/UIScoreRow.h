// One player's row of the score card (UIRoundPanel): a cell for each round, with the marks of its throws and
// the score up to it, and the total. BowlingScoreKeeper computes them. Rounds and throws count from 1.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/scene/Task.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

class BowlingScoreKeeper;

class UIScoreRow final : public View {
public:
    void Build(int rounds, float cellWidth); // with empty cells
    void SetPlayer(const PlayerInfo& player) { face->SetPlayer(player); }
    void Clear();

    void SetThrow(int round, int throwIndex, const std::string& mark);
    // Finds the mark, such as "X", for the throw that was noted last in its round.
    void SetThrow(int round, int throwIndex, const BowlingScoreKeeper& scores);
    // Shows the scores of all rounds up to this one.
    void SetRounds(const BowlingScoreKeeper& scores, int lastRound);
    // The same after a throw, but the number of its pins flies to each round for which they count.
    void AddThrow(const BowlingScoreKeeper& scores, int round, int throwIndex);
    void SetTotal(int score, float seconds); // counts up to it
    void SetMax(int score);                  // the most that the player can still reach
    void SetLead(int lead);                  // before the opponent; 0 shows none
    void MarkRound(int current);             // the one that is played now; 0: none

    COMPONENT_FIELDS()

private:
    // The pins of a throw that fly to a round for which they count.
    struct ScoreAnim {
        int round = 0;
        int step = 0;       // how many rounds it is before that of the throw
        int throwScore = 0; // how many pins
        int finalScore = 0; // of the round, with them, so that it has one
    };
    engine::Object& Cell(int round) const { return *cells->Children().at(round - 1); }
    engine::Text& CellText(int round, const char* name) const;
    engine::Task PlayAnims(std::vector<ScoreAnim> anims);
    void ShineOver(int round, int pins);
    void PlayAnim(const ScoreAnim& anim);
    engine::Vec2 PlaceOver(engine::Object& object, int round) const; // and tells its anchored position there

    std::string plain = "round", current = "round-current"; // styles of the cells
    engine::TaskHandle animating;

    Part<PlayerBadge> face{this, "face"};
    Part<> cells{this, "cells"};
    Part<engine::Text> total{this, "sum"}, most{this, "most"}, lead{this, "lead", Optional};
};

}
