// Beside the result of a match (MatchResultWindow.cpp): its players can still send each other smileys and
// short phrases, and see whether the other one wants another match, or has left.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/canvas/Button.h"
#include "game/net/IRequest.h"
#include "game/play/battle/EmojiBubblePopup.h"
#include "game/play/battle/UIEmojiItem.h"

namespace game {

struct GetOpponentEmojiResponse;

class OpponentTalk final : public View {
public:
    engine::Event<const GetOpponentEmojiResponse&> rematch; // both want another match: this one
    engine::Event<> left;                                   // the opponent has left

    void Reset(); // forgets what was said after the match before
    void Begin(); // from now on, the server tells what the opponent does
    void End();
    void TellLeft() { remote->Keep("opponent_goes"); }           // shows it beside the opponent
    void AskAgain() { local->Keep("player_wants_match_again"); } // shows it beside the player
    void Refresh() { choice->RefreshEmoji(); }                   // what a subscription changes

    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnClickTalk();
    void OnClickEmoji(int id);
    void OnGetOpponentEmoji(EErrorCode code, const std::optional<GetOpponentEmojiResponse>& reply,
                            const std::string& info);

    engine::Handle<IRequest> poll;            // asks the server again and again
    std::deque<int> waiting;                  // what the opponent has sent, and isn't shown yet
    bool hasLeft = false, wantsAgain = false; // the opponent

    Part<engine::Button> talk{this, "talk", &OpponentTalk::OnClickTalk};
    Part<EmojiBubblePopup> choice{this, "emoji"};
    Part<UIEmojiItem> local{this, "localEmoji"}, remote{this, "remoteEmoji"};
};

}
