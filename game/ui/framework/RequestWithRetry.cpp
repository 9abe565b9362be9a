#include "game/ui/framework/RequestWithRetry.h"

#include "game/api/ShopRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/Answering.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"

namespace game {

void WaitFor(IRequest* request) { UIManager::Instance().WaitNetmessageLoading(request); }

void QueueMissedGains() {
    if (auto* answer = Session::Answering::Current()) QueueGains(std::exchange(answer->got, {}));
}

namespace {
// Another try would be answered alike.
void TellRefusal(const RequestFailure& failure, EErrorCode code) {
    const auto sent = failure.isOwed ? GameUtil::ESent::Result : GameUtil::ESent::Request;
    const std::string why = GameUtil::TroubleText(code, failure.player, sent);
    GameLog::Log("refused: ", NameOf(code));
    if (failure.noHandler) // the only way on
        UIManager::Instance().ShowCommonPopupOK("", why, LocalizeKey::ok(), failure.noHandler);
    else
        UIManager::Instance().ShowTip(why, true);
    if (code == EErrorCode::ProductNotFound) NetworkManager::GetShopInfo({}); // it has run out meanwhile
}
}

void AnswerFailure(const RequestFailure& failure, EErrorCode code, PopupHandler again,
                   const std::string& info) {
    if (failure.answer && failure.answer(code)) return;
    if (GameUtil::AnswerCommon(code)) return;
    if (!GameUtil::IsFailure(code)) return TellRefusal(failure, code);
    if (!again) return GameUtil::CommonNetworkErrorOK(code, failure.noHandler, info);
    const auto sent = failure.isVital ? GameUtil::ESent::Request : GameUtil::ESent::Deed;
    const std::string& no = failure.isVital ? LocalizeKey::relogin() : LocalizeKey::ok();
    const PopupHandler leave = failure.isVital ? PopupHandler(GameFramework::SignInAnew) : PopupHandler();
    const PopupHandler stay = [] {}, out = failure.noHandler ? failure.noHandler : stay;
    const PopupHandler closed = failure.isOwed ? again : out;
    GameUtil::CommonNetworkError(
        code, "", failure.question.empty() ? GameUtil::TroubleText(code, {}, sent) : failure.question,
        LocalizeKey::retry(), failure.no.empty() ? no : failure.no, std::move(again),
        failure.noHandler ? failure.noHandler : leave, info, closed);
}

}
