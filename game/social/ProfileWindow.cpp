// The popup about a player: their career, their ratings, and the balls and pins that they use. On their own
// profile, players change their name, picture and flag; on another one they can make friends.
#include "common/records/FriendRecords.h"
#include "engine/base/Culture.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/InputField.h"
#include "engine/scene/Layout.h"
#include "game/api/AccountRoutes.h"
#include "game/api/ProfileRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/social/ClubWindowData.h"
#include "game/social/FriendItems.h"
#include "game/ui/actions/FriendActions.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/PlayerBadge.h"
#include "game/ui/openings/ProfileWindowData.h"

using namespace engine;

namespace game {

class ProfileWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    static ProfileWindowData Sample() {
        ProfileWindowData data{
            {.playerInfo =
                 PlayerInfo{.name = "Keiko T.",
                            .userId = "204119",
                            .nationId = 110,
                            .eloScore = 1512,
                            .avatarId = 5,
                            .clubInfo = ClubInfo{.clubIcon = 6, .clubName = "Night Owls", .buffLevel = 3}},
             .careerData = CareerData{2341, 1870, 468, 17, 4102, 2377, 3640000, 5850, 21, 61.2f},
             .ball = Equipment().useEquipBallList}};
        if (const EquipItem* pin = Equipment().currentPin()) data.player.pin = *pin;
        return data;
    }
    void OnCreate() override {
        if (Player().IsInLeague()) ApplyStyle(*ratings, "profile-league");
        nameField->validate = [](const std::u16string& text, std::size_t at, char16_t unit) {
            const bool isFull = int(text.size()) >= ClubConfig().clubNameLength; // also for players
            return isFull ? u'\0' : GameUtil::WithoutSurrogates(text, at, unit);
        };
        nameField->ended.Connect(this, &ProfileWindow::OnNamed);
    }

private:
    // Without data, it is the player's own profile.
    void OnEnterBegin(const std::any& data) override {
        const auto* opened = OpenedWith<ProfileWindowData>(data);
        const bool isMe =
            !opened || !opened->player.playerInfo || opened->player.playerInfo->userId == Player().userId;
        other = isMe ? std::nullopt : std::optional(opened->player);
        hasBeenAsked = false;
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::FriendListRefresh>(this, &ProfileWindow::ShowActions);
        subscriptions.Add<EGameEvent::OnGetFriendList>(this, &ProfileWindow::ShowActions);
        subscriptions.Add<EGameEvent::OnChangeAvatar>(this, &ProfileWindow::InfoSetup);
        subscriptions.Add<EGameEvent::OnChangeNation>(this, &ProfileWindow::InfoSetup);
        if (isMe && opened && opened->player.careerData) Player().StoreCareerData(*opened->player.careerData);
        InfoSetup();
        if (!opened && careerKept.IsOver()) AskForCareer();
    }
    void OnLeaveBegin() override { subscriptions.Clear(); }
    void AskForCareer() { NetworkManager::GetCareerData(WhileShown(&ProfileWindow::OnCareer)); }
    void OnCareer(EErrorCode code, const std::string& info) {
        constexpr double kSecondsKept = 60;
        if (code != EErrorCode::None)
            return AnswerFailure({}, code, WhileShown(&ProfileWindow::AskForCareer), info);
        careerKept = Countdown(kSecondsKept);
        CareerInfoSetup(Player().careerData.get()); // only their own profile asks
    }

    void InfoSetup() {
        ShowPlayer(other ? *other->playerInfo : Player().GetPlayerInfo());
        for (auto* chooser : {&chooseAvatar, &chooseNation}) (*chooser)->Owner().SetActive(!other);
        ShowNameField(false);
        if (other) {
            ShowEquipment(other->ball, other->pin ? &*other->pin : nullptr);
            CareerInfoSetup(other->careerData ? &*other->careerData : nullptr);
        } else {
            ShowEquipment(Equipment().useEquipBallList, Equipment().currentPin());
            CareerInfoSetup(Player().careerData.get());
        }
        ShowActions();
    }

    // As long as the player has no flag, an empty place invites them to choose one, and the rating stands
    // beside it, where SetPlayer doesn't put it.
    void ShowPlayer(const PlayerInfo& player) {
        constexpr float kGap = 60;
        auto& badge = Owner().Need<PlayerBadge>();
        badge.SetPlayer(player);
        badge.SetId(player.userId);
        const bool isFree = !other && player.nationId <= 0;
        noFlag->SetActive(isFree);
        if (!isFree) return;
        const RectTransform& place = *noFlag->rect;
        rank->rect->SetAnchoredPosition(
            {place.AnchoredPosition().x + place.Size().x + kGap, rank->rect->AnchoredPosition().y});
    }

    // ---- the player's own name. Who has signed in to a social network has the name from there.

    void OnRename() {
        nameField->Set(PlayerName(Player().GetPlayerInfo()), false);
        ShowNameField(true);
        nameField->Focus();
    }
    // Shows the field in place of the name, or the name with a pencil behind it.
    void ShowNameField(bool isWriting) {
        nameField->Owner().SetActive(isWriting);
        name->SetActive(!isWriting);
        rename->Owner().SetActive(!isWriting && !other && Player().facebookId.empty());
        constexpr float kGap = 20;
        RectTransform& pencil = *rename->Owner().rect;
        Text& text = name->Need<Text>();
        const float endOfName = name->rect->AnchoredPosition().x + text.AreaOfLines().Max().x;
        pencil.SetAnchoredPosition({endOfName + kGap, pencil.AnchoredPosition().y});
    }
    void OnNamed(const std::string& written) {
        ShowNameField(false);
        const bool isMeant = !nameField->IsGivenUp() && IsShown(); // a match may take the window away
        if (!isMeant) return;
        const std::string wanted = OneLine(written);
        if (wanted == PlayerName(Player().GetPlayerInfo())) return;
        const bool hasHidden = HideWords(wanted, Module<GameResManager>::Instance()->SentiWords()) != wanted;
        if (wanted.empty() || hasHidden)
            return TipTerm(hasHidden ? "name_with_hidden_words" : "club_name_null");
        Rename(wanted);
    }
    // Goes on without the window, since the touch that ends the writing may also close it. For the same
    // reason, the screen isn't covered meanwhile.
    static void Rename(const std::string& name) {
        const auto answer = [name](EErrorCode code, const std::string& info) {
            if (!Module<UserInfoKeeper>::Instance()) return; // the game has begun anew
            if (code != EErrorCode::None) return AnswerFailure({}, code, [name] { Rename(name); }, info);
            Player().guestName = name;
            Player().facebookName = name;
            SignalMgr::Raise<EGameEvent::OnChangeNation>(); // whoever shows the flag shows the name, too
        };
        UIManager::Instance().TellOfWaiting(NetworkManager::UploadFacebookInfo(name, answer));
    }

    // ---- making friends

    void ShowActions() {
        const std::string id = other ? other->playerInfo->userId : "";
        const bool isStranger = other && !Friends().IsFriend(id);
        const bool asks = isStranger && Friends().IsRequestPlayer(id);
        ApplyStyle(Owner(), isStranger ? "profile-stranger" : "profile-known");
        if (asks) hasBeenAsked = true;
        // After an answer, "Add friend" takes the place of "Decline": a second tap there mustn't press it.
        add->Owner().Need<DeliberateClick>().SetEnabled(hasBeenAsked);
        add->Owner().SetActive(isStranger && !asks);
        ShowWhetherAsked(*add, id);
        for (auto* answer : {&accept, &refuse}) (*answer)->Owner().SetActive(asks);
    }
    void Operate(FriendOperation operation) {
        if (other) OperateFriend(operation, other->playerInfo->userId);
    }
    void OnAddFriend() { Operate(FriendOperation::AddFriend); }
    void OnAcceptFriend() { Operate(FriendOperation::AcceptFriendRequest); }
    void OnRefuseFriend() { Operate(FriendOperation::RefuseFriendRequest); }

    // ---- balls and pins

    void ShowEquipment(const std::vector<EquipItem>& balls, const EquipItem* pin) {
        const auto& cells = ballCells->Children();
        for (std::size_t i = 0; i < cells.size(); i++) {
            cells[i]->SetActive(i < balls.size());
            if (i >= balls.size()) continue;
            auto& cell = cells[i]->Need<EquipItemView>();
            cell.SetNewCommonEquipmentDisplay(balls[i]);
            cell.clickHandler = Guarded(this, &ProfileWindow::OnClickBall);
        }
        const auto* row = pin ? FindRow<EquipmentData>(pin->id) : nullptr;
        pinCell->Owner().SetActive(row);
        if (!row) return;
        pinCell->SetNewCommonEquipmentDisplay(*pin);
        pinCell->clickHandler = Guarded(this, &ProfileWindow::OnClickPin);
        weight->SetText(LocalizeKey::Get(GameUtil::PinIntroKey(*row)));
    }

    void OnClickBall(EquipItemBase& cell) {
        if (cell.equipConfig) Explain(cell, GameUtil::BallIntroKey(cell.equipConfig->ballType));
    }
    void OnClickPin(EquipItemBase& cell) {
        if (cell.equipConfig) Explain(cell, GameUtil::PinIntroKey(*cell.equipConfig));
    }
    void Explain(const EquipItemBase& cell, const std::string& term) {
        ballText->SetText(LocalizeKey::Format("profile_item", LocalizeKey::Get(cell.equipConfig->name),
                                              LocalizeKey::Get(term)));
        UIManager::Instance().ShowBubblePopupWindow(*ballTip, [&] { // called at once
            constexpr float kAboveCell = 190;
            Object& bubble = ballTip->Owner();
            const float y = bubble.Parent()->ToLocal(cell.Owner().Position()).y;
            bubble.SetLocalPosition({bubble.LocalPosition().x, y + kAboveCell, 0});
        });
    }

    // ---- the career

    void CareerInfoSetup(const CareerData* data) { // null: nothing is known of it
        const CareerData known = data ? *data : CareerData{};
        best->SetRating(known.bestScore);
        last->SetRating(known.lastSeasonScore);
        const auto count = [](std::int64_t number) { return GameUtil::FormatCurrency(number); };
        const std::pair<const char*, std::string> facts[] = {
            {"wins", count(known.soloWin)},        {"winRate", Format("{0:F}%", known.winRatio)},
            {"cups", count(known.tourChampion)},   {"bestRun", count(known.matchWinRecord)},
            {"strikes", count(known.totalStrike)}, {"spares", count(known.totalSpare)},
            {"coins", count(known.coinCost)},      {"cash", count(known.cashCost)}};
        for (auto& [name, text] : facts)
            NeedDeep(NeedDeep(*career, name), "value").Need<engine::Text>().SetText(data ? text : "-");
    }

    void OnChangeAvatar() { UIManager::Instance().ShowPopupWindow(EWindow::ChooseAvatar); }
    void OnChangeNation() { UIManager::Instance().ShowPopupWindow(EWindow::ChooseNation); }

    std::optional<ViewPlayerInfoResponse> other; // has a playerInfo; empty on the player's own profile
    bool hasBeenAsked = false;                   // by the other player to become a friend, while this is open
    Countdown careerKept;                        // until the player's own career is asked for again
    Subscriptions subscriptions;

    Part<InputField> nameField{this, "nameField"};
    Part<> name{this, "name"}, rank{this, "rank"}, noFlag{this, "noFlag"};
    Part<Button> rename{this, "rename", &ProfileWindow::OnRename};
    Part<PlayerBadge> best{this, "best"}, last{this, "last"};
    Part<> ratings{this, "ratings"}, ballCells{this, "balls"}, career{this, "career"};
    Part<EquipItemView> pinCell{this, "pin"};
    Part<engine::Text> weight{this, "weight"}, ballText{this, "ballTip"};
    Part<BubblePopupWindow> ballTip{this, "ballTip"};
    Part<Button> chooseAvatar{this, "chooseAvatar", &ProfileWindow::OnChangeAvatar},
        chooseNation{this, "chooseNation", &ProfileWindow::OnChangeNation},
        add{this, "add", &ProfileWindow::OnAddFriend}, accept{this, "accept", &ProfileWindow::OnAcceptFriend},
        refuse{this, "refuse", &ProfileWindow::OnRefuseFriend};
};
REGISTER_WINDOW(Profile, ProfileWindow, Popup, "Popup/Profile", "个人生涯界面")

}
