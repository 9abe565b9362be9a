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
    ClubsTest() {
        Open();
        for (Client* client : {&ann, &bob, &cleo}) SignIn(*client);
        SetCash(ann, 1000);
    }
    void SetCash(const Client& client, int cash) {
        Change(client, [&](Visit& visit) { visit.Mine<Wallet>().cash = cash; });
    }

    ServerMsg<CreateClubResponse> Create(Client& client, ClubInfo info) {
        return Ask<CreateClubResponse>(client, "CreateClub", CreateClubRequest{{}, std::move(info)});
    }
    ClubDetail Found(Client& client, ClubInfo info = {.clubName = "Night Owls", .conditionNone = true}) {
        return Create(client, std::move(info)).data.value().clubDetail.value();
    }
    // Joins, or asks whoever decides; then the status is ClubLeaderAudit.
    ServerMsg<JoinApplyResponse> Join(Client& client, int club, const std::string& message = "") {
        return Ask<JoinApplyResponse>(client, "JoinApply", JoinApplyRequest{{}, club, message});
    }
    ServerMsg<ClubOperationResponse> Operate(Client& client, EClubOperationType operation,
                                             const std::string& player) {
        return Ask<ClubOperationResponse>(client, "ClubOperation",
                                          ClubOperationRequest{{}, player, operation});
    }
    EErrorCode Operate(Client& client, EClubOperationType operation, const Client& player) {
        return Operate(client, operation, UserIdOf(player)).status;
    }
    EErrorCode Edit(Client& client, const ClubInfo& info, EClubEditType type = EClubEditType::Other) {
        return Ask<EditClubResponse>(client, "EditClub", EditClubRequest{{}, info, type}).status;
    }
    EErrorCode Quit(Client& client) {
        return Ask<QuitClubResponse>(client, "QuitClub", QuitClubRequest{}).status;
    }
    std::optional<ClubDetail> ClubOf(Client& client) {
        auto reply = Ask<ClubDashboardResponse>(client, "ClubDashboard", ClubDashboardRequest{});
        return reply.data ? reply.data->clubDetail : std::nullopt;
    }
    EClubPosition PositionOf(Client& client) {
        const auto members = ClubOf(client).value().membersList;
        const auto member = std::ranges::find(members, UserIdOf(client), &ClubMember::userId);
        EXPECT_NE(member, members.end());
        return member == members.end() ? EClubPosition::None : member->position;
    }
    std::vector<std::string> Search(const std::string& text) { // the names of those that Cleo finds
        std::vector<std::string> names;
        const auto found = Ask<SearchClubResponse>(cleo, "SearchClub", SearchClubRequest{{}, text});
        for (const auto& club : found.data.value().clubList) names.push_back(club.clubName);
        return names;
    }
    std::vector<std::string> Offered() { // to Cleo, who hasn't searched
        std::vector<std::string> names;
        const auto reply = Ask<RecommendClubResponse>(cleo, "RecommendClub", RecommendClubRequest{});
        for (const auto& club : reply.data.value().clubList) names.push_back(club.clubName);
        return names;
    }

    Client ann{"ann"}, bob{"bob"}, cleo{"cleo"};
};

}
