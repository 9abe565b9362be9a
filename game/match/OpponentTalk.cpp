/*
 * Lets the two players of a finished match exchange emojis while a poll reports what the opponent
 * does. Each good reply adds ids to a queue, which OnUpdate empties one at a time, and may raise
 * left or rematch. Once the opponent has left, Begin starts no new poll until Reset clears that.
 */
#include "game/match/OpponentTalk.h"

#include "common/records/MatchRecords.h"
#include "game/api/MatchRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/framework/UIManager.h"

namespace game {

REGISTER_COMPONENT(OpponentTalk)

void OpponentTalk::OnCreate() { choice->chosen.Connect(this, &OpponentTalk::OnClickEmoji); }

void OpponentTalk::Reset() {
    waiting.clear();
    hasLeft = wantsAgain = false;
    choice->Owner().SetActive(false);
    for (UIEmojiItem* said : {local.Get(), remote.Get()}) said->Clear();
}

void OpponentTalk::Begin() {
    End();
    if (!hasLeft) poll = NetworkManager::GetOpponentEmoji(Guarded(this, &OpponentTalk::OnGetOpponentEmoji));
}

void OpponentTalk::End() {
    if (poll) poll->Abort();
    poll = {};
}

void OpponentTalk::OnGetOpponentEmoji(EErrorCode code, const std::optional<GetOpponentEmojiResponse>& reply,
                                      const std::string&) {
    if (code != EErrorCode::None) return GameLog::LogError("Get opponent emoji error: " + NameOf(code));
    if (!reply) return;
    waiting.insert(waiting.end(), reply->emojiIdList.begin(), reply->emojiIdList.end());
    // The ids are queued before this, so the opponent's last words still appear. A reply with
    // leave set never raises rematch.
    if (reply->leave) {
        hasLeft = true;
        left.Raise();
        return End();
    }
    // Later replies may repeat the wish; wantsAgain keeps it from being shown again until Reset.
    if (reply->challengeAgain && !wantsAgain) {
        wantsAgain = true;
        remote->Keep("player_wants_match_again");
    }
    if (!reply->matchUuid.empty()) rematch.Raise(*reply);
}

void OpponentTalk::OnUpdate() {
    if (waiting.empty() || remote->IsShowing()) return;
    remote->Show(waiting.front());
    waiting.pop_front();
}

void OpponentTalk::OnClickTalk() {
    UIManager::Instance().ShowBubblePopupWindow(*choice);
    GAHelper::TutorialLog("fte_26");
}

void OpponentTalk::OnClickEmoji(int id) {
    // Shown at once, without waiting for the server; a failure is only logged.
    local->Show(id);
    NetworkManager::SendEmoji(id, [](EErrorCode code, auto&) {
        const bool hasJustLeft = code == EErrorCode::MatchOver; // the opponent, which is no error
        if (code != EErrorCode::None && !hasJustLeft) GameLog::LogError("Send emoji error: " + NameOf(code));
    });
}

}
