// What players do with clubs: find, found, join, lead and leave them. An error undoes all that a request has
// changed, unless it sets `keepsAnyway`.
#include "common/rules/ClubConditions.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubAwards.h"
#include "server/rules/ClubIndex.h"
#include "server/rules/Mails.h"
#include "server/rules/Names.h"
#include "server/rules/Times.h"
#include "server/rules/Turns.h"
#include "server/rules/Unlocks.h"

namespace game::server {

namespace {

using enum EErrorCode;

// In one line, and with stars in place of rude words.
std::string Clean(const Visit& visit, const std::string& text) {
    return engine::HideWords(engine::OneLine(text), visit.store.hiddenWords);
}

// Whether a club can't have this name: another club or the game itself has one like it, or it has rude
// words. The caller's own club doesn't count.
bool IsTaken(Visit& visit, const std::string& name) {
    return IsReserved(name) || Clean(visit, name) != name ||
           IsLikeOther(visit, name, visit.Mine<Membership>().club);
}

// ---- finding a club

ServerMsg<RecommendClubResponse> Recommend(Visit& visit, const RecommendClubRequest&) {
    if (ClubOf(visit, visit.me)) return {ClubPlayerJoined}; // a manager has accepted them meanwhile
    return {.data = RecommendClubResponse{RejoinTime(visit, visit.me), ClubRules(visit).createClub,
                                          ClubsToJoin(visit)}};
}

ServerMsg<SearchClubResponse> SearchClub(Visit& visit, const SearchClubRequest& request) {
    const std::string wanted = engine::FoldCase(engine::OneLine(request.clubName));
    if (wanted.empty()) return {.data = SearchClubResponse{}};
    SearchClubResponse reply;
    for (const ClubId id : ClubsCalled(visit, wanted)) reply.clubList.push_back(DescribeClub(visit, id));
    if (!reply.clubList.empty()) return {.data = std::move(reply)};
    // Clubs of sparring partners have a name in each language, of which the database knows only one.
    for (OtherClubDetail& club : ClubsToJoin(visit))
        if (engine::FoldCase(club.clubName).find(wanted) != std::string::npos)
            reply.clubList.push_back(std::move(club));
    return {.data = std::move(reply)};
}

// ---- founding a club, and changing it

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
    if (!IsValid(visit, club)) return {Unknow};
    if (IsTaken(visit, club.name)) return {ClubNameRepeat};
    const EErrorCode paid = Pay(visit, CurrencyType::Cash, ClubRules(visit).createClub);
    if (paid != None) return {paid};
    FoundClub(visit, std::move(club), visit.me);
    return {.data = CreateClubResponse{int(visit.Mine<Wallet>().cash), MyClub(visit)}};
}

EErrorCode Rename(Visit& visit, Club& club, const std::string& wanted) {
    Club renamed = club;
    renamed.name = engine::OneLine(wanted);
    if (!Fits(renamed.name, ClubRules(visit).clubNameLength)) return Unknow; // also if it is taken
    if (renamed.name == club.name || IsTaken(visit, renamed.name)) return ClubNameRepeat;
    if (!IsValid(visit, renamed)) return Unknow;
    const EErrorCode paid = Pay(visit, CurrencyType::Cash, ClubRules(visit).changeNameCost);
    if (paid == None) club = std::move(renamed);
    return paid;
}

// The player can't ask this club again for a while: see Ask.
void Refuse(Visit& visit, ClubId club, PlayerId player) {
    visit.Of<Membership>(player).askedAt[std::to_string(club)] = visit.now;
}

void RefuseWhoeverRatesLess(Visit& visit, Club& club) {
    const auto ratesLess = [&](const ClubQuestion& question) {
        return visit.Of<Profile>(question.player).eloScore < club.leastRating;
    };
    for (const ClubQuestion& question : club.questions)
        if (ratesLess(question)) Refuse(visit, visit.Mine<Membership>().club, question.player);
    std::erase_if(club.questions, ratesLess);
}

// Changes all but the name; only what this leader has changed, as another one may have changed the rest.
EErrorCode Change(Visit& visit, Club& club, const EditClubRequest& request) {
    const ClubInfo& wanted = *request.clubInfo;
    const auto isNew = [&](auto part) { // all is, when the game doesn't tell what its player has seen
        return !request.seen || wanted.*part != (*request.seen).*part;
    };
    Club changed = club;
    if (isNew(&ClubInfo::clubIntroduce)) changed.introduction = Clean(visit, wanted.clubIntroduce);
    if (isNew(&ClubInfo::clubAnnouncement)) changed.announcement = Clean(visit, wanted.clubAnnouncement);
    if (isNew(&ClubInfo::clubIcon)) changed.icon = wanted.clubIcon;
    if (isNew(&ClubInfo::conditionNone) || isNew(&ClubInfo::conditionVerify) ||
        isNew(&ClubInfo::conditionEloScore))
        SetConditions(changed, wanted);
    // While somebody waits for an answer, a club can't ask for less. Asking for more refuses who has less.
    const bool asksLess = changed.asksFirst < club.asksFirst || changed.leastRating < club.leastRating;
    if (asksLess && !club.questions.empty()) return ClubApplyProcess;
    if (!IsValid(visit, changed)) return Unknow;
    RefuseWhoeverRatesLess(visit, changed);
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

// The caller asks to join, and waits until a leader decides. ClubLeaderAudit says that this has worked.
EErrorCode Ask(Visit& visit, Club& club, const JoinApplyRequest& request) {
    constexpr std::int64_t kLately = 7 * kDay;
    std::int64_t& askedAt = visit.Mine<Membership>().askedAt[std::to_string(request.clubId)]; // 0: never
    const std::int64_t passed = visit.now - askedAt;
    const bool isTimeKnown = askedAt != 0 && passed >= 0; // negative: the clock was wrong
    if (isTimeKnown && passed < ClubRules(visit).verifyCD) return ClubJoinReaptCD;
    const std::string message = Clean(visit, request.applyMsg);
    if (!Fits(message, kLongestGreeting)) return Unknow;

    DropOldQuestions(visit, club);
    if (ClubQuestion* mine = FindBy(club.questions, visit.me, &ClubQuestion::player)) {
        mine->message = message;
    } else {
        // When too many ask, each newcomer takes somebody's place, who can't take it back at once.
        const bool isCrowded = club.questions.size() >= kMostAsking;
        if (isCrowded && isTimeKnown && passed < kLately) return Unknow;
        const auto isKnown = [&](PlayerId player) { return IsKnownTo(visit, club, player); };
        QueueUp(visit, club.questions, {visit.me, message}, isKnown, &ClubQuestion::player);
    }
    askedAt = visit.now;
    visit.keepsAnyway = true; // to games, this answer is an error
    return ClubLeaderAudit;
}

ServerMsg<JoinApplyResponse> Apply(Visit& visit, const JoinApplyRequest& request) {
    if (ClubOf(visit, visit.me)) return {ClubPlayerJoined};
    Club* club = FindClub(visit, request.clubId);
    if (!club) return {ClubNotExit};
    if (RejoinTime(visit, visit.me) > 0) return {ClubJoinCD};
    // Clubs of sparring partners are for newcomers who play: other accounts would take all their places.
    if (club->isSparring && !HasOpened(visit, visit.me, Features::Club)) return {ItemLocked};
    if (IsFull(visit, *club)) return {ClubMemberFull};
    if (visit.Mine<Profile>().eloScore < club->leastRating) return {ClubRankNotEnough};
    if (club->asksFirst) return {Ask(visit, *club, request)};
    if (WasRemoved(visit, request.clubId)) return {ClubJoinCD};
    NoteOrigin(visit); // which may decide who has to go when the club is full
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

// Whether the player has asked to join. Now they have their answer.
bool TakeQuestion(Club& club, PlayerId player) {
    return std::erase_if(club.questions, [&](const auto& each) { return each.player == player; }) > 0;
}

EErrorCode AcceptMember(Visit& visit, Club& club, PlayerId player) {
    if (!TakeQuestion(club, player)) return ClubNoApplyData;
    if (ClubOf(visit, player)) return ClubPlayerJoinedOther;
    if (IsFull(visit, club)) return ClubMemberFull;
    if (RejoinTime(visit, player) > 0) return ClubJoinCD;
    JoinClub(visit, visit.Mine<Membership>().club, player);
    SendLetter(visit, player, Letter::ClubAccepted, ClubNameFor(visit, club, player));
    return None;
}

EErrorCode RefuseMember(Visit& visit, Club& club, PlayerId player) {
    if (!TakeQuestion(club, player)) return ClubNoApplyData;
    Refuse(visit, visit.Mine<Membership>().club, player);
    return None;
}

// Leaders dismiss those who rank below them: the president everybody else, a manager only plain members.
EErrorCode Dismiss(Visit& visit, Club& club, PlayerId player, EClubPosition mine) {
    const ClubSeat* seat = club.Seat(player);
    if (!seat) return ClubPlayerExit;
    if (seat->position >= mine) return ClubNoPermission;
    RemoveFromClub(visit, player);
    return None;
}

EErrorCode AppointManagerAt(Visit& visit, const Club& club, ClubSeat& seat) {
    const auto managers = std::ranges::count(club.members, EClubPosition::Manager, &ClubSeat::position);
    const bool isManager = seat.position == EClubPosition::Manager;
    if (!isManager && managers >= ClubRules(visit).administratorNumber) return ClubManageLimit;
    seat.position = EClubPosition::Manager;
    return None;
}

// What only the president does with another member.
EErrorCode LeadAsPresident(Visit& visit, Club& club, PlayerId player, EClubOperationType operation) {
    ClubSeat* seat = club.Seat(player);
    if (!seat) return ClubPlayerExit;
    if (player == visit.me) return ClubNoPermission;
    switch (operation) {
    case EClubOperationType::AppointManager:
        return AppointManagerAt(visit, club, *seat);
    case EClubOperationType::RemoveManager:
        seat->position = EClubPosition::None;
        return None;
    case EClubOperationType::TransferPreside:
        club.Seat(visit.me)->position = EClubPosition::None;
        seat->position = EClubPosition::Preside;
        SendLetter(visit, player, Letter::ClubPresident, ClubNameFor(visit, club, player));
        return None;
    default:
        return Unknow;
    }
}

EErrorCode CarryOut(Visit& visit, Club& club, PlayerId player, EClubOperationType operation) {
    using enum EClubOperationType;
    const EClubPosition mine = club.Seat(visit.me)->position; // the caller is a member: see OperateMember
    const bool isLeader = mine != EClubPosition::None;
    switch (operation) {
    case AllowApply:
        return isLeader ? AcceptMember(visit, club, player) : ClubNoPermission;
    case DenyApply:
        return isLeader ? RefuseMember(visit, club, player) : ClubNoPermission;
    case DismissMember:
        return isLeader ? Dismiss(visit, club, player, mine) : ClubNoPermission;
    default:
        if (mine != EClubPosition::Preside) return ClubPlayerNoLeader;
        return LeadAsPresident(visit, club, player, operation);
    }
}

ServerMsg<ClubOperationResponse> OperateMember(Visit& visit, const ClubOperationRequest& request) {
    Club* club = ClubOf(visit, visit.me);
    if (!club) return {ClubPlayerNoJoin};
    const auto player = engine::ParseNumber<PlayerId>(request.memberId);
    if (!player) return {ClubPlayerExit};
    const EErrorCode status = CarryOut(visit, *club, *player, request.operation);
    // Who has joined another club waits here no longer, and that is saved.
    visit.keepsAnyway = status == ClubPlayerJoinedOther;
    // With these two errors the leader also gets the club as it is now, and so sees why.
    const bool tellsClub = status == None || status == ClubPlayerJoinedOther || status == ClubNoApplyData;
    if (!tellsClub) return {status};
    return {status, ClubOperationResponse{MyClub(visit)}};
}

}

static constexpr Route kClubRoutes[] = {
    {"RecommendClub", Kind::Asks, Follow<Recommend>},
    {"SearchClub", Kind::Asks, Follow<SearchClub>},
    {"CreateClub", Kind::Changes, Follow<Create>},
    {"EditClub", Kind::Changes, Follow<Edit>},
    {"ClubDashboard", Kind::Asks, Follow<Dashboard>},
    {"JoinApply", Kind::Changes, Follow<Apply>},
    {"QuitClub", Kind::Changes, Follow<Quit>},
    {"ClubOperation", Kind::Changes, Follow<OperateMember>},
    {"OpenClubFreeBox", Kind::Changes, Follow<OpenClubChest>},
    {"ClubRankAward", Kind::Changes, Follow<TakeClubAward>},
};
Routes ClubRoutes() { return kClubRoutes; }

}
