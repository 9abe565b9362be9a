// Routes about clubs: the player's own, and those that they could join. ClubManager keeps both.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
enum class EClubEditType;
enum class EClubOperationType;
struct BoxItem;
struct ClubInfo;
struct RewardItem;
}

namespace game::NetworkManager {

IRequest* RecommendClubRequest(Callback<> callback); // asks for clubs that the player could join
IRequest* SearchClubRequest(const std::string& name, Callback<> callback);
IRequest* CreateClubRequest(const ClubInfo& club, Callback<> callback);
// `seen` is the club as the player knew it before: others may have changed it since.
IRequest* EditClubRequest(const ClubInfo& club, EClubEditType type, const ClubInfo& seen,
                          Callback<> callback);
// Asks for the player's own club or, if there is none, for those to join. Null while clubs are locked.
IRequest* ClubDashboardRequest(Callback<> callback);
// Asks what others have done in the player's club. Clubs to join stay: the player may be looking at them.
void CheckClub();
IRequest* JoinApplyRequest(int clubId, const std::string& message, Callback<> callback);
IRequest* ClubOperationRequest(const std::string& memberId, EClubOperationType operation,
                               Callback<> callback);
IRequest* QuitClubRequest(Callback<> callback);
IRequest* OpenClubFreeBoxRequest(bool isFree, Callback<std::vector<BoxItem>> callback);
IRequest* ClubRankAwardRequest(Callback<std::vector<RewardItem>> callback);

}
