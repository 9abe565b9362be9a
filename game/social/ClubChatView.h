// What the members of a club say, newest at the bottom, and the stamps to say it with.
#pragma once
#include "common/records/ChatFrames.h"
#include "game/api/BattleRequests.h"
#include "game/play/battle/EmojiBubblePopup.h"
#include "game/ui/cells/EmojiMotion.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace engine {
class Button;
}

namespace game {

std::string NewsText(const ChatMsg& message); // what the club itself tells; markup
bool IsFromPlayer(const ChatMsg& message);

// One message: in the chat, or short on the strip that leads there.
class ClubChatItem final : public View {
public:
    void RefreshItem(const ChatMsg& message);

private:
    void OnAvatar(const std::string& whose, const AvatarPicture& picture);

    std::string sender;
    Part<engine::Image> avatar{this, "avatar", Optional}, stamp{this, "stamp"};
    Part<EmojiMotion> motion{this, "stamp", Optional}; // not on the strip
    Part<engine::Text> name{this, "name", Optional}, words{this, "words"};
};

class ClubChatView final : public BaseView {
public:
    void ShowChatView();
    void HideChatView();

    void OnCreate() override;
    void RefreshView() override;
    void Dispose() override;

private:
    void OnSend();
    void OnStamp(int emojiId);
    void OnSent(EErrorCode code);

    int newest = 0; // chat id of the last message that was shown
    std::vector<BattleRequests::Request<SendMessageResponse>> sending; // they may wait for the line
    Part<ListView> messages{this, "messages"};
    Part<> silence{this, "silence"};
    Part<EmojiBubblePopup> stamps{this, "stamps"};
    Part<engine::Button> send{this, "send", &ClubChatView::OnSend},
        hide{this, "hide", &ClubChatView::HideChatView};
};

}
