// After a match its players can still talk, and ask each other for another one.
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
    engine::Event<const GetOpponentEmojiResponse&> rematch; // both want it: the match that it is
    engine::Event<> left;                                   // the opponent has

    void Reset(); // for another match
    void Begin(); // from now on it hears what the opponent does
    void End();
    void TellLeft() { remote->Keep("opponent_goes"); }
    void AskAgain() { local->Keep("player_wants_match_again"); }
    void Refresh() { choice->RefreshEmoji(); } // what a subscription changes

    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnClickTalk();
    void OnClickEmoji(int id);
    void OnGetOpponentEmoji(EErrorCode code, const std::optional<GetOpponentEmojiResponse>& reply,
                            const std::string& info);

    engine::Handle<IRequest> poll;
    std::deque<int> waiting; // of what the opponent has sent
    bool hasLeft = false, wantsAgain = false;

    Part<engine::Button> talk{this, "talk", &OpponentTalk::OnClickTalk};
    Part<EmojiBubblePopup> choice{this, "emoji"};
    Part<UIEmojiItem> local{this, "localEmoji"}, remote{this, "remoteEmoji"};
};

}
