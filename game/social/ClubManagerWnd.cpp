// The window in which a player founds a club, or its leaders change its texts, emblem and conditions. A new
// name has its price, and a button of its own. What was begun outlives the window, as a draft.
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Toggle.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/ClubRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubDraft.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

// A button that chooses the rating which new members need at least.
class ClubEloNumItem final : public View {
public:
    void RefreshItem(int newScore, bool isSelected) {
        score = newScore;
        text->SetText(std::to_string(score));
        button->Owner().Need<Image>().SetSprite(isSelected ? "btn-secondary" : "btn-quiet");
    }
    std::function<void(int score)> onChoose;

private:
    void OnClick() {
        if (onChoose) onChoose(score);
    }

    int score = 0;
    Part<engine::Text> text{this, "label"};
    Part<Button> button{this, ".", &ClubEloNumItem::OnClick};
};
REGISTER_COMPONENT(ClubEloNumItem)

namespace {

// For input fields: 0 drops a typed character. Emoji have no place in a club's texts, nor has what joins or
// colours them.
char16_t WithoutPictures(const std::u16string& text, std::size_t at, char16_t unit) {
    const bool isPicture = unit >= 0x2702 && unit <= 0x27B0;
    const bool joins = unit == 0x200D || unit == 0x20E3;
    const bool colours = unit >= 0xFE00 && unit <= 0xFE0F;
    if (isPicture || joins || colours) return 0;
    return GameUtil::WithoutSurrogates(text, at, unit); // all other emoji
}

// The player's club as the server last told it; an empty one without a club.
const ClubDetail& Club() {
    static const ClubDetail kNone;
    return Clubs().CurClubInfo ? *Clubs().CurClubInfo : kNone;
}
std::string NameIn(const InputField& field) { return OneLine(field.Value()); } // as the server keeps it

}

class ClubManagerWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Social;
    static EClubEditUIType Sample() { return EClubEditUIType::Edit; }

    void OnCreate() override {
        for (auto* field : {&name, &introduction, &notice}) (*field)->validate = WithoutPictures;
        for (auto* cell : ratings->AllInChildren<ClubEloNumItem>())
            cell->onChoose = [this](int score) {
                draft.edited.conditionEloScore = score;
                OnEdited();
            };
    }
    void OnBack() override {
        if (IsNew() || !IsChanged()) return Close();
        const auto stay = [] {};
        UIManager::Instance().ShowCommonPopup("", LocalizeKey::Get("club_save_hint"), LocalizeKey::yes(),
                                              LocalizeKey::no(), WhileShown(&ClubManagerWnd::OnSaveClick),
                                              WhileShown(&ClubManagerWnd::Finish), stay);
    }

private:
    bool IsNew() const { return type == EClubEditUIType::Create; }

    // ---- opening and closing

    void OnEnterBegin(const std::any& data) override {
        const auto* opened = OpenedWith<EClubEditUIType>(data);
        type = opened ? *opened : EClubEditUIType::Create;
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::ClubChangeIcon>(this, &ClubManagerWnd::RefreshClubIcon);
        subscriptions.Add<EGameEvent::ClubDataRefresh>(this, &ClubManagerWnd::OnClubRefreshed);
        draft = ClubDraft::Take(type, Club());
        ApplyStyle(Owner(), IsNew() ? "found" : "edit");
        create->Sell({CostType::Cash, ClubConfig().createClub}, LocalizeKey::Get("club_found_now"),
                     [this] { OnSaveClick(); });
        rename->Sell({CostType::Cash, ClubConfig().changeNameCost}, LocalizeKey::Get("club_rename"),
                     [this] { OnRenameClick(); });
        name->Set(draft.edited.clubName);
        introduction->Set(draft.edited.clubIntroduce);
        notice->Set(draft.edited.clubAnnouncement);
        if (IsNew())
            OnEdited(Height::AtOnce);
        else
            TakeOverChanges(Height::AtOnce); // the draft may be old
    }

    void OnLeaveBegin() override { ClubDraft{draft.known, Written()}.Keep(type); }
    void OnLeaveEnd() override { subscriptions.Clear(); } // until then, it tells when a club says yes

    // Closes the window for good: OnLeaveBegin, which Close calls at once, keeps a draft that nobody needs
    // any more.
    void Finish() {
        Close();
        ClubDraft::Drop(type);
    }

    // ---- what is shown

    enum class Height { Glides, AtOnce }; // how the sheet gets its new one

    // Call it after each change of `draft`.
    void OnEdited(Height way = Height::Glides) {
        draft.NeedACondition();
        RefreshView();
        SetHeight(ratings->IsActiveSelf() ? 1580 : 1330, way);
    }

    void RefreshView() {
        const bool isOpen = draft.edited.conditionNone, hasRating = draft.edited.conditionEloScore > 0;
        open->Set(isOpen, false);
        verify->Set(draft.edited.conditionVerify, false);
        rating->Set(hasRating, false);
        icon->SetSprite(GameResManager::GetClubSprite(draft.edited.clubIcon));
        openText->SetActive(isOpen);
        conditions->SetActive(!isOpen);
        ratings->SetActive(!isOpen && hasRating);
        ShowRatings();
        OnNameTyped(name->Value());
    }

    void ShowRatings() {
        const std::vector<int>& choices = ClubConfig().ladderRequire;
        const auto cells = ratings->AllInChildren<ClubEloNumItem>();
        for (std::size_t i = 0; i < cells.size(); i++) {
            const bool isUsed = i < choices.size();
            cells[i]->Owner().SetActive(isUsed);
            if (isUsed) cells[i]->RefreshItem(choices[i], choices[i] == draft.edited.conditionEloScore);
        }
    }

    void SetHeight(float height, Height way) {
        constexpr float kSeconds = 0.2f;
        RectTransform& rect = *sheet->rect;
        const Vec2 size = rect.Size();
        gliding.Kill();
        if (way == Height::AtOnce) return rect.SetSize({size.x, height});
        gliding = Tween::Number(rect, size.y, height, kSeconds,
                                [&rect, size](float now) { rect.SetSize({size.x, now}); });
    }

    // Takes over what other leaders have changed meanwhile, except where this player has changed the same
    // thing.
    void TakeOverChanges(Height way = Height::Glides) {
        const ClubInfo before = draft.known, now = Club();
        const std::pair<InputField*, std::string ClubInfo::*> texts[] = {
            {&*name, &ClubInfo::clubName},
            {&*introduction, &ClubInfo::clubIntroduce},
            {&*notice, &ClubInfo::clubAnnouncement}};
        for (auto [field, text] : texts)
            if (before.*text != now.*text && field->Value() == before.*text) field->Set(now.*text);
        draft.TakeOver(now);
        OnEdited(way);
    }

    // The server has told something new about the player's club.
    void OnClubRefreshed() {
        if (IsNew())
            CloseIfInClub();
        else if (Clubs().CanManage())
            TakeOverChanges();
        else
            Close();
    }
    void CloseIfInClub() {
        if (!Clubs().CurClubInfo) return;
        const ClubMember* me = Clubs().GetCurMember();
        if (me && me->position == EClubPosition::Preside) return OnFounded(); // the answer to Found was lost
        TipTerm("club_join_success"); // a club has accepted the player meanwhile
        Close();
    }

    // ---- what the player changes

    void OnNameTyped(const std::string& text) {
        length->SetText(Concat(CountCharacters(Trim(text)), '/', ClubConfig().clubNameLength));
    }
    void OnNoneToggle(bool on) {
        draft.edited.conditionNone = on;
        OnEdited();
    }
    void OnVerifyToggle(bool on) {
        draft.edited.conditionVerify = on;
        if (!on && draft.edited.conditionEloScore == 0)
            TipTerm("club_needs_condition"); // OnEdited turns it on again
        OnEdited();
    }
    void OnEloToggle(bool on) {
        const std::vector<int>& choices = ClubConfig().ladderRequire;
        draft.edited.conditionEloScore = on && !choices.empty() ? choices[0] : 0;
        OnEdited();
    }
    void RefreshClubIcon(int id) {
        draft.edited.clubIcon = id;
        OnEdited();
    }
    void OnAvatarClick() {
        UIManager::Instance().ShowPopupWindow(EWindow::ClubAvatarWnd,
                                              ShowOption::Data(draft.edited.clubIcon));
    }

    // The club as the player wants it, with the texts from their fields.
    ClubInfo Written() const {
        const auto unlessBlank = [](const InputField& field) {
            return OneLine(field.Value()).empty() ? "" : field.Value();
        };
        ClubInfo club = draft.edited;
        club.clubName = NameIn(*name);
        club.clubIntroduce = unlessBlank(*introduction);
        club.clubAnnouncement = unlessBlank(*notice);
        return club;
    }
    bool HasNewName() const { return NameIn(*name) != Club().clubName; }
    bool IsChanged() const {
        const ClubInfo club = Written();
        return !HaveSameConditions(club, Club()) || HasNewName() || club.clubIcon != Club().clubIcon ||
               club.clubIntroduce != Club().clubIntroduce || club.clubAnnouncement != Club().clubAnnouncement;
    }

    // ---- what is wrong with the texts, as the player is told; empty if nothing is

    std::string NameTrouble() const {
        const std::string wanted = NameIn(*name);
        if (wanted.empty()) return LocalizeKey::Get("club_need_name");
        if (HideWords(wanted, Module<GameResManager>::Instance()->SentiWords()) != wanted)
            return LocalizeKey::Get("name_with_hidden_words");
        return LengthTrouble(*name, ClubConfig().clubNameLength, "club_name_length");
    }
    static std::string LengthTrouble(const InputField& field, int most, const char* term) {
        const bool fits = int(CountCharacters(Trim(field.Value()))) <= most;
        return fits ? "" : LocalizeKey::Format(term, most);
    }
    std::string Trouble() const {
        const ClubConfigData& rules = ClubConfig();
        for (const std::string& trouble :
             {NameTrouble(),
              LengthTrouble(*introduction, rules.clubIntroduceLength, "club_introduction_length"),
              LengthTrouble(*notice, rules.clubAnnouncementLength, "club_announcement_length")})
            if (!trouble.empty()) return trouble;
        return "";
    }

    // ---- saving

    void OnSaveClick() {
        if (const std::string trouble = Trouble(); !trouble.empty()) return Tip(trouble);
        if (IsNew()) return Found();
        if (!IsChanged()) return Close();
        if (HasNewName()) return TipTerm("club_rename_first");
        if (draft.AsksLessThan(Club()) && !Club().applyList.empty()) // first, those who wait need an answer
            return UIManager::Instance().ShowCommonPopupOK(
                "", GameUtil::TroubleText(EErrorCode::ClubApplyProcess), LocalizeKey::ok());
        Send(Written(), EClubEditType::Other, &ClubManagerWnd::OnSaved);
    }
    void OnSaved() {
        ShowSaved();
        Finish();
    }
    void ShowSaved() {
        name->Set(Club().clubName); // the server may have hidden a word
        TipTerm("club_modify_success");
    }

    void Found() {
        if (Player().cash < ClubConfig().createClub) return UIManager::Instance().ShowLackCashPopup();
        const auto send = [club = Written()](auto reply) {
            return NetworkManager::CreateClubRequest(club, std::move(reply));
        };
        Request(send, &ClubManagerWnd::OnFounded);
    }
    void OnFounded() {
        subscriptions.Clear(); // else the new club would be heard of as well, and told twice
        TipTerm("club_create_success");
        Finish();
    }

    // The name can be written once this was clicked, which needs the money for it.
    void OnEditNameClick() {
        if (!CanPayNameOrTell()) return;
        editName->Owner().SetActive(false); // until the style "edit" shows it again
        name->Focus();
    }
    void OnRenameClick() {
        if (!CanPayNameOrTell()) return;
        if (const std::string trouble = NameTrouble(); !trouble.empty()) return Tip(trouble);
        if (!HasNewName()) return TipTerm("club_name_same");
        Send({.clubName = NameIn(*name)}, EClubEditType::Name, &ClubManagerWnd::ShowSaved);
    }
    static bool CanPayNameOrTell() {
        if (Player().cash >= ClubConfig().changeNameCost) return true;
        UIManager::Instance().ShowLackCashPopup();
        return false;
    }

    void Send(const ClubInfo& club, EClubEditType edit, void (ClubManagerWnd::*done)()) {
        const auto send = [club, edit, seen = draft.known](auto reply) {
            return NetworkManager::EditClubRequest(club, edit, seen, std::move(reply));
        };
        const auto closeIfNoLeader = [this](EErrorCode code) {
            if (code == EErrorCode::ClubPlayerNoJoin || code == EErrorCode::ClubNoPermission) Close();
            return false; // the player is told why, as always
        };
        Request(send, done, {.answer = closeIfNoLeader});
    }

    EClubEditUIType type{};
    // Club() is the club as the server has it now, with which Save compares. When that changes,
    // TakeOverChanges compares it with draft.known, to find what the player hasn't touched.
    ClubDraft draft; // but for the texts, which are in their fields until Written takes them
    Tween gliding;   // of the sheet, to its new height
    Subscriptions subscriptions;
    Part<InputField> name{this, "name", &ClubManagerWnd::OnNameTyped}, introduction{this, "introduction"},
        notice{this, "notice"};
    Part<Toggle> open{this, "open", &ClubManagerWnd::OnNoneToggle},
        verify{this, "verify", &ClubManagerWnd::OnVerifyToggle},
        rating{this, "rating", &ClubManagerWnd::OnEloToggle};
    Part<Image> icon{this, "emblem/icon"};
    Part<engine::Text> length{this, "length"};
    Part<> sheet{this, "sheet"}, openText{this, "openText"}, conditions{this, "conditions"},
        ratings{this, "ratings"};
    Part<UICostButton> create{this, "create"}, rename{this, "rename"};
    Part<Button> emblem{this, "emblem", &ClubManagerWnd::OnAvatarClick},
        save{this, "save", &ClubManagerWnd::OnSaveClick},
        editName{this, "editName", &ClubManagerWnd::OnEditNameClick};
};
REGISTER_WINDOW(ClubManagerWnd, ClubManagerWnd, Popup, "Popup/ClubManagerWnd", "俱乐部管理界面")

}
