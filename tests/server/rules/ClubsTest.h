// Three players, and what they can do with clubs.
#pragma once
#include "common/records/ChatFrames.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubChat.h"
#include "server/rules/ClubPoints.h"
#include "tests/server/ServerTest.h"

namespace game::server {

// Ann can pay for a club. Bob and Cleo begin without one.
class ClubsTest : public ServerTest {
protected:
    using enum EErrorCode;
    using enum EClubOperationType;
    // Only Ann gets money. Tests in which somebody else founds a club have to set their cash
    // first.
    ClubsTest() {
        Open();
        for (Client* client : {&ann, &bob, &cleo}) SignIn(*client);
        Set(ann, &Wallet::cash, kCash);
    }

    // Gives the whole answer, for tests that expect a refusal.
    Answered<CreateClubResponse> Create(Client& client, ClubInfo info) {
        return Ask<CreateClubResponse>(client, "CreateClub", CreateClubRequest{{}, std::move(info)});
    }
    // Only for clubs that must come about: it takes the detail out of the answer without a look at
    // the status. Refusals are tested with Create.
    ClubDetail Found(Client& client, ClubInfo info = {.clubName = "Night Owls", .conditionNone = true}) {
        return Create(client, std::move(info)).data->clubDetail.value();
    }
    // Joins, or asks whoever decides; then the status is ClubLeaderAudit.
    Answered<JoinApplyResponse> Join(Client& client, int club, const std::string& message = "") {
        return Ask<JoinApplyResponse>(client, "JoinApply", JoinApplyRequest{{}, club, message});
    }
    // For tests that need the data of the answer too. The overload below is enough where the
    // status is all that counts.
    Answered<ClubOperationResponse> Operate(Client& client, EClubOperationType operation,
                                            const std::string& player) {
        return Ask<ClubOperationResponse>(client, "ClubOperation",
                                          ClubOperationRequest{{}, player, operation});
    }
    EErrorCode Operate(Client& client, EClubOperationType operation, const Client& player) {
        return Operate(client, operation, UserIdOf(player)).status;
    }
    // Doesn't say what the leader saw before, so the request leaves that field at its default.
    // With the default type, a name in info changes nothing; that takes EClubEditType::Name.
    EErrorCode Edit(Client& client, const ClubInfo& info, EClubEditType type = EClubEditType::Other) {
        return StatusOf<EditClubResponse>(client, "EditClub", EditClubRequest{{}, info, type});
    }
    EErrorCode Quit(Client& client) {
        return StatusOf<QuitClubResponse>(client, "QuitClub", QuitClubRequest{});
    }
    // Asked by the player themselves, so it shows what they may see: a list of questions, for
    // example, is empty for plain members. Without data in the answer there's no club either.
    std::optional<ClubDetail> ClubOf(Client& client) {
        auto reply = Ask<ClubDashboardResponse>(client, "ClubDashboard", ClubDashboardRequest{});
        return reply.data ? reply.data->clubDetail : std::nullopt;
    }
    // Throws for a player without a club, so it's for members only.
    EClubPosition PositionOf(Client& client) {
        // Keeps a list of its own, since the club it comes from is a temporary that ends with this
        // line.
        const auto members = ClubOf(client).value().membersList;
        return NeedBy(members, UserIdOf(client), &ClubMember::userId).position;
    }
    // Keeps the server's order, as tests check which name comes first. Cleo's language has a part
    // in the names.
    std::vector<std::string> Search(const std::string& text) { // the names of those that Cleo finds
        std::vector<std::string> names;
        const auto found = Ask<SearchClubResponse>(cleo, "SearchClub", SearchClubRequest{{}, text});
        for (const auto& club : found.data->clubList) names.push_back(club.clubName);
        return names;
    }
    // Cleo must be in no club for this, as members are refused.
    std::vector<std::string> Offered() { // to Cleo, who hasn't searched
        std::vector<std::string> names;
        const auto reply = Ask<RecommendClubResponse>(cleo, "RecommendClub", RecommendClubRequest{});
        for (const auto& club : reply.data->clubList) names.push_back(club.clubName);
        return names;
    }

    // Pays for ten clubs or names, so Ann doesn't run short in tests that found more than one.
    static constexpr int kCash = 1000; // Ann's
    static constexpr int kPrice = 100; // of a club, and of another name for it
    Client ann{"ann"}, bob{"bob"}, cleo{"cleo"};
};

}
