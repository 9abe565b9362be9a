#include "game/social/ClubActions.h"

#include "common/tables/RewardTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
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

void ShowClubHead(const ClubDetail& club, engine::Image& emblem, engine::Text& name, engine::Text& president,
                  engine::Text& notice) {
    const ClubMember* leader = Module<ClubManager>::Instance()->GetClubLeader();
    emblem.SetSprite(GameResManager::GetClubSprite(club.clubIcon));
    name.SetText(club.clubName);
    president.SetText(leader ? leader->name : "");
    notice.SetText(club.clubAnnouncement.empty() ? LocalizeKey::Get("club_no_announcement")
                                                 : club.clubAnnouncement);
}

void Tip(const std::string& text) { UIManager::Instance().ShowTip(text, true); }
void TipDone(const char* term) { Tip(LocalizeKey::Get(term) + LocalizeKey::Get("club_success")); }

RequestFailure JoinFailure() { return {.answer = ToldBy(ClubManager::JoinErrorCode)}; }
RequestFailure OperationFailure() {
    return {.answer = ToldBy(ClubManager::OperationErrorCode), .asks = false};
}

}
