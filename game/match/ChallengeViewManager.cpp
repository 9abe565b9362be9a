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
#include "game/core/log/GameException.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameState.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/match/ChallengeStart.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

using namespace engine;

namespace game {

namespace {
constexpr float kSlide = 0.5f;  // seconds
constexpr double kAtHand = 0.6; // what goes by itself leaves nothing under a finger that is on its way there
constexpr Vec2 kAway{0, 300};   // above its place
}

// Challenges from others, one after another, above all that may be open: each is gone in half a minute. Who
// does something else first finds nothing covered that they need: the banner folds up.
class ChallengeViewManager final : public View {
public:
    void OnCreate() override {
        place = panel->rect->AnchoredPosition();
        signedIn = SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &ChallengeViewManager::Begin);
        isWanted = SignalMgr::Subscribe<EGameEvent::FriendChallenge>(this, &ChallengeViewManager::OnUnfold);
    }
    void OnUpdate() override {
        shield->SetActive(!atHand.IsOver());
        const bool isBusy = isRequesting || !FriendDataKeeper::checkChallenge ||
                            !Module<FriendDataKeeper>::Instance() || UIManager::Instance().IsQuiet();
        if (isBusy) {
            if (!challenger || !Module<FriendDataKeeper>::Instance()) return;
            if (FriendDataKeeper::checkChallenge) return Refuse(NetworkManager::RefuseForNow);
            Take(); // a new sign-in: it was for the former one
            return;
        }
        if (!challenger) {
            if (Input::Touches().empty()) ShowNext(); // nobody means the banner that comes under the finger
            return;
        }
        if (challenger->left.IsOver() || IsWithdrawn()) { // nobody has refused it
            Take();
            atHand = Countdown(kAtHand);
            Friends().ForgetChallenges();
            Friends().AskForChallenges();
            return;
        }
        for (engine::Text* text : {countdown.Get(), left.Get()})
            text->SetText(FormatCountdown(CountdownFormat::Short, challenger->left.Left()));
        if (full->IsActiveSelf() && IsTouchedElsewhere()) Fold(true);
    }

private:
    // Whatever was asked before a restart is never answered.
    void Begin() { isRequesting = false; }

    void ShowNext() {
        auto& friends = Friends().challengeFriendList;
        auto& members = Friends().challengeClubMemberList;
        for (auto* waiting : {&friends, &members})
            std::erase_if(*waiting, [](auto& each) { return each.left.IsOver(); });
        if (friends.empty() && members.empty()) return;
        Friends().SetChallengeType(friends.empty() ? ChallengeType::Club : ChallengeType::Friend);
        challenger = friends.empty() ? members[0] : friends[0];
        CallPlayer();
        AudioManager::Instance().PlayEffect(AudioEnum::yourTurn);
        for (PlayerBadge* badge : {player.Get(), small.Get()}) badge->SetPlayer(challenger->player);
        player->SetId(challenger->player.userId);
        Fold(false);
        Owner().Need<ComesUnasked>().SetEnabled(true);
        name->SetText(Format(LocalizeKey::friendStartChallenge(), PlayerName(challenger->player)));
        Tween::KillAll(*panel);
        panel->SetActive(true);
        SetInteractable(true);
        panel->rect->SetAnchoredPosition(place + kAway);
        Tween::Anchored(*panel->rect, place, kSlide).SetEase(Ease::OutBack);
    }

    bool IsWithdrawn() const {
        const auto isTheirs = [this](const FriendDataKeeper::Challenger& each) {
            return each.player.userId == challenger->player.userId;
        };
        return std::ranges::none_of(Friends().challengeFriendList, isTheirs) &&
               std::ranges::none_of(Friends().challengeClubMemberList, isTheirs);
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
        Owner().Need<ComesUnasked>().SetEnabled(false); // who asks for it knows what it says
    }

    void SetInteractable(bool reacts) {
        for (Button* button : {accept.Get(), refuse.Get(), folded.Get()}) button->SetInteractable(reacts);
        CanvasGroup::Of(*panel).tone = reacts ? 0 : 1; // with what is written beside them
    }

    // Takes the challenge off the screen and out of the list.
    PlayerInfo Take() {
        const PlayerInfo taken = std::exchange(challenger, {})->player;
        Friends().RefuseFriendChallenge(taken);
        SetInteractable(false);
        Tween::KillAll(*panel);
        Tween::Anchored(*panel->rect, place + kAway, kSlide)
            .SetEase(Ease::InBack)
            .OnComplete(Guarded(this, [this] { panel->SetActive(false); }));
        return taken;
    }

    template <class Send> void Refuse(Send send) {
        const ChallengeType type = Friends().challengeType;
        const std::string by = Take().userId;
        Friends().ForgetChallenges();
        send(by, type, [](auto, auto&) {
            if (auto friends = Module<FriendDataKeeper>::Instance()) friends->AskForChallenges();
        });
    }
    void OnRefuse() {
        if (!challenger) return;
        Refuse([](const std::string& by, ChallengeType type, auto heard) {
            NetworkManager::ChallengeOperation(ChallengeOperation::ChallengeRefuse, by, type, heard);
        });
    }

    void OnAccept() {
        if (!challenger) return;
        isRequesting = true;
        const ChallengeType type = Friends().challengeType;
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
        UIManager::Instance().ShowPopupWindow(EWindow::ChallengeWait, ShowOption::Data(AcceptedChallenge{}));
    }

    std::optional<FriendDataKeeper::Challenger> challenger;
    bool isRequesting = false;
    Vec2 place; // of the banner
    Countdown atHand;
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
