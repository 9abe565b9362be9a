#include "engine/base/Typed.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "game/api/ReportRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Stranger.h"
#include "game/ui/framework/Draft.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

bool Consists(std::string_view text, std::string_view ofThese) {
    return std::ranges::all_of(text, [&](char each) {
        return std::isalnum(static_cast<unsigned char>(each)) || ofThese.find(each) != ofThese.npos;
    });
}

// "ada@lanes.example": names with dots between them, the last one of two characters or more.
bool IsEmailAddress(std::string_view text) {
    const std::size_t at = text.find('@'), dot = text.rfind('.');
    if (at == text.npos || at == 0 || dot == text.npos || dot < at) return false;
    const std::string_view ending = text.substr(dot + 1);
    if (!Consists(text.substr(0, at), "_'+*$%^&!.-") || ending.size() < 2 || !Consists(ending, ":"))
        return false;
    return std::ranges::all_of(Split(text.substr(at + 1, dot - at - 1), "."),
                               [](const std::string& name) { return !name.empty() && Consists(name, "-"); });
}

struct Letter {
    std::string email, content;
};

// A letter to the makers.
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
        id->SetText(LocalizeKey::Format("contact_id", Module<UserInfoKeeper>::Instance()->userId));
        const std::string stranger = Session::Stranger();
        reader->Owner().SetActive(!stranger.empty());
        reader->SetText(LocalizeKey::Format("server_reads", stranger));
        invalid->SetActive(false);
    }

    void OnSend() {
        const std::string address = ToPlainLetters(email->Value()), text = content->Value();
        const bool canBeAnswered = IsEmailAddress(address);
        invalid->SetActive(!canBeAnswered); // beside what else is missing
        if (OneLine(text).empty()) return TipTerm("empty_feedback");
        if (!canBeAnswered) return TipTerm("invalid_format");
        SendWithRetry([window = Handle(*this)] { return bool(window); }, // the player may have left it
                      [=](auto reply) { return NetworkManager::ContactUs(address, text, reply); },
                      [this, text] { OnSent(text); });
    }
    void OnSent(const std::string& letter) {
        TipTerm("feedback_sended");
        if (content->Value() != letter) return; // the next one
        content->Set("");
        if (IsShown()) Close();
    }

    Part<InputField> email{this, "email"}, content{this, "content"};
    Part<engine::Text> id{this, "id"}, reader{this, "reader"};
    Part<> invalid{this, "invalid"};
    Part<Button> send{this, "send", &ContactWindow::OnSend};
};
REGISTER_WINDOW(ContactUs, ContactWindow, Popup, "Popup/Contact", "联系我们界面")

}

}
