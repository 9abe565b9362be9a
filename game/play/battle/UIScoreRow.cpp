#include "game/play/battle/UIScoreRow.h"

#include "common/lane/ThrowRecords.h"
#include "common/rules/ScoreKeeper.h"
#include "engine/base/Log.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/TextLabel.h"
#include "game/ui/framework/widgets/Wording.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIScoreRow)
DEFINE_FIELDS(UIScoreRow, plain, current)

namespace {
constexpr const char* kThrowNames[] = {"1st", "2nd", "3rd"};
constexpr const char* kTotal = "total";

std::string MarkOf(int throwIndex, ERoundStatus status, int score) {
    if (throwIndex == 1) return score == kPinCount ? "X" : std::to_string(score);
    switch (status) {
    case ERoundStatus::Strike:
        return "X";
    case ERoundStatus::Spare:
        return "/";
    case ERoundStatus::Miss:
        return score > 0 ? std::to_string(score) : "-";
    case ERoundStatus::Score:
        return std::to_string(score);
    case ERoundStatus::None:
        break;
    }
    LogError("Error round status ", int(status));
    return "";
}

}

void UIScoreRow::Build(int rounds, float cellWidth) {
    animating.Stop();
    DestroyChildren(*cells);
    for (int round = 1; round <= rounds; round++) {
        Object& cell = NeedNew(round < rounds ? "Cell/Round" : "Cell/LastRound", *cells);
        cell.rect->SetSize({cellWidth, cell.rect->Size().y});
        ApplyStyle(cell, plain);
    }
    Tween::KillAll(*total);
    total->SetText("0");
    constexpr int kBestRound = 30; // a strike, and both throws after it
    SetMax(rounds * kBestRound);
    SetLead(0);
}

Text& UIScoreRow::CellText(int round, const char* name) const {
    return NeedChild(Cell(round), name).Need<Text>();
}

// Makes new cells: scores may still be on their way to the present ones.
void UIScoreRow::Clear() {
    const auto& rounds = cells->Children();
    if (!rounds.empty()) Build(int(rounds.size()), rounds[0]->rect->Size().x);
}

void UIScoreRow::SetThrow(int round, int throwIndex, const std::string& mark) {
    Text& text = CellText(round, kThrowNames[throwIndex - 1]);
    text.SetText(mark);
    ApplyStyle(text.Owner(), mark == "X" || mark == "/" ? "mark-special" : "mark-plain");
}

void UIScoreRow::SetThrow(int round, int throwIndex, const BowlingScoreKeeper& scores) {
    SetThrow(round, throwIndex,
             MarkOf(throwIndex, scores.GetRoundStatus(round), scores.GetThrowScore(round, throwIndex)));
}

void UIScoreRow::SetRounds(const BowlingScoreKeeper& scores, int lastRound) {
    for (int round = 1; round <= lastRound; round++) {
        const int score = scores.GetRoundScore(round);
        CellText(round, kTotal).SetText(score < 0 ? "" : std::to_string(score));
    }
}

void UIScoreRow::SetTotal(int score, float seconds) { DoNumber(*total, score, seconds); }
void UIScoreRow::SetMax(int score) {
    Wording::Say(*most, [score] { return LocalizeKey::Format("battle_most", score); });
}
void UIScoreRow::SetLead(int points) {
    if (!lead) return;
    lead->SetText(Concat('+', points));
    lead->Owner().Parent()->SetActive(points > 0);
}

void UIScoreRow::MarkRound(int round) {
    for (int i = 1; i <= int(cells->Children().size()); i++)
        ApplyStyle(Cell(i), i == round ? current : plain);
}

void UIScoreRow::AddThrow(const BowlingScoreKeeper& scores, int round, int throwIndex) {
    std::vector<ScoreAnim> anims;
    const auto countFor = [&](int changed) {
        anims.push_back({.round = changed,
                         .step = round - changed,
                         .throwScore = scores.GetThrowScore(round, throwIndex),
                         .finalScore = scores.GetRoundScore(changed)});
    };
    const auto was = [&](int before, ERoundStatus status) {
        return before >= 1 && scores.GetRoundStatus(before) == status;
    };
    // A strike counts the next two throws, too, and a spare the next one.
    const bool isAfterStrike = was(round - 1, ERoundStatus::Strike);
    const bool isAfterSpare = was(round - 1, ERoundStatus::Spare);
    countFor(round);
    if ((isAfterStrike && throwIndex <= 2) || (isAfterSpare && throwIndex == 1)) countFor(round - 1);
    if (isAfterStrike && throwIndex == 1 && was(round - 2, ERoundStatus::Strike)) countFor(round - 2);
    animating.Stop();
    animating = StartTask(*this, PlayAnims(std::move(anims)));
}

Task UIScoreRow::PlayAnims(std::vector<ScoreAnim> anims) {
    for (std::size_t i = 0; i < anims.size(); i++) {
        // Over the throw's round, the first one, once for each other that gets the pins.
        if (i + 1 < anims.size()) ShineOver(anims[0].round, anims[0].throwScore);
        PlayAnim(anims[i]);
        co_await NextFrame();
    }
}

Vec2 UIScoreRow::PlaceOver(Object& object, int round) const {
    object.SetPosition(CellText(round, kTotal).Owner().Position());
    return object.rect->AnchoredPosition();
}

void UIScoreRow::ShineOver(int round, int pins) {
    const bool isStrike = pins == kPinCount;
    Object& effect = NeedNew(isStrike ? "Prefab/UI/fx_score_01" : "Prefab/UI/fx_score_02", Owner());
    PlaceOver(effect, round);
    DestroyAfter(effect, 1);
}

// The number appears over the round of the throw, and flies to the round for which it counts.
void UIScoreRow::PlayAnim(const ScoreAnim& anim) {
    constexpr float kAppear = 0.25f, kStay = 0.35f, kFlightOverCell = 0.2f, kCount = 0.3f; // seconds
    Object& flying = NeedNew("Cell/FlyingScore", Owner());
    flying.Need<Text>().SetText(Concat('+', anim.throwScore));
    flying.rect->SetSize({Cell(anim.round).rect->Size().x, flying.rect->Size().y});
    const Vec2 target = PlaceOver(flying, anim.round);
    PlaceOver(flying, anim.round + anim.step);

    flying.SetLocalScale({0, 0, 1});
    Tween::Scale(flying, {1, 1, 1}, kAppear).SetEase(Ease::OutBack);
    Tween::Anchored(*flying.rect, target, kFlightOverCell * float(anim.step))
        .SetDelay(kAppear + kStay)
        .OnComplete([&flying, cell = Handle(CellText(anim.round, kTotal)), score = anim.finalScore] {
            Destroy(flying); // is there, or its tween would have ended
            if (!cell) return;
            if (cell->Shown().empty())
                cell->SetText(std::to_string(score));
            else
                DoNumber(*cell, score, kCount);
        });
}

}
