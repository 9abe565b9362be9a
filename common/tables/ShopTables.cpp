/*
 * One DEFINE_TABLE per row type; ToolItem has none, being part of GiftData.
 */
#include "common/tables/ShopTables.h"

#include "common/tables/DefineTable.h"

DEFINE_TABLE(ShopData)
DEFINE_TABLE(BoxData)
DEFINE_TABLE(IdentifierData)
DEFINE_TABLE(GiftData)
DEFINE_TABLE(LimitedPackData)
DEFINE_TABLE(SubscriptionData)
