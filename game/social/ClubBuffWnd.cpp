// The popup that explains what a club's rank does for its members, such as a bonus for their balls, and how
// it rises.
#include "common/Find.h"
#include "common/rules/ClubConditions.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/Offers.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubWindowData.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

// Everything shown is read afresh from Clubs() and the tables by RefreshView, on entering and on
// each signal; the window keeps no copy of the club. Only the subscriptions live on between calls,
// from OnEnterBegin to OnLeaveBegin.
class ClubBuffWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Social;

private:
    void OnEnterBegin(const std::any&) override {
        // Clearing first keeps a repeated entry from subscribing twice.
        changes.Clear();
        changes.Add<EGameEvent::ChangeLanguage>(this, &ClubBuffWnd::RefreshView);
        changes.Add<EGameEvent::ClubDataRefresh>(this, &ClubBuffWnd::OnClubs);
        RefreshView();
    }
    void OnLeaveBegin() override { changes.Clear(); }
    void OnClubs() {
        if (Clubs().CurClubInfo)
            RefreshView();
        else
            Close(); // the player has left the club
    }

    void RefreshView() {
        // A change of language calls this directly, without the check in OnClubs, so a missing
        // club must be caught here before it is dereferenced.
        if (!Clubs().CurClubInfo) return;
        const ClubDetail& club = *Clubs().CurClubInfo;
        bonusLevel->SetText(LocalizeKey::Format("club_buff_level", club.buffLevel));
        attributes->SetText(
            LocalizeKey::Format("club_ball_attribute", Clubs().GetBuffLevelAttributeAdd(club.buffLevel)));
        rank->SetText(LocalizeKey::Format("club_ranking", club.rankLevel));
        ShowProgress(club);
        points->SetText(LocalizeKey::Format("club_benefits_introduce_1", RangeText(ClubConfig().winNormal),
                                            RangeText(ClubConfig().winClub)));
        levels->SetText(LocalizeKey::Get("club_benefits_introduce_2"));
        ShowSteps(Clubs().BuffDataList(), club.buffLevel);
        ShowGoldChest();
    }

    // How far the club is from the next level of its bonus. Its rank decides about that, as about
    // `buffLevel`.
    void ShowProgress(const ClubDetail& club) {
        // The next level is now + 1, held to the range from 1 to the top: at 3 of 5 it shows 4, at
        // 5 of 5 it stays 5, and with a top of 0 it shows 1.
        const int now = Clubs().GetBuffLevel(club.rankLevel), top = Clubs().GetTotalBuffLevel();
        level->SetText(GameUtil::GetLevelString(now));
        next->SetText(GameUtil::GetLevelString(std::max(1, std::min(now + 1, top))));
        const int needed = Clubs().GetTotalProgress(club.rankLevel); // 0 at the top
        const int reached = Clubs().GetCurProgress(club.rankLevel);
        // At the top there is nothing to divide by, so the bar is simply full. The casts matter: 3
        // of 4 as integers would give 0 instead of 0.75.
        progress->Set(needed > 0 ? float(reached) / float(needed) : 1);
        // Looks up the row one level above the current one for the place it demands. No such row
        // means that the top is reached, and the text says so instead of naming a goal.
        const auto* goal = FindBy(Tables().GetAllData<ClubBuffData>(), now + 1, &ClubBuffData::buffLevel);
        progressText->SetText(goal ? LocalizeKey::Format("club_bonus_needs", reached, needed, goal->place)
                                   : LocalizeKey::Get("club_level_max"));
    }

    void ShowGoldChest() {
        const bool isSold = CanBeHad(CostType::CP);
        // The style is set before the early return, so both cases get the right look. When the
        // chest isn't sold, its text is left as it was, since price and points are only filled in
        // below.
        ApplyStyle(Owner(), isSold ? "gold-sold" : "gold-none");
        if (!isSold) return;
        chest->SetText(LocalizeKey::Format("club_benefits_introduce_5",
                                           GameUtil::GetCpPrice(ClubConfig().clubChestPurchasePoint),
                                           kGoldChestPoints, kSharedChestPoints));
    }

    // Takes the first and last entries as the limits, so the list must run from least to most: {3,
    // 5, 8} shows 3 and 8. A single entry serves as both, and an empty list gives "0".
    static std::string RangeText(const std::vector<int>& leastAndMost) {
        if (leastAndMost.empty()) return "0";
        return LocalizeKey::Format("amount_range", leastAndMost.front(), leastAndMost.back());
    }

    // What each level of the bonus adds, the lowest first. The layout has places for more than the table has.
    void ShowSteps(const std::vector<ClubBuffConfigData>& rows, int reached) {
        int number = 0;
        for (const auto& step : steps->Children()) {
            number++;
            // Places are counted from 1 and matched to rows by level, not by position, so the
            // order of the table doesn't matter. With 10 places and levels 1 to 8, places 9 and 10
            // are hidden.
            const auto* row = FindBy(rows, number, &ClubBuffConfigData::buffLevel);
            step->SetActive(row);
            if (!row) continue;
            const int add = row->attributeAdd; // each text has its own place for it
            // The text key carries the place's number, so place 3 uses club_buff_lv3. A level
            // added to the table therefore needs a text of its own as well as a place in the
            // layout.
            NeedInside<engine::Text>(*step).SetText(
                LocalizeKey::Format(Concat("club_buff_lv", number), add, add, add, add, add));
            ApplyStyle(*step, number == reached ? "step-now" : "step-other");
        }
    }

    Subscriptions changes;
    Part<engine::Text> bonusLevel{this, "bonusLevel"}, attributes{this, "attributes"}, rank{this, "rank"},
        level{this, "level"}, next{this, "next"}, progressText{this, "progress/label"},
        points{this, "points"}, levels{this, "levels"}, chest{this, "chest"};
    Part<Slider> progress{this, "progress"};
    Part<> steps{this, "steps"};
};
REGISTER_WINDOW(ClubBuffWnd, ClubBuffWnd, Popup, "Popup/ClubBuffWnd", "俱乐部福利界面")

}
