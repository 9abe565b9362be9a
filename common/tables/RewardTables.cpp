/*
 * Puts each row type of the header through DEFINE_TABLE once; a row type added there needs its own
 * line here.
 */
#include "common/tables/RewardTables.h"

#include "common/tables/DefineTable.h"

DEFINE_TABLE(FreeRewardData)
DEFINE_TABLE(SevenRewardData)
DEFINE_TABLE(WheelData)
DEFINE_TABLE(AvatarIconData)
DEFINE_TABLE(NationConfigData)
DEFINE_TABLE(AchievementData)
DEFINE_TABLE(LocalizationData)
DEFINE_TABLE(EmojiData)
DEFINE_TABLE(ActivityConfigData)
DEFINE_TABLE(PlacardData)
DEFINE_TABLE(ClubBuffData)
DEFINE_TABLE(ClubConfigData)
