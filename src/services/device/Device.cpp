#include "services/device/Device.h"

#include "services/base/KVLog.h"
#include "services/base/KVUtil.h"
#include "services/native/Channel.h"

namespace Korvo {
namespace {
// Answers that stay for this run; an empty one is asked for again.
struct Answers final : Singleton<Answers> {
  std::map<int, std::string> byCode;
};
std::string Once(int code, const char* withoutDevice = "") {
  if (KVUtil::IsEditor()) return withoutDevice;
  std::string& answer = Answers::Instance().byCode[code];
  if (answer.empty()) answer = Channel::Invoke(code);
  return answer;
}
bool IsBuild(std::string_view marker) { return DeviceQueries::UTGetSDKPlatfrom().find(marker) != std::string::npos; }

std::string AskForPhoto(int code, const std::string& path, const std::string& imageName) {
  return Channel::Invoke(code, KVUtil::GetJsonByHashtable(Table{{"path", path}, {"name", imageName}}));
}
}  // namespace

std::string DeviceQueries::UTGetOnlineConfig(const std::string& key) {
  return Channel::Invoke(CODE_ONLINE_CONFIG, key);
}
int DeviceQueries::UTGetOnlineConfig(const std::string& key, int otherwise) {
  const std::string answer = UTGetOnlineConfig(key);
  return answer.empty() ? otherwise : KVUtil::ParseInt(answer);
}
std::string DeviceQueries::UTGetTestedConfig(const std::string& key) {
  return UTGetOnlineConfig(UTGetGameDebug() ? key + "_debug" : key);
}
std::string DeviceQueries::UTGetServerData(const std::string& key) { return Channel::Invoke(CODE_SERVER_DATA, key); }

std::string DeviceQueries::UTGetVersionCode() { return Once(CODE_VERSION_CODE, "1"); }
std::string DeviceQueries::UTGetVersionName() { return Once(CODE_VERSION, "1.0.0"); }
std::string DeviceQueries::UTGetPackageName() { return Channel::Invoke(CODE_PACKAGE); }
std::string DeviceQueries::UTGetAppURL() { return Channel::Invoke(CODE_APP_URL); }
bool DeviceQueries::UTGetGameDebug() { return KVLog::IsDebug(); }
bool DeviceQueries::UTIsFromGP() { return Channel::Ask(CODE_FROM_STORE); }
bool DeviceQueries::UTIsNewVersion() {
  const int least = UTGetOnlineConfig("min_version", 0);
  return least < 1 || KVUtil::ParseInt(UTGetVersionCode()) >= least;
}

std::string DeviceQueries::UTGetSDKPlatfrom() { return Once(CODE_PLATFORM, "android_max"); }
int DeviceQueries::UTGetSDKPlatfromCode() {
  int code = 0;
  for (const char* mediation : {"topon", "admob", "max"}) {
    if (IsBuild(mediation)) return code;
    ++code;
  }
  return 10;
}
bool DeviceQueries::UTIsRustore() { return IsBuild("rustore"); }
bool DeviceQueries::UTIsAmazon() { return IsBuild("amazon"); }
bool DeviceQueries::UTIsDT() { return IsBuild("dt_"); }
bool DeviceQueries::UTIsTiktok() { return IsBuild("tiktok"); }
bool DeviceQueries::UTIsWeixin() { return IsBuild("weixin"); }
bool DeviceQueries::UTIsDouyin() { return IsBuild("douyin"); }
bool DeviceQueries::UTIsIOS() { return IsBuild("ios_"); }
bool DeviceQueries::UTIsAndroid() { return IsBuild("android"); }
bool DeviceQueries::UTIsWindows() {
#ifdef _WIN32
  return true;
#else
  return false;
#endif
}

std::string DeviceQueries::UTGetLanguage() { return Once(CODE_LANGUAGE, "en-US"); }
std::string DeviceQueries::UTGetLanguageCode() {
  return KVUtil::IsEditor() ? "en" : Channel::Invoke(CODE_LANGUAGE_CODE);
}
std::string DeviceQueries::UTGetCountryCode() { return Channel::Invoke(CODE_COUNTRY); }
std::string DeviceQueries::UTGetOnlineCountryCode() { return Channel::Invoke(CODE_ONLINE_COUNTRY); }
std::string DeviceQueries::UTGetSystemVersion() { return Channel::Invoke(CODE_SYSTEM_VERSION); }
std::string DeviceQueries::UTGetPlatformInfo(const std::string& key) {
  return Channel::Invoke(CODE_PLATFORM_INFO, key);
}
std::string DeviceQueries::UTGetTotalMemory() { return Channel::Invoke(CODE_MEMORY); }
std::string DeviceQueries::UTGetClipText() { return Channel::Invoke(CODE_CLIPBOARD); }
bool DeviceQueries::UTGetIsCTL() { return Once(CODE_CTL) == TRUE_TEXT; }
bool DeviceQueries::UTGetIsDarkMode() { return Once(CODE_DARK_MODE) == TRUE_TEXT; }
bool DeviceQueries::UTGetMultiWindowStyle() { return Channel::Ask(CODE_MULTI_WINDOW); }
bool DeviceQueries::UTIsPad() { return Channel::Ask(CODE_TABLET); }
bool DeviceQueries::UTIsShake() { return Channel::Ask(CODE_SHAKE); }
bool DeviceQueries::UTGetAppInstall(const std::string& package) { return Channel::Ask(CODE_INSTALLED, package); }
int DeviceQueries::UTGetScreenHeight() { return KVUtil::ParseInt(Channel::Invoke(CODE_SCREEN_HEIGHT)); }
float DeviceQueries::UTGetScreenDensity() { return KVUtil::ParseFloat(Channel::Invoke(CODE_DENSITY)); }
double DeviceQueries::UTGetStatusBarHeight() { return KVUtil::ParseDouble(Channel::Invoke(CODE_STATUS_BAR)); }

// "96", or the corners of the notch: "0-80-1080-200".
int DeviceQueries::UTGetNotchHeight() {
  if (KVUtil::IsEditor()) return 0;
  std::string& kept = Answers::Instance().byCode[CODE_NOTCH];
  const std::string answer = kept.empty() ? Channel::Invoke(CODE_NOTCH) : kept;
  if (answer.empty()) return -1;
  const auto corners = KVUtil::GetStringBySplit(answer, '-', answer.size() + 1);
  if (corners.size() > 3) return KVUtil::ParseInt(corners[3]) - KVUtil::ParseInt(corners[1]);
  const int height = KVUtil::ParseInt(answer);
  if (height > 0) kept = answer;
  return height;
}

void DeviceQueries::UTVibrate(int strength) {
  Channel::Invoke(CODE_VIBRATE, std::to_string(std::clamp(strength, 1, 3)));
}
void DeviceQueries::UTVibrateNew(int strength) { Channel::Invoke(CODE_VIBRATE_PLAIN, std::to_string(strength)); }
void DeviceQueries::UTVibrator(int strength) { Channel::Invoke(CODE_VIBRATOR, std::to_string(strength)); }
void DeviceQueries::UTVibratePattern(const std::string& pattern) { Channel::Invoke(CODE_VIBRATE_PATTERN, pattern); }
bool DeviceQueries::UTHasVibrator() { return Channel::Ask(CODE_HAS_VIBRATOR); }
bool DeviceQueries::UTIsAmplitudeControl() { return Channel::Ask(CODE_HAS_AMPLITUDE); }
void DeviceQueries::UTScreenToast(const std::string& text) { Channel::Invoke(CODE_TOAST, text); }
void DeviceQueries::UTCopyToClip(const std::string& text) { Channel::Invoke(CODE_COPY, text); }
std::string DeviceQueries::UTTakePhoto(const std::string& path, const std::string& imageName) {
  return AskForPhoto(CODE_PHOTO, path, imageName);
}
std::string DeviceQueries::UTOpenPhotoAlbum(const std::string& path, const std::string& imageName) {
  return AskForPhoto(CODE_ALBUM, path, imageName);
}
std::string DeviceQueries::GetHostData(const std::string& type, const std::string& key) {
  return Channel::Invoke(CODE_HOST_DATA, KVUtil::GetJsonByHashtable(Table{{"type", type}, {"key", key}}));
}
}  // namespace Korvo
