// The popup in which a player asks to join a club that doesn't take everybody, with a few words to its
// leaders.
#include "common/rules/ClubConditions.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "game/api/ClubRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/ClubManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

class ClubVerificationWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Social;
    static OtherClubDetail Sample() { return {}; }
    void OnCreate() override { message->validate = GameUtil::WithoutSurrogates; }

private:
    void OnEnterBegin(const std::any& data) override {
        const auto* club = OpenedWith<OtherClubDetail>(data);
        clubId = club ? club->clubId : 0;
        message->Set(LocalizeKey::Get("club_default_verify"));
        ShowLength();
        accepted = SignalMgr::Subscribe<EGameEvent::ClubDataRefresh>(this, &ClubVerificationWnd::OnClubs);
    }
    void OnLeaveBegin() override { accepted.Reset(); }
    void OnClubs() {
        if (Clubs().CurClubInfo) Close(); // a club has accepted the player meanwhile
    }

    std::size_t Length() const { return CountCharacters(Trim(message->Value())); }
    void ShowLength() { length->SetText(Concat(Length(), '/', kLongestGreeting)); }
    void OnTyped(const std::string&) { ShowLength(); }

    void OnSendClick() {
        if (Length() == 0) return TipTerm("club_verification_null");
        if (Length() > kLongestGreeting)
            return Tip(LocalizeKey::Format("club_verification_length", kLongestGreeting));
        const auto answer = [this](EErrorCode code) {
            if (code == EErrorCode::ClubLeaderAudit) Close(); // it isn't a failure: the leaders have it now
            return false;                                     // the player is told as always
        };
        // The usual greeting is sent as an empty text, so that its readers see it in their own language.
        const bool isUsual = message->Value() == LocalizeKey::Get("club_default_verify");
        Request([id = clubId, text = isUsual ? "" : message->Value()](
                    auto reply) { return NetworkManager::JoinApplyRequest(id, text, std::move(reply)); },
                &ClubVerificationWnd::OnJoined, {.answer = answer});
    }
    void OnJoined() {
        TipTerm("club_join_success");
        Close();
    }

    int clubId = 0;
    Connection accepted;
    Part<InputField> message{this, "message", &ClubVerificationWnd::OnTyped};
    Part<engine::Text> length{this, "length"};
    Part<Button> send{this, "send", &ClubVerificationWnd::OnSendClick};
};
REGISTER_WINDOW(ClubVerificationWnd, ClubVerificationWnd, Popup, "Popup/ClubVerificationWnd",
                "俱乐部验证界面")

}
