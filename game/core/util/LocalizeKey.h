// The terms that the code names. A text is looked up each time, so that it follows the language.
#pragma once
#include "engine/base/Localization.h"
#include "engine/base/Text.h"

namespace game::LocalizeKey {

inline const std::string& Get(const std::string& term) { return engine::Localization::Get(term); }
// Get's text with its placeholders filled; see engine::Format.
template <class... A> std::string Format(const std::string& term, const A&... arguments) {
    return engine::Format(Get(term), arguments...);
}

// ---- texts: coinNotEnough() gives the text of "coin_not_enough"
// clang-format off
#define GAME_TEXTS(X)                                                                                        \
    X(sendFrequently, "send_too_often") X(superWheel, "super_wheel") X(novicePack, "novice_pack")            \
    X(levelupEquipInfo, "equip_levelup_title") X(lookEquipInfo, "view")                                      \
    X(toturialStraight, "toturial_straight") X(toturialCircle, "toturial_circle")                            \
    X(errorVersion, "match_erro_popup") X(levelNum, "level_num") X(roundNum, "round_num")                    \
    X(scoreGoal, "goal_score") X(lackMaterial, "lack_of_material") X(alreadyFriend, "already_friend")        \
    X(friendRequestSended, "friend_request_sended") X(repeatRequestSended, "repeat_request_sended")          \
    X(roundIndex, "round_index") X(yourTurn, "your_turn") X(opponentTurn, "opponent_turn")                   \
    X(getReward, "get_reward") X(delete_, "delete") X(friendOffline, "friend_offline")                       \
    X(loginFailed, "login_failed") X(ok, "ok") X(yes, "yes") X(no, "no")                                     \
    X(networkErrorTrylater, "networkerror_try_later") X(networkErrorRelogin, "networkerror_relogin")         \
    X(relogin, "relogin") X(locked, "locked") X(unlocked, "unlocked")                                        \
    X(uploadResultFailedRetry, "upload_result_failed_retry") X(retry, "retry") X(pinWeight, "pin_weight")    \
    X(durationInfinite, "duration_infinite") X(pinNotAcquire, "pin_not_acquire")                             \
    X(selectBallToFuse, "select_ball_fuse") X(invalidEmail, "invalid_format")                                \
    X(emptyFeedback, "empty_feedback") X(feedbackSended, "feedback_sended") X(friendNum, "friend_num")       \
    X(invalidInput, "invalid_input") X(invalidPlayerInput, "search_player_input_placeholder")                \
    X(playerDontExist, "player_dont_exist") X(friendDeleted, "friend_deleted")                               \
    X(unfriendTip, "unfriend_tip") X(More3Times, "challenge_3_more") X(entryFee, "entryFee")                 \
    X(back, "back") X(searching, "searching") X(nextLevel, "next_level")                                     \
    X(levelDoubleReward, "level_double_reward") X(retryLastRound, "retry_last_round")                        \
    X(perfect, "perfect") X(good, "good") X(maxProgress, "max") X(maxLevel, "max_level")                     \
    X(coinNotEnough, "coin_not_enough") X(cashNotEnough, "cash_not_enough") X(emptyMailList, "empty_mail")   \
    X(rewardNotTaken, "reward_not_taken") X(watchVideoFailed, "watch_video_failed")                          \
    X(videoNotReady, "ad_is_not_already") X(activityEndIn, "activity_end_in")                                \
    X(tourProgressResotred, "tour_progress_restored") X(maxTip, "max_tip")                                   \
    X(remainPoints, "upgrade_left_att_point") X(friendStartChallenge, "friend_start_challenge")              \
    X(equipMax, "equip_max") X(extendDurationSuccess, "extend_success")                                      \
    X(finishToturialTip, "complete_toturial_tip") X(routeInvalideTip, "route_invalide_tip")                  \
    X(again, "again") X(noNeed, "no_need") X(mailNoReward, "mail_no_reward") X(gotoStore, "goto_store")      \
    X(quitGameTip, "quit_game_tip") X(requestTimeout, "request_timeout")                                     \
    X(facebookLoginFailed, "facebook_login_failed") X(facebookLoginSuccess, "facebook_login_success")        \
    X(higherEquipFuse, "higher_equip_fuse") X(changeNationSuccess, "change_nation_success")                  \
    X(changeAvatarSuccess, "change_avatar_success") X(opponentDisconected, "opponent_disconected")           \
    X(challengeExpired, "challenge_expired") X(featureLocked, "featureLocked")                               \
    X(waitChallengeResponse, "wait_challenge_response") X(equipLevelNotMax, "equip_level_not_max")           \
    X(matchFailed, "match_failed") X(disconnectedRelogin, "disconnected_relogin")                            \
    X(challengeStartSoon, "challenge_start_soon") X(matchOver, "match_end")                                  \
    X(loginTokenInvalid, "login_token_invalid") X(getOne, "treasure_box_buy_one")                            \
    X(getTen, "treasure_box_buy_ten") X(freeOpen, "free_open") X(orderVerifyFailed, "order_verify_failed")   \
    X(orderProcessing, "subscription_processing") X(repeatOrder, "subscription_repeat")                      \
    X(licenseRefuseTip, "license_refuse_tip") X(quit, "quit") X(releaseResource, "release_resource")         \
    X(downloadConfig, "download_config") X(loadResource, "load_resource")                                    \
    X(getServerConfig, "get_server_config") X(configVersionChanged, "config_version_change")                 \
    X(freeCardCountOver, "card_count_over") X(hour, "time_h") X(minute, "time_m") X(second, "time_s")        \
    X(day, "time_d") X(newVersionTitle, "new_version_title") X(newVersionContent, "new_version_content")     \
    X(update, "update") X(sevenDayNum, "seven_days_num") X(openBoxOne, "open_box_one")                       \
    X(openBoxTen, "open_box_ten") X(guideEquipTip1, "guide_equip_tip_1")                                     \
    X(guideEquipPinTip1, "tutorial_pin_1") X(noRecommandTip, "no_recommand_tip")                             \
    X(matchTimeout, "match_timeout") X(leaveBattle, "leave_battle")                                          \
    X(downloadConfigFailed, "download_failed") X(ignore, "ignore") X(upgradeIos13, "upgrade_ios_13")         \
    X(wechatLoginFail, "wechat_login_failed") X(owned, "owned") X(ladderGain, "Equipment_Text_LadderGets")   \
    X(bindAccountSuccess, "bind_account_success") X(bindAccountFailed, "bind_account_failed")                \
    X(loginSuccess, "login_success") X(connectionFailed, "connection_failed")                                \
    X(connectionLost, "connection_lost") X(connectionDisconnectLose, "connection_disconnect_lose")           \
    X(playerMatchGiveup, "player_match_giveup") X(serverInnerError, "server_error")                          \
    X(BuyCountLimited, "purchase_exhausted") X(PlayCountLimited, "challenges_exhausted")
#define GAME_TEXT(name, term) inline const std::string& name() { return Get(term); }
GAME_TEXTS(GAME_TEXT)
#undef GAME_TEXT

// ---- terms, for texts that translate themselves
inline constexpr const char* freeChallenge = "free_challenge";
inline constexpr const char* Challenge = "challenge";
inline constexpr const char* start = "start";
inline constexpr const char* continueChallenge = "continue_challenge";
inline constexpr const char* drunkRule = "rule_drunk";
inline constexpr const char* dominoRule = "rule_domino";
inline constexpr const char* strikeMasterRule = "rule_strikeMaster";
inline constexpr const char* achieveDoing = "achievement_doing";
inline constexpr const char* freeEnter = "free_enter";
inline constexpr const char* watchAdEnter = "watch_ad_enter";
inline constexpr const char* activityNoChance = "activity_no_chance";

inline constexpr const char* FONT_OUTLINE_BLACK = "FontMaterial/font_outline_black";
inline constexpr const char* FONT_NORMAL = "FontMaterial/font";
inline constexpr const char* FONT_NO_OUTLINE = "FontMaterial/font_material";
inline constexpr const char* LEAVE = "leave";
inline constexpr const char* AGAIN = "play_again";
inline constexpr const char* Rematch = "rematch";
inline constexpr const char* LETS_FIGHT_AGAIN = "player_wants_match_again";
inline constexpr const char* I_AM_LEAVING = "sorry_im_busy";
inline constexpr const char* LEVEL_DOUBLE_REWARD = "level_double_reward";
inline constexpr const char* NEXT_LEVEL = "next_level";
inline constexpr const char* RETRY = "retry";
inline constexpr const char* RETRY_LAST_ROUND = "retry_last_round";
inline constexpr const char* SHOP_BUY_MATERIAL_BUTTON = "shop_buy_material_button";
inline constexpr const char* COIN = "coin";
inline constexpr const char* CASH = "cash";
inline constexpr const char* MAX = "max";
inline constexpr const char* MAX_LEVEL = "max_level";
inline constexpr const char* RANK_TIP_1 = "rank_info_tip";
inline constexpr const char* RANK_TIP_2 = "rank_info_tip2";
inline constexpr const char* RANK_TIP_3 = "rank_info_tip3";
inline constexpr const char* SUPER_WHEEL = "super_wheel";
inline constexpr const char* FREE_WHEEL = "free_wheel";
inline constexpr const char* WHEEL_AD_SPIN = "wheel_ad_spin";
inline constexpr const char* FREE_SPIN = "free_spin";
inline constexpr const char* GET_REWARD = "get_reward";
inline constexpr const char* ACHIEVEMENT_DOING = "achievement_doing";
inline constexpr const char* ACTIVITY_TIP_DRUNK = "drunk_tip";
inline constexpr const char* ACTIVITY_TIP_DOMINO = "domino_tip";
inline constexpr const char* ACTIVITY_TIP_STRIKE = "strke_master_tip";
inline constexpr const char* CURRENT_REWARDS = "current_rewards";
inline constexpr const char* REWARD_TAKEN = "reward_taken";
inline constexpr const char* UPGRADE = "upgrade";
inline constexpr const char* LEVEL_UP = "level_up";
inline constexpr const char* LEVEL_UP_TITLE = "equip_levelup_title";
inline constexpr const char* EQUIP_MAX = "equip_max";
inline constexpr const char* FB_LOGIN = "login_fb";
inline constexpr const char* FB_NEW_LOGIN = "login_facebook";
inline constexpr const char* FB_LOGOUT = "logout_fb";
inline constexpr const char* WECHAT_LOGIN = "login_wechat";
inline constexpr const char* WECHAT_SHARE = "wechat_share";
inline constexpr const char* WECHAT_LOGOUT = "logout_wechat";
inline constexpr const char* SIGN_IN_APPLE = "sign_in_with_apple";
inline constexpr const char* SIGN_OUT_APPLE = "sign_out_apple";
inline constexpr const char* EQUIP_INJECT = "equip_inject";
inline constexpr const char* PREPARE_BEGIN_MATCH = "prepare_begin";
inline constexpr const char* CANCEL = "cancel";
inline constexpr const char* SCORE = "score";
inline constexpr const char* RESET_ATTR_LEVELUP_TIP = "attr_reset_title";
inline constexpr const char* RESET_ATTR_UPGRADE_TIP = "attr_reset_upgrade_title";
inline constexpr const char* CHEST_POPUP_BALL_PIN = "chest_popup_ball_pin";
inline constexpr const char* CHEST_POPUP_BALL = "chest_popup_ball";
inline constexpr const char* CHEST_POPUP_PIN = "chest_popup_pin";
inline constexpr const char* WEIGHT_BALL = "weight_ball";
inline constexpr const char* SPEED_BALL = "speed_ball";
inline constexpr const char* SIZE_BALL = "size_ball";
inline constexpr const char* TRAIL_BALL = "trail_ball";
inline constexpr const char* Subscription_Problem_Des = "subscription_problem_des";
inline constexpr const char* Hallow_box_2020_x10_des = "hallow_box_2020_x10_des";
inline constexpr const char* FRIEND_NUM_MAX = "friend_num_max";
inline constexpr const char* FRIEND_CANCEL_CHALLENGE = "friend_cancel_challenge";
inline constexpr const char* FRIEND_BUSY = "friend_busy";
inline constexpr const char* HOT_SELL = "hot_sell";
inline constexpr const char* RECOMMEND_SELL = "shop_recommend";
inline constexpr const char* TOUR_FREE_ENTER_TIME = "tour_free_enter_time";
inline constexpr const char* TAP_TO_TURN_CARD = "tap_to_turn_card";
inline constexpr const char* CONTINUE_TO_CHOOSE = "continue_to_choose";
inline constexpr const char* PREPARING = "preparing";
inline constexpr const char* MATCH_ERRO_POPUP = "match_erro_popup";
inline constexpr const char* BALL_INTRO_WEIGHT = "ball_intro_heavy";
inline constexpr const char* BALL_INTRO_SPEED = "ball_intro_fast";
inline constexpr const char* BALL_INTRO_SIZE = "ball_intro_big";
inline constexpr const char* BALL_INTRO_TRAIL = "ball_intro_accuracy";
inline constexpr const char* TOTAL_GET_REWARD = "tournament_grand_prix_5";
// clang-format on

}
