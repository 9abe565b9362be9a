// Each of these is the end of a file here. A feature that comes later takes its rows out of LaterRoutes.
#pragma once
#include "server/store/Route.h"

namespace game::server {

Routes AccountRoutes();
Routes EquipmentRoutes();
Routes LaterRoutes();
Routes LevelRoutes();
Routes MailRoutes();
Routes ProfileRoutes();
Routes ReportRoutes();

inline std::array<Routes, 7> AllRoutes() {
    return {AccountRoutes(), EquipmentRoutes(), LaterRoutes(), LevelRoutes(),
            MailRoutes(),    ProfileRoutes(),   ReportRoutes()};
}

}
