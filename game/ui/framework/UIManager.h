// The whole interface: a stack of full-screen windows ("pages"), popups above them, and above all these the
// messages, notices, bubbles and rewards, and what covers the screen while the player waits.
#pragma once
#include "common/records/CommonRecords.h"
#include "game/ui/framework/CommonPopup.h"
#include "game/ui/framework/StackWindowController.h"

#include <deque>

namespace engine {
class RectTransform;
}

namespace game {

class BubbleLayer;
class BubblePopupWindow;
class IRequest;
class RewardPanel;
class TipView;
class UIHoldTrigger;
class UnaskedPopups;
class WaitPanel;

// What the player may see in front, from the back to the front.
enum class EFront { Nothing, Page, Popup, Guide, Reward, Bubble, Waiting };

class UIManager final : public StackWindowController {
public:
    UIManager();
    static UIManager& Instance(); // made when first asked for

    // ---- what the player sees in front. The back key goes there.
    EFront InFront() const;
    WindowBase* Front() const;  // the popup opened last or, without one, the page; or null
    bool IsLaneInFront() const; // or a play prepares it

    // ---- what opens by itself, such as offers (UnaskedPopups)
    bool IsFree() const; // whether the player rests before a page, and nobody holds KeepQuiet
    using Offer = std::function<void(UIManager&)>;
    // Both call `offer` as soon as the lobby lies open. If the player goes on there first, OfferNext drops
    // it, and OfferInLobby keeps it for the next arrival, unless a play begins before: so `offer` looks again
    // whether it is due.
    void OfferNext(Offer offer);
    void OfferInLobby(Offer offer);
    // Calls `open` at once. Its popup takes no taps that are still meant for what was there before.
    void OpenUnasked(const Offer& open);
    // As long as somebody holds this, nothing opens by itself.
    [[nodiscard]] std::shared_ptr<void> KeepQuiet() const { return quiet; }
    bool IsQuiet() const { return quiet.use_count() > 1; } // whether anybody does

    // ---- plays
    // A play holds this until its lane is there: nothing can be touched. Popups that aren't for lanes wait
    // until that has been left.
    [[nodiscard]] std::shared_ptr<void> PrepareStage();
    void ClearStage(); // takes away all that lies in front of the page, but the question about leaving

    // ---- pages
    // The popups above the former page leave with it, but for messages.
    WindowBase* ShowWindow(EWindow id, ShowOption option = {}) override;
    void BackToMainPage(ShowOption option = {}); // to the lobby, with a MainLobbyWindowData or nothing
    void GotoCoinShop();
    void GoToCashShop(); // to the gifts where nobody sells cash
    void GoToGifts();

    // ---- popups. All of them are seen; a mask right behind the one on top dims and covers the others.
    // Opens one, or lets it enter anew. Null when it can't be made, or has to wait: until a lane has been
    // left, or the player has seen the gains in the one that is open.
    WindowBase* ShowPopupWindow(EWindow id, ShowOption option = {});
    WindowBase* GetPopupWindow(EWindow id) const;
    int currentPopupWindowCount() const { return int(popupWindows.size()); }
    void CloseAllPopupWindow();

    // ---- windows for developers
    WindowBase* ShowSample(EWindow id); // in its usual place, with sample data
    void ShowBehind(EWindow popup);     // opens the window that is behind this popup in the game

    // ---- messages. Texts are shown as they are; an empty `no` gives one button. A message waits until the
    // one before is answered. One that closes without an answer calls closeHandler, else noHandler; the back
    // key presses the only button.
    void ShowCommonPopup(std::string title, std::string content, std::string ok, std::string no,
                         PopupHandler okHandler = {}, PopupHandler noHandler = {},
                         PopupHandler closeHandler = {});
    void ShowCommonPopupOK(std::string title, std::string content, std::string ok,
                           PopupHandler okHandler = {}, PopupHandler closeHandler = {});
    // Asks before something that costs, or can't be taken back.
    void Confirm(std::string question, std::string yes, std::string no, PopupHandler confirmed);
    void ShowLackCoinPopup();
    void ShowLackCashPopup();
    void ShowMessage(CommonPopupWindowData message);
    void PutBackMessage(CommonPopupWindowData message); // it comes again as soon as the open one is answered
    void ShowTip(const std::string& text, bool instantShow = false); // a short notice, without an answer

    // ---- bubbles (BubbleLayer). Any touch closes the bubble, except the next one after KeepBubble.
    void ShowBubblePopupWindow(BubblePopupWindow& bubble, const std::function<void()>& place = {});
    void CloseBubblePopup();
    void KeepBubble();

    // ---- waiting
    void WaitNetmessageLoading(IRequest* request); // covers the screen until it is answered
    // Only says, when it takes long, that the game waits. `whatFor`: a text's key, if not for the server.
    void TellOfWaiting(IRequest* request, const char* whatFor = "");
    // Covers the screen as long as somebody holds this. The spinner comes later: a short one flashes.
    [[nodiscard]] std::shared_ptr<void> ShowLoading(double spinnerAfter = 0.5);
    void HideLoading(); // though some requests are still open
    bool loadingShow() const;

    // ---- the control that throws the ball (BowlingOperationUI), behind the windows
    void LoadUserOperationUI(); // hidden at first; there is one at most
    void DestroyUserOperationUI();
    engine::Object* userOperationUI() const { return operationUI.Get(); }

    // ---- rewards, above all windows. On a lane they wait until that has been left.
    void ShowReward(const RewardItem& reward) { ShowReward(std::vector{reward}, {}); }
    // One after another; `done` is called when the last one begins to show.
    void ShowReward(const std::vector<RewardItem>& rewards, std::function<void()> done);
    void ShowReward(const RewardItem& ball, engine::RectTransform& target); // a tap sends it there
    void ShowRewards(const std::vector<RewardItem>& rewards, engine::RectTransform* target = nullptr);
    void ShowUpgradeEquip(const EquipItem& equipItem);
    void ShowSevenDayGuideBall();                             // ends with OnTutorialSevenDayAnimFinish
    void SetRewardLeaveCall(std::function<void()> leaveCall); // see RewardPanel::leaveCall
    void ShowBoxReward(const std::vector<BoxItem>& boxes);    // one after another

    void OnCreate() override;
    void OnUpdate() override;
    void OnWindowClose(WindowBase& window) override;
    void ClearAll() override; // for a new sign-in
    void QuitGameUILog() override;

private:
    EFront FrontBehindWaiting() const;
    bool HasPlayerSeenGains() const;
    void OnBack();

    engine::Object& WindowRoot() override;
    WindowBase* Take(EWindow id) override;
    WindowBase* TakePopup(EWindow id);
    void LetLeave(const WindowList& popups);
    void PlacePopupMask();

    bool IsToldAlready(const CommonPopupWindowData& message) const;
    void ShowNextMessage();
    void AnswerAllMessages();
    void OnClickLog();

    Part<> normalRoot, popupRoot, popupMask, formerMask;
    Part<UnaskedPopups> unasked;
    Part<BubbleLayer> bubbles;
    Part<TipView> tip;
    Part<WaitPanel> wait;
    Part<RewardPanel> rewards;
    Part<UIHoldTrigger> logTrigger; // opens the log; for developers
    // As they were opened. One that is asked for again comes to the front, but the back key goes to the last.
    WindowList popupWindows;
    engine::Handle<engine::Object> operationUI;
    std::shared_ptr<void> quiet = std::make_shared<int>();
    std::weak_ptr<void> preparing; // what a play holds that prepares its lane

    std::deque<CommonPopupWindowData> messages; // that wait
    CommonPopupWindowData openMessage;          // the one that was opened last, without its handlers
    // New for each play. Answers to messages from before are dropped.
    std::shared_ptr<void> stage = std::make_shared<int>();
};

// A short notice, at once: a text, or that of a localisation key.
void Tip(const std::string& text);
void TipTerm(const char* term, const std::string& value = {});

}
