#include "game/match/ResultPlayer.h"

#include "common/records/CommonRecords.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/util/TextLabel.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ResultPlayer)

void ResultPlayer::SetPlayer(const PlayerInfo& player, bool hasWon) {
    Tween::KillAll(*rating);
    Owner().Need<PlayerBadge>().SetPlayer(player);
    crown->SetActive(hasWon);
    glow->SetActive(hasWon);
    ApplyStyle(Owner(), hasWon ? "result-winner" : "result-loser");
}

void ResultPlayer::ShowLeague(int id) { elo->SetSprite(GameResManager::GetEloIconById(id)); }

void ResultPlayer::CountRating(int from, int to, bool isNewLeague, std::function<void()> then) {
    DoNumber(*rating, from, to, 1).OnComplete(Guarded(this, [=, this] {
        Owner().Need<PlayerBadge>().SetRating(to); // shows the league, too
        if (then) then();
        if (!isNewLeague) return;
        elo->Owner().SetLocalScale({2.5f, 2.5f, 1});
        Tween::Scale(elo->Owner(), {1, 1, 1}, 0.5f).SetEase(Ease::OutBounce);
    }));
}

}
