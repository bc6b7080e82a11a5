#pragma once
#include <deque>

#include "engine/Fields.h"
#include "engine/Singleton.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "services/base/Table.h"

namespace Korvo {
// What analytics hears; docs/events.md lists every event with what it tells. Each gets what is common to all out of the
// player's profile, unless it says something else under that name itself. They leave one at a time, at most one in
// 0.15 seconds, and all at once when the game goes to the background.
class KVDEvent final : public Singleton<KVDEvent> {
 public:
  void Init();
  void UpdateFrame();  // once a frame: how smoothly a level runs

  // ---- levels. `extras` are added, and hold in place of the event's own value of that name.
  void onLvStart(int lv, const std::string& topic, const std::string& mode, const Table& extras = {});
  void onRestart(int lv, const std::string& topic, const std::string& mode, const Table& extras = {});  // tells nothing
  void onLvRevive(const Table& extras = {});
  void onLvFailed(const Table& extras = {});
  void onLvComplete(const Table& extras = {});
  void onLvQuit(const Table& extras = {});

  // ---- what the strategy shows, and what comes of it
  struct OpsEvent {
    std::string id, style, node, nodeParams;
  };
  void onOpsShow(const OpsEvent& item, const Table& extras = {}) { PostOps("ops_show", item, extras); }
  void onOpsClick(const OpsEvent& item, const Table& extras = {}) { PostOps("ops_click", item, extras); }
  void onOpsSuccess(const OpsEvent& item, const Table& extras = {}) { PostOps("ops_success", item, extras); }

  // ---- ads, the store, the rest
  void onAdShow(const std::string& type, const std::string& platform) { PostAd("ad_show", type, platform); }
  void onAdClose(const std::string& type, const std::string& platform) { PostAd("ad_close", type, platform); }
  void onAdReward(const std::string& type, const std::string& platform) { PostAd("ad_reward", type, platform); }
  struct Revenue {
    std::string type;
    double amount = 0;
    std::string ltvType, unit, country, version;  // the last three may be unknown
  };
  void onEventLTV(const Revenue& revenue);
  void onStoreShow(const std::string& node);
  void onStoreClick(const std::string& product, const std::string& node = {});
  void onStoreSuccess(const std::string& product = {});  // or the one that was clicked last
  void onEventOn(const Table& extras);                   // "event_on" and "event_value" say what it is
  void on100Race(const std::string& id, const std::string& what, std::int64_t startTime);
  void resResport();  // how much of each resource is left, one a frame
  int GetResLastCount(std::string_view resource) const;

  // ---- counts of the running task period
  void task_period_video_times();
  void task_period_ngs_times();

  // ---- the queue
  enum EnumEvent { USEREVENT, GAEVENT, ADJUST, ADJUST_PARAMS, FIREBASE };
  void Enqueue(EnumEvent kind, std::string token, Table event = {});
  void SendAllEvent();  // and whatever follows from them

  Table common;  // what others want to have in every event, such as the version of the strategy
  // Who looks at each event after it was posted, such as the rules of the strategy: one look in 0.02 seconds.
  std::vector<std::function<void(const Table& event)>> steps;
  std::function<void(const std::string& json)> firebase;  // where events of that kind go
  std::function<int()> highPurchase;                      // how likely he buys, by the studio's own reckoning

 private:
  struct Event {
    EnumEvent kind;
    std::string token;
    std::shared_ptr<const Table> table;
  };
  void PostEvent(const char* name, Table event, const Table& extras);
  void PostOps(const char* name, const OpsEvent& item, const Table& extras);
  void PostAd(const char* name, const std::string& type, const std::string& platform);
  void PostStore(const char* name);
  void PostUserPropertyChanges();
  void Enqueue(Event event);
  void Send(const Event& event) const;
  Task<> SendPaced();
  Task<> StepPaced();
  void TakeStep();
  Task<> ReportResources();
  Task<> ReportPrediction();

  void StopClock();  // of the level
  void StartClock();
  void BeginLevel(int lv, const std::string& topic, const std::string& mode, const Table& extras);
  Table OfLevel(bool withFrames);
  int GetLevelSeconds() const;
  std::string GetFrameStatsJson();
  bool IsMainLine() const;
  bool IsCounted() const;

  Life _life, _sending;
  std::deque<Event> _events;
  std::deque<std::pair<std::shared_ptr<const Table>, std::size_t>> _steps;  // and who of `steps` looks next
  bool _isSending = false, _isStepping = false;
  Table _toldProperties;
  std::vector<FieldRef> _common;  // of the profile

  struct Level {
    int lv = 0, revives = 0, attempt = 0, failureMark = -1;
    std::string topic, mode;
    Table texts;
    std::int64_t startedAt = 0, paused = 0;
  } _level;
  std::int64_t _stillSince = -1;
  bool _isAway = false;

  struct Frames {
    bool isOn = false;
    GameTime::Missed missed;
    int count = 0, samples = 0, slow = 0, inSecond = 0;  // pictures, and seconds of them
    float time = 0, second = 0;
    std::vector<int> lowest;
  } _frames;

  std::string _storeNode, _product;
  int _prediction = -1;
};
}  // namespace Korvo
