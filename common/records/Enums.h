// Numbers with a meaning, in records and design tables. They are saved and sent as integers: members keep
// their places, and new ones come last.
#pragma once

namespace game {

// What a player can get. Equip: a ball or pins. Card and FragmentCard: any ball, or any shards, of a class.
// The next three are for a RewardItem, for season pass and treasure, and for free gifts.
enum class EItemType { Coin, Cash, Card, Equip, Material, Fragment, FragmentCard };
enum class ERewardItemType { Coin, Cash, Equip, Material, Fragment };
enum class ETokenItemType { Coin, Cash, Card, Equip, Material, Fragment, Box };
enum class EBonusRewardType { Coin, Cash, Card };
enum class CurrencyType { Coin, Cash };
enum class CostType { Coin, Cash, CP }; // CP: real money
enum class ECardOpenType { Free, Coin, Cash };
enum class EquipAttribute { Volume, Weight, Speed, Aim, Trail };
enum class EquipQuality { D, C, B, A, S }; // classes of balls and pins; S is the best
enum class EBallType { Weight, Speed, Size, Trail };
enum class EFragmentType { Weight, Speed, Size, Trail, Common };
// Where balls can be won, and what each place gives: see GlobalConfigData::ballControl. CommonFragment:
// shards for any ball of the class. FixFragment: shards of one ball.
enum class ESystemType { Wheel, Elo, Tournament, Season };
enum class ESystemItemType { Ball, CommonFragment, FixFragment };
enum class EPackageType { CurrencyPackage, ToolPackage };
enum class EPackageToolType { Equip, Material, Chest, Fragments, Coin, Cash };
enum class EMatchType { Solo, Tournament, FriendChallenge, BigWin = 4 }; // Solo: the ladder. BigWin: a bet
// BowlingChallenge: the challenge of the day, which is no fun mode.
enum class FunPlayType { drunkBowling, dominoBowling, strikeMaster, BowlingChallenge };
enum class EEmojiType { Emoji, Text };
enum class ETagType { DefaultTag, Newtag }; // of players; those with Newtag play in the league

// What players watch a video for.
enum class EVideoChannel {
    None,
    single_double_video,
    single_unlock_video,
    single_lose_video,
    arena_video,
    free_wheel_video,
    drunk_chance_video,
    domino_chance_video,
    strike_chance_video,
    coins_video,
    cash_video,
    card_video,
    box_video,
    tournament_chance_video,
    coin_not_video, // coins when the player has too few,
    cash_not_video, // and the same for cash
    sevenday_reward_video,
    skyfall_package_video,
    lucky_reward_video,
    bonus_double_cash
};

}
