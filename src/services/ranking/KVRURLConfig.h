/*
 * Turns one list of actions and paths into an enum and a lookup from action to path. KVR_ACTIONS
 * is expanded twice, once for the names and once for the paths, so both keep the same order and
 * length. A new action therefore needs just one new entry in the list.
 */
#pragma once
#include <string_view>

// What the service can be asked for, and where below its root. The game only fetches rankings and sends scores.
#define KVR_ACTIONS(ACTION)                                 \
  ACTION(P_CREATE, "v2/a/p/create")                         \
  ACTION(P_JOIN, "v2/a/p/join")                             \
  ACTION(P_COMMIT, "v2/a/p/commit")                         \
  ACTION(P_FETCH, "v2/a/p/fetch")                           \
  ACTION(P_QUIT, "v2/a/p/quit")                             \
  ACTION(GENERATOR, "v2/a/generator")                       \
  ACTION(COMMIT_ACTIVITY_SCORE, "v2/a/commit")              \
  ACTION(FETCH_ACTIVITY_ROOM, "v2/a/fetchRoom")             \
  ACTION(FETCH_TOP_HISTORY, "v2/a/fetchTopHistory")         \
  ACTION(FETCH_TOPHISTORY, "v1/r/fetchTopHistory")          \
  ACTION(JOIN_ACTIVITY, "v2/a/join")                        \
  ACTION(FETCH_ACTIVITY, "v2/a/fetch")                      \
  ACTION(FETCH_RANKING, "v1/r/fetch")                       \
  ACTION(FETCH_RANKING_USER, "v1/r/rank")                   \
  ACTION(COMMIT_RANKING_SCORE, "v1/r/commit")               \
  ACTION(REMOVE_RANKING_USER, "v1/r/remove")                \
  ACTION(DAILY_LUCKY, "v2/a/daily/lucky")                   \
  ACTION(REMOVE_RANKZONE_USER, "v1/r/zone/remove")          \
  ACTION(ZONE_FETCH, "v1/r/zone/fetch")                     \
  ACTION(ZONE_COMIIT, "v1/r/zone/commit")                   \
  ACTION(FIRST_SCOTE_COMMIT, "v1/r/zone/firstScore/commit") \
  ACTION(FIRST_SCOTE_FETCH, "v1/r/zone/firstScore/fetch")   \
  ACTION(USET_ZONET_RANK, "v1/r/zone/rank")

namespace Korvo::KVRURLConfig {
#define NAME(name, path) name,
enum class TAction { KVR_ACTIONS(NAME) };
#undef NAME

// Callers needn't name the namespace: the type of the argument leads the compiler here.
constexpr std::string_view MemberStr(TAction action) {
#define PATH(name, path) path,
  // The array is local, but the views point to string literals, which live as long as the program,
  // so a returned path stays valid.
  constexpr std::string_view PATHS[] = {KVR_ACTIONS(PATH)};
#undef PATH
  // The enumerators count from 0 without gaps, so the value is the index: FETCH_RANKING is 12 and
  // finds "v1/r/fetch". A number cast to TAction from outside the list would read past the array.
  return PATHS[static_cast<int>(action)];
}
}  // namespace Korvo::KVRURLConfig
