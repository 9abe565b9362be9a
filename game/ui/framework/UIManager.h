// The whole interface: the stack of full-screen windows, popups above them, notices, rewards and waiting.
#pragma once
#include "game/net/IRequest.h"
#include "game/net/records/Enums.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/CommonPopup.h"
#include "game/ui/framework/StackWindowController.h"
#include "game/ui/framework/TipView.h"
#include "game/ui/framework/WaitPanel.h"

namespace game {

class UIManager final : public StackWindowController {
public:
    static UIManager& Instance(); // made when first asked for

    // ---- windows
    void BackToMainPage(ShowOption option = {}); // a MainLobbyWindowData, or nothing
    void GotoCoinShop();
    void GoToCashShop();

    // ---- popups: all are seen, the last one on top, with one mask behind them
    // Null when it can't be made. One that is open already enters anew.
    WindowBase* ShowPopupWindow(EWindow id, ShowOption option = {});
    WindowBase* GetPopupWindow(EWindow id) const;
    int currentPopupWindowCount() const { return int(popupWindows.size()); }
    void CloseAllPopupWindow();

    // ---- messages. Texts are shown as they are; an empty `no` gives one button. A message that is still
    // open gives way to the next. The back key closes it without an answer: only closeHandler is called.
    void ShowCommonPopup(std::string title, std::string content, std::string ok, std::string no,
                         PopupHandler okHandler = {}, PopupHandler noHandler = {},
                         PopupHandler closeHandler = {});
    void ShowCommonPopupOK(std::string title, std::string content, std::string ok,
                           PopupHandler okHandler = {}, PopupHandler closeHandler = {});
    void ShowLackCoinPopup();
    void ShowLackCashPopup();
    void ShowTip(const std::string& text, bool instantShow = false);

    // Any touch closes the bubble, except the next one after KeepBubble.
    void ShowBubblePopupWindow(BubblePopupWindow& bubble);
    void CloseBubblePopup();
    void KeepBubble();

    // ---- waiting
    void WaitNetmessageLoading(IRequest* request); // nothing for null
    void ShowLoading();
    void HideLoading();
    bool loadingShow() const;

    void OnCreate() override;
    void OnWindowClose(WindowBase& window) override;
    void ClearAll() override;

private:
    engine::Object& WindowRoot() override { return *normalRoot; }
    WindowBase* Take(EWindow id) override;
    void ShowPopupMask(bool show);
    void GoToShop(CurrencyType currency);
    void OnBack();

    Part<> normalRoot{this, "windows"}, popupRoot{this, "popups"}, popupMask{this, "mask"};
    Part<BubbleLayer> bubbles{this, "bubbles"};
    Part<TipView> tip{this, "tip"};
    Part<WaitPanel> wait{this, "wait"};
    WindowList popupWindows; // in the order in which they were opened
};

}
