/*
 * Starts the services in their order and passes the game's calls on to them. Init makes the
 * object, whose OnCreated links clock, profile, strategy and events, then opens the native side
 * and asks for the launch ad. When the clock is ready for the first time, ActivateStrategy runs
 * the strategy's start items. Calls that show an ad meet in ShowAd, which takes an item from the
 * strategy and acts on it; other calls go to one of the services or out as a numbered command.
 */
#include "services/actions/KorvoSDK.h"

#include "engine/Log.h"
#include "engine/Pack.h"
#include "engine/Store.h"
#include "engine/Template.h"
#include "services/actions/AdUnits.h"
#include "services/actions/FullScreenAds.h"
#include "services/actions/KVDeepLinkNew.h"
#include "services/actions/KVOAdjustMgr.h"
#include "services/actions/KVOFirebaseMgr.h"
#include "services/actions/KVOPSEvent.h"
#include "services/actions/KVUIAdLoading.h"
#include "services/actions/Startup.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserAttributeMgr_New.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/KVDTesting.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSLoopType.h"
#include "services/strategy/KVOPSLvList.h"
#include "services/strategy/KVOPSUserPortrait.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

namespace Korvo {
// From the ground up: the clock needs nobody, the profile the clock.
void KorvoSDK::OnCreated() {
  KVUText::Instance().Init();
  KVUText::Instance().clock = [] { return KVUTime::Instance().GetTimestampToLocal(); };
  Archive::Init();
  KVDUserData& profile = KVDUserData::GetInstance();
  KVOPStrategy::Instance().Init();
  KVOPSUserPortrait::Instance().stateOfGroup = KVOPSLoopType::GetState;
  // Added before the clock's Init, so that a signal given during it is heard. _isActive lets just
  // the first signal start the strategy.
  KVUTime::Instance().ready.Add(life, [this] {  // and again when it is known better
    if (!std::exchange(_isActive, true)) ActivateStrategy();
  });
  KVUTime::Instance().Init();
  KVOPersona::Instance().InitData();
  KVDUserAttributeMgr_New::Instance().Init();
  KVDEvent::Instance().Init();
  profile.SetUserAttribute();
  profile.StartOnLineTime();
  CallBack().Add(life, [&profile](int code, const std::string&) {
    // The online time is stopped first and the profile saved last, so that what the calls before
    // change in it is kept if the game does not come back.
    if (code == CODE_PAUSE) {
      profile.StopOnLineTime();
      KVDEvent::Instance().SendAllEvent();
      profile.Save();
    }
    if (code == CODE_PAUSE || code == CODE_RESUME) MistplayTimeTrackingAdjust::Instance().OnPause();
    if (code == CODE_RESUME) profile.StartOnLineTime();
    // The task hangs on the object's life. The ad comes .2 seconds after the signal, if the
    // strategy has one for that place.
    if (code == CODE_RESUME_AD)
      Start(Instance().life, KVUtil::IE_DelayTimeFunc(.2, [] { AdNgsShow(KVOPSItem::RESUME, {}); }));
  });
  KVDEvent::Instance().steps = {KVOPSEvent::TrackEvent, KVOPSABTest::ABTest};
  // Needs the strategy's Init above, which has to come before its version is asked for.
  KVDEvent::Instance().common["strategy_version"] = KVOPStrategy::Instance().GetVersion();
  FullScreenAds::Instance().Init();
  AdUnits::InitMultiAdUnits();
  KVDeepLinkNew::Init();
  Support::Init();
  KVOPushMgr::Instance().Init();
  KVOFirebaseMgr::Instance().Init();
  // Handed over after KVOFirebaseMgr's own Init, so that no event reaches it through here before.
  KVDEvent::Instance().firebase = [](const std::string& event) { KVOFirebaseMgr::Instance().LogEvent(event); };
  KVDEvent::Instance().highPurchase = [] { return KVOFirebaseMgr::Instance().GetHighPurchase(); };
  MistplayTimeTrackingAdjust::Instance().Init();
  Startup::Listen();
  Start(life, Startup::AskForConsent());
}

void KorvoSDK::OnFrame() {
  Channel::Side().OnFrame();
  KVDEvent::Instance().UpdateFrame();
  MistplayTimeTrackingAdjust::Instance().OnFrame();
}

void KorvoSDK::Init(std::string cloudKeys) {
  // Called for its effect: the object is made and OnCreated has its listeners in place before
  // KVUCallback begins.
  Instance();
  KVUCallback::Instance().Init();
  if (!cloudKeys.empty()) {
    // This warns and goes on; our own key is added all the same. "coins,level" goes out with
    // ARCHIVE_KEY as a third name, while an empty list stays empty and does not name the profile
    // either.
    if (cloudKeys.find(KVDUserData::ARCHIVE_KEY) != cloudKeys.npos)
      KVLog::Log_Error(KVDUserData::ARCHIVE_KEY, " is the name of our own profile");
    cloudKeys = KVUtil::Concat(cloudKeys, ",", KVDUserData::ARCHIVE_KEY);
  }
  KVDTesting::Instance().getLocalABLevel();
  KVLog::Log_CloudStorage("in his account: ", cloudKeys);
  Table begin{{"cloud_keys", cloudKeys}};
  if (const std::string_view config = GamePack().FindText("services/native"); !config.empty()) begin["config"] = config;
  Invoke(CODE_INIT, KVUtil::GetJsonByHashtable(begin));
  // Comes after CODE_INIT, since showing an ad needs the native side that this command begins.
  AdNgsShow(KVOPSItem::LAUNCH, {});
}

// ---- the channel

std::string KorvoSDK::Invoke(int code, const std::string& msg, const std::string& msg2) {
  return Channel::Invoke(code, msg, msg2);
}
void KorvoSDK::PlatformCallBack(const std::string& msg) { Channel::PlatformCallBack(msg); }
Signal<int, const std::string&>& KorvoSDK::CallBack() { return Channel::CallBack(); }

// ---- ads

static KVOPSItem::onAdCallback IsSeen(KorvoSDK::onBoolCallback answer) {
  // Just success counts as seen, and each other result becomes false. The answer may be empty, as
  // it is for banners and native ads.
  return [answer = std::move(answer)](KVResultAdType result) {
    if (answer) answer(result == KVResultAdType::success);
  };
}
// Shows what the strategy has for that place. False if it has nothing; then `answer` has heard so.
static bool ShowAd(const std::string& node, KVOPSItem::onAdCallback answer, const KVAdPlace& place = {}) {
  std::optional<KVOPSItem> item = KorvoSDK::OPSGetItem(node);
  if (!item) {
    if (answer) answer(KVResultAdType::fail);
    return false;
  }
  item->ActionShow();
  // From here on the answer belongs to the item. ShowAd itself answers just when there is no item,
  // so the two never both do.
  item->ActionClick(std::move(answer), place);
  // True means that the strategy had an item. Whether the ad was seen is for the answer to say.
  return true;
}

void KorvoSDK::AdVideoShow(const std::string& node, onBoolCallback answer) { ShowAd(node, IsSeen(std::move(answer))); }
void KorvoSDK::AdVideoShow(const std::string& node, KVOPSItem::onAdCallback answer) { ShowAd(node, std::move(answer)); }
bool KorvoSDK::AdNgsShow(const std::string& node, onBoolCallback answer) {
  return ShowAd(node, IsSeen(std::move(answer)));
}
void KorvoSDK::AdBannerShow(const std::string& node, bool isBottom) {
  ShowAd(node, IsSeen({}), {.isBottom = isBottom});
}
void KorvoSDK::AdNativeShow(const std::string& node, int width, int height, int x, int y) {
  ShowAd(node, IsSeen({}), {.width = width, .height = height, .x = x, .y = y});
}
void KorvoSDK::AdBannerHide() {
  KVLog::Log_Strategy("the banner goes");
  Invoke(CODE_BANNER, KVUtil::GetJsonByHashtable(Table{{"show", false}}));
}
void KorvoSDK::AdNativeHide() {
  KVLog::Log_Strategy("the native ad goes");
  Invoke(CODE_NATIVE, KVUtil::GetJsonByHashtable(Table{{"show", false}}));
}
// What is lent is the game's sound: false takes it back for the game, true gives it to an ad.
void KorvoSDK::AdOpenAudioActive() { FullScreenAds::LendSound(false); }
void KorvoSDK::AdCloseAudioActive() { FullScreenAds::LendSound(true); }
bool KorvoSDK::AdIsBanner() {
  constexpr int ASKS = 2;  // only this mediation says whether one is there
  // The editor and other mediations count as having a banner, so the device's no matters just for
  // the code in ASKS.
  return KVUtil::IsEditor() || UTGetSDKPlatfromCode() != ASKS || Channel::Ask(CODE_HAS_BANNER);
}
int KorvoSDK::AdGetBannerHeight() { return KVUtil::IsEditor() ? 130 : KVUtil::ParseInt(Invoke(CODE_BANNER_HEIGHT)); }
void KorvoSDK::AdStartLoadADS() { ShowAd("load_ads", IsSeen({})); }
void KorvoSDK::IapLoadReview() {
  if (UTIsRustore()) ShowAd("review", IsSeen({}));
}

// ---- the strategy

// The time is known, so it may begin.
void KorvoSDK::ActivateStrategy() {
  // The choices of "start" are just made active; those of "start_do" are carried out as well, with
  // nobody waiting for an answer.
  KVOPSNode().SetOPSItemActivate("start");
  for (KVOPSNode::Choice& choice : KVOPSNode().SetOPSItemActivate("start_do"))
    KVOPSItem(std::move(choice)).ActionClick();
}

// What nobody has seen yet; and one more that comes if there is nothing, or from the second time on beside it.
std::vector<KVOPSItem> KorvoSDK::OPSPopMainList(const std::string& params) {
  const KVLog::Node about("main_list");
  std::vector<KVOPSItem> list;
  for (KVOPSNode::Choice& choice : KVOPSNode(params).GetOPSItemList(MAIN_LIST))
    if (KVOPSItem item(std::move(choice)); item.IsFirstShow())
      list.push_back(std::move(item));
    else
      KVLog::Log_Strategy_2(item.Model().ID, " was shown in the main menu before");
  // The first call spends the flag even if its list is empty. If A and B are new, that call gives
  // just A and B; a later one may add main_more behind them. With an empty list main_more is asked
  // for at once.
  if (std::exchange(Instance()._isFirstMainList, false) && !list.empty()) return list;
  // Compared by ID, so that an item already in the list does not come twice. Whether it was shown
  // before is not asked here, so the same one may come again at a later call.
  if (auto choice = KVOPSNode(params).GetOPSItem("main_more");
      choice && std::none_of(list.begin(), list.end(),
                             [&](const KVOPSItem& item) { return item.Model().ID == choice->item->ID; }))
    list.emplace_back(std::move(*choice));
  return list;
}
std::optional<KVOPSItem> KorvoSDK::OPSGetItem(const std::string& node) {
  std::optional<KVOPSNode::Choice> choice = KVOPSNode().GetOPSItem(node);
  return choice ? std::optional(KVOPSItem(std::move(*choice))) : std::nullopt;
}
std::optional<KVOPSItem> KorvoSDK::OPSGetItem_Test(const std::string& node, const std::string& id) {
  // The item is looked up by its name and not chosen through KVOPSNode; the node is just written
  // into it. An unknown name gives nothing.
  const KVOPSItemModel* item = GetOPSItemByName(id);
  return item ? std::optional(KVOPSItem({.node = node, .item = item})) : std::nullopt;
}
std::string KorvoSDK::OPStrategyVersion() {
  return KVOPStrategy::Instance().GetVersion() + KVOPStrategy::Instance().GetAbbreviation();
}
int KorvoSDK::GetLVMode(int level) { return KVOPSLvList::GetLvSuffix(level); }
void KorvoSDK::OPSSetUserProperty(const std::string& name, int value) {
  KVDUserData::GetInstance().AddDynamicUserProperty(name, value);
}
void KorvoSDK::SetTagByActionBuy(const std::string& item) { KVOPersona::Instance().SetOPSTAG(item, "bought"); }
void KorvoSDK::SetTagByActionShowOver(const std::string& item) { KVOPersona::Instance().SetOPSTAG(item, "seen"); }

void KorvoSDK::GAFrebaseEvent(const std::string& event) {
  if (!event.empty()) KVOFirebaseMgr::Instance().LogEvent(event);
}

// ---- the clock

std::int64_t KorvoSDK::UTGetUtcTime() { return KVUTime::Instance().GetUTCTime(); }
std::int64_t KorvoSDK::UTGetLocalTime() { return KVUTime::Instance().GetLocalTime(); }
void KorvoSDK::UTSetTimeState(bool isDebug) { KVUTime::Instance().SetDebug(isDebug); }

// ---- in front of all windows

static Ref<KVUIAdLoading> cover;

// The cover is made at the first showing and then used again. Hiding it before that does nothing,
// and without front there is no place to put it.
void KorvoSDK::KestroLoading(bool isShown, bool isPlain) {
  if (!cover && isShown && front)
    if (Object* made = Instantiate("KVUILoading", front())) cover = made->GetBelow<KVUIAdLoading>();
  if (!cover) return;
  // Set before ShowUI, which starts the wait that reads it. Showing it again starts the minute
  // anew.
  cover->patience = 60;
  if (Object* icon = cover->object->Find("icon")) icon->SetActive(!isPlain);
  cover->ShowUI(isShown, true);
}
bool KorvoSDK::KestroIsLoading() { return cover && cover->object->IsActive(); }
// Hides whatever cover is up when the second is over, even one shown in the meantime.
Task<> KorvoSDK::CloseAdLoading() {
  co_await Seconds(1);
  KestroLoading(false);
}
// This is the cover of FullScreenAds, not the one above, so KestroIsLoading does not tell of it;
// KestroIsAdLoading does.
void KorvoSDK::KestroVideoLoading(bool isShown) { FullScreenAds::Instance().Cover(isShown); }
bool KorvoSDK::KestroIsAdLoading() { return FullScreenAds::Instance().IsCovered(); }

// ---- the store

bool KorvoSDK::BuyProduct(int product) { return Channel::Ask(CODE_BUY, std::to_string(product)); }
void KorvoSDK::RestorePurchases() { Invoke(CODE_UNFINISHED); }
// Until a purchase is finished here, RestorePurchases answers it again, so the goods should be
// given before this is called.
void KorvoSDK::FinishPurchase(const std::string& receipt) { Invoke(CODE_FINISH, receipt); }
}  // namespace Korvo

EXPORT_CLASS(Korvo::KorvoSDK)
