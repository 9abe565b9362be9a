// Clubs.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {

enum class EClubEditType;
enum class EClubOperationType;
struct BoxItem;
struct ClubInfo;
struct RewardItem;

namespace NetworkManager {

IRequest* RecommendClubRequest(Callback<> callback);
IRequest* SearchClubRequest(const std::string& name, Callback<> callback);
IRequest* CreateClubRequest(const ClubInfo& club, Callback<> callback);
// `seen`: as the player knew it before.
IRequest* EditClubRequest(const ClubInfo& club, EClubEditType type, const ClubInfo& seen,
                          Callback<> callback);
IRequest* ClubDashboardRequest(Callback<> callback); // null while clubs are locked
void CheckClub(); // what others have done; the clubs that the player may be looking at stay
IRequest* JoinApplyRequest(int clubId, const std::string& message, Callback<> callback);
IRequest* ClubOperationRequest(const std::string& memberId, EClubOperationType operation,
                               Callback<> callback);
IRequest* QuitClubRequest(Callback<> callback);
IRequest* OpenClubFreeBoxRequest(bool isFree, Callback<std::vector<BoxItem>> callback);
IRequest* ClubRankAwardRequest(Callback<std::vector<RewardItem>> callback);

}

}
