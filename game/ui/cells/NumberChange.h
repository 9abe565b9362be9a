// Beside a text: counts a whole number up or down.
#pragma once
#include "engine/scene/Component.h"

#include <cstdint>
#include <functional>
#include <string>

namespace game {

class NumberChange final : public engine::Component {
public:
    void Change(std::int64_t start, std::int64_t end, double seconds, std::string tail = {},
                std::function<void()> onComplete = {});
    // From the number that the text shows; one that it can't read is left out.
    void Change(std::int64_t end, double seconds, std::string tail = {},
                std::function<void()> onComplete = {});
    void OnUpdate() override;

private:
    void Show(std::int64_t number);

    std::int64_t startNum = 0, endNum = 0;
    double time = 0, passed = 0;
    bool begin = false;  // counting
    std::string strTail; // after the number
    std::function<void()> OnComplete;
};

}
