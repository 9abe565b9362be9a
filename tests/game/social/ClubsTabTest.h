// For tests of clubs: the player is in "Owls" with two others, or in none.
#pragma once
#include "common/records/ClubRecords.h"
#include "engine/canvas/Text.h"
#include "game/api/ClubRoutes.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

// Plays the server with mine as its record of the club. A change to mine reaches the client once a
// reply has been built from it and the client has asked, so tests change it first and then call
// one of the helpers that do both.
class ClubsTabTest : public GameWindowTest {
protected:
    ClubsTabTest() {
        mine.clubId = 7;
        mine.clubName = "<b>Owls</b>";
        mine.maxMembers = 30;
        mine.coolDown = 3600;
        mine.membersList = {
            {.userId = "5", .name = "Ann", .eloScore = 700, .position = EClubPosition::Preside},
            {.userId = Player().userId, .name = "Me"},
            {.userId = "6", .name = "Ben", .outLineTime = 90000}};
        // A number of its own, which doesn't follow when a test changes the list.
        mine.membersCount = 3;
    }

    // ---- in the club, as the server answers from now on
    ClubMember& Me() { return mine.membersList[1]; }
    // Ann gives up her rank, so that the club doesn't have two presidents. It must come before the
    // club is opened to have an effect there.
    void LeadAlone() {
        Me().position = EClubPosition::Preside;
        mine.membersList[0].position = EClubPosition::None;
    }
    void OpenAsMember() {
        ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
        Open(EWindow::Social);
        Run(1);
    }
    void OpenInLobby() {
        ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
        Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::Social}));
        Run(1);
    }
    void OpenEditor() {
        Open(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Edit));
        Run(1);
    }
    void HearOfChanges() { // as every minute
        ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
        NetworkManager::ClubDashboardRequest({});
        Run(1);
    }
    // Presses one of the buttons that a member's row shows once it is tapped: "remove".
    void PressBeside(const char* member, const char* button) {
        TapAndWait(Row(member));
        TapAndWait(*ui->Owner().FindDeep("bubbles")->FindDeep(button));
    }

    // ---- outside
    static OtherClubDetail Club(int id, const char* name, int rating = 0, bool asks = false) {
        OtherClubDetail club;
        club.clubId = id;
        club.clubName = name;
        club.clubPreside = "Ottilie";
        club.membersCount = 3;
        club.maxMembers = 30;
        // Open to everybody only without a rating and without approval: Club(1, "Gutter Gang", 0,
        // true) asks for approval, so this is false.
        club.conditionNone = !rating && !asks;
        club.conditionVerify = asks;
        club.conditionEloScore = rating;
        return club;
    }
    void BeOutside(std::vector<OtherClubDetail> clubs) {
        // Both replies belong together: the first says that there is no club, and the second fills
        // the list shown instead.
        ReplyTo("ClubDashboard", EErrorCode::ClubPlayerNoJoin);
        ReplyTo("RecommendClub", RecommendClubResponse{.createClubCost = 100, .clubList = std::move(clubs)});
    }
    void OpenAlone(std::vector<OtherClubDetail> clubs) {
        // Forgets the club that an earlier step may have left, so the window starts without one.
        Module<ClubManager>::Instance()->ClearClubInfo();
        BeOutside(std::move(clubs));
        Open(EWindow::Social);
        Run(1);
    }

    // Of a member or a club.
    engine::Object& Row(const std::string& name) {
        // Compares the text as shown and skips hidden rows. It throws when there is no match, so a
        // test can also use it to show that somebody is gone.
        for (const auto& row : Find("list").FindDeep("content")->Children())
            if (row->IsActive() && row->FindDeep("name")->Need<engine::Text>().Shown() == name) return *row;
        throw std::runtime_error("no row of " + name);
    }

    ClubDetail mine;
};

}
