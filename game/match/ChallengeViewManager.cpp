#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/Program.h"
#include "engine/text/Markup.h"
#include "engine/tween/Tween.h"
#include "game/api/FriendRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/match/ChallengeStart.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

using namespace engine;

namespace game {

namespace {
constexpr float kSlideSeconds = 0.5f;
constexpr double kShieldSeconds = 0.6;
constexpr Vec2 kAway{0, 300}; // from its place, where nobody sees it
}

// The banner with a challenge from another player, which can be accepted or refused for half a minute. It
// lies above all that may be open, and shows one challenge after another. When the player touches anything
// else, it folds up, so that it doesn't cover what the player needs.
class ChallengeViewManager final : public View {
public:
    void OnCreate() override {
        place = panel->rect->AnchoredPosition();
        signedIn = SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &ChallengeViewManager::Begin);
        isWanted = SignalMgr::Subscribe<EGameEvent::FriendChallenge>(this, &ChallengeViewManager::OnUnfold);
    }
    void OnUpdate() override {
        shield->SetActive(!shieldLeft.IsOver());
        if (!Module<FriendDataKeeper>::Instance()) return; // between two sign-ins
        const bool isSignedIn = Friends().checkChallenge;
        const bool isBusy = isRequesting || UIManager::Instance().IsQuiet(); // a match begins or goes on
        if (!challenger) {
            const bool isTouching = !Input::Touches().empty(); // the banner would come under the finger
            if (isSignedIn && !isBusy && !isTouching) ShowNext();
        } else if (!isSignedIn) {
            Take(); // the challenge was for whoever has signed out
        } else if (isBusy) {
            Refuse(NetworkManager::RefuseForNow);
        } else if (challenger->left.IsOver() || IsWithdrawn()) {
            LetExpire();
        } else {
            ShowTimeLeft();
            if (full->IsActiveSelf() && IsTouchedElsewhere()) Fold(true);
        }
    }

private:
    // Whatever was asked before a restart is never answered.
    void Begin() { isRequesting = false; }

    // ---- showing a challenge

    // Those of friends come before those of the club's members.
    void ShowNext() {
        auto& friends = Friends().challengeFriendList;
        auto& members = Friends().challengeClubMemberList;
        for (auto* waiting : {&friends, &members})
            std::erase_if(*waiting, [](auto& each) { return each.left.IsOver(); });
        if (friends.empty() && members.empty()) return;
        type = friends.empty() ? ChallengeType::Club : ChallengeType::Friend;
        challenger = friends.empty() ? members[0] : friends[0];
        ShowChallenger();
    }
    void ShowChallenger() {
        CallPlayer(); // who may be busy outside the game
        AudioManager::Instance().PlayEffect(AudioEnum::yourTurn);
        for (PlayerBadge* badge : {player.Get(), small.Get()}) badge->SetPlayer(challenger->player);
        player->SetId(challenger->player.userId);
        Fold(false);
        Owner().Need<ComesUnasked>().SetEnabled(true); // early taps weren't meant for it
        name->SetText(Format(LocalizeKey::friendStartChallenge(), PlayerName(challenger->player)));
        Tween::KillAll(*panel);
        panel->SetActive(true);
        SetInteractable(true);
        panel->rect->SetAnchoredPosition(place + kAway);
        Tween::Anchored(*panel->rect, place, kSlideSeconds).SetEase(Ease::OutBack);
    }
    void ShowTimeLeft() {
        for (engine::Text* text : {countdown.Get(), left.Get()})
            text->SetText(FormatCountdown(CountdownFormat::Short, challenger->left.Left()));
    }

    bool IsTouchedElsewhere() const {
        return std::ranges::any_of(Input::Touches(), [&](const Touch& touch) {
            return touch.phase == TouchPhase::Began &&
                   !panel->rect->Contains(Canvas::Main().FromScreen(touch.position));
        });
    }
    void Fold(bool folds) {
        full->SetActive(!folds);
        folded->Owner().SetActive(folds);
    }
    void OnUnfold() {
        Fold(false);
        Owner().Need<ComesUnasked>().SetEnabled(false); // the player has asked for it, and may tap at once
    }

    void SetInteractable(bool reacts) {
        for (Button* button : {accept.Get(), refuse.Get(), folded.Get()}) button->SetInteractable(reacts);
        CanvasGroup::Of(*panel).tone = reacts ? 0 : 1; // grey, with all that is written there
    }

    // ---- its end

    // Takes the challenge, of which there must be one, off the screen and the list. Returns who has made it.
    // The server isn't told.
    PlayerInfo Take() {
        const PlayerInfo taken = challenger->player;
        challenger.reset();
        Friends().RefuseFriendChallenge(taken, type);
        SetInteractable(false);
        Tween::KillAll(*panel);
        Tween::Anchored(*panel->rect, place + kAway, kSlideSeconds)
            .SetEase(Ease::InBack)
            .OnComplete(Guarded(this, [this] { panel->SetActive(false); }));
        return taken;
    }

    bool IsWithdrawn() const {
        const auto isTheirs = [this](const FriendDataKeeper::Challenger& each) {
            return each.player.userId == challenger->player.userId;
        };
        return std::ranges::none_of(Friends().challengeFriendList, isTheirs) &&
               std::ranges::none_of(Friends().challengeClubMemberList, isTheirs);
    }
    // The player hasn't answered in time, or the other one has thought better of it.
    void LetExpire() {
        Take();
        shieldLeft = Countdown(kShieldSeconds);
        Friends().ForgetChallenges();
        Friends().AskForChallenges();
    }

    // `send` tells the server, in one of two ways: for good, or only for now.
    template <class Send> void Refuse(Send send) {
        const std::string by = Take().userId;
        Friends().ForgetChallenges();
        send(by, type, [](auto, auto&) {
            if (auto friends = Module<FriendDataKeeper>::Instance()) friends->AskForChallenges();
        });
    }
    void OnRefuse() {
        if (!challenger) return;
        Refuse([](const std::string& by, ChallengeType of, auto heard) {
            NetworkManager::ChallengeOperation(ChallengeOperation::ChallengeRefuse, by, of, heard);
        });
    }

    void OnAccept() {
        if (!challenger) return;
        isRequesting = true;
        const PlayerInfo by = Take();
        const auto quiet = UIManager::Instance().KeepQuiet(); // no other match begins meanwhile
        auto answer = Guarded(this, [this, by, quiet](EErrorCode code, const std::string& info) {
            isRequesting = false;
            OnAccepted(code, by, info);
        });
        WaitFor(
            NetworkManager::ChallengeOperation(ChallengeOperation::ChallengeAccept, by.userId, type, answer));
    }

    void OnAccepted(EErrorCode code, const PlayerInfo& by, const std::string& info) {
        if (code != EErrorCode::None)
            return AnswerFailure({.player = EscapeMarkup(PlayerName(by)), .isVital = false}, code, {}, info);
        Friends().SetChallengeFriend(by);
        Friends().SetChallengeType(type);
        UIManager::Instance().ShowPopupWindow(EWindow::ChallengeWait, ShowOption::Data(AcceptedChallenge{}));
    }

    std::optional<FriendDataKeeper::Challenger> challenger; // whose challenge is shown
    ChallengeType type{};                                   // of that challenge, also while it is accepted
    bool isRequesting = false;                              // the server is being told that it is accepted
    Vec2 place;                                             // of the banner
    Countdown shieldLeft; // a finger on its way to the banner must not touch what was below it
    Connection signedIn, isWanted;

    Part<> panel{this, "panel"}, full{this, "full"}, shield{this, "shield"};
    Part<PlayerBadge> player{this, "player"}, small{this, "face"};
    Part<engine::Text> name{this, "challenger"}, countdown{this, "countdown"}, left{this, "left"};
    Part<Button> accept{this, "accept", &ChallengeViewManager::OnAccept},
        refuse{this, "refuse", &ChallengeViewManager::OnRefuse},
        folded{this, "folded", &ChallengeViewManager::OnUnfold};
};
REGISTER_COMPONENT(ChallengeViewManager)

}
