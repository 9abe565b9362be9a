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
    Session::Answering* answer = Session::Answering::Current();
    if (!answer) return;
    QueueGains(answer->got);
    answer->got.clear();
}

namespace {

// Another try would be answered alike.
void TellRefusal(const RequestFailure& failure, EErrorCode code) {
    if (GameUtil::AnswerCommon(code)) return;
    const auto sent = failure.isOwed ? GameUtil::ESent::Result : GameUtil::ESent::Request;
    const std::string why = GameUtil::TroubleText(code, failure.player, sent);
    GameLog::Log("refused: ", NameOf(code));
    if (failure.noHandler)
        UIManager::Instance().ShowCommonPopupOK("", why, LocalizeKey::ok(), failure.noHandler);
    else
        Tip(why);
    if (code == EErrorCode::ProductNotFound) NetworkManager::GetShopInfo({}); // it has run out meanwhile
}

void AskForAnotherTry(const RequestFailure& failure, EErrorCode code, const PopupHandler& again,
                      const std::string& info) {
    const auto sent = failure.isVital ? GameUtil::ESent::Request : GameUtil::ESent::Deed;
    const std::string& usualNo = failure.isVital ? LocalizeKey::relogin() : LocalizeKey::ok();
    CommonPopupWindowData question;
    question.content = failure.question.empty() ? GameUtil::TroubleText(code, {}, sent) : failure.question;
    question.okString = LocalizeKey::retry();
    question.noString = failure.no.empty() ? usualNo : failure.no;
    question.okHandler = again;
    question.noHandler = failure.noHandler;
    if (!question.noHandler && failure.isVital) question.noHandler = GameFramework::SignInAnew;
    question.closeHandler = failure.isOwed ? again : failure.noHandler;
    if (!question.closeHandler) question.closeHandler = [] {}; // without any, closing would count as "no"
    GameUtil::CommonNetworkError(code, std::move(question), info);
}

}

void AnswerFailure(const RequestFailure& failure, EErrorCode code, PopupHandler again,
                   const std::string& info) {
    if (failure.answer && failure.answer(code)) return;
    if (!GameUtil::IsFailure(code)) return TellRefusal(failure, code);
    if (!again) return GameUtil::CommonNetworkErrorOK(code, failure.noHandler, info);
    AskForAnotherTry(failure, code, again, info);
}

}
