#pragma once
#include <glm/vec2.hpp>
#include <optional>
#include <string_view>

#include "config/Enums.h"
#include "engine/Colour.h"

class Object;

// What the rules let be seen and heard. Nothing here changes a battle.

inline constexpr Colour EVENING = Colour::Hex(0xFFDAB4);  // what the last light of the day leaves of ground and roads

// The order in which what changes its place on the board is drawn, from the back.
namespace BoardOrder {
enum : std::int16_t {
  ROAD = -98,
  HOME = -12,
  RESTING_HERO = -11,
  TOWER = -10,
  SELECTED = -8,
  FIGHTER = 0,
  ON_BAR = 2,
  STORED = 4,
  HELD = 5,  // in the player's hand
};
}

// How an effect plays on the board.
struct WorldEffect {
  float duration = 1;
  bool isRepeat = false;  // one that runs already starts anew instead of a second one, at most every `interval` seconds
  int order = 0;
  float interval = .5f;
  float scale = 1;
  bool unscaled = false;
  float rotation = 0;
};
Object* PlayWorldEffect(std::string_view name, glm::vec2 pos, const WorldEffect& how = {});  // nullptr if none plays
// Of the flashes that show hits: while a boss is there they lie behind everybody, or nobody would see his face.
int BlowOrder();
void PlayAudio(int id);
inline void PlayAudio(EAudio audio) { PlayAudio(static_cast<int>(audio)); }
void PlaySound(std::string_view name, float interval = 0);  // one without a row
std::optional<int> PlayLoop(int id);                        // goes on until StopLoop gets the answer
inline std::optional<int> PlayLoop(EAudio audio) { return PlayLoop(static_cast<int>(audio)); }
void StopLoop(std::optional<int>& loop);
void Vibrate();  // if the player likes it
