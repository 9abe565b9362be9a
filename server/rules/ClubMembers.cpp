// What players do with clubs: found, join, run and leave them, and open their chests.
#include "common/rules/ClubConditions.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Chests.h"
#include "server/rules/Clubs.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Friends.h"
#include "server/rules/Mails.h"
#include "server/rules/Names.h"
#include "server/rules/Times.h"
#include "server/rules/Unlocks.h"

namespace game::server {

namespace {

using enum EErrorCode;

std::string Clean(const Visit& visit, const std::string& text) {
    return engine::HideWords(engine::OneLine(text), visit.store.hiddenWords);
}

// By another club than the caller's, or the game itself. Nor does anybody pay for a name with hidden words.
bool IsTaken(Visit& visit, const std::string& name) {
    return IsReserved(name) || Clean(visit, name) != name ||
           IsLikeOther(visit, name, visit.Mine<Membership>().club);
}

// ---- finding one

ServerMsg<RecommendClubResponse> Recommend(Visit& visit, const RecommendClubRequest&) {
    if (ClubOf(visit, visit.me)) return {ClubPlayerJoined}; // a manager has accepted them meanwhile
    return {.data = RecommendClubResponse{RejoinTime(visit, visit.me), ClubRules(visit).createClub,
                                          ClubsToJoin(visit)}};
}

ServerMsg<SearchClubResponse> SearchClub(Visit& visit, const SearchClubRequest& request) {
    constexpr std::int64_t kMostFound = 20;
    const std::string wanted = engine::FoldCase(engine::OneLine(request.clubName));
    if (wanted.empty()) return {.data = SearchClubResponse{}};
    Database& database = visit.store.database;
    std::vector<std::string> found = database.Texts("SELECT id FROM club WHERE name = ?", {wanted});
    constexpr const char* kLastCharacter = "\U0010FFFF";
    for (const std::string& part : {wanted, LookOf(wanted)}) // spaces and wide letters make no difference
        for (std::string& id :
             database.Texts("SELECT DISTINCT club FROM clubname WHERE part >= ? AND part < ? LIMIT ?",
                            {part, part + kLastCharacter, kMostFound}))
            if (std::ranges::find(found, id) == found.end()) found.push_back(std::move(id));
    SearchClubResponse reply;
    for (const std::string& id : found)
        reply.clubList.push_back(DescribeClub(visit, engine::ParseNumber<ClubId>(id).value()));
    if (!found.empty()) return {.data = std::move(reply)};
    for (OtherClubDetail& club : ClubsToJoin(visit)) // as they are called in the player's language
        if (engine::FoldCase(club.clubName).find(wanted) != std::string::npos)
            reply.clubList.push_back(std::move(club));
    return {.data = std::move(reply)};
}

// ---- founding and changing it

void SetConditions(Club& club, const ClubInfo& info) {
    club.asksFirst = AsksFirst(info);
    club.leastRating = LeastRating(info);
}

ServerMsg<CreateClubResponse> Create(Visit& visit, const CreateClubRequest& request) {
    if (ClubOf(visit, visit.me)) return {ClubPlayerJoined};
    if (!request.clubInfo) return {Unknow};
    const ClubInfo& info = *request.clubInfo;
    Club club{.name = engine::OneLine(info.clubName),
              .introduction = Clean(visit, info.clubIntroduce),
              .announcement = Clean(visit, info.clubAnnouncement),
              .icon = info.clubIcon};
    SetConditions(club, info);
    if (!IsWell(visit, club)) return {Unknow};
    if (IsTaken(visit, club.name)) return {ClubNameRepeat};
    const EErrorCode paid = Pay(visit, CurrencyType::Cash, ClubRules(visit).createClub);
    if (paid != None) return {paid};
    FoundClub(visit, std::move(club), visit.me);
    return {.data = CreateClubResponse{int(visit.Mine<Wallet>().cash), MyClub(visit)}};
}

EErrorCode Rename(Visit& visit, Club& club, const std::string& wanted) {
    std::string name = engine::OneLine(wanted);
    if (!Fits(name, ClubRules(visit).clubNameLength)) return Unknow;
    if (name == club.name || IsTaken(visit, name)) return ClubNameRepeat;
    club.name = std::move(name);
    return IsWell(visit, club) ? Pay(visit, CurrencyType::Cash, ClubRules(visit).changeNameCost) : Unknow;
}

void Refuse(Visit& visit, ClubId club, PlayerId player) {
    visit.Of<Membership>(player).askedAt[std::to_string(club)] = visit.now;
}

// Somebody always waits where strangers want it. So a club can ask more of them at any time, which answers
// those who no longer meet it.
EErrorCode Change(Visit& visit, Club& club, const EditClubRequest& request) {
    const ClubInfo& info = *request.clubInfo;
    const auto isNew = [&](auto... parts) { // all is, when the game doesn't tell what its player has seen
        return !request.seen || ((info.*parts != (*request.seen).*parts) || ...);
    };
    Club changed = club;
    if (isNew(&ClubInfo::conditionNone, &ClubInfo::conditionVerify, &ClubInfo::conditionEloScore))
        SetConditions(changed, info);
    const bool asksLess = changed.asksFirst < club.asksFirst || changed.leastRating < club.leastRating;
    if (asksLess && !club.questions.empty()) return ClubApplyProcess;
    std::erase_if(changed.questions, [&](const ClubQuestion& question) {
        const bool isRefused = visit.Of<Profile>(question.player).eloScore < changed.leastRating;
        if (isRefused) Refuse(visit, visit.Mine<Membership>().club, question.player);
        return isRefused;
    });
    if (isNew(&ClubInfo::clubIntroduce)) changed.introduction = Clean(visit, info.clubIntroduce);
    if (isNew(&ClubInfo::clubAnnouncement)) changed.announcement = Clean(visit, info.clubAnnouncement);
    if (isNew(&ClubInfo::clubIcon)) changed.icon = info.clubIcon;
    if (!IsWell(visit, changed)) return Unknow;
    club = std::move(changed);
    return None;
}

ServerMsg<EditClubResponse> Edit(Visit& visit, const EditClubRequest& request) {
    Club* club = ClubOf(visit, visit.me);
    if (!club) return {ClubPlayerNoJoin};
    if (!club->CanManage(visit.me)) return {ClubNoPermission};
    if (!request.clubInfo) return {Unknow};
    DropOldQuestions(visit, *club);
    const EErrorCode status = request.type == EClubEditType::Name
                                  ? Rename(visit, *club, request.clubInfo->clubName)
                                  : Change(visit, *club, request);
    if (status != None) return {status};
    IndexClub(visit, visit.Mine<Membership>().club);
    return {.data = EditClubResponse{int(visit.Mine<Wallet>().cash), MyClub(visit)}};
}

// ---- joining and leaving

ServerMsg<ClubDashboardResponse> Dashboard(Visit& visit, const ClubDashboardRequest&) {
    if (!ClubOf(visit, visit.me)) return {ClubPlayerNoJoin};
    return {.data = ClubDashboardResponse{MyClub(visit)}};
}

EErrorCode Ask(Visit& visit, Club& club, const JoinApplyRequest& request) {
    std::int64_t& askedAt = visit.Mine<Membership>().askedAt[std::to_string(request.clubId)];
    const std::int64_t passed = visit.now - askedAt; // negative: the clock was wrong
    if (askedAt && passed >= 0 && passed < ClubRules(visit).verifyCD) return ClubJoinReaptCD;
    const std::string message = Clean(visit, request.applyMsg);
    if (!Fits(message, kLongestGreeting)) return Unknow;
    DropOldQuestions(visit, club);
    const auto mine = std::ranges::find(club.questions, visit.me, &ClubQuestion::player);
    const bool isWaiting = mine != club.questions.end();
    // Or else those who have lost their places would take them back in turn.
    if (!isWaiting && club.questions.size() >= kMostAsking && askedAt && passed >= 0 && passed < 7 * kDay)
        return Unknow;
    if (isWaiting) {
        mine->message = message;
    } else {
        QueueUp(
            visit, club.questions, {visit.me, message},
            [&](PlayerId player) { return IsKnownTo(visit, club, player); }, &ClubQuestion::player);
    }
    askedAt = visit.now;
    visit.keepsAnyway = true;
    return ClubLeaderAudit;
}

ServerMsg<JoinApplyResponse> Apply(Visit& visit, const JoinApplyRequest& request) {
    if (ClubOf(visit, visit.me)) return {ClubPlayerJoined};
    Club* club = FindClub(visit, request.clubId);
    if (!club) return {ClubNotExit};
    if (RejoinTime(visit, visit.me) > 0) return {ClubJoinCD};
    // Newcomers need its places: accounts that never play would take them all.
    if (club->isSparring && !HasOpened(visit, visit.me, Features::Club)) return {ItemLocked};
    if (IsFull(visit, *club)) return {ClubMemberFull};
    if (visit.Mine<Profile>().eloScore < club->leastRating) return {ClubRankNotEnough};
    if (club->asksFirst) return {Ask(visit, *club, request)};
    if (WasRemoved(visit, request.clubId)) return {ClubJoinCD};
    NoteOrigin(visit);
    JoinClub(visit, request.clubId, visit.me);
    return {.data = JoinApplyResponse{MyClub(visit)}};
}

ServerMsg<QuitClubResponse> Quit(Visit& visit, const QuitClubRequest&) {
    if (!ClubOf(visit, visit.me)) return {ClubPlayerNoJoin};
    LeaveClub(visit, visit.me);
    visit.Mine<Membership>().rejoinAt = visit.now + ClubRules(visit).exitClubCD;
    return {.data = QuitClubResponse{RejoinTime(visit, visit.me), ClubsToJoin(visit)}};
}

// ---- what leaders do

// ClubNoApplyData and ClubPlayerJoinedOther bring the club as it is, so that whoever asks sees why.
EErrorCode Decide(Visit& visit, Club& club, PlayerId player, bool accepts) {
    const auto question = std::ranges::find(club.questions, player, &ClubQuestion::player);
    if (question == club.questions.end()) return ClubNoApplyData;
    if (accepts && !ClubOf(visit, player)) {
        if (IsFull(visit, club)) return ClubMemberFull;
        if (RejoinTime(visit, player) > 0) return ClubJoinCD;
        JoinClub(visit, visit.Mine<Membership>().club, player);
        SendLetter(visit, player, Letter::ClubAccepted, ClubNameFor(visit, club, player));
        return None;
    }
    club.questions.erase(question);
    if (accepts) return ClubPlayerJoinedOther;
    Refuse(visit, visit.Mine<Membership>().club, player);
    return None;
}

EErrorCode Appoint(Visit& visit, Club& club, ClubSeat& seat, EClubPosition position) {
    const auto managers = std::ranges::count(club.members, EClubPosition::Manager, &ClubSeat::position);
    if (position == EClubPosition::Manager && seat.position != position &&
        managers >= ClubRules(visit).administratorNumber)
        return ClubManageLimit;
    seat.position = position;
    return None;
}

EErrorCode Rule(Visit& visit, Club& club, PlayerId player, EClubOperationType operation) {
    using enum EClubOperationType;
    const EClubPosition mine = club.Seat(visit.me)->position;
    if (operation == AllowApply || operation == DenyApply)
        return mine == EClubPosition::None ? ClubNoPermission
                                           : Decide(visit, club, player, operation == AllowApply);
    ClubSeat* seat = club.Seat(player);
    if (operation == DismissMember) {
        if (mine == EClubPosition::None) return ClubNoPermission;
        if (!seat) return ClubPlayerExit;
        if (seat->position >= mine) return ClubNoPermission;
        RemoveFromClub(visit, player);
        return None;
    }
    if (mine != EClubPosition::Preside) return ClubPlayerNoLeader;
    if (!seat) return ClubPlayerExit;
    if (player == visit.me) return ClubNoPermission;
    switch (operation) {
    case AppointManager:
        return Appoint(visit, club, *seat, EClubPosition::Manager);
    case RemoveManager:
        return Appoint(visit, club, *seat, EClubPosition::None);
    case TransferPreside:
        club.Seat(visit.me)->position = EClubPosition::None;
        seat->position = EClubPosition::Preside;
        SendLetter(visit, player, Letter::ClubPresident, ClubNameFor(visit, club, player));
        return None;
    default:
        return Unknow;
    }
}

ServerMsg<ClubOperationResponse> OperateMember(Visit& visit, const ClubOperationRequest& request) {
    Club* club = ClubOf(visit, visit.me);
    if (!club) return {ClubPlayerNoJoin};
    const auto player = engine::ParseNumber<PlayerId>(request.memberId);
    if (!player) return {ClubPlayerExit};
    const EErrorCode status = Rule(visit, *club, *player, request.operation);
    visit.keepsAnyway = status == ClubPlayerJoinedOther;
    if (status != None && status != ClubPlayerJoinedOther && status != ClubNoApplyData) return {status};
    return {status, ClubOperationResponse{MyClub(visit)}};
}

// ---- chests

ServerMsg<OpenClubFreeBoxResponse> OpenChests(Visit& visit, const OpenClubFreeBoxRequest& request) {
    if (!ClubOf(visit, visit.me)) return {ClubPlayerNoJoin};
    Membership& mine = visit.Mine<Membership>();
    const std::int64_t today = Today(visit);
    OpenClubFreeBoxResponse reply;
    const bool isThere = request.isFree ? mine.freeChestDay != today : mine.sharedChests > 0;
    if (isThere) {
        if (request.isFree) {
            mine.freeChestDay = today;
        } else {
            mine.sharedChests--;
            Earn(visit, visit.me, kSharedChestPoints);
        }
        const int chest = ClubRules(visit).clubChest;
        reply.chestRewardItems = {{chest, OpenChest(visit, chest)}};
    }
    reply.freeBoxCount = mine.freeChestDay != today;
    reply.inviteBoxCount = mine.sharedChests;
    reply.coolDown = reply.freeBoxCount ? 0 : int(DayLeft(visit));
    return {isThere ? None : ClubBoxNotOpen, std::move(reply)};
}

}

Routes ClubRoutes() {
    static constexpr Route routes[] = {
        {"RecommendClub", Kind::Asks, Follow<Recommend>},
        {"SearchClub", Kind::Asks, Follow<SearchClub>},
        {"CreateClub", Kind::Changes, Follow<Create>},
        {"EditClub", Kind::Changes, Follow<Edit>},
        {"ClubDashboard", Kind::Asks, Follow<Dashboard>},
        {"JoinApply", Kind::Changes, Follow<Apply>},
        {"QuitClub", Kind::Changes, Follow<Quit>},
        {"ClubOperation", Kind::Changes, Follow<OperateMember>},
        {"OpenClubFreeBox", Kind::Changes, Follow<OpenChests>},
        {"ClubRankAward", Kind::Changes, Follow<TakeClubAward>},
    };
    return routes;
}

}
