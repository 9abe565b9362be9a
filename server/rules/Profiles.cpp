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

constexpr std::size_t kLongestText = 40; // of names, in UTF-16, and of other short texts that games send

ServerMsg<EmptyResponse> Done() { return {.data = EmptyResponse{}}; }

// ---- how players show themselves

ServerMsg<ChangeAvatarResponse> ChangeAvatar(Visit& visit, const ChangeAvatarRequest& request) {
    Profile& profile = visit.Mine<Profile>();
    const int id = request.avatarId;
    const bool isOwnPicture = id < 0 && !profile.facebookId.empty();
    if (!isOwnPicture && !visit.tables.Find<AvatarIconData>(id)) return {EErrorCode::Unknow};
    if (IsForSubscribers(id) && !HasSpecials(visit, visit.me)) return {EErrorCode::ItemLocked};
    profile.avatarId = id;
    return {.data = ChangeAvatarResponse{id}};
}

// It is free while the tutorial asks for it.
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

// The other service that an account may be bound to names its players. All others choose a name themselves,
// as long as a club's at most. To ClubNameRepeat, games say that the name isn't to be had.
ServerMsg<EmptyResponse> ChangeName(Visit& visit, const UploadFacebookInfoRequest& request) {
    const std::string written = engine::OneLine(request.facebookName);
    const std::string name = engine::HideWords(written, visit.store.hiddenWords);
    Profile& profile = visit.Mine<Profile>();
    const bool isChosen = profile.facebookId.empty();
    const bool fits =
        isChosen ? Fits(name, ClubRules(visit).clubNameLength) : engine::Utf16Length(name) <= kLongestText;
    if (name.empty() || !fits) return {EErrorCode::Unknow};
    if (IsReserved(name) || (isChosen && name != written)) return {EErrorCode::ClubNameRepeat};
    std::string& field = isChosen ? profile.name : profile.facebookName;
    field = name;
    return Done();
}

ServerMsg<EmptyResponse> ChangeLanguage(Visit& visit, const SetLanguageRequest& request) {
    if (request.language.size() > kLongestText) return {EErrorCode::Unknow};
    visit.Mine<Profile>().language = request.language;
    return Done();
}

// ---- what the game remembers

ServerMsg<EmptyResponse> FinishTutorial(Visit& visit, const FinishTutorialRequest& request) {
    const int step = int(request.tutorialType);
    if (step < 0 || step > int(ETutorialType::BallChange)) return {EErrorCode::Unknow};
    Profile& profile = visit.Mine<Profile>();
    if (!HasFinished(profile, request.tutorialType)) profile.tutorials.push_back(step);
    return Done();
}

ServerMsg<EmptyResponse> Rate(Visit& visit, const RateRequest& request) {
    constexpr int kMostStars = 5;
    visit.Mine<Profile>().isRated = true;
    visit.Mine<Profile>().stars = std::clamp(request.rate, 0, kMostStars);
    return Done();
}

ServerMsg<UploadAntiUserIdResponse> RememberRealName(Visit& visit, const UploadAntiUserIdRequest& request) {
    if (request.antiUserId.size() > kLongestText) return {EErrorCode::Unknow};
    visit.Mine<Profile>().antiUserId = request.antiUserId;
    return {.data = UploadAntiUserIdResponse{true}};
}

// ---- survey questions, numbered from 1. Sets of them are masks: question 1 is BitOf(1)

constexpr int kQuestions = 12;
constexpr int BitOf(int question) { return 1 << question; }
constexpr int kAboutLessons = 11; // the only one for new players

std::optional<int> QuestionOfToday(Visit& visit) {
    constexpr int kFirstMatches = 3; // so long, players are new
    const Profile& profile = visit.Mine<Profile>();
    const auto isAnswered = [&](int question) { return (profile.questStatus & BitOf(question)) != 0; };
    if (profile.matchCount < kFirstMatches)
        return isAnswered(kAboutLessons) ? std::nullopt : std::optional(kAboutLessons);
    if (profile.questDay == Today(visit)) return {};
    const int funModes = (profile.drunkPlay > 0) + (profile.dominoPlay > 0) + (profile.strikePlay > 0);
    const struct {
        int id;
        bool isDue = true;                          // the player has met what it asks about
    } order[] = {{1},                               // the first matches
                 {2},                               // how throws feel
                 {7, profile.equipLevelupCnt >= 2}, // how balls get better
                 {10, profile.eloScore >= 1300},    // the ladder
                 {5, funModes >= 2},                // the fun modes
                 {4, profile.eloScore >= 1500},     // opponents
                 {12},                              // friends who might like the game
                 {3},                               // playing with people one knows
                 {9},                               // the shop's prices
                 {6},                               // a chest's price
                 {8}};                              // pins for good
    std::vector<int> due;
    for (const auto& question : order)
        if (question.isDue && !isAnswered(question.id)) due.push_back(question.id);
    if (due.empty()) return {};
    // Each day another one, since players may stay away for long from the window that asks some of them.
    return due[std::size_t(Today(visit)) % due.size()];
}

ServerMsg<AnswerQuestResponse> AnswerQuestion(Visit& visit, const AnswerQuestRequest& request) {
    const int question = request.questId;
    if (question < 1 || question > kQuestions) return {EErrorCode::Unknow};
    Profile& profile = visit.Mine<Profile>();
    const std::optional<int> asked = QuestionOfToday(visit);
    // Of the others, any may be answered while one is asked: midnight may have changed which.
    const bool isOpen = asked && (*asked == kAboutLessons) == (question == kAboutLessons);
    const bool isAnswered = profile.questStatus & BitOf(question);
    if (!isOpen || isAnswered) return {EErrorCode::RepeatGetReward};
    profile.questStatus |= BitOf(question);
    profile.questDay = Today(visit);
    profile.answers.resize(kQuestions + 1);
    profile.answers[std::size_t(question)] = request.answer;
    const bool wasClosed = request.answer == 0; // without an answer, and so without a reward
    if (wasClosed) return {.data = AnswerQuestResponse{}};
    return {.data =
                AnswerQuestResponse{Give(visit, EItemType::Cash, 0, visit.tables.Global().questCashReward)}};
}

// ---- as others see a player

ServerMsg<CareerData> MyCareer(Visit& visit, const RequestPlayer&) { return {.data = visit.Mine<Deeds>()}; }

ServerMsg<ViewPlayerInfoResponse> View(Visit& visit, const ViewPlayerInfoRequest& request) {
    const PlayerId player = FindPlayer(visit, request.playerUserId);
    if (!player) return {EErrorCode::FriendInfoQueryError};
    ViewPlayerInfoResponse seen{.playerInfo = InfoOf(visit, player), .careerData = visit.Of<Deeds>(player)};
    // A sparring partner's rating rises between matches too.
    seen.careerData->bestScore = std::max(seen.careerData->bestScore, seen.playerInfo->eloScore);
    LineUp theirs = LineUpOf(visit, player);
    seen.ball = std::move(theirs.balls);
    seen.pin = std::move(theirs.pins);
    return {.data = std::move(seen)};
}

}

int ClosedQuestions(Visit& visit) {
    constexpr int kAllQuestions = BitOf(kQuestions + 1) - BitOf(1);
    const std::optional<int> asked = QuestionOfToday(visit);
    return asked ? kAllQuestions & ~BitOf(*asked) : kAllQuestions;
}

static constexpr Route kProfileRoutes[] = {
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
Routes ProfileRoutes() { return kProfileRoutes; }

}
