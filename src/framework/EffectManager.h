#pragma once
#include <set>

#include "engine/Singleton.h"
#include "engine/Tween.h"

enum class EWindowLayer;

struct EffectPlay {
  float duration = 1;        // seconds until it is over
  bool unscaleTime = false;  // goes on while the game stands still
  bool isRepeat = false;     // at most one of that name: the one that plays comes here and starts anew ...
  float interval = .5f;      // ... unless it began less than that ago
  int order = 0;             // 0: that of the template
  float scale = 1, rotation = 0;
  bool dontDestroy = false;  // stays until somebody gives it back
};

// How one flies from place to place.
struct EffectFlight {
  float duration = 1, delay = 0;  // seconds on the way, and before it leaves
  bool isRand = false;            // along a curve, another one each time
  bool isAside = false;           // along one that begins to the side
  int order = 0;                  // on the board; 0: that of the template
  EEase ease = EEase::OutQuad;
  bool unscaleTime = false;
  float stay = 0;            // seconds at its end, before it is over
  Ref<Object> counter = {};  // swells for a moment when something arrives
};

// Plays effects: templates that are shown for a moment. Place, size and turn of their outermost object
// are those of the one who plays it.
//
// All answer nullptr if nothing is played. Keep the effect as Ref<Object>: it is absent when it is over.
class EffectManager final : public MonoSingleton<EffectManager> {
 public:
  // At a place inside an object.
  static Object* PlayEffect(std::string_view name, Object* root, glm::vec2 localPos, const EffectPlay& play = {});
  // On the board; nothing while more than 50 effects play.
  static Object* PlayWorldEffect(std::string_view name, Object* root, glm::vec2 worldPos, const EffectPlay& play = {});
  // In front of the windows of a layer, at the world position of something in the interface.
  static Object* PlayEffect(std::string_view name, EWindowLayer layer, glm::vec2 worldPos, const EffectPlay& play = {});

  // The same, at a place of the layer's own rectangle.
  static Object* PlayLayerEffect(std::string_view name, glm::vec2 pos, float duration, EWindowLayer layer,
                                 bool unscaleTime = false);

  // An effect of moving parts: one clip of it, or what its template plays if it has none of that name. With isRepeat
  // one that plays comes here, and nothing begins without one.
  static Object* PlaySkeleton(std::string_view name, std::string_view anim, Object* root, glm::vec2 localPos,
                              const EffectPlay& play = {}, bool isFlip = false, bool loop = false);
  static Object* PlaySkeleton(std::string_view name, std::string_view anim, glm::vec2 pos, float duration,
                              EWindowLayer layer);
  static void SetSkeleton(Object* obj, std::string_view anim, bool isFlip, bool unscaleTime, bool isLoop);
  static void RestartParticle(Object* obj, bool unscaleTime);
  static void RestartSkeleton(Object* obj, bool unscaleTime);  // what went on for ever does so again

  // From there to there: on the board, or in front of the windows of a layer.
  static Object* PlaySceneFlyEffect(std::string_view name, Object* root, glm::vec2 from, glm::vec2 to,
                                    const EffectFlight& flight = {});
  static Object* PlayFlyEffect(std::string_view name, EWindowLayer layer, glm::vec2 from, glm::vec2 to,
                               const EffectFlight& flight = {});

  // "+250" rises from there.
  static Object* PlayFloatNumber(std::string_view num, std::string_view icon, EWindowLayer layer, glm::vec2 worldPos,
                                 const EffectPlay& play = {.unscaleTime = true});

  static void ClearUsing();  // all that plays is over

  // One that stays until it is given back: before what it hangs on goes back into a pool itself.
  static Object* GetEffect(std::string_view name, Object* root);
  static void FreeEffect(Object* effect);

  void OnLateFrame() override;

 private:
  static constexpr std::size_t MOST_IN_WORLD = 50;
  static constexpr double IDLE_TIME = 180, SWEEP = 10;  // seconds of game time
  struct EffectUseItem {
    Ref<Object> effect;
    double startTime, endTime;
    bool unscaleTime, dontDestroy;
  };
  Object* Play(std::string_view name, Object* root, const EffectPlay& play, const std::function<void(Object*)>& place);
  static Object* Fly(Object* effect, glm::vec2 to, const EffectFlight& flight);

  std::vector<EffectUseItem> _listUse;
  std::set<const Object*> _unscaled;  // played so the last time, whatever their templates say
  double _nextSweep = 0;
};
