#include "engine/base/Typed.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "game/api/ReportRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"
#include "game/ui/framework/Draft.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

// Digits count as letters.
bool HasOnlyLettersAnd(std::string_view signs, std::string_view text) {
    return std::ranges::all_of(text, [signs](char each) {
        return std::isalnum(static_cast<unsigned char>(each)) || signs.find(each) != signs.npos;
    });
}

// "ada@lanes.example": after the sign, names with dots between them, the last of two letters or more.
bool IsEmailAddress(std::string_view text) {
    const std::size_t at = text.find('@'), lastDot = text.rfind('.');
    if (at == text.npos || at == 0 || lastDot == text.npos || lastDot < at) return false;
    const std::string_view person = text.substr(0, at), ending = text.substr(lastDot + 1);
    if (!HasOnlyLettersAnd("_'+*$%^&!.-", person)) return false;
    if (ending.size() < 2 || !HasOnlyLettersAnd(":", ending)) return false;
    const auto isName = [](const std::string& name) { return !name.empty() && HasOnlyLettersAnd("-", name); };
    return std::ranges::all_of(Split(text.substr(at + 1, lastDot - at - 1), "."), isName);
}

struct Letter {
    std::string email, content;
};

// The player writes to the makers. What is begun is kept as a draft, also when the window closes.
class ContactWindow final : public WindowBase {
public:
    void OnCreate() override {
        email->changed.Connect(this, [this](const std::string& text) {
            Draft<Letter>().email = text;
            invalid->SetActive(false);
        });
        content->changed.Connect(this, [](const std::string& text) { Draft<Letter>().content = text; });
        email->ended.Connect(this, [this](const std::string& text) {
            invalid->SetActive(!text.empty() && !IsEmailAddress(ToPlainLetters(text)));
        });
    }

private:
    void OnEnterBegin(const std::any&) override {
        email->Set(Draft<Letter>().email);
        content->Set(Draft<Letter>().content);
        id->SetText(LocalizeKey::Format("contact_id", Player().userId));
        const std::string stranger = Session::Stranger(); // somebody else's server, who gets the letter then
        reader->Owner().SetActive(!stranger.empty());
        reader->SetText(LocalizeKey::Format("server_reads", stranger));
        invalid->SetActive(false);
    }

    void OnSend() {
        const std::string address = ToPlainLetters(email->Value()), text = content->Value();
        const bool canBeAnswered = IsEmailAddress(address);
        invalid->SetActive(!canBeAnswered); // also when the letter is empty
        if (OneLine(text).empty()) return TipTerm("empty_feedback");
        if (!canBeAnswered) return TipTerm("invalid_format");
        // Also a player who has closed the window meanwhile hears that the letter was sent.
        SendWithRetry([window = Handle(*this)] { return bool(window); },
                      [=](auto reply) { return NetworkManager::ContactUs(address, text, reply); },
                      [this, text] { OnSent(text); });
    }
    void OnSent(const std::string& letter) {
        TipTerm("feedback_sended");
        if (content->Value() != letter) return; // the player writes the next one already
        content->Set("");
        if (IsShown()) Close();
    }

    Part<InputField> email{this, "email"}, content{this, "content"};
    Part<engine::Text> id{this, "id"}, reader{this, "reader"}; // the player's number; who reads the letter
    Part<> invalid{this, "invalid"};
    Part<Button> send{this, "send", &ContactWindow::OnSend};
};
REGISTER_WINDOW(ContactUs, ContactWindow, Popup, "Popup/Contact", "联系我们界面")

}

}
