#include "game/ui/cells/NumberChange.h"

#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(NumberChange)

void NumberChange::Change(std::int64_t start, std::int64_t end, double seconds, std::string tail,
                          std::function<void()> onComplete) {
    startNum = start;
    endNum = end;
    duration = seconds;
    passed = 0;
    strTail = std::move(tail);
    OnComplete = std::move(onComplete);
    isCounting = start != end && seconds > 0;
    if (start != end) Show(isCounting ? start : end);
    if (!isCounting) End();
}

void NumberChange::Change(std::int64_t end, double seconds, std::string tail,
                          std::function<void()> onComplete) {
    const auto shown = ParseNumber<std::int64_t>(Owner().Need<engine::Text>().Shown());
    if (!shown) {
        strTail = tail;
        Show(end);
    }
    Change(shown.value_or(end), end, seconds, std::move(tail), std::move(onComplete));
}

void NumberChange::OnUpdate() {
    if (!isCounting) return;
    passed += Clock::FrameDelta();
    isCounting = passed < duration;
    if (!isCounting) {
        Show(endNum);
        return End();
    }
    const double way = double(endNum) - double(startNum);
    Show(startNum + std::int64_t(way * (passed / duration)));
}

void NumberChange::End() {
    const auto done = std::move(OnComplete);
    OnComplete = {}; // first, as it may count on
    if (done) done();
}

void NumberChange::Show(std::int64_t number) {
    Owner().Need<engine::Text>().SetText(GameUtil::FormatCurrency(number) + strTail);
}

}
