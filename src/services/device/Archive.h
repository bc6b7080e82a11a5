#pragma once
#include "engine/Event.h"
#include "engine/Singleton.h"

namespace Korvo {
// The player's values on this device and in his account. Whoever waits hears one answer, and nothing as long as a
// device that he has asked thinks about it.
class Archive {
 public:
  using onBoolCallback = std::function<void(bool)>;
  using onIntCallback = std::function<void(int)>;
  using onCallback = std::function<void()>;

  static std::string CloudArchiveGetUserId();
  static std::string CloudArchiveGetData(const std::string& key);
  static void CloudArchiveSetData(const std::string& key, const std::string& value);  // a key is needed
  static void CloudArchiveChooseStorage(bool isLocal);  // which of the two copies the two above mean
  static std::string CloudArchiveGetLocalData(const std::string& key);
  static std::string CloudArchiveGetCloudData(const std::string& key);
  static void CASaveLocal(const std::string& key, const std::string& value);
  static OrderedMap<std::string, std::string> CAGetGameStorage();

  static void CloudArchiveUpload(onBoolCallback answer);
  static void CloudArchiveDelete(onBoolCallback answer);
  static void CloudArchiveStatusListener(onBoolCallback answer);  // the next time its state is told
  static void CACloudStorageLoginSuccess(onCallback heard);       // whenever he signs in to his archive
  static void CAQueryCloud(onBoolCallback answer);
  static void CAQueryCloudByID(const std::string& userId, const std::string& archiveId, onBoolCallback answer);
  static void CASaveCloud();

  // ---- whether the account's copy is usable. While it is 2, what the device says of it does not count.
  static void CASetCloudStorageStatus(int status);
  static int CAGetCloudStorageStatus();
  static void CAMonitorCloudStorageStatus(onIntCallback heard);
  static bool CAIsCloudCountry();

  static void Init();                     // listens
  static void RestoreStatus(int status);  // as it was when the game ended
  static Signal<int>& StatusChanged();
};
}  // namespace Korvo
