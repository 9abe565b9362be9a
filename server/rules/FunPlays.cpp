// The fun modes: each day two of the three are open, with a few tries each.
#include "common/records/FunPlayRecords.h"
#include "common/tables/RewardTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Judge.h"
#include "server/rules/Leagues.h"
#include "server/rules/Matches.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kModes = 3, kFreeModeTries = 2, kTriesForVideos = 3; // on a day
constexpr int kSecondsBeforeResults = 8;                           // the way to the lane and a first throw

struct ModeTries {
    int freeLeft = kFreeModeTries, videosLeft = kTriesForVideos, best = 0;
    FIELDS(freeLeft, videosLeft, best)
};

struct FunTries {
    static constexpr const char* kTopic = "fun modes";
    std::int64_t day = 0;
    std::vector<ModeTries> modes = std::vector<ModeTries>(kModes);

    // ---- the one that is being played
    int played = -1; // none
    std::int64_t begunAt = 0;
    bool cameBack = false; // one that was cut short has, since the last result
    FIELDS(day, modes, played, begunAt, cameBack)
};

bool IsMode(FunPlayType type) { return int(type) >= 0 && int(type) < kModes; }
bool IsOpenOn(std::int64_t day, FunPlayType type) { return day % kModes != int(type); }
bool IsOpen(const Visit& visit, FunPlayType type) { return IsOpenOn(Today(visit), type); }
// Seconds until it closes, or opens.
std::int64_t TimeLeft(const Visit& visit, FunPlayType type) {
    std::int64_t next = Today(visit) + 1;
    while (IsOpenOn(next, type) == IsOpen(visit, type)) next++;
    return DayLeft(visit) + (next - Today(visit) - 1) * kDay;
}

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
            .timeRemain = TimeLeft(visit, type),
            .freePlayCnt = mode.freeLeft,
            .watchAdPlayCnt = mode.videosLeft,
            .bestScore = mode.best};
}

const ActivityConfigData* ConfigOf(Visit& visit, FunPlayType type) {
    const int league = OwnLeague(visit, visit.me).id;
    for (const ActivityConfigData& row : visit.tables.GetAllData<ActivityConfigData>())
        if (row.type == type && row.eloId == league) return &row;
    return nullptr;
}

// Whether it can have been thrown since the play began.
bool IsPossible(const ActivityConfigData& config, int score, std::int64_t seconds) {
    if (seconds < 0) seconds = kDay; // the clock was wrong
    const Scoring scoring = config.type == FunPlayType::strikeMaster    ? Scoring::Strikes
                            : config.type == FunPlayType::dominoBowling ? Scoring::Domino
                                                                        : Scoring::Frames;
    return score >= 0 && score <= MostScore(scoring, config.round, double(seconds));
}

// ---- routes

// Who asks has begun anew, has left without a throw, has no lane, or has lost the reply to a start. A play
// that was cut short comes back then, but once something was thrown, not again and again until it succeeds.
ServerMsg<FunPlayInfoResponse> TellFunPlays(Visit& visit, const FunPlayInfoRequest& request) {
    FunTries& tries = FunTriesOf(visit);
    const bool wasThrown = !request.nothingThrown && visit.now - tries.begunAt > kSecondsBeforeResults;
    if (tries.played >= 0 && DayOf(visit, tries.begunAt) == tries.day && !(wasThrown && tries.cameBack)) {
        tries.modes[std::size_t(tries.played)].freeLeft++;
        tries.played = -1;
        tries.cameBack |= wasThrown;
    }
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

// Also after midnight, when the mode has closed.
ServerMsg<FunPlayUploadResultResponse> SettleFunPlay(Visit& visit,
                                                     const FunPlayUploadResultRequest& request) {
    FunTries& tries = FunTriesOf(visit);
    const FunPlayType type = request.funPlayType;
    const ActivityConfigData* config = IsMode(type) ? ConfigOf(visit, type) : nullptr;
    if (!config || tries.played != int(type) ||
        !IsPossible(*config, request.score, visit.now - tries.begunAt))
        return {EErrorCode::PlayCountLimited};
    tries.played = -1;
    tries.cameBack = false;
    int& best = tries.modes[std::size_t(type)].best;
    best = std::max(best, request.score);
    constexpr Deed played[] = {Deed::DrunkPlay, Deed::DominoPlay, Deed::StrikePlay};
    Did(visit, visit.me, played[int(type)]);

    const auto reached =
        std::ranges::count_if(config->scoreGrade, [&](int least) { return request.score >= least; });
    const std::size_t grade = std::size_t(std::max<std::ptrdiff_t>(1, reached) - 1);
    return {.data = FunPlayUploadResultResponse{
                .score = request.score,
                .grade = ScoreGrade(grade),
                .funPlayInfo = Describe(visit, type),
                .rewardItem = Give(visit, config->rewardType.at(grade), 0, config->rewardNum.at(grade))}};
}

}

Routes FunPlayRoutes() {
    static constexpr Route routes[] = {
        {"FunPlayInfo", Kind::Changes, Follow<TellFunPlays>},
        {"FunPlayWatchAd", Kind::Changes, Follow<AddTry>},
        {"FunplayStart", Kind::Changes, Follow<StartFunPlay>},
        {"FunplayUploadResult", Kind::Finishes, Follow<SettleFunPlay>},
    };
    return routes;
}

}
