/*
 * Instantiates NewTable for the rows about matches and for PinSolution, so that other files can
 * load these tables without compiling their readers.
 */
#include "common/tables/MatchTables.h"

#include "common/tables/DefineTable.h"
#include "common/tables/PinSolution.h"

DEFINE_TABLE(EloData)
DEFINE_TABLE(EloSeasonRewardData)
DEFINE_TABLE(TournamentConfigData)
DEFINE_TABLE(MatchRewardCostData)
DEFINE_TABLE(SceneConfigData)
DEFINE_TABLE(SingleGameConfigData)
DEFINE_TABLE(SingleGameRewardData)
DEFINE_TABLE(PinLayoutData)
DEFINE_TABLE(UnlockConditionData)
DEFINE_TABLE(MatchConfigData)
DEFINE_TABLE(LadderRewardData)
DEFINE_TABLE(PinSolution)
