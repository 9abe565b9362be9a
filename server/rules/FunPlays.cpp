// The fun modes, three ways to play alone. Each day two of them are open, with a few tries each.
#include "common/records/FunPlayRecords.h"
#include "common/tables/RewardTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Judge.h"
#include "server/rules/Leagues.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

// ---- which modes are open

constexpr int kModes = 3;

bool IsMode(FunPlayType type) { return int(type) >= 0 && int(type) < kModes; } // whatever a game sends
bool IsOpenOn(std::int64_t day, FunPlayType type) { return day % kModes != int(type); }
bool IsOpen(const Visit& visit, FunPlayType type) { return IsOpenOn(Today(visit), type); }
// Seconds until an open mode closes, or a closed one opens.
std::int64_t TimeUntilChange(const Visit& visit, FunPlayType type) {
    std::int64_t next = Today(visit) + 1;
    while (IsOpenOn(next, type) == IsOpen(visit, type)) next++;
    return DayLeft(visit) + (next - Today(visit) - 1) * kDay;
}

// ---- tries

constexpr int kFreeModeTries = 2, kTriesForVideos = 3; // of each mode, on a day

struct ModeTries {
    int freeLeft = kFreeModeTries, videosLeft = kTriesForVideos; // today
    int best = 0;                                                // the player's best score
    FIELDS(freeLeft, videosLeft, best)
};

struct FunTries {
    static constexpr const char* kTopic = "fun modes";
    std::int64_t day = 0;
    std::vector<ModeTries> modes = std::vector<ModeTries>(kModes); // by FunPlayType

    // ---- the play that has begun
    int played = -1; // its FunPlayType; -1: there is none
    std::int64_t begunAt = 0;
    bool cameBack = false; // a try did, though something was thrown; see ReturnCutShortTry
    FIELDS(day, modes, played, begunAt, cameBack)
};

FunTries& FunTriesOf(Visit& visit) {
    FunTries& tries = visit.Mine<FunTries>();
    tries.modes.resize(kModes);
    if (tries.day == Today(visit)) return tries;
    tries.day = Today(visit);
    for (ModeTries& mode : tries.modes) mode = {.best = mode.best};
    tries.cameBack = false;
    return tries;
}

FunPlayInfo Describe(Visit& visit, FunPlayType type) {
    const ModeTries& mode = FunTriesOf(visit).modes[std::size_t(type)];
    return {.type = type,
            .isOpen = IsOpen(visit, type),
            .timeRemain = TimeUntilChange(visit, type),
            .freePlayCnt = mode.freeLeft,
            .watchAdPlayCnt = mode.videosLeft,
            .bestScore = mode.best};
}

// The mode as it is in the player's league; null: the tables lack it.
const ActivityConfigData* ConfigOf(Visit& visit, FunPlayType type) {
    const int league = OwnLeague(visit, visit.me).id;
    for (const ActivityConfigData& row : visit.tables.GetAllData<ActivityConfigData>())
        if (row.type == type && row.eloId == league) return &row;
    return nullptr;
}

// ---- results

struct ModeKind {
    Scoring scoring;
    Deed deed;
};
ModeKind KindOf(FunPlayType type) {
    if (type == FunPlayType::strikeMaster) return {Scoring::Strikes, Deed::StrikePlay};
    if (type == FunPlayType::dominoBowling) return {Scoring::Domino, Deed::DominoPlay};
    return {Scoring::Frames, Deed::DrunkPlay};
}

// From 0 on. Without reaching any, a player has the first.
std::size_t GradeOf(const ActivityConfigData& config, int score) {
    const auto reached = std::ranges::count_if(config.scoreGrade, [&](int least) { return score >= least; });
    return std::size_t(std::max<std::ptrdiff_t>(1, reached) - 1);
}

// ---- routes

// The try of a play that was cut short comes back: always while nothing was thrown, and else once between two
// results. If it doesn't, the play's result may still come.
void ReturnCutShortTry(Visit& visit, bool nothingThrown) {
    constexpr int kSecondsToThrow = 8; // the way to the lane and a first throw take longer
    FunTries& tries = FunTriesOf(visit);
    const bool isOfToday = tries.played >= 0 && DayOf(visit, tries.begunAt) == tries.day;
    const bool wasThrown = !nothingThrown && visit.now - tries.begunAt > kSecondsToThrow;
    if (!isOfToday || (wasThrown && tries.cameBack)) return;
    tries.modes[std::size_t(tries.played)].freeLeft++;
    tries.played = -1;
    if (wasThrown) tries.cameBack = true;
}

// A game that asks has begun anew, has left without a throw, has no lane, or has lost the reply to a start.
ServerMsg<FunPlayInfoResponse> TellFunPlays(Visit& visit, const FunPlayInfoRequest& request) {
    ReturnCutShortTry(visit, request.nothingThrown);
    FunPlayInfoResponse modes;
    for (int type = 0; type < kModes; type++)
        modes.funPlayInfos.push_back(Describe(visit, FunPlayType(type)));
    return {.data = std::move(modes)};
}

ServerMsg<FunPlayWatchAdResponse> AddTry(Visit& visit, const FunPlayWatchAdRequest& request) {
    const FunPlayType type = request.funPlayType;
    if (!IsMode(type) || !IsOpen(visit, type)) return {EErrorCode::ActivityOver};
    ModeTries& mode = FunTriesOf(visit).modes[std::size_t(type)];
    if (mode.videosLeft <= 0 || !TakeVideo(visit)) return {EErrorCode::PlayCountLimited};
    mode.videosLeft--;
    mode.freeLeft++;
    return {.data = FunPlayWatchAdResponse{Describe(visit, type)}};
}

ServerMsg<FunPlayStartResponse> StartFunPlay(Visit& visit, const FunPlayStartRequest& request) {
    const FunPlayType type = request.funPlayType;
    if (!IsMode(type) || !IsOpen(visit, type) || !ConfigOf(visit, type)) return {EErrorCode::ActivityOver};
    FunTries& tries = FunTriesOf(visit);
    ModeTries& mode = tries.modes[std::size_t(type)];
    if (mode.freeLeft <= 0) return {EErrorCode::PlayCountLimited};
    mode.freeLeft--;
    tries.played = int(type);
    tries.begunAt = visit.now;
    return {.data = FunPlayStartResponse{Describe(visit, type)}};
}

// A result also counts after midnight, when the mode has closed.
ServerMsg<FunPlayUploadResultResponse> SettleFunPlay(Visit& visit,
                                                     const FunPlayUploadResultRequest& request) {
    FunTries& tries = FunTriesOf(visit);
    const FunPlayType type = request.funPlayType;
    const ActivityConfigData* config = IsMode(type) ? ConfigOf(visit, type) : nullptr;
    if (!config || tries.played != int(type) || request.score < 0 ||
        request.score > MostScore(KindOf(type).scoring, config->round, SecondsSince(visit, tries.begunAt)))
        return {EErrorCode::PlayCountLimited};
    tries.played = -1;
    tries.cameBack = false;
    int& best = tries.modes[std::size_t(type)].best;
    best = std::max(best, request.score);
    Did(visit, visit.me, KindOf(type).deed);

    const std::size_t grade = GradeOf(*config, request.score);
    return {.data = FunPlayUploadResultResponse{
                .score = request.score,
                .grade = ScoreGrade(grade),
                .funPlayInfo = Describe(visit, type),
                .rewardItem = Give(visit, config->rewardType.at(grade), 0, config->rewardNum.at(grade))}};
}

}

static constexpr Route kFunPlayRoutes[] = {
    {"FunPlayInfo", Kind::Changes, Follow<TellFunPlays>},
    {"FunPlayWatchAd", Kind::Changes, Follow<AddTry>},
    {"FunplayStart", Kind::Changes, Follow<StartFunPlay>},
    {"FunplayUploadResult", Kind::Finishes, Follow<SettleFunPlay>},
};
Routes FunPlayRoutes() { return kFunPlayRoutes; }

}
