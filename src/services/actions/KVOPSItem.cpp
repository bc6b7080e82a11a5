/*
 * Carries out what the strategy chose for a place and reports each step of it. ActionShow counts
 * the showing in the group's window; ActionClick resolves a list to its first offer, checks the
 * limit and acts by the item's ACTION. Some actions finish at once, while covering ads go to
 * FullScreenAds with callbacks that report later. Those callbacks hold copies, so the item itself
 * need not outlive the click.
 */
#include "services/actions/KVOPSItem.h"

#include "services/actions/FullScreenAds.h"
#include "services/actions/KVOAdjustMgr.h"
#include "services/actions/Links.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/KVOPSLoopType.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
namespace {
// The window is looked up by GROUP, so items of one group share its counts. It may be null, which
// each caller has to check.
KVOPSLoopModel* WindowOf(const KVOPSItemModel& item) { return KVDUserData::GetInstance().GetEffectiveTime(item.GROUP); }
KVDEvent::OpsEvent EventOf(const KVOPSNode::Choice& choice) {
  return {choice.item->ID, choice.item->ACTION, choice.node, choice.params};
}
}  // namespace

bool KVOPSItem::IsFirstShow() const {
  const KVOPSLoopModel* window = WindowOf(Model());
  return window && window->showCount == 0;
}

Table KVOPSItem::Extras() const { return _extraParams.empty() ? Table() : Table{{"ops_extra", _extraParams}}; }

void KVOPSItem::ActionShow(const std::string& extraParams) {
  // Stored before the event goes out, because Extras reads it, here and for the click and success
  // that follow. ActionClick is const and cannot set it, so ActionShow comes first if there is
  // something to add.
  _extraParams = extraParams;
  if (KVOPSLoopModel* window = WindowOf(Model())) {
    window->isExecuteOnce = true;
    ++window->showCount;
  }
  const KVLog::Node about(_choice.node);
  KVLog::Log_Strategy(Model().ID, " is shown");
  KVOPersona::Instance().SetShowByNode(_choice.node);
  KVDEvent::Instance().onOpsShow(EventOf(_choice), Extras());
}

void KVOPSItem::Succeed() const {
  const KVLog::Node about(_choice.node);
  KVLog::Log_Strategy(Model().ID, " was taken up");
  KVDEvent::Instance().onOpsSuccess(EventOf(_choice), Extras());
  KVOPSLoopType::Complete(Model());
}

void KVOPSItem::ActionClick(onAdCallback answer, const KVAdPlace& place) const {
  // A list hands the click to its first offer, which applies its own limit and reports under its
  // own ID. The comparison of actions stops a list whose first offer is a list too: otherwise it
  // could call itself without end. Such a list, like an empty one, ends in the proList case below.
  if (const auto offer = GetKVOPSItem(); offer && offer->Model().ACTION != Model().ACTION)
    return offer->ActionClick(std::move(answer), place);
  const auto say = [answer = std::move(answer)](KVResultAdType result) {
    if (answer) answer(result);
  };
  const KVOPSItemModel& item = Model();
  // With TimesAction() at 3, a window whose times is 3 refuses the click. This comes before
  // onOpsClick, so a refused click is not reported. Items with IsCloseByAction are not held back
  // here.
  if (const KVOPSLoopModel* window = WindowOf(item);
      window && !item.IsCloseByAction() && window->times >= item.TimesAction()) {
    KVLog::Log_Strategy_Color(3, item.ID, " was done often enough");
    return say(KVResultAdType::noAds);
  }
  KVDEvent::Instance().onOpsClick(EventOf(_choice), Extras());

  const auto count = [node = _choice.node] { KVOPersona::Instance().SetClickByNode(node); };
  const auto finish = [&](bool isDone) {
    count();
    Succeed();
    say(isDone ? KVResultAdType::success : KVResultAdType::fail);
  };
  // The click is noted for the node when the device is asked for the ad, and success when the
  // player has seen it, so an ad that does not come counts as neither. The references captured by
  // the outer lambda are used before ActionClick returns; what goes into the request is copied,
  // because the ad ends later.
  const auto ad = [&] { return FullScreenAds::Request{_choice.node, count, [self = *this] { self.Succeed(); }, say}; };
  KVCOPSStyle style{};
  if (!EnumFromName(item.ACTION, style)) return say(KVResultAdType::fail);
  FullScreenAds& ads = FullScreenAds::Instance();
  switch (style) {
    case KVCOPSStyle::opsEvent:
    case KVCOPSStyle::proContrastive: return finish(true);
    case KVCOPSStyle::proList: return say(KVResultAdType::fail);  // none of its offers may come
    // StartLoading is true the first time alone. Later clicks still answer success, but count and
    // complete nothing again.
    case KVCOPSStyle::loadAds: return ads.StartLoading() ? finish(true) : say(KVResultAdType::success);
    case KVCOPSStyle::loadRuReview: Channel::Invoke(CODE_PREPARE_REVIEW); return finish(true);
    case KVCOPSStyle::rateInGame: return finish(Links::OPRateInGame());
    case KVCOPSStyle::rateGame: return finish(Links::OPRate());
    case KVCOPSStyle::selfPromtion: {
      // Kept in a variable because Find returns a pointer into it; with a temporary the link would
      // dangle on the next line.
      const auto infos = GetInfos();
      const std::string* link = infos.Find("url");
      if (link && Links::OPOpenUrl(*link)) return finish(true);
      count();
      return say(KVResultAdType::fail);
    }
    case KVCOPSStyle::banner:
      // Success here means that the banner was asked for. Whether it appeared is heard later, in
      // ShowBanner's listener.
      count();
      ShowBanner(place.isBottom);
      return say(KVResultAdType::success);
    case KVCOPSStyle::ngs:
    case KVCOPSStyle::ngs_video: {
      FullScreenAds::Request request = ad();
      // At launch and on resume both styles become a splash, and the request keeps the place's own
      // node. Elsewhere ngs_video changes the node of the request alone: the click and the success
      // are still noted under _choice.node.
      if (_choice.node == LAUNCH || _choice.node == RESUME) return ads.ShowSplash(std::move(request));
      if (style == KVCOPSStyle::ngs_video) request.node = item.ACTION;  // who mediates knows them as one place
      return ads.ShowInterstitial(std::move(request));
    }
    case KVCOPSStyle::video: return ads.ShowVideo(ad());
    // No count() here, because ShowNative notes the click itself, once it has both an ad and a
    // frame.
    case KVCOPSStyle::native: return say(ShowNative(place));
    case KVCOPSStyle::adjMopub: KVOAdjustMgr::InitAdjustMopubEvent(); return say(KVResultAdType::success);
    case KVCOPSStyle::adjPublisher: KVOAdjustMgr::InitAdjustFixedEvent(); return say(KVResultAdType::success);
    case KVCOPSStyle::localPush: return say(KVResultAdType::unknown);
  }
}

void KVOPSItem::ShowBanner(bool isBottom) const {
  // Listens before the command is sent, so that an early "shown" is not missed. The item is copied
  // because the message may come after this one is gone.
  KVUCallback::Instance().AddOneListener(CODE_BANNER, [self = *this](const std::string& what) {
    KVUCallback::Instance().RemoveListener(CODE_BANNER);
    if (what == "shown") KVDEvent::Instance().onOpsSuccess(EventOf(self._choice), self.Extras());
  });
  Channel::Invoke(CODE_BANNER, KVUtil::GetJsonByHashtable(Table{{"show", true}, {"bottom", isBottom}}));
  // The loop is told at once, without waiting for "shown"; the listener adds just the success
  // event.
  KVOPSLoopType::Complete(Model());
}

KVResultAdType KVOPSItem::ShowNative(const KVAdPlace& place) const {
  const std::string& node = _choice.node;
  if (!Channel::Ask(CODE_HAS_NATIVE, node)) return KVResultAdType::noAds;
  // The default KVAdPlace has no size, so whoever wants a native ad must pass a frame of at least
  // 1 by 1. The ad is looked for first: without one the answer is noAds, whatever the frame.
  if (place.width < 1 || place.height < 1) return KVResultAdType::fail;
  KVOPersona::Instance().SetClickByNode(node);
  Channel::Invoke(CODE_NATIVE, KVUtil::GetJsonByHashtable(Table{{"show", true},
                                                                {"node", node},
                                                                {"width", place.width},
                                                                {"height", place.height},
                                                                {"x", place.x},
                                                                {"y", place.y}}));
  return KVResultAdType::success;
}

std::optional<KVOPSItem> KVOPSItem::GetKVOPSItem() const {
  if (Model().ACTION != EnumName(KVCOPSStyle::proList)) return {};
  const std::vector<KVOPSItem> all = GetKVOPSItemList();
  // Empty for an item that is not a list, and for a list none of whose IDs leads to an item.
  return all.empty() ? std::nullopt : std::optional(all.front());
}
std::vector<KVOPSItem> KVOPSItem::GetKVOPSItemList() const {
  std::vector<KVOPSItem> all;
  // IDs that GetOPSItemByName does not find are passed over. Each offer takes on the list's node,
  // params and extras, so its events belong to the same place as the list.
  for (const auto& [id, value] : GetItems())
    if (const KVOPSItemModel* item = GetOPSItemByName(id))
      all.emplace_back(KVOPSNode::Choice{_choice.node, _choice.params, item})._extraParams = _extraParams;
  return all;
}
}  // namespace Korvo
