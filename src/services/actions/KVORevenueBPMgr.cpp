/*
 * Adds each revenue to several running sums in the player's profile and tells a sum when it has
 * grown large enough. PutAllEvent fills the buckets, which are emptied whenever they reach their
 * limit, and the goals, which gather up to their limit once and from then on tell at once. Two
 * further sums are left to Watch, which lowers them step by step after PutAllEvent has started it.
 * The sums live in the profile, so ending a watch loses nothing.
 */
#include "services/actions/KVORevenueBPMgr.h"

#include <cmath>

#include "services/actions/KVOFirebaseMgr.h"
#include "services/base/KVLog.h"
#include "services/profile/Identity.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
namespace {
using Sum = double ProfileRecord::*;

// Limits are compared as the services always did, with the precision of a float.
struct Bucket {
  Sum sum;
  float limit;
  const char* event;
};
constexpr Bucket ADS[] = {{&ProfileRecord::korvo_ad_revenue_0005, .005f, "korvo_ad_revenue_0005"},
                          {&ProfileRecord::korvo_ad_revenue_001, .01f, "korvo_ad_revenue_001"},
                          {&ProfileRecord::korvo_ad_revenue_002, .02f, "korvo_ad_revenue_002"},
                          {&ProfileRecord::korvo_ad_revenue_010, .1f, "korvo_ad_revenue_010"}};
constexpr Bucket ALL[] = {{&ProfileRecord::korvo_all_revenue_0005, .005f, "korvo_all_revenue_0005"},
                          {&ProfileRecord::korvo_all_revenue_001, .01f, "korvo_all_revenue_001"},
                          {&ProfileRecord::korvo_all_revenue_002, .02f, "korvo_all_revenue_002"}};
// Once one is reached, every later revenue is told as well.
struct Goal {
  Bucket bucket;
  bool ProfileRecord::*isReached;
  int parts;  // told in so many equal parts the first time
};
constexpr Goal GOALS[] = {
    {{&ProfileRecord::korvo_all_revenue_ltv_020, .2f, "korvo_all_revenue_ltv_020"},
     &ProfileRecord::is_korvo_all_revenue_ltv_020,
     1},
    {{&ProfileRecord::korvo_all_revenue_ltv_050, .5f, "korvo_all_revenue_ltv_050"},
     &ProfileRecord::is_korvo_all_revenue_ltv_050,
     1},
    {{&ProfileRecord::korvo_all_revenue_ltv_100, 1, "korvo_all_revenue_ltv_100"},
     &ProfileRecord::is_korvo_all_revenue_ltv_100,
     1},
    {{&ProfileRecord::korvo_all_revenue_ltv_200, 2, "korvo_all_revenue_ltv_200"},
     &ProfileRecord::is_korvo_all_revenue_ltv_200,
     1},
    {{&ProfileRecord::korvo_all_revenue_ltv_200_div3, 2, "korvo_all_revenue_ltv_200_div3"},
     &ProfileRecord::is_korvo_all_revenue_ltv_200_div3,
     3},
};

KVDUserData& My() { return KVDUserData::GetInstance(); }
void Tell(const char* event, double value, const std::string& currency) {
  KVOFirebaseMgr::Instance().PostEventSubRenewal(event, value, currency);
}
// As a double, .1f is a little more than .1, so a sum of exactly .1 is not enough for it, while
// .01 is enough for .01f.
bool IsFull(const Bucket& bucket) { return My().*bucket.sum >= static_cast<double>(bucket.limit); }
}  // namespace

void KVORevenueBPMgr::PutAllEvent(const std::string& type, double revenue, const std::string& currency) {
  // A value that is not a number would stay in each sum it is added to and keep it from reaching
  // its limit.
  if (!std::isfinite(revenue)) return;
  const auto fill = [&](const auto& buckets) {
    for (const Bucket& bucket : buckets) {
      My().*bucket.sum += revenue;
      // The whole sum is told, not the limit, and the bucket begins again at 0: twice .004 makes
      // .008, which empties the .005 bucket but stays in the .01 one.
      if (IsFull(bucket)) Tell(bucket.event, std::exchange(My().*bucket.sum, 0), currency);
    }
  };
  if (type == AD) {
    My().korvo_aj_ad_revenue_010 += revenue;
    fill(ADS);
  }
  My().korvo_all_revenue_010 += revenue;
  fill(ALL);
  for (const auto& [bucket, isReached, parts] : GOALS) {
    My().*bucket.sum += revenue;
    bool& wasReached = My().*isReached;
    if (!wasReached && !IsFull(bucket)) continue;
    // Read before the flag is set below. With 1.5 and then .9, the goal in three parts tells .8
    // three times; a later .3 is told at once and whole.
    const int count = wasReached ? 1 : parts;
    const double sum = std::exchange(My().*bucket.sum, 0);
    for (int i = 0; i < count; ++i) Tell(bucket.event, sum / count, currency);
    wasReached = true;
  }
  Tell("korvo_revenue", revenue, currency);
  // Without this a second watch would run beside the first and lower the same sums. The new one
  // takes the latest type and currency.
  _watch.End();
  Start(_watch, Watch(type, currency));
}

// Larger sums are told in steps, as long as there is something to tell.
Task<> KVORevenueBPMgr::Watch(std::string type, std::string currency) {
  constexpr double STEP = static_cast<double>(.1f);
  for (bool isMore = true; isMore; co_await Seconds(5)) {
    isMore = false;
    // A step leaves the rest in the profile: .25 gives two steps, 5 seconds apart, and about .05
    // waits for the next ad. The watch of a purchase leaves this sum alone.
    if (type == AD && My().korvo_aj_ad_revenue_010 >= STEP) {
      const std::string token = KVOPStrategy::Instance().GetAdjustToken("ad_revenue_010");
      KVLog::Log_Adjust(token.empty() ? "nobody wants to hear of ad revenue" : "hears of ad revenue: ", token);
      Identity::GAAdjustEvent(token);
      My().korvo_aj_ad_revenue_010 -= STEP;
      isMore = true;
    }
    double& sum = My().korvo_all_revenue_010;
    if (sum >= STEP) {
      // 2.3 is told as 1, 1 and about .3, one in each round. Of 2.05 the last .05 stays, being
      // less than STEP.
      const double part = sum >= 1 ? 1 : sum;
      Tell("korvo_all_revenue_010", part, currency);
      sum -= part;
      isMore = true;
    }
  }
}
}  // namespace Korvo
