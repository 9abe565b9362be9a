// Rows of design tables that must be there, since other rows or the code itself name them.
#pragma once
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/ServerTables.h"

namespace game::server {

// For ids that games send, use tables.Find: there may be no such row.
template <class T> const T& RowOf(const ServerTables& tables, int id) {
    const T* row = tables.Find<T>(id);
    if (!row) throw engine::Fault(engine::Concat("The server needs row ", id, " of a table"));
    return *row;
}

}
