#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/util/LocalizeKey.h"
#include "game/lobby/Guide.h"
#include "game/ui/framework/CommonPopup.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

namespace {

class CommonPopupWindow final : public WindowBase {
public:
    static CommonPopupWindowData Sample() {
        CommonPopupWindowData data;
        data.content = LocalizeKey::networkErrorTrylater();
        data.okString = LocalizeKey::retry();
        data.noString = LocalizeKey::relogin();
        return data;
    }

private:
    Part<> titlePlate{this, "title"};
    Part<Text> title{this, "title"}, content{this, "content"};
    Part<Button> ok{this, "ok", &CommonPopupWindow::OnClickOk}, no{this, "no", &CommonPopupWindow::OnNoClick};
    Part<Text> okLabel{this, "ok"}, noLabel{this, "no"};
    CommonPopupWindowData data;

    void OnEnterBegin(const std::any& opened) override {
        auto* given = std::any_cast<CommonPopupWindowData>(&opened);
        data = given ? *given : CommonPopupWindowData();
        titlePlate->SetActive(!data.title.empty());
        title->SetText(data.title);
        content->SetText(data.content);
        okLabel->SetText(data.okString);
        noLabel->SetText(data.noString);
        no->Owner().SetActive(!data.noString.empty());
    }

    void Answer(PopupHandler CommonPopupWindowData::*handler) {
        PopupHandler chosen = data.*handler;
        data = {};
        Close(); // first: the handler may open the next message
        AudioManager::Instance().PlayEffect(AudioEnum::click);
        if (chosen) chosen();
    }
    void OnClickOk() { Answer(&CommonPopupWindowData::okHandler); }
    void OnNoClick() { Answer(&CommonPopupWindowData::noHandler); }

    void OnLeaveBegin() override {
        if (PopupHandler unanswered = std::exchange(data, {}).closeHandler) unanswered();
    }
    void OnBack() override {
        if (!GuideManager::guiding) WindowBase::OnBack();
    }
};

REGISTER_WINDOW(CommonPopup, CommonPopupWindow)

}

}
