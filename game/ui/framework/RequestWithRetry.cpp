#include "game/ui/framework/RequestWithRetry.h"

#include "game/api/ShopRoutes.h"
#include "game/core/log/GameException.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

void WaitFor(IRequest* request) { UIManager::Instance().WaitNetmessageLoading(request); }

void AnswerFailure(const RequestFailure& failure, EErrorCode code, PopupHandler again,
                   const std::string& info) {
    if (failure.answer && failure.answer(code)) return;
    if (code == EErrorCode::ProductNotFound) { // it has run out since the shop was asked for
        UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Get("offer_over"), LocalizeKey::ok());
        NetworkManager::GetShopInfo({});
        return;
    }
    if (!failure.asks) {
        if (GameUtil::CommonNetworkErrorOK(code, {}, info)) return;
        UIManager::Instance().ShowTip(GameUtil::TroubleText(code)); // the player hears it all the same
        throw GameException("nobody answers the status " + NameOf(code));
    }
    auto wordsOr = [](const std::string& text, const std::string& usual) {
        return text.empty() ? usual : text;
    };
    GameUtil::CommonNetworkError(
        code, "", wordsOr(failure.question, GameUtil::TroubleText(code)), LocalizeKey::retry(),
        wordsOr(failure.no, LocalizeKey::relogin()), std::move(again),
        failure.noHandler ? failure.noHandler : PopupHandler(GameFramework::ReloadGame), info);
}

}
