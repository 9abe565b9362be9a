// DEFINE_TABLE(Row) in a .cpp file defines NewTable<Row>, without which no table of such rows can be loaded.
// Only that file compiles how these rows are read, since that takes long.
#pragma once
#include "common/tables/DataHub.h"

namespace game {

template <IBaseData T> std::unique_ptr<IDataMgr> NewTable() { return std::make_unique<DataManager<T>>(); }

}

#define DEFINE_TABLE(Row) template std::unique_ptr<::game::IDataMgr> game::NewTable<::game::Row>();
