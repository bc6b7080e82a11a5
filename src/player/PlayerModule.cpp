#include "player/PlayerModule.h"

#include "config/ConstValue.h"
#include "config/Progress.h"
#include "player/BagModule.h"
#include "player/PlayerName.h"
#include "player/RedManager.h"
#include "player/TimesModule.h"
#include "player/UnlockManager.h"
#include "services/actions/KorvoSDK.h"

using Korvo::KorvoSDK;

void PlayerModule::Init() {
  Log::Info("PlayerModule.InitData, UserId: {0}", KorvoSDK::GetAdjustId());
  InitID();
  RefreshRed();
  AddListener<EGameEvent::FunctionUnlock>([this](int unlock) { OnUnlock(unlock); });
}

const std::string& PlayerModule::ID() {
  if (_id.Get().empty()) InitID();
  return _id.Get();
}

void PlayerModule::InitID() {
  const std::string user = KorvoSDK::GetAdjustId();
  if (user.empty() || user == _id.Get()) return;
  if (_name.Get().empty()) _name.Set(PlayerName::FirstOf(user));
  _id.Set(user);
}

// ---- heads and frames

void PlayerModule::ChangeHead(int id) {
  const HeadCfg* row = HeadConfig::Get(id);
  if (!row || (row->UnlockID != 0 && !UnlockManager::GetIsUnlockById(row->UnlockID))) return;
  _headId.Set(id);
  Log::Info("Chang head: {0} {1}", id, std::string(row->Name));
  GlobalEvent::DispatchEvent<EGameEvent::HeadChanged>(id);
}

void PlayerModule::ChangeFrame(int id) {
  const HeadFrameCfg* row = HeadFrameConfig::Get(id);
  if (!row || (row->UnlockID != 0 && !UnlockManager::GetIsUnlockById(row->UnlockID))) return;
  _frameId.Set(id);
  Log::Info("Chang frame: {0} {1}", id, std::string(row->Name));
  GlobalEvent::DispatchEvent<EGameEvent::FrameChanged>(id);
}

void PlayerModule::ChangeName(const std::string& name) {
  _name.Set(name);
  Log::Info("Chang name: {0}", name);
  GlobalEvent::DispatchEvent<EGameEvent::NameChanged>(name);
}

bool PlayerModule::IsRenameFree() { return TimesModule::GetTimes(ConstValue::FreeRenameTimesId) > 0; }
OrderedMap<int, int> PlayerModule::RenamePrice() {
  return {{ConstValue::RenameCost.first, ConstValue::RenameCost.second}};
}
bool PlayerModule::Rename(const std::string& name, bool isFree) {
  const bool isPaid =
      isFree ? TimesModule::UseTimes(ConstValue::FreeRenameTimesId) : BagModule::Instance().UseProp(RenamePrice());
  if (isPaid)
    ChangeName(name);
  else if (isFree)
    Log::Error("免费改名次数用尽");
  return isPaid;
}

void PlayerModule::OnHeadSelected(int id) {
  if (!_freshHead.Contains(id)) return;
  _freshHead.Remove(id);
  RefreshRed();
}

void PlayerModule::OnFrameSelected(int id) {
  if (!_freshFrame.Contains(id)) return;
  _freshFrame.Remove(id);
  RefreshRed();
}

void PlayerModule::OnUnlock(int unlock) {
  for (const HeadCfg& row : HeadConfig::GetList())
    if (row.UnlockID == unlock) _freshHead.Add(row.ID);
  for (const HeadFrameCfg& row : HeadFrameConfig::GetList())
    if (row.UnlockID == unlock) _freshFrame.Add(row.ID);
  RefreshRed();
}

void PlayerModule::RefreshRed() {
  RedManager& red = RedManager::Instance();
  for (const HeadCfg& row : HeadConfig::GetList()) red.SetRed(ERedType::HEAD_0 + row.ID, _freshHead.Contains(row.ID));
  for (const HeadFrameCfg& row : HeadFrameConfig::GetList())
    red.SetRed(ERedType::FRAME_0 + row.ID, _freshFrame.Contains(row.ID));
  const bool hasHead = !_freshHead.Get().empty(), hasFrame = !_freshFrame.Get().empty();
  red.SetRed(ERedType::HEAD, hasHead);
  red.SetRed(ERedType::FRAME, hasFrame);
  red.SetRed(ERedType::PROFILE, hasHead || hasFrame);
}

EXPORT_MODULE(PlayerModule)
