/*
 * Shows whether the phone may notify the player, in which language, and what is set to come. The
 * records live in the profile; KVUIPushRecord keeps a copy of one and changes it by sending it
 * again through KVOPushMgr, then reads the profile anew. KVUIPush asks the phone for permission on
 * each enabling and shows the records when the answer is yes. Choosing a language stores it and
 * sends what is set once more, with its times kept.
 */
#include "engine/Button.h"
#include "engine/InputField.h"
#include "engine/ShowRows.h"
#include "engine/Toggle.h"
#include "services/actions/KVOFirebaseMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/panel/KVHinit.h"
#include "services/panel/KVUIGm.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
// As KVDUserData::AddPush writes it: when it comes first, and every how many seconds again.
struct Times {
  // "1000&3600" first comes at 1000 and then every 3600 seconds; "1000" alone has the interval 0
  // and comes once.
  explicit Times(const KVSKeySValueModel& record) {
    const auto parts = KVUtil::GetStringBySplit(record.value, '&', 2);
    first = KVUtil::ParseLong(parts.front());
    interval = parts.size() > 1 ? KVUtil::ParseLong(parts.back()) : 0;
  }
  std::int64_t SecondsUntil() const {
    // A time that has passed gives 0, not a negative wait.
    return std::max<std::int64_t>(0, first - KVUTime::Instance().GetLocalTimestamp());
  }
  // One that repeats is not over, however long ago it first came.
  bool IsOver() const { return first < KVUTime::Instance().GetLocalTimestamp() && interval < 1; }
  std::int64_t first = 0, interval = 0;
};

// "59s", "1h 0m 0s", "1d 1h 1m"
std::string GetSimpleTime(std::int64_t seconds) {
  constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
  // 3600 gives "1h 0m 0s". From a day on the seconds are dropped, so 90061 gives "1d 1h 1m".
  if (seconds < MINUTE) return fmt::format("{}s", seconds);
  std::string text;
  if (seconds >= DAY) text += fmt::format("{}d ", seconds / DAY);
  if (seconds >= HOUR) text += fmt::format("{}h ", seconds % DAY / HOUR);
  text += fmt::format("{}m", seconds % HOUR / MINUTE);
  if (seconds < DAY) text += fmt::format(" {}s", seconds % MINUTE);
  return text;
}
// What the system allows; a tester hears of it.
int Allowed(int seconds, int least) {
  // With a least of 61, a wish for 30 becomes 61 and the toast says "1m 1s".
  if (seconds < least) KVHinit::ShowUI(fmt::format("the system allows no less than {}", GetSimpleTime(least)));
  return std::max(seconds, least);
}
std::string GetFormattedTime(std::int64_t time) { return KVUTime::ToText(KVUTime::Instance().GetUtc2Local(time)); }
}  // namespace

// A notification that is set. Whoever writes into it says a number of seconds.
class KVUIPushRecord final : public Component {
 public:
  void OnCreated() override {
    // The boxes show a date or "every 1h 0m 0s" but take seconds, so selecting one empties it.
    // Left empty, it gets its old text back from ShowSoon.
    for (InputField* field : {start.target, interval.target})
      field->selected.Add(life, [field] { field->SetText("", false); });
  }
  void Show(const KVSKeySValueModel& record) {
    _record = record;
    const Times times(record);
    // May be null for a key that the strategy does not know; the row then goes by the key alone.
    const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByID(record.key);
    object->SetName(push ? push->NODE : record.key);
    const bool isByHand = push && push->AUTO != KVOPushMgr::ON;
    name->SetText(fmt::format("{} {}{}", record.key, push ? push->NODE : "", isByHand ? ", sent by the game" : ""));
    start->SetText(GetFormattedTime(times.first), false);
    // What comes once has no interval to show or to edit.
    interval->object->SetActive(times.interval >= 1);
    interval->SetText("every " + GetSimpleTime(times.interval), false);
  }
  void OnStart(const std::string& written) {
    // Counts from now and keeps the interval. On 0 nothing is sent, yet the row is still shown
    // again, which puts the formatted time back.
    if (const int seconds = Read(written))
      KVOPushMgr::Instance()._sendID(_record.key, Allowed(seconds, KorvoSDK::UTIsIOS() ? 61 : 1),
                                     Times(_record).interval);
    Start(active, ShowSoon());
  }
  void OnInterval(const std::string& written) {
    // Changes the interval and keeps the time left until the first one, which is 0 if that has
    // passed.
    if (const int seconds = Read(written))
      KVOPushMgr::Instance()._sendID(_record.key, Times(_record).SecondsUntil(),
                                     Allowed(seconds, KorvoSDK::UTIsIOS() ? 100 : 900));
    Start(active, ShowSoon());
  }
  Bound<Text> name;
  Bound<InputField> start, interval;
  FIELDS_OF(Component, name, start, interval)
  ACTIONS(&KVUIPushRecord::OnStart, &KVUIPushRecord::OnInterval)

 private:
  // 0 if it is no number of seconds; left empty, nothing was meant.
  static int Read(const std::string& written) {
    // "-5" is a number but less than 1: it brings the toast and gives 0, which the callers take as
    // nothing to send.
    int seconds = 0;
    if (!written.empty() && (!ParseInt(written, seconds) || seconds < 1))
      KVHinit::ShowUI(fmt::format("\"{}\" is no number of seconds", written));
    return std::max(0, seconds);
  }
  // The device is asked first whether it may.
  Task<> ShowSoon() {
    co_await UnscaledSeconds(.1);
    // Looks the record up by its key, since sending may have replaced it. If it isn't there, the
    // copy from before stays.
    for (const KVSKeySValueModel& record : KVDUserData::GetInstance().m_List_Push)
      if (record.key == _record.key) _record = record;
    // Show writes to _record, so it gets a copy and not a reference to what it overwrites.
    Show(KVSKeySValueModel(_record));
  }
  KVSKeySValueModel _record;
};

// What the phone may tell the player, in which language and when.
class KVUIPush final : public Component {
 public:
  void OnCreated() override { battery->SetActive(!KorvoSDK::UTIsIOS()); }
  void OnEnabled() override {
    const std::string node = KorvoSDK::PushClickNode();
    opened->SetText(node.empty() ? "None has opened the game" : "The game was opened by " + node);
    RefreshLanguage();
    Start(active, ShowAddress());
    CheckPermission();
  }

  void OnClickAsk() {
    KorvoSDK::KestroLoading(true);
    KorvoSDK::PushRequestPermission([self = Ref(this)](const std::string& said) {
      // Stands before the test of self, so that the loading sign goes even if the page is gone
      // when the player answers.
      KorvoSDK::KestroLoading(false);
      KVHinit::ShowUI(said == TRUE_TEXT ? "he agrees" : "he declines");
      if (self) self->CheckPermission();
    });
  }
  void OnClickSettings() {
    KVLog::Log_Push("the tester opens the settings of notifications");
    KorvoSDK::PushGotoNotification();
  }
  void OnClickBattery() {
    KVLog::Log_Push("the tester opens the settings of the battery");
    KorvoSDK::PushGotoBatieryOp();
  }
  void OnClickLog() {
    const std::vector<std::string> tags = {"Push", "native_push"};
    KVUIGm::OpenErrorSV(KVUText::Instance().GetText(tags), tags);
  }
  void OnClickReset() { Speak(""); }
  void OnClickCopy() {
    const std::string token = KVOFirebaseMgr::Instance().GetFCM();
    if (token.empty()) return KVHinit::ShowUI("there is no address yet");
    KorvoSDK::UTCopyToClip(token);
    KVHinit::ShowUI("the address is in the clipboard");
  }

  Bound<Text> permission, opened, language, address;
  Bound<Object> battery, nothing;
  Bound<Toggle> codeTemp;
  Bound<KVUIPushRecord> recordTemp;
  FIELDS_OF(Component, permission, opened, language, address, battery, nothing, codeTemp, recordTemp)
  ACTIONS(&KVUIPush::OnClickAsk, &KVUIPush::OnClickSettings, &KVUIPush::OnClickBattery, &KVUIPush::OnClickLog,
          &KVUIPush::OnClickReset, &KVUIPush::OnClickCopy)

 private:
  void CheckPermission() {
    permission->SetText("Asks the phone ...");
    // No records are shown until the phone has answered, which may be after this page is gone,
    // hence the Ref.
    ShowRecords(false);
    KorvoSDK::PushCheckNotific([self = Ref(this)](bool isAllowed) {
      if (!self) return;
      self->permission->SetText(isAllowed ? "Yes, he allows it" : "No, he does not allow it");
      self->ShowRecords(isAllowed);
    });
  }
  void ShowRecords(bool isAllowed) {
    auto& all = KVDUserData::GetInstance().m_List_Push;
    // Removes them from the profile itself, not just from the view, and only when notifications
    // are allowed.
    if (isAllowed) std::erase_if(all, [](const KVSKeySValueModel& record) { return Times(record).IsOver(); });
    ShowRows(recordTemp, isAllowed ? all : std::vector<KVSKeySValueModel>());
    nothing->SetActive(!isAllowed || all.empty());
  }

  void RefreshLanguage() {
    const std::string now = KVOPushMgr::Instance().GetLanguage();
    language->SetText(fmt::format("The device speaks {}, the game \"{}\"", KorvoSDK::UTGetLanguage(), now));
    const auto& all = KVOPSPushModel::LANGUAGES;
    const auto* read = std::find_if(std::begin(all), std::end(all), [&](const auto& one) { return one.first == now; });
    // A language that isn't in the list marks the first entry.
    if (read == std::end(all)) read = all;  // English
    ShowRows(codeTemp, all, [this, read](Toggle& row, const auto& spoken) {
      const std::string code(spoken.first);
      row.object->SetName(code);
      row.object->GetBelow<Text>()->SetText(code);
      // The listener is off while the mark is set and comes back after it. Otherwise marking the
      // current language could call Speak, which refreshes the rows again.
      row.changed.Clear();
      // Compares addresses, which works as long as the rows are given the entries of LANGUAGES
      // themselves and not copies.
      row.SetOn(read == &spoken, false);
      row.changed.Set(life, [this, code](bool isOn) {
        if (isOn) Speak(code);
      });
    });
  }
  // All that is set comes in that language.
  void Speak(const std::string& code) {
    KVLog::Log_Push("the tester chooses the language ", code.empty() ? "of the device" : code);
    KVDUserData& my = KVDUserData::GetInstance();
    my.m_Push_Language = code;
    // Goes through a copy, because sending may change m_List_Push under the loop. A record due at
    // 1000 is sent at 400 with 600 seconds to go, so it still comes at 1000.
    for (const KVSKeySValueModel& record : std::vector(my.m_List_Push))
      KVOPushMgr::Instance()._sendID(record.key, Times(record).SecondsUntil(), Times(record).interval);
    RefreshLanguage();
    KVHinit::ShowUI(code.empty() ? "in the language of the device" : "in this language from now on: " + code);
  }

  Task<> ShowAddress() {
    // Asks once a second until there is an address, then ends; the next enabling starts it again.
    for (;;) {
      const std::string token = KVOFirebaseMgr::Instance().GetFCM();
      address->SetText(token.empty() ? "It has no address yet" : token);
      if (!token.empty()) co_return;
      co_await UnscaledSeconds(1);
    }
  }
};
}  // namespace Korvo

using Korvo::KVUIPush;
using Korvo::KVUIPushRecord;
EXPORT_CLASS(KVUIPushRecord)
EXPORT_CLASS(KVUIPush)
