#include "game/ui/cells/TokenVialityItem.h"

#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/TokenManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TokenVialityItem)

void TokenVialityItem::RefreshItem(bool isAnim) {
    constexpr float kSeconds = 0.2f;
    const TokenManager& pass = *Module<TokenManager>::Instance(); // there once signed in
    const int has = pass.GetCurrentLevelVitality(), wanted = pass.PointsOfCurrentLevel();
    const bool isMax = pass.IsMaxLevel();
    next->SetText(isMax ? "" : LocalizeKey::Format("token_next", pass.GetCurrentLevel()));
    points->SetText(isMax ? LocalizeKey::Get("token_all_reached") : Concat(has, '/', wanted));
    const float part = wanted > 0 ? float(has) / float(wanted) : 1;
    Tween::KillAll(*progress);
    if (isAnim)
        Tween::Slide(*progress, part, kSeconds);
    else
        progress->Set(part);
}

}
