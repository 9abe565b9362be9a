#include "server/rules/Profiles.h"

#include "common/records/AccountRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/rules/Deeds.h"
#include "server/rules/Names.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kQuestions = 12; // from 1; each has a text, and a bit of a number
constexpr int kAllQuestions = (1 << (kQuestions + 1)) - 2;
constexpr int kAboutLessons = 11; // asked once they are over
constexpr std::size_t kLongestName = 40;

ServerMsg<EmptyResponse> Done() { return {.data = EmptyResponse{}}; }

ServerMsg<ChangeAvatarResponse> ChangeAvatar(Visit& visit, const ChangeAvatarRequest& request) {
    Profile& profile = visit.Mine<Profile>();
    const int id = request.avatarId;
    const bool isOwnPicture = id < 0 && !profile.facebookId.empty();
    if (!isOwnPicture && !visit.tables.Find<AvatarIconData>(id)) return {EErrorCode::Unknow};
    if (IsForSubscribers(id) && !HasSpecials(visit, visit.me)) return {EErrorCode::ItemLocked};
    profile.avatarId = id;
    return {.data = ChangeAvatarResponse{id}};
}

// Free while the tutorial asks for it.
ServerMsg<ChangeNationResponse> ChangeNation(Visit& visit, const ChangeNationRequest& request) {
    if (!visit.tables.Find<NationConfigData>(request.nationId)) return {EErrorCode::Unknow};
    Profile& profile = visit.Mine<Profile>();
    const bool isFree = !HasFinished(profile, ETutorialType::PlayTutorial);
    const EErrorCode paid =
        Pay(visit, CurrencyType::Cash, isFree ? 0 : visit.tables.Global().changeNationCost);
    if (paid != EErrorCode::None) return {paid};
    profile.hasChosenNation = true;
    profile.nationId = request.nationId;
    return {.data = ChangeNationResponse{request.nationId, visit.Mine<Wallet>().cash}};
}

// Another service names its players. All others choose a name themselves, as long as a club's at most.
ServerMsg<EmptyResponse> ChangeName(Visit& visit, const UploadFacebookInfoRequest& request) {
    const std::string written = engine::OneLine(request.facebookName),
                      name = engine::HideWords(written, visit.store.hiddenWords);
    Profile& profile = visit.Mine<Profile>();
    const bool isChosen = profile.facebookId.empty();
    const bool fits =
        isChosen ? Fits(name, ClubRules(visit).clubNameLength) : engine::Utf16Length(name) <= kLongestName;
    if (name.empty() || !fits) return {EErrorCode::Unknow};
    if (IsReserved(name) || (isChosen && name != written)) return {EErrorCode::ClubNameRepeat};
    (isChosen ? profile.name : profile.facebookName) = name;
    return Done();
}

ServerMsg<EmptyResponse> ChangeLanguage(Visit& visit, const SetLanguageRequest& request) {
    if (request.language.size() > kLongestName) return {EErrorCode::Unknow};
    visit.Mine<Profile>().language = request.language;
    return Done();
}

ServerMsg<EmptyResponse> FinishTutorial(Visit& visit, const FinishTutorialRequest& request) {
    const int step = int(request.tutorialType);
    if (step < 0 || step > int(ETutorialType::BallChange)) return {EErrorCode::Unknow};
    auto& finished = visit.Mine<Profile>().tutorials;
    if (std::ranges::find(finished, step) == finished.end()) finished.push_back(step);
    return Done();
}

ServerMsg<EmptyResponse> Rate(Visit& visit, const RateRequest& request) {
    constexpr int kMostStars = 5;
    visit.Mine<Profile>().isRated = true;
    visit.Mine<Profile>().stars = std::clamp(request.rate, 0, kMostStars);
    return Done();
}

ServerMsg<AnswerQuestResponse> AnswerQuestion(Visit& visit, const AnswerQuestRequest& request) {
    if (request.questId < 1 || request.questId > kQuestions) return {EErrorCode::Unknow};
    Profile& profile = visit.Mine<Profile>();
    const int closed = ClosedQuestions(visit);
    const bool isOpen = request.questId == kAboutLessons ? !(closed & 1 << kAboutLessons)
                                                         : (closed | 1 << kAboutLessons) != kAllQuestions;
    if (!isOpen || profile.questStatus & 1 << request.questId) return {EErrorCode::RepeatGetReward};
    profile.questStatus |= 1 << request.questId;
    profile.questDay = Today(visit);
    profile.answers.resize(kQuestions + 1);
    profile.answers[std::size_t(request.questId)] = request.answer;
    if (!request.answer) return {.data = AnswerQuestResponse{}}; // closed, which is as good
    return {.data =
                AnswerQuestResponse{Give(visit, EItemType::Cash, 0, visit.tables.Global().questCashReward)}};
}

ServerMsg<UploadAntiUserIdResponse> RememberRealName(Visit& visit, const UploadAntiUserIdRequest& request) {
    if (request.antiUserId.size() > kLongestName) return {EErrorCode::Unknow};
    visit.Mine<Profile>().antiUserId = request.antiUserId;
    return {.data = UploadAntiUserIdResponse{true}};
}

// ---- as others see it

ServerMsg<CareerData> MyCareer(Visit& visit, const RequestPlayer&) { return {.data = visit.Mine<Deeds>()}; }

ServerMsg<ViewPlayerInfoResponse> View(Visit& visit, const ViewPlayerInfoRequest& request) {
    const PlayerId player = FindPlayer(visit, request.playerUserId);
    if (!player) return {EErrorCode::FriendInfoQueryError};
    ViewPlayerInfoResponse seen{.playerInfo = InfoOf(visit, player), .careerData = visit.Of<Deeds>(player)};
    // A sparring partner's rating rises between matches too.
    seen.careerData->bestScore = std::max(seen.careerData->bestScore, seen.playerInfo->eloScore);
    const Equipment& equipment = visit.Of<Equipment>(player);
    for (const std::string& uuid : equipment.ballsInUse)
        for (const EquipItem& item : equipment.owned)
            if (item.uuid == uuid) seen.ball.push_back(item);
    for (const EquipItem& item : equipment.owned)
        if (item.uuid == equipment.pinInUse) seen.pin = item;
    return {.data = std::move(seen)};
}

}

int ClosedQuestions(Visit& visit) {
    constexpr int kFirstMatches = 3;
    const Profile& profile = visit.Mine<Profile>();
    if (profile.matchCount < kFirstMatches)
        return kAllQuestions & (profile.questStatus | ~(1 << kAboutLessons));
    if (profile.questDay == Today(visit)) return kAllQuestions;
    const int funModes = (profile.drunkPlay > 0) + (profile.dominoPlay > 0) + (profile.strikePlay > 0);
    const struct {
        int id;
        bool isDue = true;
    } order[] = {{1},
                 {2},
                 {7, profile.equipLevelupCnt >= 2},
                 {10, profile.eloScore >= 1300},
                 {5, funModes >= 2},
                 {4, profile.eloScore >= 1500},
                 {12},
                 {3},
                 {9},
                 {6},
                 {8}};
    std::vector<int> due;
    for (const auto& question : order)
        if (question.isDue && !(profile.questStatus & 1 << question.id)) due.push_back(question.id);
    if (due.empty()) return kAllQuestions;
    // Each day asks another one, since the player may not come to the window that asks some of them for
    // long.
    return kAllQuestions & ~(1 << due[std::size_t(Today(visit)) % due.size()]);
}

Routes ProfileRoutes() {
    static constexpr Route routes[] = {
        {"UserUpdateHeadPic", Kind::Changes, Follow<ChangeAvatar>},
        {"UserUpdateNation", Kind::Changes, Follow<ChangeNation>},
        {"UserUpdateName", Kind::Changes, Follow<ChangeName>},
        {"UploadSetting", Kind::Changes, Follow<ChangeLanguage>},
        {"UserFinishTutorial", Kind::Finishes, Follow<FinishTutorial>},
        {"Rate", Kind::Changes, Follow<Rate>},
        {"AnswerQuest", Kind::Changes, Follow<AnswerQuestion>},
        {"UploadAntiUserId", Kind::Changes, Follow<RememberRealName>},
        {"UserCareerInfo", Kind::Asks, Follow<MyCareer>},
        {"UserGetPlayerInfo", Kind::Asks, Follow<View>},
    };
    return routes;
}

}
