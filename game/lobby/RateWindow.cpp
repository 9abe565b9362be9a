#include "engine/canvas/Button.h"
#include "game/api/ReportRoutes.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/LevelStarView.h"

using namespace engine;

namespace game {

namespace {

// Who likes the game is led to the store, everybody else to the makers.
class RateWindow final : public WindowBase {
public:
    void OnCreate() override {
        const auto buttons = stars->Owner().AllInChildren<Button>();
        for (int i = 0; i < int(buttons.size()); i++)
            buttons[std::size_t(i)]->clicked.Connect(this, [this, i] { OnStarToggle(i); });
    }

private:
    static constexpr int kAll = 5;

    void OnEnterBegin(const std::any&) override {
        star = kAll;
        stars->SetLevel(star);
        question->SetActive(true);
        thanks->SetActive(false);
    }
    // Leaving it is an answer too: it doesn't come back.
    void OnLeaveBegin() override {
        if (!Module<UserInfoKeeper>::Instance()->rated) NetworkManager::Rate(0, {});
    }
    void OnStarToggle(int index) {
        star = index + 1;
        stars->SetLevel(star);
        stars->ShowLevelAnim(star);
    }
    void OnConfirm() {
        NetworkManager::Rate(star, {});
        if (star == kAll) {
            Close();
            NativeComment::Comment();
            return;
        }
        question->SetActive(false);
        thanks->SetActive(true);
    }
    void OnYes() {
        Close();
        UIManager::Instance().ShowPopupWindow(EWindow::ContactUs);
    }

    Part<> question{this, "question"}, thanks{this, "thanks"};
    Part<LevelStarView> stars{this, "stars"};
    Part<Button> confirm{this, "confirm", &RateWindow::OnConfirm}, yes{this, "yes", &RateWindow::OnYes},
        no{this, "no", &RateWindow::Close};
    int star = kAll;
};

REGISTER_WINDOW(Rate, RateWindow, Popup, "Popup/Rate", "等级界面")

}

}
