// What can't be shown yet waits here, one after another: until the player rests on a page away from lanes, or
// has closed a chest. What the player has got is shown in any case, whatever takes the screen before, and
// after a new sign-in, too, which forgets all else.
#pragma once
#include "game/ui/framework/EWindow.h"
#include "game/ui/openings/ShopWindowData.h"

#include <any>
#include <functional>

namespace game {

class WindowBase;

void ShowUnseen(std::function<void()> show);             // what the player has got
void ShowLater(std::function<void()> show);              // anything else
void ShowLater(EWindow popup, std::any data);            // either, as kShowsGains says
void KeepUnseen(const std::vector<RewardItem>& rewards); // shows these then
void RecallUnseen(); // those that this player hadn't seen when the game ended
std::vector<OpenBoxWindowData> WaitingChests();
void ShowNextUnseen(); // unless the player is busy

// ---- for UIManager
void KeepUnseen(const WindowBase& popup); // before it leaves for something else
void NoteAllSeen();                       // that was opened
void KeepOnlyGains();                     // somebody signs in anew
void ForgetUnseen();                      // the game begins

}
