#include "game/lobby/ModeCard.h"

#include "engine/canvas/Canvas.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/api/FunPlayRoutes.h"
#include "game/api/RankRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/battle/ScrollViewShape.h"
#include "game/ui/cells/CupPrizes.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/GuideOverlay.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ModeCard)

namespace {

struct FunTitle {
    FunPlayType type;
    const char* title;
};
constexpr FunTitle kFunModes[] = {{FunPlayType::drunkBowling, "mode_drunk"},
                                  {FunPlayType::dominoBowling, "mode_domino"},
                                  {FunPlayType::strikeMaster, "mode_strikes"}};

// How long it is until the first of the fun modes opens or closes. Nothing before the server has told.
std::optional<Countdown> UntilFunModesChange() {
    std::optional<double> seconds;
    for (const FunTitle& mode : kFunModes) {
        if (!FunPlays().GetFunPlayInfo(mode.type)) continue;
        const double left = FunPlays().GetFunPlayTime(mode.type);
        seconds = std::min(seconds.value_or(left), left);
    }
    if (!seconds) return {};
    return Countdown(*seconds);
}

}

void ModeCard::Show(const Mode& shown) {
    mode = &shown;
    title->SetKey(mode->title);
    stage->Show(mode->stage);
    ballShadow->SetActive(mode->hasHost);
    ShowHall(0);
    until->SetKey(mode->until);
    left->ended.Connect(this, &ModeCard::OnTimeOver);
    if (mode->type != EModeType::Solo) return;
    subscriptions.Add<EGameEvent::OnMapClicked>(this, &ModeCard::SoloPlay);
    subscriptions.Add<EGameEvent::GuidePVP>(this, &ModeCard::OnGuidePVP);
}

void ModeCard::Refresh() {
    ShowNews();
    if (untilChange.IsOver()) AskWhatIsOpen();
}

void ModeCard::ShowNews() {
    untilChange = {};
    season->SetActive(false);
    prizes->SetActive(false);
    league->SetEnabled(mode->type == EModeType::Solo && !Player().IsInLeague());
    switch (mode->type) {
    case EModeType::Solo:
        return ShowLadder();
    case EModeType::Tournament:
        return ShowTournament();
    case EModeType::Activity:
        return ShowChallenge();
    case EModeType::FunPlay:
        return ShowFunPlay();
    case EModeType::None:
        return ShowLevels();
    }
}

// The host hides while the guide speaks, who is the same person. On the ladder's card, it moves a little
// against the carousel as that turns.
void ModeCard::OnLateUpdate() {
    const GuideOverlay* guide = GuideOverlay::Current();
    const bool isSpeaking = guide && guide->IsSpeaking();
    host->SetActive(mode->hasHost && !isSpeaking);
    if (mode->type != EModeType::Solo) return;
    constexpr float kPlace = 110, kFurthest = 40; // canvas units
    constexpr float kShare = 0.25f;               // of the card's way
    const float away = Owner().rect->FindCanvas()->Owner().ToLocal(Owner().Position()).x;
    const float place = kPlace + std::clamp(-away * kShare, -kFurthest, kFurthest);
    const Vec2 now = host->rect->AnchoredPosition();
    if (std::abs(now.x - place) > 0.5f) host->rect->SetAnchoredPosition({place, now.y});
}

// ---- what it tells

void ModeCard::ShowLadder() {
    if (const auto* band = FindRow<EloData>(OwnLeague())) {
        name->SetKey(band->nameKey);
        badge->SetSprite(GameResManager::GetEloIconById(band->id));
        ShowHall(Player().LadderSceneId());
        if (!Player().IsInLeague()) ShowLane(*band);
    }
    note->SetText(LocalizeKey::Format("mode_points", GameUtil::GetEloScoreString(Player().eloScore)));
    ShowTimeLeft(Player().seasonUpdateRemain);
}

void ModeCard::ShowHall(int scene) {
    if (const auto* row = FindRow<SceneConfigData>(scene))
        picture->SetSprite(GameResManager::GetMapGroundTexture(*row));
}

// Who is in a league was decided at sign-in. So a card never has to be turned back.
void ModeCard::ShowLane(const EloData& band) {
    const auto* lane = FindRow<SceneConfigData>(band.sceneId);
    if (!lane || lane->id == shownLane) return;
    shownLane = lane->id;
    stage->Owner().SetActive(false);
    ballShadow->SetActive(false);
    classic->SetActive(true);
    price->SetActive(true);
    fee->SetText(GameUtil::FormatCurrency(lane->enterFee));
    miniMap->SetSprite(GameResManager::GetMiniMapAsset(*lane));
    ScrollViewShape::SetPinShape(*shapes, lane->id, "Cell/LadderRack");
}

void ModeCard::ShowTimeLeft(Countdown time) {
    untilChange = time;
    season->SetActive(!time.IsOver());
    left->CountDown(time);
}

void ModeCard::ShowChallenge() {
    const BowlingChallengeManager& challenge = Challenge();
    if (challenge.Opended() && !challenge.CurrentUseConfig().ballList.empty())
        badge->SetSprite(GameResManager::GetEquipSprite(challenge.CurrentUseConfig().ballList[0].id));
    const int tries = challenge.GetRemainFreeCount() + challenge.GetRemainPaidCount();
    name->SetText(tries > 0 ? LocalizeKey::Format("challenge_remain", tries)
                            : LocalizeKey::Get("challenges_exhausted"));
    note->SetKey("challenge_intro_open");
    if (challenge.Opended()) ShowHall(challenge.CurrentUseConfig().scene);
    ShowTimeLeft(challenge.nextChallenge);
}

// What is open today, and for how long.
void ModeCard::ShowFunPlay() {
    badge->SetSprite("ico-fun");
    int tries = 0;
    std::string open;
    for (auto [type, title] : kFunModes) {
        const FunPlayInfo* info = FunPlays().GetFunPlayInfo(type);
        if (!info || !info->isOpen) continue;
        tries += info->freePlayCnt;
        open += (open.empty() ? "" : "\u00a0· ") + LocalizeKey::Get(title);
    }
    if (const auto time = UntilFunModesChange()) ShowTimeLeft(*time);
    name->SetText(tries > 0 ? LocalizeKey::Format("challenge_remain", tries)
                            : LocalizeKey::Get("activity_no_chance"));
    note->SetText(open);
    ShowHall(0);
}

void ModeCard::ShowLevels() {
    badge->SetSprite(GameResManager::GetStarBright());
    int levels = 0;
    for (const SingleGameConfigData& chapter : Tables().GetAllData<SingleGameConfigData>())
        levels += chapter.levelNum;
    const int next = Player().currentLevel + 2; // the one after the last that was passed, counted from 1
    name->SetText(Format(LocalizeKey::levelNum(), std::min(next, levels)));
    note->SetKey(next <= levels ? "mode_level_next" : "race_levels_passed");
}

void ModeCard::ShowTournament() {
    constexpr int kFinal = 3; // counted from 0: it has the best prizes
    badge->SetSprite(GameResManager::GetCupSprite());
    name->SetKey(mode->title);
    note->SetKey("mode_cup_goal");
    const TournamentDataKeeper& keeper = Cups();
    if (!keeper.tournamentInfo) return;
    const auto* cup = FindRow<TournamentConfigData>(keeper.tournamentInfo->id);
    prizes->SetActive(cup && ShowCupPrizes(*cup, kFinal, *firstPrize, *secondPrize));
    const double secondsUntilFree = keeper.GetTournamentFreeEnterTime();
    if (Player().loginDay == 1 && !keeper.tournamentInfo->enterFree && secondsUntilFree >= 1)
        note->SetText(
            LocalizeKey::Format("tour_free_enter_time", GameUtil::GetDurationString(int(secondsUntilFree))));
}

// ---- what comes next

// Another season or challenge has begun, or other modes are open.
void ModeCard::OnTimeOver() {
    if (mode->type == EModeType::Solo) ShowLadder();
    AskWhatIsOpen();
}

// Seasons, challenges and fun modes change with time. Answers don't call Refresh, which might ask again.
void ModeCard::AskWhatIsOpen() {
    if (mode->type == EModeType::Solo && Player().seasonUpdateRemain.IsOver())
        NetworkManager::GetSeasonInfo([card = Handle(*this)](EErrorCode, std::int64_t, const std::string&) {
            if (card) card->ShowTimeLeft(Player().seasonUpdateRemain);
        });
    if (mode->type == EModeType::FunPlay)
        NetworkManager::GetFunPlayInfo([card = Handle(*this)](EErrorCode code, const std::string&) {
            if (card && code == EErrorCode::None) card->ShowNews();
        });
    if (mode->type == EModeType::Activity)
        NetworkManager::GetDailyChallengeInfo([card = Handle(*this)](auto...) {
            if (!card) return;
            card->stage->Show(card->mode->stage); // with the pins of the new challenge
            card->ShowNews();
        });
}

// ---- the way in

static void OpenPage(EWindow page) { UIManager::Instance().ShowWindow(page); }

void ModeCard::OnLeague() {
    GAHelper::DesignEvent("click_arena");
    OpenPage(EWindow::LadderTournament);
}

void ModeCard::OnGuidePVP() {
    GuideManager::GuideRect(play->Owner().rect);
    GuideManager::SetGuidePop(EFrameType::Down, play->Owner().rect, "guide_match");
    GAHelper::TutorialLog("fte_17");
}

void ModeCard::OnPlay() {
    if (GuideManager::guidingPVP()) {
        GuideManager::SetGuidePopToggle(false);
        GAHelper::TutorialLog("fte_18");
    }
    switch (mode->type) {
    case EModeType::Solo:
        if (!Player().IsInLeague()) return SoloPlay(Match().sceneId);
        return OpenPage(EWindow::MapChooseWnd);
    case EModeType::Tournament:
        return OpenPage(EWindow::Tournament);
    case EModeType::FunPlay:
        return OpenPage(EWindow::FunPlayChooseMode);
    case EModeType::Activity:
        if (!Challenge().TryPlayChallenge(false))
            UIManager::Instance().ShowTip(LocalizeKey::Get("lane_load_failed"));
        return;
    case EModeType::None:
        OpenPage(EWindow::ChooseLevel);
    }
}

// Looks for an opponent on this lane.
void ModeCard::SoloPlay(int scene) {
    if (Player().IsInLeague() && GuideManager::guidingPVP()) GAHelper::TutorialLog("fte_18_new");
    GuideManager::SetGuidePopToggle(false);
    MatchInfoKeeper& match = Match();
    match.sceneId = scene;
    if (Player().IsInLeague()) RememberHall(scene);
    Player().UpdateBackgroundTexture();
    match.InitializeMatch(EMatchType::Solo, {}, 0, Equipment().useEquipBallList);
    OpenPage(EWindow::MatchSearch);
}

}
