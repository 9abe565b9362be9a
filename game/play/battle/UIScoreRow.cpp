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

// What the card shows for a throw.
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
        Object* cell = Instantiate(round < rounds ? "Cell/Round" : "Cell/LastRound", cells.Get());
        if (!cell) return;
        cell->rect->SetSize({cellWidth, cell->rect->Size().y});
        ApplyStyle(*cell, plain);
    }
    Tween::KillAll(*total);
    total->SetText("0");
    constexpr int kBestRound = 30;
    SetMax(rounds * kBestRound);
    SetLead(0);
}

Text& UIScoreRow::CellText(int round, const char* name) const {
    Object* object = Cell(round).Find(name);
    if (!object) throw Fault(Concat("A round on the card has no text ", name));
    return object->Need<Text>();
}

void UIScoreRow::Clear() {
    const auto& rounds = cells->Children(); // new ones: scores may still be on their way to these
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
    const int throwScore = scores.GetThrowScore(round, throwIndex);
    const auto add = [&](int changed) {
        anims.push_back({changed, round - changed, throwScore, scores.GetRoundScore(changed)});
    };
    const auto was = [&](int before, ERoundStatus status) {
        return before >= 1 && scores.GetRoundStatus(before) == status;
    };
    add(round);
    const bool afterStrike = was(round - 1, ERoundStatus::Strike);
    if ((afterStrike && throwIndex <= 2) || (was(round - 1, ERoundStatus::Spare) && throwIndex == 1))
        add(round - 1);
    if (afterStrike && throwIndex == 1 && was(round - 2, ERoundStatus::Strike)) add(round - 2);
    animating.Stop();
    animating = StartTask(*this, PlayAnims(std::move(anims)));
}

Task UIScoreRow::PlayAnims(std::vector<ScoreAnim> anims) {
    for (std::size_t i = 0; i < anims.size(); i++) {
        PlayAnim(anims[i], i + 1 < anims.size());
        co_await NextFrame();
    }
}

// It appears where the round's score goes, and flies on over the cells to an earlier one.
void UIScoreRow::PlayAnim(const ScoreAnim& anim, bool hasEffect) {
    constexpr float kAppear = 0.25f, kStay = 0.35f, kFlight = 0.2f, kCount = 0.3f; // seconds
    Text& shown = CellText(anim.round, kTotal);
    const auto placeOver = [this](Object& object, int round) {
        object.SetPosition(CellText(round, kTotal).Owner().Position());
        return object.rect->AnchoredPosition();
    };
    const int thrown = anim.round + anim.step;
    if (hasEffect)
        if (Object* effect = Instantiate(
                anim.throwScore == kPinCount ? "Prefab/UI/fx_score_01" : "Prefab/UI/fx_score_02", &Owner())) {
            placeOver(*effect, thrown);
            DestroyAfter(*effect, 1);
        }
    Object* flying = Instantiate("Cell/FlyingScore", &Owner());
    if (!flying) return;
    flying->Need<Text>().SetText(Concat('+', anim.throwScore));
    flying->rect->SetSize({Cell(anim.round).rect->Size().x, flying->rect->Size().y});
    const Vec2 place = placeOver(*flying, anim.round);
    placeOver(*flying, thrown);

    flying->SetLocalScale({0, 0, 1});
    Tween::Scale(*flying, {1, 1, 1}, kAppear).SetEase(Ease::OutBack);
    Tween::Anchored(*flying->rect, place, kFlight * float(anim.step))
        .SetDelay(kAppear + kStay)
        .OnComplete([flying, cell = Handle<Text>(shown), score = anim.finalScore] {
            Destroy(*flying);
            if (!cell) return;
            if (cell->Shown().empty())
                cell->SetText(std::to_string(score));
            else
                DoNumber(*cell, score, kCount);
        });
}

}
