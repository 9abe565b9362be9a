#include "tools/src/journey/Ranks.h"

#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/journey/Looks.h"

using namespace game;

namespace {

constexpr Look kLeague[] = {
    {"levels", "league-rewards"},          {"right", "league-next"},           {"close"},
    {"LeagueRow/avatar", "league-player"}, {"bubbles/view", "league-profile"}, {"close", "league"}};

}

bool SeeRanks(Stage& stage) {
    const engine::Object* tabs = FindSeen("tabs");
    if (!tabs) return false;
    stage.Tap(*tabs->Children()[std::size_t(ELobbyPage::Rank)]);
    stage.Run(1);
    return LookAt(stage, kLeague);
}
