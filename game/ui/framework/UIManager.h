// The whole interface: the stack of full-screen windows, popups above them, notices, rewards and waiting.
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

// From the back to the front.
enum class EFront { Nothing, Page, Popup, Guide, Reward, Bubble, Waiting };

class UIManager final : public StackWindowController {
public:
    UIManager();
    static UIManager& Instance(); // made when first asked for

    // ---- what the player sees in front. The back key goes there.
    EFront InFront() const;
    WindowBase* Front() const;  // the popup on top or, without one, the top window; or null
    bool IsLaneInFront() const; // or a play prepares it

    // ---- what comes by itself (UnaskedPopups)
    // Whether something may, now: the player rests before a page, and neither plays nor looks
    // for an opponent.
    bool IsFree() const;
    // Calls it when the player next comes to the lobby, or back from what lay above it, unless a play begins
    // before. By then, what it would offer may have gone: it looks again.
    void OfferInLobby(std::function<void(UIManager&)> offer);
    // What is due as soon as the lobby lies open again. It isn't called any more once the player has gone on
    // there: the next arrival looks anew at what is due.
    void OfferNext(std::function<void(UIManager&)> next);
    // Opens what the player hasn't asked for, which no finger answers that still taps there.
    void OpenUnasked(const std::function<void(UIManager&)>& open);
    // As long as somebody holds this, nothing comes by itself.
    [[nodiscard]] std::shared_ptr<void> KeepQuiet() const { return quiet; }
    bool IsQuiet() const { return quiet.use_count() > 1; }

    // ---- plays
    // Until its lane is there, a play holds this: nothing can be touched. Whatever arrives from now on waits
    // until the lane has been left, unless it is made for lanes.
    [[nodiscard]] std::shared_ptr<void> PrepareStage();
    void ClearStage(); // takes away all that lies in front of the top window, but the question about leaving

    // ---- windows
    // Popups above the former page go with it, but for messages.
    WindowBase* ShowWindow(EWindow id, ShowOption option = {}) override;
    void BackToMainPage(ShowOption option = {}); // a MainLobbyWindowData, or nothing
    void GotoCoinShop();
    void GoToCashShop();

    // ---- popups: all are seen. One mask lies right behind the one on top, and dims and covers the others.
    // Null when it can't be made, or has to wait: for the end of a lane, or until the player has seen what
    // lies in the one that is open. Any other that is open already enters anew.
    WindowBase* ShowPopupWindow(EWindow id, ShowOption option = {});
    WindowBase* GetPopupWindow(EWindow id) const;
    int currentPopupWindowCount() const { return int(popupWindows.size()); }
    void CloseAllPopupWindow();
    WindowBase* ShowSample(EWindow id); // for developers: in its usual place, with sample data
    void ShowBehind(EWindow popup);     // opens the window that is behind this popup in the game

    // ---- messages. Texts are shown as they are; an empty `no` gives one button. A message waits until the
    // one before is answered. One that closes without an answer calls closeHandler, else noHandler; the back
    // key presses the only button.
    void ShowCommonPopup(std::string title, std::string content, std::string ok, std::string no,
                         PopupHandler okHandler = {}, PopupHandler noHandler = {},
                         PopupHandler closeHandler = {});
    // Before what costs something, or can't be taken back.
    void Confirm(std::string question, std::string yes, std::string no, PopupHandler confirmed);
    void ShowMessage(CommonPopupWindowData message);
    void ShowNext(CommonPopupWindowData message); // once the open one is answered
    void ShowCommonPopupOK(std::string title, std::string content, std::string ok,
                           PopupHandler okHandler = {}, PopupHandler closeHandler = {});
    void ShowLackCoinPopup();
    void ShowLackCashPopup();
    void ShowTip(const std::string& text, bool instantShow = false);

    // Any touch closes the bubble, except the next one after KeepBubble. One that belongs beside what was
    // touched is put there by `place`: only then does it surely lie in its window.
    void ShowBubblePopupWindow(BubblePopupWindow& bubble, const std::function<void()>& place = {});
    void CloseBubblePopup();
    void KeepBubble();

    // ---- waiting
    void WaitNetmessageLoading(IRequest* request); // nothing for null
    // Covers nothing: what is open goes on; nothing for null. `whatFor`: a text's key.
    void TellOfWaiting(IRequest* request, const char* whatFor = "");
    // As long as somebody holds this: a task in a variable, or who waits for a call in what is called.
    // What is over in a few frames shows no spinner, which would only flash.
    [[nodiscard]] std::shared_ptr<void> ShowLoading(double spinnerAfter = 0.5);
    void HideLoading(); // though some requests are still open
    bool loadingShow() const;

    // ---- the throw control, behind the windows
    void LoadUserOperationUI(); // hidden at first; there is one at most
    void DestroyUserOperationUI();
    engine::Object* userOperationUI() const { return operationUI.Get(); } // see BowlingOperationUI

    // ---- rewards, above all windows
    void ShowReward(const RewardItem& reward) { ShowReward(std::vector{reward}, {}); }
    // One after another; `done` is called when the last one begins to show.
    void ShowReward(const std::vector<RewardItem>& rewards, std::function<void()> done);
    void ShowReward(const RewardItem& ball, engine::RectTransform& target); // a tap sends it there
    void ShowRewards(const std::vector<RewardItem>& rewards, engine::RectTransform* target = nullptr);
    void ShowUpgradeEquip(const EquipItem& equipItem);
    void ShowSevenDayGuideBall(); // ends with OnTutorialSevenDayAnimFinish
    void SetRewardLeaveCall(std::function<void()> leaveCall);
    void ShowBoxReward(const std::vector<BoxItem>& boxes); // one after another

    void OnCreate() override;
    void OnUpdate() override;
    void OnWindowClose(WindowBase& window) override;
    void ClearAll() override;
    void QuitGameUILog() override;

private:
    WindowBase* ShowOnLobbyPage(EWindow id, const ShowOption& option);
    engine::Object& WindowRoot() override;
    WindowBase* Take(EWindow id) override;
    void LetLeave(const WindowList& popups);
    void PlacePopupMask(); // behind the one that is on top now
    void GoToShop(CurrencyType currency);
    void OnBack();
    bool IsAllSeen() const; // of what the player has got and was opened
    void OnClickLog();

    Part<> normalRoot, popupRoot, popupMask, formerMask;
    Part<UnaskedPopups> unasked;
    Part<BubbleLayer> bubbles;
    Part<TipView> tip;
    Part<WaitPanel> wait;
    Part<RewardPanel> rewards;
    Part<UIHoldTrigger> logTrigger; // for developers
    WindowList popupWindows;        // in the order in which they were opened
    engine::Handle<engine::Object> operationUI;
    std::shared_ptr<void> quiet = std::make_shared<int>();
    std::weak_ptr<void> preparing;                         // a play
    std::deque<CommonPopupWindowData> messages;            // that wait
    std::shared_ptr<void> asked = std::make_shared<int>(); // new for each play, which hears no older answers
};

// A tip with the text of a localisation key, at once.
void TipTerm(const char* term, const std::string& value = {});

}
