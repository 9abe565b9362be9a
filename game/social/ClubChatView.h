// The chat of the player's club. Members say something by "stamps": pictures and ready-made phrases. Between
// these stand news that the club itself tells, such as the result of a match between members.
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

std::string NewsText(const ChatMsg& message); // with markup; empty for a stamp
bool IsFromPlayer(const ChatMsg& message);

// A message: in the chat, or in short on the strip that leads there.
class ClubChatItem final : public View {
public:
    void RefreshItem(const ChatMsg& message);

private:
    void ShowStampOrWords(const ChatMsg& message);
    void ShowSender(const ChatMsg& message);
    void OnAvatar(const std::string& whose, const AvatarPicture& picture);

    std::string sender; // the player's id: the row may show another message when a picture arrives
    Part<engine::Image> avatar{this, "avatar", Optional}, stamp{this, "stamp"};
    Part<EmojiMotion> motion{this, "stamp", Optional}; // not on the strip
    Part<engine::Text> name{this, "name", Optional}, words{this, "words"};
};

// The panel with all messages, the newest at the bottom. It opens above ClubHomeView.
class ClubChatView final : public BaseView {
public:
    void ShowChatView();
    void HideChatView();

    void OnCreate() override;
    void RefreshView() override;
    void Dispose() override;

private:
    static void ShowSaid(ClubChatItem& item, const ChatMsg& message);
    const ChatMsg& MessageAt(int row) const { return shown[std::size_t(row)]; }
    void OnSend();        // opens the stamps to choose from
    void OnStamp(int id); // says it; the id of an EmojiData
    void OnSent(EErrorCode code);

    std::vector<ChatMsg> shown; // as they are listed
    int newest = 0;             // chat id of the last message that was shown
    std::vector<BattleRequests::Request<SendMessageResponse>> sending; // they may wait for the line
    Part<ListView> messages{this, "messages"};
    Part<> silence{this, "silence"};
    Part<EmojiBubblePopup> stamps{this, "stamps"};
    Part<engine::Button> send{this, "send", &ClubChatView::OnSend},
        hide{this, "hide", &ClubChatView::HideChatView};
};

}
