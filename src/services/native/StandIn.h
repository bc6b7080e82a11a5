#pragma once
#include <functional>
#include <map>
#include <vector>

#include "engine/Fields.h"
#include "engine/Singleton.h"
#include "services/native/ArchiveFile.h"
#include "services/native/NativeSide.h"

namespace Korvo {
enum class EPaid { Yes, No, Cancelled };

// The native side where there is no phone. What a person, a clock or a shop would decide there is decided by whoever
// sets these members: the desktop's program, or a test. As they are, there are no ads and no store.
class StandIn final : public Singleton<StandIn>, public NativeSide {
 public:
  // An ad at that place of the game. It answers whether it was watched to its end: at once, later, or never.
  using Ad = std::function<void(const std::string& node, std::function<void(bool isWatched)> answer)>;
  Ad showVideo, showInterstitial;
  std::function<void(int product, std::function<void(EPaid)> answer)> sell;
  std::function<void(int code, const std::string& msg)> openPage;  // CODE_TERMS, CODE_SUPPORT ...
  std::function<void(const std::string& link)> openLink;           // outside the game
  std::function<void(const std::string& text)> toast;              // some words that go away by themselves
  std::function<void(int code, const std::string& msg)> heard;     // every command, before it is done
  std::map<int, std::string> answers;                              // to commands, in place of its own
  struct Notice {
    int id = 0;
    std::string title, content;
    std::int64_t dueAt = 0, interval = 0;  // seconds of the device's clock
    FIELDS(id, title, content, dueAt, interval)
  };
  std::function<void(const Notice& notice)> notify;  // when its time has come
  void Open(const Notice& notice);                   // he touched it
  bool mayNotify = true;                             // if not, he agrees once he is asked
  std::function<std::int64_t()> clock;               // the device's own
  std::string userId, language;                      // "pt-BR"
  std::string platform = "android_max", package = "hearthwall";
  ArchiveFile archive;

  // The store keeps them in his account. Without network it hears of none.
  struct Achievement {
    std::string id;
    int steps = 0;
    bool isReached = false;
    FIELDS(id, steps, isReached)
  };
  bool isSignedIn = true;
  std::function<int(const std::string& id)> stepsOf;      // that one takes, as it is written at the store
  std::function<void(const std::string& id)> hasReached;  // the phone tells him
  static std::vector<Achievement> Achievements();

  bool isDebug = false;
  bool isStoreSilent = false;  // it takes the money, and tells of it only when it is asked at the next start
  std::map<std::string, std::string> onlineConfig;  // what the studio changes from afar

  std::string Invoke(int code, const std::string& msg, const std::string& msg2) override;
  void OnFrame() override;

  // Says something to the game, in the next frame.
  void Tell(int code, std::string payload = {});

 private:
  void Show(int code, const Ad& ad, const std::string& node);
  void Sell(int product);
  void TellOfPaid();
  void Schedule(const std::string& notice);
  void Notify();
  bool Advance(const std::string& id, int steps);

  std::vector<std::pair<int, std::string>> _answers;
  std::string _archiveStatus = "0";
  std::string _openedBy;  // the number of a notification
  int _frames = 0;
  std::int64_t _lookedAt = 0;  // for notices that are due
};
}  // namespace Korvo
