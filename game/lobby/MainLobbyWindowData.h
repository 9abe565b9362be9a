#pragma once
#include "game/shop/ShopWindowData.h"

#include <optional>

namespace game {

enum class ELobbyPage { Shop, Equip, LobbyPlay, Rank, Social };

struct MainLobbyWindowData {
    ELobbyPage page = ELobbyPage::LobbyPlay;
    std::optional<ShopWindowData> shopWindowData;
};

}
