// Single levels, won one after another.
#include "common/records/LevelRecords.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Judge.h"
#include "server/rules/Prizes.h"

namespace game::server {

namespace {

// Once for each name.
std::optional<RewardItem> GiveReward(Visit& visit, int levelId, const char* name) {
    const auto* row = visit.tables.Find<SingleGameRewardData>(levelId);
    if (!row || !visit.GrantOnce(engine::Concat(name, levelId))) return {};
    const Given given = Give(visit, PrizesOf(*row));
    return given.items.empty() ? std::nullopt : std::optional(given.items.front());
}

ServerMsg<PassLevelResponse> Balance(Visit& visit, std::optional<RewardItem> reward) {
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = PassLevelResponse{std::move(reward), wallet.coin, wallet.cash}};
}

ServerMsg<EmptyResponse> StartLevel(Visit&, const StartLevelRequest&) { return {.data = EmptyResponse{}}; }

ServerMsg<PassLevelResponse> End(Visit& visit, const PassLevelRequest& request) {
    if (!request.passResult) return Balance(visit, {});
    const LevelConfig* level = visit.tables.Level(request.levelId);
    auto& [highest, videoAt, passedAt] = visit.Mine<LevelProgress>();
    if (!level || request.levelId > highest + 1) return {EErrorCode::LevelNotEnough};
    // The one before it may have been passed just now; when this one was begun, no game tells for sure.
    constexpr double kDay = 24 * 3600;
    const double longest =
        visit.now < passedAt ? kDay : double(visit.now - passedAt + 1); // the clock was wrong
    if (request.levelId > highest &&
        request.score > MostScore(Scoring::Frames, level->LevelRounds(), longest))
        return {EErrorCode::LevelNotEnough};
    if (request.levelId > highest &&
        request.score < level->completeScore) { // for a video, in place of playing
        constexpr std::int64_t kLongestVideo = 600;
        if (request.score != 0 || visit.now > std::exchange(videoAt, 0) + kLongestVideo || !TakeVideo(visit))
            return {EErrorCode::LevelNotEnough};
    }
    if (request.levelId > highest) {
        highest = request.levelId;
        passedAt = visit.now;
        Did(visit, visit.me, Deed::Level);
    }
    return Balance(visit, GiveReward(visit, request.levelId, "level/"));
}

ServerMsg<PassLevelResponse> Double(Visit& visit, const DoubleGetLevelRewardRequest& request) {
    if (request.levelId > visit.Mine<LevelProgress>().highest) return {EErrorCode::LevelNotEnough};
    if (!TakeVideo(visit)) return {EErrorCode::RepeatGetReward};
    auto reward = GiveReward(visit, request.levelId, "level double/");
    if (!reward) return {EErrorCode::RepeatGetReward};
    return Balance(visit, std::move(reward));
}

ServerMsg<EmptyResponse> RepeatRound(Visit&, const SingleWatchAdRequest&) {
    return {.data = EmptyResponse{}};
}

}

Routes LevelRoutes() {
    static constexpr Route routes[] = {
        {"StartSingleGame", Kind::Asks, Follow<StartLevel>},
        {"UploadCheckpoint", Kind::Finishes, Follow<End>},
        {"UploadCheckpointDouble", Kind::Finishes, Follow<Double>},
        {"UploadResetLastRound", Kind::Asks, Follow<RepeatRound>},
    };
    return routes;
}

}
