/*
 * Leads the player out of the game by sending a code, with a link or some JSON beside it, to the
 * device. Calls that return a bool go straight through Channel, while those that take a callback
 * mostly wait for KVUCallback to bring a payload, in which TRUE_TEXT means yes. In the editor the
 * follow, the share with a callback and the tracking question answer yes without asking. What is
 * learned on the way, the like and the number of shares, is kept in KVDUserData.
 */
#include "services/actions/Links.h"

#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/native/Channel.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
namespace {
bool Share(int code, const std::string& text, const std::string& image) {
  return Channel::Ask(code, KVUtil::GetJsonByHashtable(Table{{"text", text}, {"image", image}}));
}
bool Open(int code, const std::string& link) {
  if (!link.starts_with("https://") && !link.starts_with("http://")) {
    KVLog::Log_Warning("is no page to open: ", link);
    return false;
  }
  // True means only that the link was handed over, not that a page came up.
  Channel::Invoke(code, link);
  return true;
}
}  // namespace

void Links::OPFbFollow(onBoolCallback answer) {
  const auto hear = [answer = std::move(answer)](const std::string& payload) {
    // Set before the callback runs, so UserIsFBLike is already right inside it. Another payload
    // than TRUE_TEXT leaves an earlier like as it was.
    if (payload == TRUE_TEXT) KVDUserData::GetInstance().u_fb_like_state = 1;
    if (answer) answer(payload == TRUE_TEXT);
  };
  // In the editor the callback runs before OPFbFollow returns, and the like is noted there as
  // well.
  KVUtil::IsEditor() ? hear(TRUE_TEXT) : KVUCallback::Instance().Request(CODE_FOLLOW, {}, hear);
}
bool Links::OPTwFollow() { return Channel::Ask(CODE_FOLLOW_OTHER); }
bool Links::OPFbShare(const std::string& text, const std::string& image) {
  return Share(CODE_SHARE_FIRST, text, image);
}
bool Links::OPTwShare(const std::string& text, const std::string& image) {
  return Share(CODE_SHARE_OTHER, text, image);
}
void Links::OPShare(onBoolCallback answer, const std::string& text, const std::string& image, const std::string& link) {
  if (KVUtil::IsEditor()) {
    if (answer) answer(true);
    return;
  }
  Table message{{"text", text}};
  // An empty image or link leaves its key out of the JSON, instead of sending an empty value.
  if (!image.empty()) message["image"] = image;
  if (!link.empty()) message["link"] = link;
  KVUCallback::Instance().Request(CODE_SHARE, KVUtil::GetJsonByHashtable(message),
                                  [answer = std::move(answer)](const std::string& payload) {
                                    // Counts each answer that comes back, a no as well as a yes.
                                    // The editor has returned above and counts nothing.
                                    ++KVDUserData::GetInstance().u_share_times;
                                    if (answer) answer(payload == TRUE_TEXT);
                                  });
}
bool Links::UserIsFBLike() { return KVDUserData::GetInstance().u_fb_like_state == 1; }

bool Links::OPRate() { return Channel::Ask(CODE_RATE); }
bool Links::OPRateInGame() {
  Channel::Invoke(DeviceQueries::UTIsRustore() ? CODE_LAUNCH_REVIEW : CODE_REVIEW);
  return true;
}
void Links::OPMail(const Mail& mail) {
  Channel::Invoke(CODE_MAIL, KVUtil::GetJsonByHashtable(Table{{"address", mail.address},
                                                              {"copy", mail.copy},
                                                              {"title", mail.title},
                                                              {"text", mail.text},
                                                              {"attachment", mail.attachment}}));
}

bool Links::OPOpenUrl(const std::string& link) { return Open(CODE_OPEN_URL, link); }
bool Links::OPOpenUrlInGame(const std::string& link) { return Open(CODE_OPEN_URL_IN_GAME, link); }
void Links::OPOpenPrivacy() { Channel::Invoke(CODE_PRIVACY); }
void Links::OPOpenTerms() { Channel::Invoke(CODE_TERMS); }
// Only iPhones ask, and there one mediation of ads does so itself.
void Links::OPOpenATT(onBoolCallback answer) {
  constexpr int ASKS = 2;
  // All three conditions must hold for a question to be sent. Otherwise the callback runs inside
  // this call, so a caller must have everything ready that it needs before calling.
  if (!KVUtil::IsEditor() && DeviceQueries::UTIsIOS() && DeviceQueries::UTGetSDKPlatfromCode() != ASKS)
    KVUCallback::Instance().Request(CODE_TRACKING, {}, IsTrue(std::move(answer)));
  else if (answer)
    answer(true);
}
void Links::OpOpenFbGroup(const std::string& id) { Channel::Invoke(CODE_GROUP, id); }
void Links::OpOpenDiscord() { Channel::Invoke(CODE_CHAT_SERVER); }
}  // namespace Korvo
