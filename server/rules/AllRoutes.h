// Each of these is the end of a file here. A feature that comes later takes its rows out of LaterRoutes.
#pragma once
#include "server/store/Route.h"

namespace game::server {

Routes AccountRoutes();
Routes ChallengeRoutes();
Routes EquipmentRoutes();
Routes LaterRoutes();
Routes LevelRoutes();
Routes MailRoutes();
Routes MatchRoutes();
Routes ProfileRoutes();
Routes PurchaseRoutes();
Routes ReportRoutes();

inline std::array<Routes, 10> AllRoutes() {
    return {AccountRoutes(), ChallengeRoutes(), EquipmentRoutes(), LaterRoutes(),    LevelRoutes(),
            MailRoutes(),    MatchRoutes(),     ProfileRoutes(),   PurchaseRoutes(), ReportRoutes()};
}

}
