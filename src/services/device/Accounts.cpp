#include "services/device/Accounts.h"

#include <cmath>

#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"

namespace Korvo {
namespace {
struct TestValues final : Singleton<TestValues> {
  std::map<std::string, std::string> byKey;
};

// Answered by "text|0".
void Ask(int code, std::string msg, Accounts::onStrIntCallback answer) {
  if (KVUtil::IsEditor()) {
    if (answer) answer("", 0);
    return;
  }
  KVUCallback::Instance().Request(code, std::move(msg), [answer = std::move(answer)](const std::string& payload) {
    const auto parts = KVUtil::GetStringBySplit(payload, '|', 2);
    if (answer) answer(parts[0], parts.size() > 1 ? KVUtil::ParseInt(parts[1]) : 0);
  });
}

std::string Hundredths(float price) {
  const double amount = std::round(static_cast<double>(price) * 100);
  return std::isfinite(amount) ? fmt::format("{:.0f}", amount) : "0";
}
float Amount(int code) { return static_cast<float>(KVUtil::ParseInt(Channel::Invoke(code))) * .01f; }
}  // namespace

void Accounts::AAgentQuery(onStrIntCallback answer) { Ask(CODE_ACCOUNT_QUERY, {}, std::move(answer)); }
void Accounts::AAgentRegist(const std::string& accountId, onStrIntCallback answer) {
  Ask(CODE_ACCOUNT_REGISTER, accountId, std::move(answer));
}
void Accounts::AAgentVerify(const std::string& code, const std::string& requestId, onStrIntCallback answer) {
  Ask(CODE_ACCOUNT_VERIFY, KVUtil::GetJsonByHashtable(Table{{"code", code}, {"request_id", requestId}}),
      std::move(answer));
}
void Accounts::AAgentDefine(const std::string& userId, int archiveId) {
  Channel::Invoke(CODE_ACCOUNT_BIND, KVUtil::GetJsonByHashtable(Table{{"user_id", userId}, {"archive_id", archiveId}}));
}

std::string Accounts::ABTestGetRemoteValue(const std::string& key) {
  std::string& value = TestValues::Instance().byKey[key];
  if (value.empty()) value = Channel::Invoke(CODE_TEST_VALUE, key);
  return value;
}
void Accounts::ABTestEven(const std::string& key) { Channel::Invoke(CODE_TEST_EVENT, key); }

bool Accounts::ANTIIsRegistered() { return Channel::Ask(CODE_IS_REGISTERED); }
void Accounts::ANTIRegister(const std::string& name, const std::string& identity, onStrCallback answer) {
  if (!KVUtil::IsEditor())
    KVUCallback::Instance().Request(
        CODE_REGISTER, KVUtil::GetJsonByHashtable(Table{{"name", name}, {"identity", identity}}), std::move(answer));
  else if (answer)
    answer(TRUE_TEXT);
}
int Accounts::ANTIGetUserType() { return KVUtil::ParseInt(Channel::Invoke(CODE_USER_TYPE)); }
std::int64_t Accounts::ANTIGetLeftTime() {
  return KVUtil::IsEditor() ? 100 : KVUtil::ParseInt(Channel::Invoke(CODE_LEFT_TIME));
}
int Accounts::ANTIGetMaxTime() { return KVUtil::ParseInt(Channel::Invoke(CODE_MAX_TIME)); }
bool Accounts::ANTICanPay(float price) {
  if (KVUtil::IsEditor()) return true;
  if (!(price > 0) || !std::isfinite(price)) {
    KVLog::Log_Antiaddiction("nobody pays nothing");
    return false;
  }
  KVLog::Log_Antiaddiction("may he pay ", Hundredths(price));
  return Channel::Ask(CODE_CAN_PAY, Hundredths(price));
}
void Accounts::ANTIPay(float price) { Channel::Invoke(CODE_PAID, Hundredths(price)); }
float Accounts::ANTIGetMaxAmount() { return KVUtil::IsEditor() ? 400 : Amount(CODE_MAX_AMOUNT); }
float Accounts::ANTIGetLeftAmount() { return KVUtil::IsEditor() ? 100 : Amount(CODE_LEFT_AMOUNT); }
void Accounts::ANTILogin() { Channel::Invoke(CODE_LOGIN); }
void Accounts::ANTILoginOut() { Channel::Invoke(CODE_LOGOUT); }
}  // namespace Korvo
