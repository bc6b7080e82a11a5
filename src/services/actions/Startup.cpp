/*
 * Turns what the device reports about ads and income into events and sums of the player, and leads
 * the player through the questions at the start. Listen ties a parser to each code, and a parser
 * drops a payload that has too few fields. AskForConsent runs apart from that: the player's
 * answers and a time limit race towards AllIsAsked, and the first to arrive calls the permission
 * listener. That listener therefore has to be set before AskForConsent gets so far.
 */
#include "services/actions/Startup.h"

#include "engine/Log.h"
#include "services/actions/KVOFirebaseMgr.h"
#include "services/actions/KVOPushMgr.h"
#include "services/actions/KVORevenueBPMgr.h"
#include "services/actions/Links.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
namespace {
KVDUserData& My() { return KVDUserData::GetInstance(); }
// A text of n characters has at most n + 1 fields, as "&&" has three, so the last argument is
// large enough for any payload.
std::vector<std::string> Fields(const std::string& payload, char separator) {
  return KVUtil::GetStringBySplit(payload, separator, payload.size() + 1);
}

// "source&0.01", and perhaps "&kind&unit&country&version"
void OnAdLtv(const std::string& payload) {
  const auto fields = Fields(payload, '&');
  if (fields.size() < 2) return;
  KVDEvent::Revenue revenue{.type = fields[0], .amount = KVUtil::ParseDouble(fields[1]), .ltvType = "ad"};
  // Only the three known words are taken over; a missing or strange kind remains "ad".
  if (fields.size() > 2)
    for (const char* kind : {"ad", "iap", "subscription"})
      if (fields[2] == kind) revenue.ltvType = kind;
  // Unit, country and version are taken together or not at all: a payload of four or five fields
  // leaves them unset.
  if (fields.size() > 5) {
    revenue.unit = fields[3];
    revenue.country = fields[4];
    revenue.version = fields[5];
    KVLog::Log_Ads("unit ", revenue.unit, " brought something in ", revenue.country, ", by list ", revenue.version);
  }
  My().InitCommonProperties();
  // The sums grow before the event is sent, so whatever reads them while it is handled finds this
  // amount included.
  for (double* sum : {&My().today_ltv, &My().u_ltv, &My().current_ltv}) *sum += revenue.amount;
  KVDEvent::Instance().onEventLTV(revenue);
}

// "platform_source_format_unit_value_currency". Units are named by people, who like "_", too.
void OnAdRevenue(const std::string& payload) {
  const auto fields = Fields(payload, '_');
  if (fields.size() < 6) return;
  // Counted from the end, because only the unit may hold "_". "p_s_banner_my_unit_0.02_USD" has
  // seven fields: the first three are fixed, value points at "0.02", and what lies between is
  // joined to "my_unit" again.
  const auto value = fields.end() - 2;
  KVOFirebaseMgr::Instance().PostEvnetByRevenuePard({fields[0], fields[1], fields[2],
                                                     fmt::to_string(fmt::join(fields.begin() + 3, value, "_")),
                                                     fields.back(), KVUtil::ParseDouble(*value)});
}

// "ad&0.01&USD"; other kinds say only that there was something
void OnRevenue(const std::string& payload) {
  const auto fields = Fields(payload, '&');
  // The empty payload is sorted out first, so that fields[0] is not read for it. An ad needs its
  // amount and currency; another kind passes with one field and is sent as 0 USD.
  if (payload.empty() || (fields[0] == KVORevenueBPMgr::AD && fields.size() < 3)) return;
  const bool isAd = fields[0] == KVORevenueBPMgr::AD;
  KVORevenueBPMgr::Instance().PutAllEvent(fields[0], isAd ? KVUtil::ParseDouble(fields[1]) : 0,
                                          isAd ? fields[2] : "USD");
}

// "ad_show&video&platform"
void OnAdState(const std::string& payload) {
  const auto fields = Fields(payload, '&');
  if (fields.size() < 3) return;
  // Each word is paired with the method of KVDEvent that tells it. A word that matches none is
  // dropped.
  for (const auto& [what, tell] : {std::pair("ad_show", &KVDEvent::onAdShow),
                                   {"ad_close", &KVDEvent::onAdClose},
                                   {"ad_reward", &KVDEvent::onAdReward}})
    if (fields[0] == what) (KVDEvent::Instance().*tell)(fields[1], fields[2]);
}

struct Permission final : Singleton<Permission> {
  std::function<void()> listener;
  bool isAsked = false;
};
void AllIsAsked(const char* why) {
  Permission& permission = Permission::Instance();
  // The flag is set before the listener runs, so a second way that ends here, such as the time
  // limit after an answer, does nothing. It is used up even if no listener is set.
  if (std::exchange(permission.isAsked, true)) return;
  Log::Info("no more questions at the start: {}", why);
  if (permission.listener) permission.listener();
}
}  // namespace

void Startup::Listen() {
  KVUCallback& device = KVUCallback::Instance();
  device.AddListener(CODE_AD_LTV, OnAdLtv);
  device.AddListener(CODE_AD_REVENUE, OnAdRevenue);
  device.AddListener(CODE_REVENUE, OnRevenue);
  device.AddListener(CODE_AD_STATE, OnAdState);
}

// There is room for one listener; a later one replaces it.
void Startup::AddPermissionListener(std::function<void()> heard) { Permission::Instance().listener = std::move(heard); }

Task<> Startup::AskForConsent() {
  constexpr double PATIENCE = 20;
  Log::Info("consent to ads was {}", My().m_IsUMP ? "asked for before" : "never asked for");
  // Who was asked before gets the tracking question and then the one about notifications. At the
  // first start the consent must come from the device, and only tracking follows; notifications
  // wait until a later start, when m_IsUMP is set.
  if (My().m_IsUMP) {
    co_await Seconds(1);
    Links::OPOpenATT([](bool) {
      KVOPushMgr::Instance().RequestPermission(
          [](const std::string&) { AllIsAsked("he has answered whether he wants notifications"); });
    });
  } else {
    KVUCallback::Instance().AddListener(CODE_CONSENT, [](const std::string&) {
      // Stops listening at once, so that a repeated consent does not ask about tracking again.
      KVUCallback::Instance().RemoveListener(CODE_CONSENT);
      My().m_IsUMP = true;
      Links::OPOpenATT([](bool) { AllIsAsked("he has answered whether he may be tracked"); });
    });
  }
  if (KVUtil::IsEditor()) {  // nobody else would say so
    co_await Seconds(1);
    Channel::Raise(CODE_ARCHIVE_STATUS, "1");
    AllIsAsked("there is no device");
  }
  // An early answer does not end this wait; AllIsAsked simply ignores it then. After the one
  // second above, the limit falls about 21 seconds after the start for a player asked before.
  co_await Seconds(PATIENCE);
  AllIsAsked("he took too long");
}
}  // namespace Korvo
