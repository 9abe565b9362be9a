#include "game/api/ReportRoutes.h"

#include "game/api/SendRequest.h"
#include "game/core/providers/Reports.h"
#include "game/core/providers/SysInfo.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"

namespace game::NetworkManager {

IRequest* ContactUs(const std::string& email, const std::string& content, Callback<> callback) {
    const ContactRequest request{.email = email,
                                 .content = content,
                                 .productName = SysInfo::productName,
                                 .appPackage = SysInfo::appPackage,
                                 .channel = SysInfo::Channel(),
                                 .version = SysInfo::version,
                                 .country = SysInfo::country,
                                 .deviceInfo = Session::DeviceId()};
    return SendRequest<EmptyResponse>(Casual("Feedback"), request, {}, callback);
}

IRequest* Rate(int star, Callback<> callback) {
    Player().rated = true;
    return SendRequest<EmptyResponse>(Told("Rate"), RateRequest{.rate = star}, {}, callback);
}

IRequest* AnswerQuest(int questId, int answer, Callback<std::optional<RewardItem>> callback) {
    Player().AnswerQuest(questId);
    return SendRequest<AnswerQuestResponse>(
        "AnswerQuest", AnswerQuestRequest{.questId = questId, .answer = answer},
        [](const AnswerQuestResponse& reply) { Player().GetRewardItem(reply.rewardItem); }, callback,
        &AnswerQuestResponse::rewardItem);
}

IRequest* EventLog(LogEventType type, const std::string& detail) {
    return SendRequest<EmptyResponse>("EventLog", EventLogRequest{.eventType = type, .stringParam = detail});
}

IRequest* VideoEvent(EVideoActivity activity, EVideoChannel channel, float seconds) {
    auto player = Module<UserInfoKeeper>::Instance();
    if (!player) return nullptr;
    // That can't be, but the event counts all the same.
    if (player->userId.empty()) CrashReports::Instance().LogException("Adlog null userid ");
    return SendRequest<EmptyResponse>(
        "AdLog", VideoEventRequest{.activity = activity, .channel = channel, .time = seconds});
}

}
