#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

// Asks for the player's real name and the number of their identity card, where the law limits how long
// minors play. LoginWindow waits for one of two signals: the player is known now, or has left without that.
class CertificationWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Login;

private:
    void OnEnterBegin(const std::any&) override {
        name->Set("");
        cardId->Set("");
        OnCheckInputState();
        isKnown = false;
        knownNow = SignalMgr::Subscribe<EGameEvent::AntiLoginSuccess>([this] {
            isKnown = true;
            Close();
        });
    }
    void OnLeaveBegin() override {
        knownNow.Reset();
        if (!isKnown) SignalMgr::Raise<EGameEvent::AnitLoginFail>();
    }

    // The button reacts once both are filled in.
    void OnCheckInputState(const std::string& = {}) {
        submit->SetInteractable(!Trim(name->Value()).empty() && !Trim(cardId->Value()).empty());
    }
    void OnSubmitClick() {
        auto& limits = AntiAddictionSdkManager::Instance();
        limits.UserName = std::string(Trim(name->Value()));
        limits.RegisterRs(limits.UserName, ToPlainLetters(cardId->Value()));
    }

    Connection knownNow;
    bool isKnown = false;
    Part<InputField> name{this, "inputName", &CertificationWnd::OnCheckInputState},
        cardId{this, "inputCardId", &CertificationWnd::OnCheckInputState};
    Part<Button> submit{this, "submit", &CertificationWnd::OnSubmitClick};
};
REGISTER_WINDOW(CertificationWnd, CertificationWnd, Popup, "Popup/CertificationWnd")

}
