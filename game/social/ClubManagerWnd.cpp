#include "common/rules/ClubConditions.h"
#include "common/tables/RewardTables.h"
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
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubActions.h"
#include "game/social/ClubWindowData.h"
#include "game/ui/framework/Draft.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

// A rating that members need at least.
class ClubEloNumItem final : public View {
public:
    void RefreshItem(int score, bool isSelected) {
        text->SetText(std::to_string(score));
        button->Owner().Need<Image>().SetSprite(isSelected ? "btn-secondary" : "btn-quiet");
    }
    std::function<void()> onChoose;

private:
    void OnClick() { onChoose(); }

    Part<engine::Text> text{this, "label"};
    Part<Button> button{this, ".", &ClubEloNumItem::OnClick};
};
REGISTER_COMPONENT(ClubEloNumItem)

namespace {

// Pictures have no place in these texts, nor what joins and colours them.
char16_t WithoutPictures(const std::u16string& text, std::size_t at, char16_t unit) {
    const bool isPicture = unit >= 0x2702 && unit <= 0x27B0, joins = unit == 0x200D || unit == 0x20E3;
    if (isPicture || joins || (unit >= 0xFE00 && unit <= 0xFE0F)) return 0;
    return GameUtil::WithoutSurrogates(text, at, unit);
}

const ClubDetail& Club() {
    static const ClubDetail kNone;
    const auto& club = Module<ClubManager>::Instance()->CurClubInfo;
    return club ? *club : kNone;
}
std::int64_t Cash() { return Module<UserInfoKeeper>::Instance()->cash; }
std::string NameIn(const InputField& field) { return OneLine(field.Value()); } // as clubs keep it

struct ClubDraft {
    ClubInfo known, edited; // as the club was, and as it is to be
};
std::map<EClubEditUIType, ClubDraft>& Drafts() { return Draft<std::map<EClubEditUIType, ClubDraft>>(); }

}

// Founds a club, or changes the player's own. A new name has its price and is changed on its own.
class ClubManagerWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Social;
    static EClubEditUIType Sample() { return EClubEditUIType::Edit; }

    void OnCreate() override {
        for (auto* field : {&name, &introduction, &notice}) (*field)->validate = WithoutPictures;
    }
    void OnBack() override {
        if (IsNew() || !IsChanged()) return Close();
        UIManager::Instance().ShowCommonPopup("", LocalizeKey::Get("club_save_hint"), LocalizeKey::yes(),
                                              LocalizeKey::no(), WhileShown(&ClubManagerWnd::OnSaveClick),
                                              WhileShown(&ClubManagerWnd::Finish), [] {});
    }

private:
    bool IsNew() const { return type == EClubEditUIType::Create; }

    void OnEnterBegin(const std::any& data) override {
        const auto* opened = OpenedWith<EClubEditUIType>(data);
        type = opened ? *opened : EClubEditUIType::Create;
        icons.Clear();
        icons.Add<EGameEvent::ClubChangeIcon>(this, &ClubManagerWnd::RefreshClubIcon);
        icons.Add<EGameEvent::ClubDataRefresh>(this, &ClubManagerWnd::OnClubs);
        known = Club();
        edited = IsNew() ? ClubInfo{.conditionNone = true} : known;
        const auto draft = Drafts().find(type);
        if (draft != Drafts().end() && (IsNew() || draft->second.known.clubId == known.clubId))
            std::tie(known, edited) = std::tie(draft->second.known, draft->second.edited);
        ApplyStyle(Owner(), IsNew() ? "found" : "edit");
        create->Sell({CostType::Cash, ClubConfig().createClub}, LocalizeKey::Get("club_found_now"),
                     [this] { OnSaveClick(); });
        rename->Sell({CostType::Cash, ClubConfig().changeNameCost}, LocalizeKey::Get("club_rename"),
                     [this] { OnRenameClick(); });
        name->Set(edited.clubName);
        introduction->Set(edited.clubIntroduce);
        notice->Set(edited.clubAnnouncement);
        isEntering = true;
        IsNew() ? RefreshView() : Follow();
        isEntering = false;
    }
    void OnLeaveBegin() override { Drafts()[type] = {known, Written()}; }
    void OnLeaveEnd() override { icons.Clear(); }

    void RefreshView() {
        if (!edited.conditionNone && !edited.conditionVerify && edited.conditionEloScore == 0)
            edited.conditionVerify = true; // a club is open, or has a condition
        const bool hasRating = edited.conditionEloScore > 0, isOpen = edited.conditionNone;
        open->Set(isOpen, false);
        verify->Set(edited.conditionVerify, false);
        rating->Set(hasRating, false);
        icon->SetSprite(GameResManager::GetClubSprite(edited.clubIcon));
        openText->SetActive(isOpen);
        conditions->SetActive(!isOpen);
        ratings->SetActive(!isOpen && hasRating);
        ShowRatings();
        OnNameTyped(name->Value());
        SetHeight(ratings->IsActiveSelf() ? 1580 : 1330);
    }

    void ShowRatings() {
        const std::vector<int>& choices = ClubConfig().ladderRequire;
        std::size_t place = 0;
        for (auto* cell : ratings->AllInChildren<ClubEloNumItem>()) {
            cell->Owner().SetActive(place < choices.size());
            if (place >= choices.size()) continue;
            const int score = choices[place++];
            cell->RefreshItem(score, score == edited.conditionEloScore);
            cell->onChoose = [this, score] {
                edited.conditionEloScore = score;
                RefreshView();
            };
        }
    }

    void SetHeight(float height) {
        constexpr float kSeconds = 0.2f;
        RectTransform& rect = *sheet->rect;
        const Vec2 size = rect.Size();
        if (isEntering) return rect.SetSize({size.x, height});
        Tween::Number(rect, size.y, height, kSeconds,
                      [&rect, size](float now) { rect.SetSize({size.x, now}); });
    }

    // ---- what the player changes

    void OnNameTyped(const std::string& text) {
        length->SetText(Concat(CountCharacters(Trim(text)), '/', ClubConfig().clubNameLength));
    }
    void OnNoneToggle(bool on) {
        edited.conditionNone = on;
        RefreshView();
    }
    void OnVerifyToggle(bool on) {
        edited.conditionVerify = on;
        if (!on && edited.conditionEloScore == 0) TipTerm("club_needs_condition");
        RefreshView();
    }
    void OnEloToggle(bool on) {
        const std::vector<int>& choices = ClubConfig().ladderRequire;
        edited.conditionEloScore = on && !choices.empty() ? choices[0] : 0;
        RefreshView();
    }
    void RefreshClubIcon(int id) {
        edited.clubIcon = id;
        RefreshView();
    }
    void OnAvatarClick() {
        UIManager::Instance().ShowPopupWindow(EWindow::ClubAvatarWnd, ShowOption::Data(edited.clubIcon));
    }

    // ---- saving

    ClubInfo Written() const {
        const auto unlessBlank = [](const InputField& field) {
            return OneLine(field.Value()).empty() ? "" : field.Value();
        };
        ClubInfo club = edited;
        club.clubName = NameIn(*name);
        club.clubIntroduce = unlessBlank(*introduction);
        club.clubAnnouncement = unlessBlank(*notice);
        return club;
    }
    template <class Info> static auto Conditions(Info& club) { // ClubInfo, const or not
        return std::tie(club.conditionNone, club.conditionVerify, club.conditionEloScore);
    }
    bool HasNewConditions() const { return Conditions(edited) != Conditions(Club()); }
    bool AsksLess() const {
        return AsksFirst(edited) < AsksFirst(Club()) || LeastRating(edited) < LeastRating(Club());
    }
    bool HasNewName() const { return NameIn(*name) != Club().clubName; }
    bool IsChanged() const {
        const ClubInfo club = Written();
        return HasNewConditions() || HasNewName() || club.clubIcon != Club().clubIcon ||
               club.clubIntroduce != Club().clubIntroduce || club.clubAnnouncement != Club().clubAnnouncement;
    }

    // Tells what is wrong.
    bool IsNameGood() const {
        const std::string wanted = NameIn(*name);
        if (wanted.empty()) return Tip(LocalizeKey::Get("club_need_name")), false;
        if (HideWords(wanted, Module<GameResManager>::Instance()->SentiWords()) != wanted)
            return Tip(LocalizeKey::Get("name_with_hidden_words")), false;
        return Fits(*name, ClubConfig().clubNameLength, "club_name_length");
    }
    static bool Fits(const InputField& field, int most, const char* term) {
        if (int(CountCharacters(Trim(field.Value()))) <= most) return true;
        Tip(LocalizeKey::Format(term, most));
        return false;
    }

    void OnSaveClick() {
        if (!IsNameGood() ||
            !Fits(*introduction, ClubConfig().clubIntroduceLength, "club_introduction_length") ||
            !Fits(*notice, ClubConfig().clubAnnouncementLength, "club_announcement_length"))
            return;
        if (IsNew()) return Found();
        if (!IsChanged()) return Close();
        if (HasNewName()) return Tip(LocalizeKey::Get("club_rename_first"));
        if (AsksLess() && !Club().applyList.empty())
            return UIManager::Instance().ShowCommonPopupOK(
                "", GameUtil::TroubleText(EErrorCode::ClubApplyProcess), LocalizeKey::ok());
        Send(Written(), EClubEditType::Other, &ClubManagerWnd::OnSaved);
    }

    void Found() {
        if (Cash() < ClubConfig().createClub) return UIManager::Instance().ShowLackCashPopup();
        Request([club = Written()](
                    auto reply) { return NetworkManager::CreateClubRequest(club, std::move(reply)); },
                &ClubManagerWnd::OnFounded);
    }
    void OnClubs() {
        if (!IsNew()) return Clubs().CanManage() ? Follow() : Close();
        if (!Clubs().CurClubInfo) return;
        const ClubMember* me = Clubs().GetCurMember();
        if (me && me->position == EClubPosition::Preside) return OnFounded(); // the answer may have been lost
        Tip(LocalizeKey::Get("club_join_success")); // to one that has accepted them meanwhile
        Close();
    }
    // What other leaders change meanwhile, as far as this one hasn't.
    void Follow() {
        const ClubInfo before = std::exchange(known, Club());
        const std::pair<InputField*, std::string ClubInfo::*> texts[] = {
            {&*name, &ClubInfo::clubName},
            {&*introduction, &ClubInfo::clubIntroduce},
            {&*notice, &ClubInfo::clubAnnouncement}};
        for (auto [field, text] : texts)
            if (before.*text != known.*text && field->Value() == before.*text) field->Set(known.*text);
        if (edited.clubIcon == before.clubIcon) edited.clubIcon = known.clubIcon;
        if (Conditions(edited) == Conditions(before)) Conditions(edited) = Conditions(known);
        RefreshView();
    }
    void OnFounded() {
        icons.Clear();
        Tip(LocalizeKey::Get("club_create_success"));
        Finish();
    }
    void Finish() { // nothing is left to be written
        Close();
        Drafts().erase(type);
    }

    // Nobody writes a name that they can't pay.
    void OnEditNameClick() {
        if (Cash() < ClubConfig().changeNameCost) return UIManager::Instance().ShowLackCashPopup();
        editName->Owner().SetActive(false);
        name->Focus();
    }
    void OnRenameClick() {
        if (Cash() < ClubConfig().changeNameCost) return UIManager::Instance().ShowLackCashPopup();
        if (!IsNameGood()) return;
        if (!HasNewName()) return TipTerm("club_name_same");
        Send({.clubName = NameIn(*name)}, EClubEditType::Name, &ClubManagerWnd::OnRenamed);
    }

    void Send(const ClubInfo& club, EClubEditType edit, void (ClubManagerWnd::*done)()) {
        const auto answer = [this](EErrorCode code) { // who no longer leads the club has nothing to do here
            if (code == EErrorCode::ClubPlayerNoJoin || code == EErrorCode::ClubNoPermission) Close();
            return false;
        };
        const auto send = [club, edit, seen = known](auto reply) {
            return NetworkManager::EditClubRequest(club, edit, seen, std::move(reply));
        };
        Request(send, done, {.answer = answer});
    }
    void OnRenamed() {
        name->Set(Club().clubName); // the server may have hidden a word
        Tip(LocalizeKey::Get("club_modify_success"));
    }
    void OnSaved() {
        OnRenamed();
        Finish();
    }

    EClubEditUIType type{};
    ClubInfo known;  // the club as it was when it was last heard of
    ClubInfo edited; // but for its texts, which are in their fields
    bool isEntering = false;
    Subscriptions icons;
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
