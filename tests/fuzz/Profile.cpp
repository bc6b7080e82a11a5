// The profile of the services comes from older builds, from the player's cloud and from whoever edited it: what fits is
// taken, and what is stored again is understood again.
#include "engine/Json.h"
#include "services/profile/KVDUserData.h"

using namespace Korvo;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  KVDUserData& my = KVDUserData::GetInstance();
  static_cast<ProfileRecord&>(my) = {};
  my.SetData({reinterpret_cast<const char*>(data), size});
  my.InitCommonProperties();
  my.GetDay();
  my.GetCohort();
  my.SetlvTimesSuccess(1, "main");
  my.GetPush(7);
  my.RemoveListByUserAttribute("u_tag_list", "a");
  my.AddListByUserAttribute("u_tag_list", "new");
  my.AddUCustomAttr("gold", "5");

  const std::string written = ToJson(static_cast<const ProfileRecord&>(my));
  const auto again = FromJson<ProfileRecord>(written);
  if (!again || ToJson(*again) != written) __builtin_trap();
  return 0;
}
