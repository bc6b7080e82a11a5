// The profile of the services comes from older builds, from the player's cloud and from whoever edited it: whatever it
// says, the game goes on, and what is stored again is understood again.
#include "engine/Json.h"
#include "services/events/KVDEvent.h"
#include "services/profile/KVDUserAttributeMgr_New.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"

using namespace Korvo;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  KVDUserData& my = KVDUserData::GetInstance();
  static_cast<ProfileRecord&>(my) = {};
  my.SetData({reinterpret_cast<const char*>(data), size});

  KVOPersona::Instance().InitData();
  my.AddLvTimesSuccess(1, "main", "1");
  my.SetlvTimesSuccess(1, "main");
  my.GetPush(1);
  my.AddListByUserAttribute("u_tag_list", "new");
  KVDEvent::Instance().onLvStart(1, "main", "1");
  KVDEvent::Instance().onLvComplete();
  KVDEvent::Instance().SendAllEvent();
  my.SetPaySuccess(1);

  const std::string written = ToJson(static_cast<const ProfileRecord&>(my));
  const auto again = FromJson<ProfileRecord>(written);
  if (!again || ToJson(*again) != written) __builtin_trap();
  return 0;
}
