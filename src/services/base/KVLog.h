#pragma once
#include "services/base/KVUText.h"
#include "services/base/KVUtil.h"

namespace Korvo {
enum class Enum_Log {
  Tavrix,
  WeiXin,
  Douyin,
  TikTok,
  AutoCheckout,
  Adjust,
  DeepLink,
  Firebase,
  CloudStorage,
  AppleLogin,
  FBLogin,
  GoogleLogin,
  PGS,
  Antiaddiction,
  Account,
  Event,
  Strategy,
  Strategy_1,
  Strategy_2,
  AutoEvent,
  ABTest,
  DynamicLevel,
  Push,
  Time,
  Test,
  Ranking,
  Guild,
  Thread,
  Game,
  Ads,
  Warning,
  Error
};

// What the services say of themselves, by category. Only while the device wants it: otherwise no text is even made.
// Every line is kept in KVUText, for the testers' panel, but warnings and errors only go to the game's log.
class KVLog final : public Singleton<KVLog> {
 public:
  static constexpr int PLAIN = -1;  // 1 to 4 colour a line

  static bool IsDebug();                                   // the device's switch; without a device always on
  static void AskAgain() { Instance()._isDebug.clear(); }  // it was moved
  static bool IsLog(Enum_Log category);                    // whether it is printed, too

#define CATEGORY(name)                                                     \
  template <class... A>                                                    \
  static void Log_##name(const A&... parts) {                              \
    if (IsDebug()) Write(Enum_Log::name, PLAIN, KVUtil::Concat(parts...)); \
  }
  CATEGORY(Tavrix)
  CATEGORY(WeiXin)
  CATEGORY(Douyin)
  CATEGORY(TikTok)
  CATEGORY(Adjust)
  CATEGORY(DeepLink)
  CATEGORY(Firebase)
  CATEGORY(CloudStorage)
  CATEGORY(PGS)
  CATEGORY(Antiaddiction)
  CATEGORY(Event)
  CATEGORY(Strategy)
  CATEGORY(Strategy_1)
  CATEGORY(Strategy_2)
  CATEGORY(Push)
  CATEGORY(Time)
  CATEGORY(Ranking)
  CATEGORY(Game)
  CATEGORY(Ads)
  CATEGORY(Warning)
  CATEGORY(Error)
#undef CATEGORY

#define CATEGORY(name)                                                     \
  template <class... A>                                                    \
  static void Log_##name(int level, const A&... parts) {                   \
    if (IsDebug()) Write(Enum_Log::name, level, KVUtil::Concat(parts...)); \
  }
  CATEGORY(AutoCheckout)
  CATEGORY(AutoEvent)
  CATEGORY(ABTest)
  CATEGORY(DynamicLevel)
#undef CATEGORY
  template <class... A>
  static void Log_Strategy_Color(int level, const A&... parts) {
    if (IsDebug()) Write(Enum_Log::Strategy, level, KVUtil::Concat(parts...));
  }

  // Without a device a test or a designer chooses what is printed: these are quiet until then.
  std::vector<Enum_Log> quiet = {Enum_Log::Event,     Enum_Log::Strategy, Enum_Log::Strategy_1,   Enum_Log::Strategy_2,
                                 Enum_Log::AutoEvent, Enum_Log::ABTest,   Enum_Log::DynamicLevel, Enum_Log::Push,
                                 Enum_Log::Ranking,   Enum_Log::Guild};

  // While one of these lives, lines are told as part of what it names. Of several the first of ABTest, Push,
  // DynamicLevel and AutoEvent counts.
  class Context {
   public:
    explicit Context(Enum_Log shown, std::string prefix = {});
    ~Context();
    Context(const Context&) = delete;

   private:
    friend KVLog;
    const Enum_Log _shown;
    const std::string _prefix;
  };
  // The place of the game that is being decided about. Of several the outermost counts: a list of places.
  class Node {
   public:
    explicit Node(std::string name);
    ~Node();
    Node(const Node&) = delete;

   private:
    friend KVLog;
    const std::string _name;
  };

 private:
  static void Write(Enum_Log category, int level, const std::string& text);
  Enum_Log Shown(Enum_Log category) const;

  std::string _isDebug;  // as the device answered
  std::vector<const Context*> _contexts;
  std::vector<const Node*> _nodes;
};
}  // namespace Korvo
