#pragma once
#include <functional>
#include <string>

namespace Korvo {
// Services of the studio that a build may bring along: the player's account, values to split a test by, and the limits
// that the law sets for minors. Amounts travel in hundredths.
class Accounts {
 public:
  using onStrIntCallback = std::function<void(const std::string& text, int code)>;
  using onStrCallback = std::function<void(const std::string& text)>;

  static void AAgentQuery(onStrIntCallback answer);
  static void AAgentRegist(const std::string& accountId, onStrIntCallback answer);
  static void AAgentVerify(const std::string& code, const std::string& requestId, onStrIntCallback answer);
  static void AAgentDefine(const std::string& userId, int archiveId);

  static std::string ABTestGetRemoteValue(const std::string& key);  // the same for this run once it is known
  static void ABTestEven(const std::string& key);

  static bool ANTIIsRegistered();
  static void ANTIRegister(const std::string& name, const std::string& identity, onStrCallback answer);
  static int ANTIGetUserType();
  static std::int64_t ANTIGetLeftTime();
  static int ANTIGetMaxTime();
  static bool ANTICanPay(float price);
  static void ANTIPay(float price);
  static float ANTIGetMaxAmount();
  static float ANTIGetLeftAmount();
  static void ANTILogin();
  static void ANTILoginOut();
};
}  // namespace Korvo
