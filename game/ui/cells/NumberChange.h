// Beside a text: counts a whole number up or down.
#pragma once
#include "engine/scene/Component.h"

#include <cstdint>
#include <functional>
#include <string>

namespace game {

class NumberChange final : public engine::Component {
public:
    // `tail` stands behind the number. If both numbers are equal, the text stays as it is.
    void Change(std::int64_t start, std::int64_t end, double seconds, std::string tail = {},
                std::function<void()> onComplete = {});
    // From the number that the text shows. If it can't be read, the new one is there at once.
    void Change(std::int64_t end, double seconds, std::string tail = {},
                std::function<void()> onComplete = {});
    void OnUpdate() override;

private:
    void Show(std::int64_t number);
    void End();

    bool isCounting = false;
    std::int64_t startNum = 0, endNum = 0;
    double duration = 0, passed = 0; // seconds
    std::string strTail;
    std::function<void()> OnComplete;
};

}
