// Finds and draws rows of design tables, and things in lists.
#pragma once
#include "common/Find.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/Visit.h"

#include <numeric>

namespace game::server {

// A row that must be there, since other rows or the code name it. For ids that games send, use tables.Find.
template <class T> const T& RowOf(const ServerTables& tables, int id) {
    const T* row = tables.Find<T>(id);
    if (!row) throw engine::Fault(engine::Concat("The server needs row ", id, " of a table"));
    return *row;
}

// One of the table's rows for which `fits` is true, at random; null: there is none.
template <class Row, class Fits> const Row* DrawRow(Visit& visit, Fits fits) {
    std::vector<const Row*> rows;
    for (const Row& row : visit.tables.GetAllData<Row>())
        if (fits(row)) rows.push_back(&row);
    return rows.empty() ? nullptr : rows[visit.store.random() % rows.size()];
}

// The index of one of these. With twice the weight, it comes twice as often. One must be above 0.
inline std::size_t DrawByWeight(Visit& visit, const std::vector<int>& weights) {
    const int all = std::accumulate(weights.begin(), weights.end(), 0);
    if (all <= 0) throw engine::Fault("None of these can be drawn");
    int drawn = int(visit.store.random() % std::uint64_t(all));
    std::size_t index = 0;
    for (; drawn >= weights[index]; index++) drawn -= weights[index]; // ends in time: `drawn` is below `all`
    return index;
}

}
