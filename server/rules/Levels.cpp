// The levels that players pass alone, one after another. Each brings its reward once, and again for a video.
#include "common/records/LevelRecords.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Judge.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

// Once for each name. Nothing when it was given before.
std::optional<RewardItem> GiveReward(Visit& visit, int levelId, const char* name) {
    const auto* row = visit.tables.Find<SingleGameRewardData>(levelId);
    if (!row || !visit.GrantOnce(engine::Concat(name, levelId))) return {};
    const Given given = Give(visit, PrizesOf(*row));
    return given.items.empty() ? std::nullopt : std::optional(given.items.front());
}

ServerMsg<PassLevelResponse> WithBalance(Visit& visit, std::optional<RewardItem> reward) {
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = PassLevelResponse{std::move(reward), wallet.coin, wallet.cash}};
}

// Nothing has to be known of these two.
ServerMsg<EmptyResponse> StartLevel(Visit&, const StartLevelRequest&) { return {.data = EmptyResponse{}}; }
ServerMsg<EmptyResponse> RepeatRound(Visit&, const SingleWatchAdRequest&) {
    return {.data = EmptyResponse{}};
}

// The highest score that is possible since the level before was passed. That may have been just now; and no
// game tells for sure when this one was begun.
int MostScoreIn(const LevelConfig& level, const Visit& visit, std::int64_t passedAt) {
    return MostScore(Scoring::Frames, level.LevelRounds(), SecondsSince(visit, passedAt) + 1);
}

// In place of playing, the player may watch a video, which CountVideo has noted. It is used up here.
bool TakeVideoForLevel(Visit& visit) {
    constexpr std::int64_t kLongestVideo = 600; // seconds
    std::int64_t& videoAt = visit.Mine<LevelProgress>().videoAt;
    const bool isLately = visit.now <= videoAt + kLongestVideo;
    videoAt = 0;
    return isLately && TakeVideo(visit);
}

ServerMsg<PassLevelResponse> EndLevel(Visit& visit, const PassLevelRequest& request) {
    if (!request.passResult) return WithBalance(visit, {});
    const LevelConfig* level = visit.tables.Level(request.levelId);
    LevelProgress& progress = visit.Mine<LevelProgress>();
    if (!level || request.levelId > progress.highest + 1) return {EErrorCode::LevelNotEnough};
    const bool isNew = request.levelId > progress.highest;
    if (isNew) {
        if (request.score > MostScoreIn(*level, visit, progress.passedAt))
            return {EErrorCode::LevelNotEnough};
        const bool isPassed = request.score >= level->completeScore;
        const bool wasPlayed = request.score != 0;
        if (!isPassed && (wasPlayed || !TakeVideoForLevel(visit))) return {EErrorCode::LevelNotEnough};
        progress.highest = request.levelId;
        progress.passedAt = visit.now;
        Did(visit, visit.me, Deed::Level);
    }
    return WithBalance(visit, GiveReward(visit, request.levelId, "level/"));
}

ServerMsg<PassLevelResponse> DoubleReward(Visit& visit, const DoubleGetLevelRewardRequest& request) {
    if (request.levelId > visit.Mine<LevelProgress>().highest) return {EErrorCode::LevelNotEnough};
    if (!TakeVideo(visit)) return {EErrorCode::RepeatGetReward};
    auto reward = GiveReward(visit, request.levelId, "level double/");
    if (!reward) return {EErrorCode::RepeatGetReward};
    return WithBalance(visit, std::move(reward));
}

}

static constexpr Route kLevelRoutes[] = {
    {"StartSingleGame", Kind::Asks, Follow<StartLevel>},
    {"UploadCheckpoint", Kind::Finishes, Follow<EndLevel>},
    {"UploadCheckpointDouble", Kind::Finishes, Follow<DoubleReward>},
    {"UploadResetLastRound", Kind::Asks, Follow<RepeatRound>},
};
Routes LevelRoutes() { return kLevelRoutes; }

}
