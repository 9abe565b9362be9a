#include "tools/src/journey/Ranks.h"

#include "engine/scene/Object.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/journey/Looks.h"

using namespace game;

namespace {

constexpr Look kLeague[] = {
    {"=lobby_league"}, {"levels", "league-rewards"}, {"right", "league-next"}, {"close"}};
constexpr Look kPlayer[] = {{"bubbles/view", "league-profile"}, {"close", "league"}};

// The first that isn't out of sight.
bool TouchPlayer(Stage& stage) {
    const engine::Object* first = FindSeen("LeagueRow");
    if (!first) return false;
    for (const auto& row : first->Parent()->Children()) {
        if (row->name != first->name || !IsTouchable(*row)) continue;
        stage.Tap(*row);
        stage.Run(1);
        stage.TakePicture("league-player");
        return true;
    }
    return false;
}

}

bool SeeRanks(Stage& stage) {
    const engine::Object* tabs = FindSeen("tabs");
    if (!tabs) return false;
    stage.Tap(*tabs->Children()[std::size_t(ELobbyPage::Rank)]);
    stage.Run(1);
    return LookAt(stage, kLeague) && TouchPlayer(stage) && LookAt(stage, kPlayer);
}
