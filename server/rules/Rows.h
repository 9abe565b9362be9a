// Finds things in lists, and rows of design tables.
#pragma once
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/ServerTables.h"

#include <algorithm>

namespace game::server {

// The first of these whose `field` has this value; null: there is none.
template <class List, class Value, class Field> auto* FindBy(List& list, const Value& value, Field field) {
    const auto found = std::ranges::find(list, value, field);
    return found == list.end() ? nullptr : &*found;
}

// A row that must be there, since other rows or the code name it. For ids that games send, use tables.Find.
template <class T> const T& RowOf(const ServerTables& tables, int id) {
    const T* row = tables.Find<T>(id);
    if (!row) throw engine::Fault(engine::Concat("The server needs row ", id, " of a table"));
    return *row;
}

}
