// The popup in which players choose their flag. The first one, at the end of the tutorial, is free and has
// to be chosen; to change it later costs cash.
#include "common/tables/GlobalConfigData.h"
#include "common/tables/RewardTables.h"
#include "engine/base/Culture.h"
#include "engine/base/Localization.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/api/ProfileRoutes.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/GridRows.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

class ChooseNationItemView final : public View {
public:
    void SetData(const NationConfigData& nation) {
        flag->SetSprite(GameResManager::GetNationSprite(nation.id));
    }
    void SetSelect(bool isSelected) {
        outline->SetActive(isSelected);
        shade->SetActive(!isSelected);
    }
    void SetInUse(bool isInUse) { use->SetActive(isInUse); }
    std::function<void()> onChoose;

private:
    void OnChooseNation() {
        const auto choose = onChoose; // which fills this cell anew, and so replaces itself
        if (choose) choose();
    }

    Part<Image> flag{this, "flag"};
    Part<> outline{this, "selected"}, shade{this, "shade"}, use{this, "inUse"};
    Part<Button> button{this, ".", &ChooseNationItemView::OnChooseNation};
};
REGISTER_COMPONENT(ChooseNationItemView)

class ChooseNationWindow final : public WindowBase {
public:
    void OnCreate() override {
        for (const NationConfigData& nation : Tables().GetAllData<NationConfigData>())
            nations.push_back(&nation);
        PutOwnCountryFirst();
        list->AddKind<Object>("Cell/NationRow", [this](Object& row, int index) {
            FillGridRow<ChooseNationItemView>(
                row, index, kInRow, nations, [this](auto& cell, auto* nation) { ShowNation(cell, *nation); });
        });
    }
    bool MayLeave() const override { return !GuideManager::guiding() && WindowBase::MayLeave(); }

private:
    static constexpr int kInRow = 5;

    static int Cost() { return Tables().GlobalConfig()->changeNationCost; }
    static bool IsOwnCountry(const NationConfigData* nation) { return nation->code == SysInfo::country; }

    void PutOwnCountryFirst() {
        const auto own = std::ranges::find_if(nations, IsOwnCountry);
        if (own != nations.end()) std::rotate(nations.begin(), own, own + 1);
    }
    auto Chosen() const { return std::ranges::find(nations, selected, &NationConfigData::id); }

    void OnEnterBegin(const std::any&) override {
        isInTutorial = IsGameState(EGameState::Toturial);
        choose->Sell({CostType::Cash, Cost()}, LocalizeKey::Get("change"), [this] { OnChooseNation(); });
        choose->Owner().SetActive(!isInTutorial);
        close->SetActive(!isInTutorial);
        freeChoose->Owner().SetActive(isInTutorial);
        selected = Player().nationId;
        if (isInTutorial && !nations.empty() && IsOwnCountry(nations[0])) selected = nations[0]->id;
        Refresh(ListView::Place::Top);
        if (Chosen() != nations.end()) list->JumpTo(int(Chosen() - nations.begin()) / kInRow);
    }

    void Refresh(ListView::Place place) {
        list->Show(RowsFor(nations.size(), kInRow), place);
        const bool isChosen = Chosen() != nations.end();
        name->SetText(isChosen ? Culture::Get(Localization::LanguageCode()).CountryName((*Chosen())->code)
                               : LocalizeKey::Get("choose_nation_hint"));
        choose->button->SetInteractable(isChosen && selected != Player().nationId);
        freeChoose->SetInteractable(isChosen);
    }

    void ShowNation(ChooseNationItemView& cell, const NationConfigData& nation) {
        cell.SetData(nation);
        cell.SetSelect(nation.id == selected);
        cell.SetInUse(nation.id == (isInTutorial ? selected : Player().nationId));
        cell.onChoose = [this, id = nation.id] {
            selected = id;
            Refresh(ListView::Place::Kept);
        };
    }

    void OnChooseNation() {
        if (!isInTutorial && Player().cash < Cost()) return UIManager::Instance().ShowLackCashPopup();
        RequestFailure failure;
        if (isInTutorial) { // a bad connection doesn't keep new players here: they can go on without a flag
            failure.no = LocalizeKey::noNeed();
            failure.noHandler = WhileShown(&ChooseNationWindow::FinishTutorial);
        }
        Request([id = selected](auto reply) { return NetworkManager::ChangeNationRequest(id, reply); },
                &ChooseNationWindow::OnChanged, std::move(failure));
        if (isInTutorial) GAHelper::TutorialLog("fte_15");
    }

    void OnChanged() {
        if (isInTutorial) return FinishTutorial();
        UIManager::Instance().ShowTip(LocalizeKey::changeNationSuccess(), true);
        Refresh(ListView::Place::Kept);
        SignalMgr::Raise<EGameEvent::CashChanged>(false);
    }

    void FinishTutorial() {
        Close();
        GameFramework::FinishTutorial();
    }

    std::vector<const NationConfigData*> nations; // in the order in which they are shown
    int selected = 0;                             // the id of the one that the player has tapped
    bool isInTutorial = false; // which ends with this choice: it is free, and has to be made
    Part<ListView> list{this, "list"};
    Part<> close{this, "close"};
    Part<engine::Text> name{this, "name"}; // of the chosen one
    Part<UICostButton> choose{this, "choose"};
    Part<Button> freeChoose{this, "freeChoose", &ChooseNationWindow::OnChooseNation};
};
REGISTER_WINDOW(ChooseNation, ChooseNationWindow, Popup, "Popup/ChooseNation", "选择国家界面")

}
