// A queue of what can't be shown to the player yet, such as a reward that arrives during a match. One after
// another is shown as soon as the player rests on a page away from lanes, or has closed a chest.
//
// What the player has got ("gains") is never lost: it also waits when something else takes the screen first,
// and through a new sign-in. All else is forgotten then.
#pragma once
#include "game/ui/framework/EWindow.h"
#include "game/ui/openings/ShopWindowData.h"

#include <any>
#include <functional>

namespace game {

class WindowBase;

void QueueGains(std::function<void()> show); // `show` opens a window with what the player has got
void QueueGains(const std::vector<RewardItem>& rewards);
void QueueGainsOfLastRun(); // that this player hadn't seen when the game ended; call it after a sign-in
void QueueWindow(std::function<void()> show);         // `show` opens any other window
void QueuePopup(EWindow popup, const std::any& data); // as gains if the popup has kShowsGains

std::vector<OpenBoxWindowData> QueuedChests(); // of this player
void ShowNextQueued();                         // does nothing while the player is busy

// ---- only for UIManager, which knows when
void QueueRestOf(const WindowBase& popup); // what it hasn't shown yet (WindowBase::Unseen), before it leaves
void ClearRecordIfAllSeen();               // call it when the player has seen all gains that were opened
void DropAllButGains();                    // before a new sign-in
void ClearQueue();                         // when the game begins

}
