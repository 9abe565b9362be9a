/*
 * Lists the club's messages and sends the stamps that the player picks. RefreshView copies the
 * chat from Clubs(), and the list asks for rows by index into that copy: KindOf picks the cell,
 * which then shows a stamp, a phrase or news. A picked stamp goes from OnStamp into a request kept
 * in `sending`, and OnSent deals with its failure. Both directions rely on Stamps(), which turns a
 * stamp into its place in a sorted list and back. ShowChatView and HideChatView animate the panel,
 * while Dispose shuts it at once.
 */
#include "game/social/ClubChatView.h"

#include "common/tables/RewardTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "engine/text/Markup.h"
#include "engine/tween/Tween.h"
#include "game/api/ClubRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/net/GameRequestManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Wording.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ClubChatItem)
REGISTER_COMPONENT(ClubChatView)

namespace {

constexpr float kChatFadeSeconds = 0.2f;

enum class ChatRow { News, Other, Own }; // in the order in which OnCreate adds these kinds to the list

// Whatever isn't a stamp is news, even if it names the player as its sender.
ChatRow KindOf(const ChatMsg& message) {
    if (message.type != EChatMsgType::Emoji) return ChatRow::News;
    return IsFromPlayer(message) ? ChatRow::Own : ChatRow::Other;
}

// Messages name a stamp by its place in this list: all pictures, then the phrases.
std::vector<const EmojiData*> Stamps() {
    std::vector<const EmojiData*> stamps;
    for (const EmojiData& emoji : Tables().GetAllData<EmojiData>()) stamps.push_back(&emoji);
    // The sort must be stable: stamps of one type keep the order of the table, so the sender's
    // place means the same stamp to the reader. Reordering the table changes what older messages
    // show.
    std::ranges::stable_sort(stamps, {}, &EmojiData::type);
    return stamps;
}

// Null for news, and for stamps that only a newer version knows.
const EmojiData* StampIn(const ChatMsg& message) {
    const auto stamps = Stamps();
    const int place = message.emojiId; // which is no id
    // With 20 stamps, places 0 to 19 are valid; a negative or larger one gives null rather than a
    // read outside the list.
    const bool isKnown = place >= 0 && place < int(stamps.size());
    return message.type == EChatMsgType::Emoji && isKnown ? stamps[std::size_t(place)] : nullptr;
}
bool IsPhrase(const EmojiData* stamp) { return stamp && stamp->type != EEmojiType::Emoji; }

}

// A message without a sender counts as someone else's.
bool IsFromPlayer(const ChatMsg& message) {
    return message.playerInfo && message.playerInfo->userId == Player().userId;
}

std::string NewsText(const ChatMsg& message) {
    const auto name = [](const std::optional<PlayerInfo>& player) {
        // Names are chosen by players and end up in a text with markup, so their own markup is
        // escaped.
        return player ? EscapeMarkup(PlayerName(*player)) : "";
    };
    std::string news;
    if (message.type == EChatMsgType::ShareBox) {
        news = LocalizeKey::Format("club_player_shared", name(message.playerInfo));
    } else if (message.challengeMsg) {
        auto first = message.challengeMsg->promoterUser.value_or(ClubChallengeUser{});
        auto second = message.challengeMsg->receiverUser.value_or(ClubChallengeUser{});
        const bool isResult = message.type == EChatMsgType::ChallengeResule;
        // Results put the promoter second unless they won: if A challenged B and lost, B is named
        // first. A mere challenge keeps promoter before receiver. The users are copies, so
        // swapping leaves the message alone.
        if (isResult && !first.isWin) std::swap(first, second); // the winner is named first
        news = LocalizeKey::Format(isResult ? "club_challenge_result" : "club_challenge_info",
                                   name(first.playerInfo), name(second.playerInfo));
    }
    // Must come before the prefix is added, or a stamp would yield a bare heading instead of an
    // empty text.
    if (news.empty()) return news;
    return Concat("<color=#FFC943>[", LocalizeKey::Get("club_system_info"), "]</color> ", news);
}

// ---- a message

void ClubChatItem::RefreshItem(const ChatMsg& message) {
    ShowStampOrWords(message);
    ShowSender(message);
}

void ClubChatItem::ShowStampOrWords(const ChatMsg& message) {
    const EmojiData* shown = StampIn(message);
    const bool isPicture = shown && !IsPhrase(shown);
    stamp->Owner().SetActive(isPicture);
    // `motion` and `stamp` sit on the same object. Where there is a motion it shows the picture;
    // the strip has none and gets a still sprite.
    if (isPicture && motion) motion->Show(shown->id, shown->resource);
    if (isPicture && !motion) stamp->SetSprite(shown->resource);
    // Wording calls this again when the language changes.
    Wording::Say(*words, [message, phrase = IsPhrase(shown) ? shown->resource : ""] {
        return phrase.empty() ? NewsText(message) : LocalizeKey::Get(phrase);
    });
}

void ClubChatItem::ShowSender(const ChatMsg& message) {
    if (name) { // news name their players in the text
        const bool isSaid = message.type == EChatMsgType::Emoji && message.playerInfo;
        const std::string speaker = isSaid ? PlayerName(*message.playerInfo) : "";
        name->SetText(speaker);
        name->Owner().SetActive(!speaker.empty());
    }
    // Set before the picture is requested, since OnAvatar compares against it. A message without a
    // player empties it, so a late picture for the row's former sender is dropped.
    sender = message.playerInfo ? message.playerInfo->userId : "";
    if (avatar && message.playerInfo)
        AvatarCacher::Instance().GetPlayerAvatar(*message.playerInfo, Guarded(this, &ClubChatItem::OnAvatar));
}

// `avatar` is optional, but ShowSender only asks for a picture where it exists, so it needs no
// check here.
void ClubChatItem::OnAvatar(const std::string& whose, const AvatarPicture& picture) {
    if (whose == sender) picture.ShowOn(*avatar);
}

// ---- all of them

void ClubChatView::OnCreate() {
    const auto showSaid = [this](ClubChatItem& item, int row) { ShowSaid(item, MessageAt(row)); };
    messages->AddKind<Object>("Cell/ChatNews", [this](Object& text, int row) {
        // Copies the message, because the text may be made again after `shown` has been replaced.
        Wording::Say(text.Need<engine::Text>(), [news = MessageAt(row)] { return NewsText(news); });
    });
    messages->AddKind<ClubChatItem>("Cell/ChatOther", showSaid);
    messages->AddKind<ClubChatItem>("Cell/ChatOwn", showSaid);
    // The number returned selects a kind by the order of the AddKind calls above, so those and
    // ChatRow must change together.
    messages->kindOf = [this](int row) { return int(KindOf(MessageAt(row))); };
    stamps->chosen.Connect(this, &ClubChatView::OnStamp);
}

void ClubChatView::ShowSaid(ClubChatItem& item, const ChatMsg& message) {
    // Rows are reused for other messages, so the style is set each time and not only for phrases.
    const bool isPhrase = IsPhrase(StampIn(message));
    if (IsFromPlayer(message))
        ApplyStyle(item.Owner(), isPhrase ? "own-phrase" : "own-stamp");
    else
        ApplyStyle(item.Owner(), isPhrase ? "other-phrase" : "other-stamp");
    item.RefreshItem(message);
}

void ClubChatView::RefreshView() {
    if (!Owner().IsActiveSelf()) return;
    // The copy must be in place before Show, which has the rows read through MessageAt. Until the
    // next refresh, rows and indices stay in step even if the chat grows.
    shown = Clubs().ChatStack;
    silence->SetActive(shown.empty());
    messages->Show(int(shown.size()), ListView::Place::Kept);
    // Compares ids rather than lengths, so a new message is noticed even if an old one has dropped
    // out. With 12 messages the jump goes to row 11.
    const bool isNew = newest != Clubs().NewestChatId();
    newest = Clubs().NewestChatId();
    if (isNew) messages->JumpTo(int(shown.size()) - 1); // otherwise the player may be reading older ones
    stamps->RefreshEmoji();
}

void ClubChatView::Dispose() {
    stamps->ResetData();
    Tween::KillAll(Owner());
    Owner().SetActive(false);
}

void ClubChatView::ShowChatView() {
    Object& panel = Owner();
    CanvasGroup& group = CanvasGroup::Of(panel);
    // Ends a hide still under way, which would otherwise shrink the panel again and switch it off.
    // The panel must then be active before RefreshView, which returns early on a hidden one.
    Tween::KillAll(panel);
    panel.SetActive(true);
    panel.SetLocalScale({0, 0, 1});
    group.alpha = 0;
    group.interactable = true;
    Tween::Scale(panel, {1, 1, 1}, kChatFadeSeconds).SetEase(Ease::OutBack);
    Tween::Number(group, 0, 1, kChatFadeSeconds, [&group](float alpha) { group.alpha = alpha; });
    newest = 0; // so that it begins with the newest
    RefreshView();
}

void ClubChatView::HideChatView() {
    Object& panel = Owner();
    CanvasGroup& group = CanvasGroup::Of(panel);
    Tween::KillAll(panel);
    // Taps are shut off at once, while the panel is still visible and fading.
    group.interactable = false;
    Tween::Scale(panel, {0, 0, 1}, kChatFadeSeconds);
    // Starts from the present alpha, not from 1, so closing a panel that is only half faded in
    // doesn't make it flash.
    Tween::Number(group, group.alpha, 0, kChatFadeSeconds, [&group](float alpha) {
        group.alpha = alpha;
    }).OnComplete(Guarded(this, [this] { Owner().SetActive(false); }));
}

// ---- saying something

void ClubChatView::OnSend() { UIManager::Instance().ShowBubblePopupWindow(*stamps); }

// Turns the id of the picked stamp into its place, which is what messages carry: the stamp at
// index 7 is sent as "7", whatever its id. An id not in the table sends nothing.
void ClubChatView::OnStamp(int id) {
    const auto all = Stamps();
    const auto stamp = std::ranges::find(all, id, &EmojiData::id);
    if (stamp == all.end()) return;
    constexpr std::size_t kMostWaiting = 5;
    // Finished requests are dropped before counting, so only those still waiting fill the limit.
    // With 5 waiting, a sixth stamp is refused with a tip.
    std::erase_if(sending, [](auto& sent) { return !sent->Requesting(); });
    if (sending.size() >= kMostWaiting) return Tip(LocalizeKey::sendFrequently());
    const auto place = stamp - all.begin();
    auto& said = *sending.emplace_back(
        BattleRequests::SendMessage(Clubs().NewestChatId(), EChatMsgType::Emoji, std::to_string(place)));
    // The handler is attached before sending, so that no answer can be missed.
    said.OnResponse(
        Guarded(this, [this](EErrorCode code, const std::optional<SendMessageResponse>&) { OnSent(code); }));
    said.SendIgnoreResponse(); // it goes out once there is a line, however late, and its answer is heard
    UIManager::Instance().TellOfWaiting(&said); // which notices when the request is gone
    MatchConnection().EstablishConnection();
}

void ClubChatView::OnSent(EErrorCode code) {
    // Asks for the club's state again, so that the client learns it is out of the club. The
    // failure is still reported by the next line.
    if (code == EErrorCode::ClubPlayerNoJoin) NetworkManager::ClubDashboardRequest({}); // removed meanwhile
    if (code != EErrorCode::None) AnswerFailure({.isVital = false}, code, {}, "SendMessage");
}

}
