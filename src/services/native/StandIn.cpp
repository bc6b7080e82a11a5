/*
 * Plays the device where there is no phone. Invoke answers commands at once, from the members that
 * the host program sets, from lists saved as JSON in GameStore, or from a table of fixed values.
 * What a phone would say later goes through Tell into a queue, and OnFrame passes that on to
 * Channel::PlatformCallBack. Sales, notifications and achievements are written back as they
 * change, so they outlast the run.
 */
#include "services/native/StandIn.h"

#include "engine/Device.h"
#include "engine/Download.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Store.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"

namespace Korvo {
namespace {
// What was paid and not yet fetched. The store of a phone keeps this on its side.
struct Sale {
  int product = 0;
  std::string receipt;
  FIELDS(product, receipt)
};
// What the game says with its commands: a notification, steps of an achievement, something to share.
struct Wanted {
  // All of it comes as text, numbers too; Schedule parses id, start and interval.
  std::string id, title, content, start, interval;
  FIELDS(id, title, content, start, interval)
};
struct Steps {
  std::string id, steps;
  FIELDS(id, steps)
};
struct Shared {
  std::string text, link;
  FIELDS(text, link)
};
constexpr const char *SALES = "StandIn.Sales", *RECEIPTS = "StandIn.Receipts", *NOTICES = "StandIn.Notices",
                     *ACHIEVEMENTS = "StandIn.Achievements";
constexpr const char* AD_VALUE = "0.018";  // dollars

template <class T>
std::vector<T> Read(const char* key) {
  // A key that was never written reads as "[]", and text that does not parse gives an empty list
  // as well, so callers need no case for failure.
  return FromJson<std::vector<T>>(GameStore().GetString(key, "[]")).value_or(std::vector<T>());
}
template <class T>
void Write(const char* key, const std::vector<T>& list) {
  GameStore().SetString(key, ToJson(list));
}

std::string Flag(bool isTrue) { return isTrue ? TRUE_TEXT : FALSE_TEXT; }

// What is the same for everybody who plays on a desktop; nothing if that is not known here.
std::string AnswerOfAll(int code) {
  // Asked only from the default branch of Invoke: a code that has a case there never gets this
  // far.
  switch (code) {
    case CODE_VERSION: return HEARTHWALL_VERSION;
    case CODE_VERSION_CODE: return "10000";
    case CODE_SYSTEM_VERSION: return Device::System();
    case CODE_MEMORY: return std::to_string(Device::Memory());
    case CODE_CLIPBOARD: return Device::Copied();
    case CODE_SCREEN_HEIGHT: return fmt::format("{:.0f}", Screen::Window().y);
    case CODE_DENSITY: return "1";
    case CODE_NOTCH:
    case CODE_STATUS_BAR:
    case CODE_BANNER_HEIGHT:
    case CODE_USER_TYPE: return "0";
    case CODE_CTL:
    case CODE_DARK_MODE:
    case CODE_INSTALLED:
    case CODE_MULTI_WINDOW:
    case CODE_TABLET:
    case CODE_SHAKE:
    case CODE_HAS_VIBRATOR:
    case CODE_HAS_AMPLITUDE:
    case CODE_HAS_NATIVE:
    case CODE_HAS_BANNER:
    case CODE_BATTERY:
    case CODE_FOLLOW_OTHER:
    case CODE_SHARE_FIRST:
    case CODE_SHARE_OTHER: return FALSE_TEXT;
    case CODE_VIDEO_ECPM:
    case CODE_INTERSTITIAL_ECPM: return AD_VALUE;
    case CODE_FIREBASE_TOKEN: return "desktop";

    // a grown-up who is signed in, and may spend what he likes
    case CODE_RATE:
    case CODE_IS_REGISTERED:
    case CODE_CAN_PAY: return TRUE_TEXT;
    case CODE_LEFT_TIME:
    case CODE_MAX_TIME: return "100";
    case CODE_MAX_AMOUNT: return "40000";
    case CODE_LEFT_AMOUNT: return "10000";
    default: return {};
  }
}
}  // namespace

std::string StandIn::Invoke(int code, const std::string& msg, const std::string& msg2) {
  // Comes before the lookup in answers, so it also hears commands whose answer is replaced.
  if (heard) heard(code, msg);
  // An entry here ends the command: nothing below is done and no callback follows. With one for
  // CODE_BUY, nothing is sold.
  if (const auto answer = answers.find(code); answer != answers.end()) return answer->second;
  switch (code) {
    case CODE_INIT:  // nobody is asked for consent on a desktop
      // Both are only queued, so the game hears them after CODE_INIT has returned.
      Tell(CODE_CONSENT);
      Tell(CODE_ATTRIBUTES_READY);
      return {};

    // ---- the device and this build
    case CODE_DEBUG: return Flag(isDebug);
    case CODE_PLATFORM: return platform;
    case CODE_PACKAGE: return package;
    case CODE_ONLINE_CONFIG:
    case CODE_FIREBASE_CONFIG: {
      const auto found = onlineConfig.find(msg);
      return found == onlineConfig.end() ? "" : found->second;
    }
    case CODE_LANGUAGE: return language;
    // "pt-BR" gives "pt". Without a dash, find returns npos and substr keeps the whole text.
    case CODE_LANGUAGE_CODE: return language.substr(0, language.find('-'));
    case CODE_COUNTRY:
    case CODE_ONLINE_COUNTRY: {
      // "pt-BR" gives "BR"; a language without a dash has no country, and the answer is empty.
      const std::size_t dash = language.find('-');
      return dash == language.npos ? "" : language.substr(dash + 1);
    }
    case CODE_USER_ID: return userId;
    case CODE_ATTRIBUTION: return msg == "network" ? "Organic" : "";  // no advertisement brought him
    case CODE_FROM_STORE: return Flag(openPage != nullptr);
    case CODE_COPY: Device::Copy(msg); return {};
    case CODE_TOAST:
      if (toast) toast(msg);
      return {};
    case CODE_VIBRATE:
    case CODE_VIBRATE_PLAIN:
    case CODE_VIBRATE_PATTERN:
    case CODE_VIBRATOR: Log::Info("the phone vibrates: {}", msg); return {};

    // ---- ads
    case CODE_HAS_VIDEO: return Flag(showVideo != nullptr);
    case CODE_HAS_INTERSTITIAL: return Flag(showInterstitial != nullptr);
    case CODE_VIDEO: Show(code, showVideo, msg); return {};
    case CODE_INTERSTITIAL:
    case CODE_SPLASH: Show(code, showInterstitial, msg); return {};
    case CODE_BANNER:  // there is no room for one
      Tell(code, "failed");
      return {};

    // ---- pages, and people behind them who are always content
    case CODE_PRIVACY:
    case CODE_TERMS:
    case CODE_SUPPORT:
    case CODE_ACHIEVEMENTS:
      if (openPage) openPage(code, msg);
      return {};
    case CODE_REVIEW:
    case CODE_LAUNCH_REVIEW:
    case CODE_MAIL:
    case CODE_GROUP:
    case CODE_CHAT_SERVER:
    case CODE_AD_DEBUGGER:
    case CODE_PUSH_SETTINGS:
    case CODE_BATTERY_SETTINGS:
      if (toast && isDebug) toast("A phone would open a page now.");
      return {};
    case CODE_OPEN_URL:
    case CODE_OPEN_URL_IN_GAME:
      if (openLink) openLink(msg);
      return {};
    case CODE_SHARE:
      // Text that cannot be read leaves the clipboard as it was, yet the share still counts as
      // done.
      if (const auto shared = FromJson<Shared>(msg)) Device::Copy(shared->text + "\n" + shared->link);
      Tell(code, TRUE_TEXT);
      return {};
    case CODE_IS_SIGNED_IN: return Flag(isSignedIn);
    case CODE_SIGN_IN:
      // Once signed in he stays so, even if the network goes later; otherwise it works only while
      // there is a network.
      isSignedIn = isSignedIn || !Download::IsCutOff;
      Tell(code, Flag(isSignedIn));
      return {};
    case CODE_UNLOCK: Tell(code, Flag(Advance(msg, 0))); return {};
    case CODE_INCREMENT: {
      const auto wanted = FromJson<Steps>(msg);
      int steps = 0;
      // Advance runs only if the text and its number could both be read; if not, nothing is saved
      // and the answer is false.
      Tell(code, Flag(wanted && ParseInt(wanted->steps, steps) && Advance(wanted->id, steps)));
      return {};
    }
    case CODE_TRACKING:
    case CODE_FIREBASE:
    case CODE_REGISTER: Tell(code, TRUE_TEXT); return {};
    case CODE_FOLLOW: Tell(code, FALSE_TEXT); return {};
    case CODE_ACCOUNT_QUERY:
    case CODE_ACCOUNT_REGISTER:
    case CODE_ACCOUNT_VERIFY: Tell(code, "|0"); return {};

    // ---- notifications
    case CODE_PUSH_ASK: mayNotify = true; [[fallthrough]];
    case CODE_PUSH_ALLOWED: Tell(code, Flag(mayNotify)); return {};
    case CODE_PUSH_SEND: Schedule(msg); return {};
    case CODE_PUSH_CANCEL:
    case CODE_PUSH_CANCEL_ALL: {
      std::vector<Notice> notices = Read<Notice>(NOTICES);
      // An empty text cancels all of them, any other only the notice with that number.
      std::erase_if(notices, [&](const Notice& notice) { return msg.empty() || std::to_string(notice.id) == msg; });
      Write(NOTICES, notices);
      return {};
    }

    case CODE_PUSH_OPENED: return _openedBy;

    // ---- the archive: there is no account, so the copy on this device is all
    case CODE_ARCHIVE_SET:
    case CODE_ARCHIVE_SAVE_LOCAL: archive.Set(msg, msg2); return {};
    case CODE_ARCHIVE_GET:
    case CODE_ARCHIVE_GET_LOCAL:
    case CODE_ARCHIVE_GET_CLOUD: return archive.Get(msg);
    case CODE_ARCHIVE_ALL: return archive.All();
    case CODE_ARCHIVE_SET_STATUS: _archiveStatus = msg; return {};
    case CODE_ARCHIVE_GET_STATUS: return _archiveStatus;
    case CODE_ARCHIVE_UPLOAD:
    case CODE_ARCHIVE_DELETE:
    case CODE_ARCHIVE_QUERY:
    case CODE_ARCHIVE_QUERY_BY_ID: Tell(code, FALSE_TEXT); return {};

    // ---- the store
    case CODE_BUY: {
      int product = 0;
      // False at once means that no callback will come. True says only that the sale has begun;
      // how it went is told under CODE_BUY.
      if (!sell || !ParseInt(msg, product)) return FALSE_TEXT;
      Sell(product);
      return TRUE_TEXT;
    }
    case CODE_UNFINISHED: TellOfPaid(); return {};
    case CODE_FINISH: {
      std::vector<Sale> sales = Read<Sale>(SALES);
      // From here on CODE_UNFINISHED no longer tells of this receipt. One that is not in the list
      // changes nothing.
      std::erase_if(sales, [&](const Sale& sale) { return sale.receipt == msg; });
      Write(SALES, sales);
      return {};
    }
    default: return AnswerOfAll(code);
  }
}

// Saves a notification with the time it is due. The start counts in seconds from now: at clock
// 1000, a start of 60 is due at 1060. One with the same id is replaced, so there is never a
// second. Without a clock, or if id or start is no number, nothing is saved.
void StandIn::Schedule(const std::string& text) {
  const auto wanted = FromJson<Wanted>(text);
  Notice notice;
  std::int64_t start = 0;
  if (!wanted || !clock || !ParseInt(wanted->id, notice.id) || !ParseInt64(wanted->start, start)) return;
  // Not checked, unlike the others: a notice may do without an interval, and with 0 it comes once.
  ParseInt64(wanted->interval, notice.interval);
  notice.title = wanted->title;
  notice.content = wanted->content;
  notice.dueAt = clock() + start;
  std::vector<Notice> notices = Read<Notice>(NOTICES);
  std::erase_if(notices, [&](const Notice& other) { return other.id == notice.id; });
  notices.push_back(std::move(notice));
  Write(NOTICES, notices);
}

// What was due while the player was away is not said any more: he has come.
void StandIn::Notify() {
  constexpr std::int64_t MINUTE = 60;
  if (!notify || !clock) return;
  const std::int64_t now = clock();
  // While the game runs, looks are a second or so apart, so a gap of more than a minute means that
  // it stood still. _lookedAt begins at 0, which makes the first look of a run count as away too.
  const bool wasAway = now - std::exchange(_lookedAt, now) > MINUTE;
  std::vector<Notice> notices = Read<Notice>(NOTICES), due;
  for (Notice& notice : notices) {
    if (notice.dueAt > now) continue;
    // Copied before dueAt moves on, and only once, however many intervals have passed.
    due.push_back(notice);
    const std::int64_t rhythm = notice.interval;
    // The next time in the rhythm that lies after now. Due at 1000, every 100, looked at in 1250:
    // 250 / 100 + 1 = 3 steps, so 1300. At exactly 1300 it would be 1400. Without a rhythm, 0
    // marks it for removal below.
    notice.dueAt = rhythm > 0 ? notice.dueAt + ((now - notice.dueAt) / rhythm + 1) * rhythm : 0;  // at the same hour
  }
  if (due.empty()) return;
  std::erase_if(notices, [](const Notice& notice) { return notice.dueAt == 0; });
  // Saved before anyone is told, and also if he was away, so that no notice comes up again at the
  // next look.
  Write(NOTICES, notices);
  if (!wasAway) std::for_each(due.begin(), due.end(), notify);
}

void StandIn::Open(const Notice& notice) {
  // Kept as well as told: the game may ask with CODE_PUSH_OPENED at any later time.
  _openedBy = std::to_string(notice.id);
  Tell(CODE_PUSH_OPENED, _openedBy);
  Tell(CODE_PUSH_TAPPED, _openedBy);
}

std::vector<StandIn::Achievement> StandIn::Achievements() { return Read<Achievement>(ACHIEVEMENTS); }

// Without steps at once to its end.
bool StandIn::Advance(const std::string& id, int steps) {
  // Nothing is counted without network; the caller passes the false on to the game.
  if (Download::IsCutOff) return false;
  std::vector<Achievement> all = Achievements();
  auto one = std::find_if(all.begin(), all.end(), [&](const Achievement& other) { return other.id == id; });
  // An id not seen before starts with no steps. The iterator is taken anew, since insert may move
  // the list.
  if (one == all.end()) one = all.insert(all.end(), {.id = id});
  // Added in 64 bits and capped at the largest int, so that a huge count stays there instead of
  // overflowing.
  one->steps =
      static_cast<int>(std::min<std::int64_t>(std::int64_t{steps} + one->steps, std::numeric_limits<int>::max()));
  const bool wasReached = one->isReached;
  // Once reached, it stays reached. If stepsOf says 10, then 7 steps and 3 more reach it; without
  // stepsOf, counting alone never does.
  one->isReached = wasReached || steps == 0 || (stepsOf && one->steps >= stepsOf(id));
  Write(ACHIEVEMENTS, all);
  // Only at the change from open to reached, so he is told once.
  if (one->isReached && !wasReached && hasReached) hasReached(id);
  return true;
}

// Its mediation tells apart how the ad goes.
void StandIn::Show(int code, const Ad& ad, const std::string& node) {
  if (!ad) return Tell(code, "failed");
  // Gives texts such as "ad_show&video&desktop". A splash counts as an interstitial here.
  const auto tell = [code](const char* what) {
    Instance().Tell(CODE_AD_STATE, fmt::format("{}&{}&desktop", what, code == CODE_VIDEO ? "video" : "interstitial"));
  };
  // Queued before the ad is called, so "shown" comes ahead of the outcome even if the ad answers
  // at once.
  Tell(code, "shown");
  tell("ad_show");
  // The answer may come long after Show has returned, so it keeps only copies and reaches the
  // object through Instance(). If it never comes, the game hears no more than that the ad was
  // shown.
  ad(node, [code, tell](bool isWatched) {
    if (isWatched && code == CODE_VIDEO) tell("ad_reward");
    tell("ad_close");
    if (isWatched) {
      Instance().Tell(CODE_AD_LTV, fmt::format("ad&{}", AD_VALUE));
      Instance().Tell(CODE_REVENUE, fmt::format("ad&{}&USD", AD_VALUE));
    }
    Instance().Tell(code, isWatched ? "success" : "failed");
  });
}

void StandIn::Sell(int product) {
  sell(product, [product](EPaid paid) {
    std::string receipt;
    if (paid == EPaid::Yes) {
      // The count is saved, so receipts differ from one run to the next: "desktop-1", then
      // "desktop-2". CODE_FINISH finds a sale by its receipt alone and relies on this.
      const int number = GameStore().GetInt(RECEIPTS, 0) + 1;
      GameStore().SetInt(RECEIPTS, number);
      receipt = fmt::format("desktop-{}", number);
      std::vector<Sale> sales = Read<Sale>(SALES);
      sales.push_back({product, receipt});
      Write(SALES, sales);
    }
    // What was paid is in the saved list by now, and CODE_UNFINISHED can still bring it up.
    if (Instance().isStoreSilent) return;
    const char* how = paid == EPaid::Yes ? "success" : paid == EPaid::Cancelled ? "cancelled" : "failed";
    // "3&success&desktop-1" if it was paid; "3&cancelled&" with an empty receipt if not.
    Instance().Tell(CODE_BUY, fmt::format("{}&{}&{}", product, how, receipt));
  });
}

void StandIn::TellOfPaid() {
  // The sales stay in the list, so each call tells of them again until CODE_FINISH removes them.
  for (const Sale& sale : Read<Sale>(SALES)) Tell(CODE_BUY, fmt::format("{}&success&{}", sale.product, sale.receipt));
}

// Only queues, which lets Invoke use it freely: a native side must not call back from in there.
// Answers leave in the order they were added.
void StandIn::Tell(int code, std::string payload) { _answers.emplace_back(code, std::move(payload)); }

void StandIn::OnFrame() {
  constexpr int PACE = 60;
  // Every 60th frame is enough for notices, and spares reading the saved list in each one.
  if (++_frames % PACE == 0) Notify();
  // The queue is emptied before the first callback runs. A listener may send a command that calls
  // Tell; its answer lands in the fresh list and waits for the next frame, rather than growing the
  // list under this loop.
  for (const auto& [code, payload] : std::exchange(_answers, {}))
    Channel::PlatformCallBack(fmt::format("{},{}", code, payload));
}
}  // namespace Korvo
