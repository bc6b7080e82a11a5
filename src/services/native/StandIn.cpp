#include "services/native/StandIn.h"

#include "engine/Json.h"
#include "engine/Log.h"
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
// How the game asks for a notification.
struct Wanted {
  std::string id, title, content, start, interval;
  FIELDS(id, title, content, start, interval)
};
constexpr const char *SALES = "StandIn.Sales", *RECEIPTS = "StandIn.Receipts", *NOTICES = "StandIn.Notices";

template <class T>
std::vector<T> Read(const char* key) {
  return FromJson<std::vector<T>>(GameStore().GetString(key, "[]")).value_or(std::vector<T>());
}
template <class T>
void Write(const char* key, const std::vector<T>& list) {
  GameStore().SetString(key, ToJson(list));
}

std::string Flag(bool isTrue) { return isTrue ? TRUE_TEXT : FALSE_TEXT; }
}  // namespace

NativeSide& TheNativeSide() { return StandIn::Instance(); }

std::string StandIn::Invoke(int code, const std::string& msg, const std::string& msg2) {
  if (heard) heard(code, msg);
  switch (code) {
    case CODE_INIT:  // nobody is asked for consent on a desktop
      Tell(CODE_CONSENT);
      Tell(CODE_ATTRIBUTES_READY);
      break;

    // ---- the device and this build
    case CODE_DEBUG: return Flag(isDebug);
    case CODE_ONLINE_CONFIG: {
      const auto found = onlineConfig.find(msg);
      return found == onlineConfig.end() ? "" : found->second;
    }
    case CODE_VERSION: return HEARTHWALL_VERSION;
    case CODE_VERSION_CODE: return "10000";
    case CODE_PLATFORM: return "android_max";
    case CODE_PACKAGE: return "hearthwall";
    case CODE_LANGUAGE: return language;
    case CODE_LANGUAGE_CODE: return language.substr(0, language.find('-'));
    case CODE_COUNTRY:
    case CODE_ONLINE_COUNTRY:
      if (const std::size_t dash = language.find('-'); dash != language.npos) return language.substr(dash + 1);
      break;
    case CODE_USER_ID: return userId;
    case CODE_FROM_STORE: return Flag(openPage != nullptr);
    case CODE_NOTCH:
    case CODE_STATUS_BAR: return "0";
    case CODE_DENSITY: return "1";
    case CODE_VIBRATE:
    case CODE_VIBRATE_PLAIN:
    case CODE_VIBRATE_PATTERN:
    case CODE_VIBRATOR: Log::Info("the phone vibrates: {}", msg); break;

    // ---- ads
    case CODE_HAS_VIDEO: return Flag(showVideo != nullptr);
    case CODE_HAS_INTERSTITIAL: return Flag(showInterstitial != nullptr);
    case CODE_VIDEO: Show(code, showVideo, msg); break;
    case CODE_INTERSTITIAL:
    case CODE_SPLASH: Show(code, showInterstitial, msg); break;
    case CODE_BANNER: Tell(code, "failed"); break;  // there is no room for one
    case CODE_VIDEO_ECPM:
    case CODE_INTERSTITIAL_ECPM: return "0.018";

    // ---- pages, and people behind them who are always content
    case CODE_PRIVACY:
    case CODE_TERMS:
    case CODE_SUPPORT:
    case CODE_ACHIEVEMENTS:
      if (openPage) openPage(code);
      break;
    case CODE_IS_SIGNED_IN:
    case CODE_RATE: return TRUE_TEXT;
    case CODE_SIGN_IN:
    case CODE_UNLOCK:
    case CODE_INCREMENT:
    case CODE_FOLLOW:
    case CODE_SHARE:
    case CODE_PUSH_ALLOWED:
    case CODE_PUSH_ASK:
    case CODE_REGISTER: Tell(code, TRUE_TEXT); break;
    case CODE_CAN_PAY: return TRUE_TEXT;
    case CODE_FIREBASE: Tell(code, FALSE_TEXT); break;
    case CODE_ACCOUNT_QUERY:
    case CODE_ACCOUNT_REGISTER:
    case CODE_ACCOUNT_VERIFY: Tell(code, "|0"); break;

    // ---- notifications
    case CODE_PUSH_SEND: Schedule(msg); break;
    case CODE_PUSH_CANCEL:
    case CODE_PUSH_CANCEL_ALL: {
      std::vector<Notice> notices = Read<Notice>(NOTICES);
      std::erase_if(notices, [&](const Notice& notice) { return msg.empty() || std::to_string(notice.id) == msg; });
      Write(NOTICES, notices);
      break;
    }

    // ---- the archive: there is no account, so the copy on this device is all
    case CODE_ARCHIVE_SET:
    case CODE_ARCHIVE_SAVE_LOCAL: GameStore().SetString("StandIn.Archive." + msg, msg2); break;
    case CODE_ARCHIVE_GET:
    case CODE_ARCHIVE_GET_LOCAL: return GameStore().GetString("StandIn.Archive." + msg, "");
    case CODE_ARCHIVE_UPLOAD:
    case CODE_ARCHIVE_DELETE:
    case CODE_ARCHIVE_QUERY:
    case CODE_ARCHIVE_QUERY_BY_ID: Tell(code, FALSE_TEXT); break;

    // ---- the store
    case CODE_BUY: {
      int product = 0;
      if (!sell || !ParseInt(msg, product)) return FALSE_TEXT;
      Sell(product);
      return TRUE_TEXT;
    }
    case CODE_UNFINISHED: TellOfPaid(); break;
    case CODE_FINISH: {
      std::vector<Sale> sales = Read<Sale>(SALES);
      std::erase_if(sales, [&](const Sale& sale) { return sale.receipt == msg; });
      Write(SALES, sales);
      break;
    }
  }
  return {};
}

void StandIn::Schedule(const std::string& text) {
  const auto wanted = FromJson<Wanted>(text);
  Notice notice;
  std::int64_t start = 0;
  if (!wanted || !clock || !ParseInt(wanted->id, notice.id) || !ParseInt64(wanted->start, start)) return;
  ParseInt64(wanted->interval, notice.interval);
  notice.title = wanted->title;
  notice.content = wanted->content;
  notice.dueAt = clock() + start;
  std::vector<Notice> notices = Read<Notice>(NOTICES);
  notices.push_back(std::move(notice));
  Write(NOTICES, notices);
}

// A phone does so also while the game is away.
void StandIn::Notify() {
  std::vector<Notice> notices = Read<Notice>(NOTICES);
  const std::int64_t now = clock();
  if (std::none_of(notices.begin(), notices.end(), [&](const Notice& notice) { return notice.dueAt <= now; })) return;
  for (Notice& notice : notices) {
    if (notice.dueAt > now) continue;
    notify(notice);
    notice.dueAt = notice.interval > 0 ? now + notice.interval : 0;
  }
  std::erase_if(notices, [](const Notice& notice) { return notice.dueAt == 0; });
  Write(NOTICES, notices);
}

void StandIn::Show(int code, const Ad& ad, const std::string& node) {
  if (!ad) return Tell(code, "failed");
  Tell(code, "shown");
  ad(node, [code](bool isWatched) { Instance().Tell(code, isWatched ? "success" : "failed"); });
}

void StandIn::Sell(int product) {
  sell(product, [product](EPaid paid) {
    std::string receipt;
    if (paid == EPaid::Yes) {
      const int number = GameStore().GetInt(RECEIPTS, 0) + 1;
      GameStore().SetInt(RECEIPTS, number);
      receipt = fmt::format("desktop-{}", number);
      std::vector<Sale> sales = Read<Sale>(SALES);
      sales.push_back({product, receipt});
      Write(SALES, sales);
    }
    if (Instance().isStoreSilent) return;
    const char* how = paid == EPaid::Yes ? "success" : paid == EPaid::Cancelled ? "cancelled" : "failed";
    Instance().Tell(CODE_BUY, fmt::format("{}&{}&{}", product, how, receipt));
  });
}

void StandIn::TellOfPaid() {
  for (const Sale& sale : Read<Sale>(SALES)) Tell(CODE_BUY, fmt::format("{}&success&{}", sale.product, sale.receipt));
}

void StandIn::Tell(int code, std::string payload) { _answers.emplace_back(code, std::move(payload)); }

void StandIn::OnFrame() {
  constexpr int PACE = 60;
  if (notify && clock && ++_frames % PACE == 0) Notify();
  for (const auto& [code, payload] : std::exchange(_answers, {}))
    Channel::PlatformCallBack(fmt::format("{},{}", code, payload));
}
}  // namespace Korvo
