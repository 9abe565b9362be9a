#include "game/core/table/DataHub.h"

#include "engine/base/Log.h"
#include "game/core/util/TypeName.h"

namespace game {

void detail::LogMissingRow(const std::type_info& rowType, int key) {
    engine::LogError("[Config] 不存在的", TypeName(rowType), "表id: ", key);
}

}
