// A new player's first days, who follows every guide.
#pragma once
#include "game/ui/framework/EWindow.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"

bool IsFront(game::EWindow id); // and takes touches
bool GoTo(Stage& stage, game::ELobbyPage page);
bool FollowNews(Stage& stage); // friends and clubs announce themselves once they are open
bool PlayMatch(Stage& stage);  // from the search to the result

// From the search for the first match on. The player owns what play gives, and what two letters bring. False,
// and told, when a guide doesn't come, or leaves no way on.
bool SpendFirstDays(Stage& stage, StageServers& servers);
