#include "services/device/Archive.h"

#include "services/base/KVLog.h"
#include "services/base/KVStorage.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"

namespace Korvo {
namespace {
struct State final : Singleton<State> {
  static constexpr int FIXED = 2;
  int status = 0;
  Signal<int> changed;
  Archive::onIntCallback monitor;
  Archive::onCallback signedIn;
  std::vector<Archive::onBoolCallback> waiting;  // for what is said of it next

  void Set(int now) {
    status = now;
    changed(now);
  }
};

// The value stays out of the log: it may hold all that the player is.
bool HasKey(const std::string& key) {
  if (key.empty()) KVLog::Log_Warning("the archive keeps nothing without a key");
  return !key.empty();
}
}  // namespace

std::string Archive::CloudArchiveGetUserId() { return Channel::Invoke(CODE_ARCHIVE_USER); }
std::string Archive::CloudArchiveGetData(const std::string& key) {
  return KVUtil::IsEditor() ? KVStorage::GetString(key, "") : Channel::Invoke(CODE_ARCHIVE_GET, key);
}
void Archive::CloudArchiveSetData(const std::string& key, const std::string& value) {
  if (!HasKey(key)) return;
  if (KVUtil::IsEditor())
    KVStorage::SetString(key, value);
  else
    Channel::Invoke(CODE_ARCHIVE_SET, key, value);
}
void Archive::CloudArchiveChooseStorage(bool isLocal) {
  Channel::Invoke(CODE_ARCHIVE_CHOOSE, isLocal ? TRUE_TEXT : FALSE_TEXT);
}
std::string Archive::CloudArchiveGetLocalData(const std::string& key) {
  return Channel::Invoke(CODE_ARCHIVE_GET_LOCAL, key);
}
std::string Archive::CloudArchiveGetCloudData(const std::string& key) {
  return Channel::Invoke(CODE_ARCHIVE_GET_CLOUD, key);
}
void Archive::CASaveLocal(const std::string& key, const std::string& value) {
  if (HasKey(key)) Channel::Invoke(CODE_ARCHIVE_SAVE_LOCAL, key, value);
}

// What has no key is no entry, and the first of two with one key counts.
OrderedMap<std::string, std::string> Archive::CAGetGameStorage() {
  OrderedMap<std::string, std::string> entries;
  const std::string all = Channel::Invoke(CODE_ARCHIVE_ALL);
  for (const std::string& entry : KVUtil::GetStringBySplit(all, ARCHIVE_END, all.size() + 1)) {
    const std::size_t end = entry.find(ARCHIVE_IS);
    if (end != entry.npos && !entries.Contains(entry.substr(0, end)))
      entries[entry.substr(0, end)] = entry.substr(end + 1);
  }
  return entries;
}

void Archive::CloudArchiveUpload(onBoolCallback answer) {
  KVUCallback::Instance().Request(CODE_ARCHIVE_UPLOAD, {}, IsTrue(std::move(answer)));
}
void Archive::CloudArchiveDelete(onBoolCallback answer) {
  KVUCallback::Instance().Request(CODE_ARCHIVE_DELETE, {}, IsTrue(std::move(answer)));
}
void Archive::CloudArchiveStatusListener(onBoolCallback answer) {
  State::Instance().waiting.push_back(std::move(answer));
}
void Archive::CACloudStorageLoginSuccess(onCallback heard) { State::Instance().signedIn = std::move(heard); }
void Archive::CAQueryCloud(onBoolCallback answer) {
  KVUCallback::Instance().Request(CODE_ARCHIVE_QUERY, {}, IsTrue(std::move(answer)));
}
void Archive::CAQueryCloudByID(const std::string& userId, const std::string& archiveId, onBoolCallback answer) {
  KVUCallback::Instance().Request(CODE_ARCHIVE_QUERY_BY_ID,
                                  KVUtil::GetJsonByHashtable(Table{{"user_id", userId}, {"archive_id", archiveId}}),
                                  IsTrue(std::move(answer)));
}
void Archive::CASaveCloud() { Channel::Invoke(CODE_ARCHIVE_SAVE_CLOUD); }

void Archive::CASetCloudStorageStatus(int status) {
  State::Instance().Set(status);
  Channel::Invoke(CODE_ARCHIVE_SET_STATUS, std::to_string(status));
}
int Archive::CAGetCloudStorageStatus() {
  State::Instance().Set(KVUtil::ParseInt(Channel::Invoke(CODE_ARCHIVE_GET_STATUS)));
  return State::Instance().status;
}
bool Archive::CAIsCloudCountry() {
  KVLog::Log_CloudStorage("an account may have an archive in every country");
  return true;
}
void Archive::CAMonitorCloudStorageStatus(onIntCallback heard) { State::Instance().monitor = std::move(heard); }

void Archive::Init() {
  KVUCallback::Instance().AddListener(CODE_ARCHIVE_STATE, [](const std::string& payload) {
    State& state = State::Instance();
    const bool isReady = payload == "ready";
    for (const onBoolCallback& answer : std::exchange(state.waiting, {}))
      if (answer) answer(isReady);
    if (isReady && state.signedIn) state.signedIn();
  });
  KVUCallback::Instance().AddListener(CODE_ARCHIVE_STATUS, [](const std::string& payload) {
    State& state = State::Instance();
    if (state.status == State::FIXED) return;
    state.Set(KVUtil::ParseInt(payload));
    if (state.monitor) state.monitor(state.status);
  });
}
void Archive::RestoreStatus(int status) { State::Instance().status = status; }
Signal<int>& Archive::StatusChanged() { return State::Instance().changed; }
}  // namespace Korvo
