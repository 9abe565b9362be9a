// What players have got is seen, whatever takes the screen before: it is shown after that.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/scene/Component.h"

#include <any>
#include <functional>

namespace game {

class WindowBase;

// On a popup that shows what the player has got.
class ShowsGains final : public engine::Component {
public:
    std::function<std::any()> unseen; // what to open it with again; empty once all has been seen
};

// Calls it when the player is on a page next, away from lanes. It waits through a new sign-in, too.
void ShowUnseen(std::function<void()> show);
void KeepUnseen(const std::vector<RewardItem>& rewards); // shows these then

// ---- for UIManager
void KeepUnseen(const WindowBase& popup);                 // before it leaves for something else
std::function<void()> TakeUnseen(const WindowBase& page); // null as long as somebody else may be looking
void NoteAllSeen();                                       // that was opened
void ForgetUnseen();

}
