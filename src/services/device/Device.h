#pragma once
#include "engine/Singleton.h"
#include "services/native/Codes.h"

namespace Korvo {
// The builds of the services. This one is android_max.
enum class KVCPlatform {
  tiktok,
  douyin,
  weixin,
  uwp,
  rustore_max,
  dt_max,
  amazon_admob,
  amazon_max,
  amazon_cb,
  android_quillonsdk,
  android_yunbu,
  android_topon,
  android_max,
  android_admob,
  ios_quillonsdk,
  ios_msdk,
  ios_topon,
  ios_max,
  ios_admob
};

// What the device, the installed app and this build are. What never changes while the game runs is asked until there is
// an answer, and then never again.
class DeviceQueries {
 public:
  // ---- values that the studio changes from afar
  static std::string UTGetOnlineConfig(const std::string& key);
  static int UTGetOnlineConfig(const std::string& key, int otherwise);
  static std::string UTGetTestedConfig(const std::string& key);  // testers have their own: "KEY_debug"
  static std::string UTGetServerData(const std::string& key);

  // ---- the app
  static std::string UTGetVersionCode();                      // "10000"
  static std::string UTGetVersionName();                      // "1.0.0"
  static std::string OPKorvoSDKVersion() { return "1.0.0"; }  // of these services
  static std::string UTGetPackageName();
  static std::string UTGetAppURL();
  static bool UTGetGameDebug();  // whether testers may look behind the scenes
  static bool UTIsFromGP();      // installed from the store
  static bool UTIsNewVersion();  // new enough for the studio

  // ---- the build
  static std::string UTGetSDKPlatfrom();  // the name of a KVCPlatform
  static int UTGetSDKPlatfromCode();      // who mediates its ads: 0 to 2, or 10
  static bool UTIsRustore();
  static bool UTIsAmazon();
  static bool UTIsDT();
  static bool UTIsTiktok();
  static bool UTIsWeixin();
  static bool UTIsDouyin();
  static bool UTIsIOS();
  static bool UTIsAndroid();
  static bool UTIsWindows();

  // ---- the device
  static std::string UTGetLanguage();      // "pt-BR"
  static std::string UTGetLanguageCode();  // "pt"
  static std::string UTGetCountryCode();
  static std::string UTGetOnlineCountryCode();  // as the network sees it
  static std::string UTGetSystemVersion();
  static std::string UTGetPlatformInfo(const std::string& key);
  static std::string UTGetTotalMemory();
  static std::string UTGetClipText();
  static bool UTGetIsCTL();
  static bool UTGetIsDarkMode();
  static bool UTGetMultiWindowStyle();
  static bool UTIsPad();
  static bool UTIsShake();
  static bool UTGetAppInstall(const std::string& package);
  static int UTGetScreenHeight();
  static float UTGetScreenDensity();
  static double UTGetStatusBarHeight();
  static int UTGetNotchHeight();  // -1 while unknown

  // ---- deeds
  static void UTVibrate(int strength);     // 1 to 3
  static void UTVibrateNew(int strength);  // as the device counts, as the next one
  static void UTVibrator(int strength);
  static void UTVibratePattern(const std::string& pattern);
  static bool UTHasVibrator();
  static bool UTIsAmplitudeControl();
  static void UTScreenToast(const std::string& text);
  static void UTCopyToClip(const std::string& text);
  static std::string UTTakePhoto(const std::string& path, const std::string& imageName);
  static std::string UTOpenPhotoAlbum(const std::string& path, const std::string& imageName);
  static std::string GetHostData(const std::string& type, const std::string& key);
};
}  // namespace Korvo
