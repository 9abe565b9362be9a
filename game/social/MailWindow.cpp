// The mail as a page of the lobby: MailListWindow, and the mails that open above it, on a stack of their own.
#include "game/ui/framework/StackWindowController.h"

namespace game {

class MailWindow final : public WindowBase {
public:
    void OnCreate() override { windows->closeWindowNotifier.Connect(this, &MailWindow::OnCloseWindow); }

private:
    void OnEnterBegin(const std::any&) override {
        if (!windows->GetWindow(EWindow::MailList)) windows->ShowWindow(EWindow::MailList);
    }
    void OnCloseWindow() { // also of a mail, while the list stays open
        if (!windows->GetTop()) Close();
    }

    Part<StackWindowController> windows{this, "windows"};
};
REGISTER_WINDOW(Mail, MailWindow, Page, "Mail", "邮件界面")

}
