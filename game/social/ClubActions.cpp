#include "game/social/ClubActions.h"

#include "common/tables/RewardTables.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/ClubManager.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

std::function<bool(EErrorCode)> ToldBy(std::string (*textOf)(EErrorCode)) {
    return [textOf](EErrorCode code) {
        const std::string text = textOf(code);
        if (!text.empty()) Tip(text);
        return !text.empty();
    };
}

}

const ClubConfigData& ClubConfig() {
    static const ClubConfigData kNone;
    const ClubConfigData* config = Module<GameDataHub>::Instance()->ClubConfig();
    return config ? *config : kNone;
}

void Tip(const std::string& text) { UIManager::Instance().ShowTip(text, true); }
void TipDone(const char* term) { Tip(LocalizeKey::Get(term) + LocalizeKey::Get("club_success")); }

RequestFailure JoinFailure() { return {.answer = ToldBy(ClubManager::JoinErrorCode)}; }
RequestFailure OperationFailure() {
    return {.answer = ToldBy(ClubManager::OperationErrorCode), .asks = false};
}

}
