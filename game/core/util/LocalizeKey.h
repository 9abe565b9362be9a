// Texts that the code shows by itself, in the player's language. Each has a term, by which all languages
// keep it. The functions look the text up on every call, since the language may have changed: copy what you
// keep. An unknown term is its own text. New texts need nothing here: Get("their_term") gives them.
#pragma once
#include "engine/base/Localization.h"
#include "engine/base/Text.h"

namespace game::LocalizeKey {

inline const std::string& Get(const std::string& term) { return engine::Localization::Get(term); }
// The text of this term with its placeholders filled; see engine::Format.
template <class... A> std::string Format(const std::string& term, const A&... arguments) {
    return engine::Format(Get(term), arguments...);
}

// ---- texts that have a function: coinNotEnough() gives the text of "coin_not_enough"
// clang-format off
#define GAME_TEXTS(X)                                                                                       \
    X(sendFrequently, "send_too_often") X(levelupEquipInfo, "equip_levelup_title")                          \
    X(lookEquipInfo, "view") X(toturialStraight, "toturial_straight")                                       \
    X(toturialCircle, "toturial_circle") X(levelNum, "level_num") X(roundNum, "round_num")                  \
    X(scoreGoal, "goal_score") X(lackMaterial, "lack_of_material") X(alreadyFriend, "already_friend")       \
    X(roundIndex, "round_index") X(yourTurn, "your_turn") X(opponentTurn, "opponent_turn")                  \
    X(loginFailed, "login_failed") X(ok, "ok") X(yes, "yes") X(no, "no")                                    \
    X(relogin, "relogin") X(locked, "locked")                                                               \
    X(unlocked, "unlocked") X(uploadResultFailedRetry, "upload_result_failed_retry") X(retry, "retry")      \
    X(durationInfinite, "duration_infinite")                                                                \
    X(pinNotAcquire, "pin_not_acquire") X(selectBallToFuse, "select_ball_fuse")                             \
    X(invalidPlayerInput, "search_player_input_placeholder") X(playerDontExist, "player_dont_exist")        \
    X(unfriendTip, "unfriend_tip") X(back, "back") X(nextLevel, "next_level") X(maxProgress, "max")         \
    X(maxLevel, "max_level") X(coinNotEnough, "coin_not_enough") X(cashNotEnough, "cash_not_enough")        \
    X(emptyMailList, "empty_mail") X(rewardNotTaken, "reward_not_taken")                                    \
    X(watchVideoFailed, "watch_video_failed") X(videoNotReady, "ad_is_not_already")                         \
    X(tourProgressResotred, "tour_progress_restored") X(remainPoints, "upgrade_left_att_point")             \
    X(friendStartChallenge, "friend_start_challenge") X(equipMax, "equip_max")                              \
    X(extendDurationSuccess, "extend_success") X(finishToturialTip, "complete_toturial_tip")                \
    X(routeInvalideTip, "route_invalide_tip") X(again, "again") X(noNeed, "no_need")                        \
    X(mailNoReward, "mail_no_reward") X(gotoStore, "goto_store") X(quitGameTip, "quit_game_tip")            \
    X(requestTimeout, "request_timeout") X(higherEquipFuse, "higher_equip_fuse")                            \
    X(changeNationSuccess, "change_nation_success") X(changeAvatarSuccess, "change_avatar_success")         \
    X(opponentDisconected, "opponent_disconected") X(disconnectedRelogin, "disconnected_relogin")           \
    X(loginTokenInvalid, "login_token_invalid") X(getOne, "treasure_box_buy_one")                           \
    X(getTen, "treasure_box_buy_ten") X(freeOpen, "free_open")                                              \
    X(configVersionChanged, "config_version_change") X(hour, "time_h") X(minute, "time_m")                  \
    X(second, "time_s") X(day, "time_d") X(newVersionTitle, "new_version_title")                            \
    X(openBoxOne, "open_box_one") X(openBoxTen, "open_box_ten") X(noRecommandTip, "no_recommand_tip")       \
    X(ladderGain, "Equipment_Text_LadderGets") X(bindAccountSuccess, "bind_account_success")                \
    X(bindAccountFailed, "bind_account_failed") X(connectionFailed, "connection_failed")                    \
    X(connectionLost, "connection_lost") X(connectionDisconnectLose, "connection_disconnect_lose")          \
    X(playerMatchGiveup, "player_match_giveup")
#define GAME_TEXT(name, term) inline const std::string& name() { return Get(term); }
GAME_TEXTS(GAME_TEXT)
#undef GAME_TEXT

// ---- terms, for whoever wants no text but the term, such as an engine::Text that follows the language
inline constexpr const char* LEAVE = "leave";
inline constexpr const char* COIN = "coin";
inline constexpr const char* CASH = "cash";
inline constexpr const char* CURRENT_REWARDS = "current_rewards";
inline constexpr const char* REWARD_TAKEN = "reward_taken";
inline constexpr const char* UPGRADE = "upgrade";
inline constexpr const char* LEVEL_UP = "level_up";
inline constexpr const char* FB_NEW_LOGIN = "login_facebook";
inline constexpr const char* WECHAT_SHARE = "wechat_share";
inline constexpr const char* CHEST_POPUP_BALL = "chest_popup_ball";
inline constexpr const char* CHEST_POPUP_PIN = "chest_popup_pin";
inline constexpr const char* Hallow_box_2020_x10_des = "hallow_box_2020_x10_des";
// clang-format on

}
