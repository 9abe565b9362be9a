// One player's row of the score card. It shows what it is told and computes no score.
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
    void SetThrow(int round, int throwIndex, const BowlingScoreKeeper& scores); // by the rules of the game
    // The scores of all rounds up to this one.
    void SetRounds(const BowlingScoreKeeper& scores, int lastRound);
    // The same, while the pins of the latest throw fly to each round that they count for.
    void AddThrow(const BowlingScoreKeeper& scores, int round, int throwIndex);
    void SetTotal(int score, float seconds); // counts up to it
    void SetMax(int score);                  // still within reach
    void SetLead(int lead);                  // 0: none
    void MarkRound(int current);             // the one being played; 0: none

    COMPONENT_FIELDS()

private:
    struct ScoreAnim {
        int round = 0, step = 0; // how many rounds before that of the throw
        int throwScore = 0, finalScore = 0;
    };
    engine::Object& Cell(int round) const { return *cells->Children().at(round - 1); }
    engine::Text& CellText(int round, const char* name) const;
    engine::Task PlayAnims(std::vector<ScoreAnim> anims);
    void PlayAnim(const ScoreAnim& anim, bool hasEffect);

    std::string plain = "round", current = "round-current"; // styles of the cells
    engine::TaskHandle animating;

    Part<PlayerBadge> face{this, "face"};
    Part<> cells{this, "cells"};
    Part<engine::Text> total{this, "sum"}, most{this, "most"}, lead{this, "lead", Optional};
};

}
