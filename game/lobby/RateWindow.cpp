#include "engine/canvas/Button.h"
#include "game/api/ReportRoutes.h"
#include "game/core/providers/NativeServices.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/LevelStarView.h"

using namespace engine;

namespace game {

namespace {

// Asks players to rate the game. Who gives all stars is led to the store, others can write to the makers.
class RateWindow final : public WindowBase {
public:
    void OnCreate() override {
        const auto buttons = stars->Owner().AllInChildren<Button>();
        for (int i = 0; i < int(buttons.size()); i++)
            buttons[std::size_t(i)]->clicked.Connect(this, [this, i] { OnStarToggle(i); });
    }

private:
    static constexpr int kAllStars = 5;

    void OnEnterBegin(const std::any&) override {
        star = kAllStars;
        stars->SetLevel(star);
        question->SetActive(true);
        thanks->SetActive(false);
    }
    // Who leaves without an answer isn't asked again. An answer sets `rated` as it is sent.
    void OnLeaveBegin() override {
        if (!Player().rated) NetworkManager::Rate(0, {});
    }
    void OnStarToggle(int index) {
        star = index + 1;
        stars->SetLevel(star);
        stars->ShowLevelAnim(star);
    }
    void OnConfirm() {
        NetworkManager::Rate(star, {});
        if (star == kAllStars) {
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
    int star = kAllStars; // how many are chosen
};

REGISTER_WINDOW(Rate, RateWindow, Popup, "Popup/Rate", "等级界面")

}

}
