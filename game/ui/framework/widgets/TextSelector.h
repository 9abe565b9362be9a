// Makes the links of a text work. One called "url" opens the address that it shows in a browser; the lobby
// goes where any other leads, such as "chest".
#pragma once
#include "engine/canvas/Text.h"

namespace game {

class TextSelector final : public engine::Component {
public:
    engine::Event<> leaving; // the player is about to be led to another place in the game

    void OnAwake() override;

private:
    void OnLink(const engine::TextLink& link);
};

}
