#include "game/lobby/ModeCard.h"

#include "engine/canvas/Canvas.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/api/FunPlayRoutes.h"
#include "game/api/RankRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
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

bool IsInLeague() { return Player().tag == 1; }

struct FunTitle {
    FunPlayType type;
    const char* title;
};
constexpr FunTitle kFunModes[] = {{FunPlayType::drunkBowling, "mode_drunk"},
                                  {FunPlayType::dominoBowling, "mode_domino"},
                                  {FunPlayType::strikeMaster, "mode_strikes"}};

// Until one of them opens or closes. None before the server has told.
std::optional<Countdown> FunModesLeft() {
    std::optional<double> left;
    for (const FunTitle& mode : kFunModes)
        if (FunPlays().GetFunPlayInfo(mode.type)) {
            const double time = FunPlays().GetFunPlayTime(mode.type);
            left = std::min(left.value_or(time), time);
        }
    return left ? std::optional(Countdown(*left)) : std::nullopt;
}

}

void ModeCard::Show(const Mode& shown) {
    mode = &shown;
    title->SetKey(mode->title);
    stage->Show(mode->stage);
    ballShadow->SetActive(mode->hasHost);
    ShowHall(0);
    until->SetKey(mode->type == EModeType::Activity  ? "mode_challenge_next"
                  : mode->type == EModeType::FunPlay ? "fun_next"
                                                     : "mode_season_ends");
    left->ended.Connect(this, &ModeCard::OnTimeOver);
    if (mode->type != EModeType::Solo) return;
    subscriptions.Add<EGameEvent::OnMapClicked>(this, &ModeCard::SoloPlay);
    subscriptions.Add<EGameEvent::GuidePVP>(this, &ModeCard::OnGuidePVP);
}

void ModeCard::Refresh() {
    ShowNews();
    const bool changesDaily = mode->type == EModeType::Activity || mode->type == EModeType::FunPlay;
    if (changesDaily && !season->IsActiveSelf())
        OnTimeOver(); // while nobody was looking, or it isn't known yet
}

void ModeCard::ShowNews() {
    season->SetActive(false);
    prizes->SetActive(false);
    league->SetEnabled(mode->type == EModeType::Solo && !IsInLeague());
    switch (mode->type) {
    case EModeType::Solo:
        return ShowLadder();
    case EModeType::Tournament:
        return ShowTournament();
    case EModeType::Activity:
        return ShowChallenge();
    case EModeType::FunPlay:
        return ShowFunPlay();
    default:
        return ShowLevels();
    }
}

// The host drifts against the carousel, and isn't there while the same one speaks before it.
void ModeCard::OnLateUpdate() {
    if (!mode) return; // drawn by itself
    const GuideOverlay* guide = GuideOverlay::Current();
    host->SetActive(mode->hasHost && !(guide && guide->IsSpeaking()));
    if (mode->type != EModeType::Solo) return;
    constexpr float kPlace = 110, kShare = 0.25f, kFurthest = 40;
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
        if (!IsInLeague()) ShowLane(*band);
    }
    note->SetText(LocalizeKey::Format("mode_points", GameUtil::GetEloScoreString(Player().eloScore)));
    ShowSeasonTime();
    if (Player().seasonUpdateRemain.IsOver())
        NetworkManager::GetSeasonInfo([card = Handle(*this)](EErrorCode, std::int64_t, const std::string&) {
            if (card) card->ShowSeasonTime();
        });
}

void ModeCard::ShowHall(int scene) {
    if (const auto* row = FindRow<SceneConfigData>(scene))
        picture->SetSprite(GameResManager::GetMapGroundTexture(*row));
}

void ModeCard::ShowLane(const EloData& band) {
    const auto* lane = FindRow<SceneConfigData>(band.sceneId);
    if (!lane || std::exchange(shownLane, lane->id) == lane->id) return;
    stage->Owner().SetActive(false);
    ballShadow->SetActive(false);
    classic->SetActive(true);
    price->SetActive(true);
    fee->SetText(GameUtil::FormatCurrency(lane->enterFee));
    miniMap->SetSprite(GameResManager::GetMiniMapAsset(*lane));
    ScrollViewShape::SetPinShape(*shapes, lane->id, "Cell/LadderRack");
}

void ModeCard::ShowSeasonTime() { ShowTimeLeft(Player().seasonUpdateRemain); }

void ModeCard::ShowTimeLeft(Countdown time) {
    season->SetActive(!time.IsOver());
    left->CountDown(time);
}

void ModeCard::ShowChallenge() {
    const BowlingChallengeManager& challenge = *Module<BowlingChallengeManager>::Instance();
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
    if (const auto time = FunModesLeft()) ShowTimeLeft(*time);
    name->SetText(tries > 0 ? LocalizeKey::Format("challenge_remain", tries)
                            : LocalizeKey::Get("activity_no_chance"));
    note->SetText(open);
    ShowHall(0);
}

void ModeCard::AskForFunPlay() {
    NetworkManager::GetFunPlayInfo([card = Handle(*this)](EErrorCode code, const std::string&) {
        if (card && code == EErrorCode::None) card->ShowNews();
    });
}

void ModeCard::CatchUp() {
    const BowlingChallengeManager& challenge = *Module<BowlingChallengeManager>::Instance();
    const auto fun = mode->type == EModeType::FunPlay ? FunModesLeft() : std::nullopt;
    const bool isOver = mode->type == EModeType::Activity
                            ? challenge.Opended() && challenge.nextChallenge.IsOver()
                            : fun && fun->IsOver();
    if (isOver) OnTimeOver();
}

// Another season or challenge has begun, or other modes are open.
void ModeCard::OnTimeOver() {
    if (mode->type == EModeType::Solo) ShowLadder();
    if (mode->type == EModeType::FunPlay) AskForFunPlay();
    if (mode->type != EModeType::Activity) return;
    NetworkManager::GetDailyChallengeInfo([card = Handle(*this)](auto...) {
        if (!card) return;
        card->stage->Show(card->mode->stage);
        card->ShowNews();
    });
}

void ModeCard::ShowLevels() {
    badge->SetSprite(GameResManager::GetStarBright());
    int levels = 0;
    for (const SingleGameConfigData& chapter :
         Module<GameDataHub>::Instance()->GetAllData<SingleGameConfigData>())
        levels += chapter.levelNum;
    const int next = Player().currentLevel + 2;
    name->SetText(Format(LocalizeKey::levelNum(), std::min(next, levels)));
    note->SetKey(next <= levels ? "mode_level_next" : "race_levels_passed");
}

void ModeCard::ShowTournament() {
    constexpr int kLast = 3; // of its prizes, the best
    badge->SetSprite(GameResManager::GetCupSprite());
    name->SetKey(mode->title);
    note->SetKey("mode_cup_goal");
    const TournamentDataKeeper& keeper = *Module<TournamentDataKeeper>::Instance();
    if (!keeper.tournamentInfo) return;
    const auto* cup = FindRow<TournamentConfigData>(keeper.tournamentInfo->id);
    prizes->SetActive(cup && ShowCupPrizes(*cup, kLast, *firstPrize, *secondPrize));
    const double wait = keeper.GetTournamentFreeEnterTime();
    if (Player().loginDay == 1 && !keeper.tournamentInfo->enterFree && wait >= 1)
        note->SetText(LocalizeKey::Format("tour_free_enter_time", GameUtil::GetDurationString(int(wait))));
}

// ---- what it leads to

void ModeCard::OnLeague() {
    GAHelper::DesignEvent("click_arena");
    UIManager::Instance().ShowWindow(EWindow::LadderTournament);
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
        if (!IsInLeague()) return SoloPlay(Module<MatchInfoKeeper>::Instance()->sceneId);
        UIManager::Instance().ShowWindow(EWindow::MapChooseWnd);
        return;
    case EModeType::Tournament:
        UIManager::Instance().ShowWindow(EWindow::Tournament);
        return;
    case EModeType::FunPlay:
        UIManager::Instance().ShowWindow(EWindow::FunPlayChooseMode);
        return;
    case EModeType::Activity:
        if (!Module<BowlingChallengeManager>::Instance()->TryPlayChallenge(false))
            UIManager::Instance().ShowTip(LocalizeKey::Get("lane_load_failed"));
        return;
    default:
        UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
    }
}

void ModeCard::SoloPlay(int scene) {
    if (IsInLeague() && GuideManager::guidingPVP()) GAHelper::TutorialLog("fte_18_new");
    GuideManager::SetGuidePopToggle(false);
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    match.sceneId = scene;
    if (IsInLeague()) RememberHall(scene);
    Player().UpdateBackgroundTexture();
    match.InitializeMatch(EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
    UIManager::Instance().ShowWindow(EWindow::MatchSearch);
}

}
