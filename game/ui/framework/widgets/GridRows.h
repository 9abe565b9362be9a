// A grid of cells in a ListView, each of whose rows has the same number of them.
#pragma once
#include "engine/scene/Object.h"

namespace game {

inline int RowsFor(std::size_t cells, int inRow) { return (int(cells) + inRow - 1) / inRow; }

// Calls `show(cell, item)` for the cells of class `Cell` in this row. Those behind the last item are hidden.
template <class Cell, class Items, class Show>
void FillGridRow(engine::Object& row, int index, int inRow, const Items& items, Show show) {
    std::size_t place = std::size_t(index * inRow);
    for (auto* cell : row.AllInChildren<Cell>()) {
        const bool isUsed = place < items.size();
        cell->Owner().SetActive(isUsed);
        if (isUsed) show(*cell, items[place]);
        place++;
    }
}

}
