/*
 * Logs failed row lookups for the table template, which hands over the row's type and key.
 */
#include "game/core/table/DataHub.h"

#include "game/core/log/GameLog.h"
#include "game/core/util/TypeName.h"

namespace game {

void detail::LogMissingRow(const std::type_info& rowType, int key) {
    GameLog::LogError("Config", engine::Format("不存在的{0}表id: {1}", TypeName(rowType), key));
}

}
