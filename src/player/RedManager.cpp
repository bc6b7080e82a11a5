#include "player/RedManager.h"

void RedManager::Init() {
  AddListener<EGameEvent::DayChange>([this] { _listDailyCheck.Clear(); });
}

void RedManager::SetRed(ERedType type, bool isRed) {
  _red[static_cast<int>(type)] = isRed;
  GlobalEvent::DispatchEvent<EGameEvent::RedUpdate>(type);
}

bool RedManager::GetRed(ERedType type) const {
  const int wanted = static_cast<int>(type);
  if (const bool* isRed = _red.Find(wanted)) return *isRed;
  return std::any_of(_red.begin(), _red.end(),
                     [&](const auto& other) { return other.second && other.first / 100 == wanted / 100; });
}

void RedManager::DailyCheck(ERedType type) {
  _listDailyCheck.Add(static_cast<int>(type));
  GlobalEvent::DispatchEvent<EGameEvent::RedUpdate>(type);
}

EXPORT_MODULE(RedManager)
