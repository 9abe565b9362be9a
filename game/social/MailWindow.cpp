#include "game/ui/framework/StackWindowController.h"

namespace game {

// The list of mail as a window of its own, on a stack of its own.
class MailWindow final : public WindowBase {
public:
    void OnCreate() override { windows->closeWindowNotifier.Connect(this, &MailWindow::OnCloseWindow); }

private:
    void OnEnterBegin(const std::any&) override {
        if (!windows->GetWindow(EWindow::MailList)) windows->ShowWindow(EWindow::MailList);
    }
    void OnCloseWindow() {
        if (!windows->GetTop()) Close();
    }

    Part<StackWindowController> windows{this, "windows"};
};
REGISTER_WINDOW(Mail, MailWindow, Page, "Mail", "邮件界面")

}
