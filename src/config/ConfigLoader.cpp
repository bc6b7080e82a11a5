#include "config/ConfigLoader.h"

#include "config/ConstValue.h"
#include "engine/Task.h"

static Task<> LoadAll() {
  co_await NextFrame();
  for (TableBase* table : ConfigLoader::Tables()) table->Load();
}

ConfigLoader& ConfigLoader::Instance() {
  static auto& loader = *new ConfigLoader;
  return loader;
}

void ConfigLoader::Load() {
  _complete = false;
  _loading.End();
  Start(_loading, LoadAll());
}

float ConfigLoader::GetProgress() {
  const auto& tables = Tables();
  const auto loaded = std::count_if(tables.begin(), tables.end(), [](const TableBase* t) { return t->IsLoad(); });
  if (static_cast<std::size_t>(loaded) == tables.size() && !_complete) {
    _complete = true;
    ConstValue::Init();
  }
  return static_cast<float>(loaded) / static_cast<float>(tables.size());
}
