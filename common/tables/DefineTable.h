// DEFINE_TABLE(Row) in one .cpp makes a table of such rows loadable. Reading rows is costly to compile.
#pragma once
#include "common/tables/DataHub.h"

namespace game {

template <IBaseData T> std::unique_ptr<IDataMgr> NewTable() { return std::make_unique<DataManager<T>>(); }

}

#define DEFINE_TABLE(Row) template std::unique_ptr<::game::IDataMgr> game::NewTable<::game::Row>();
