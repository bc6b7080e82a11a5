#include "engine/StoreKeeper.h"

extern "C" void KeepFiles();

StoreKeeper::StoreKeeper(const std::filesystem::path& folder) : _folder(folder) {}
StoreKeeper::~StoreKeeper() = default;
void StoreKeeper::OnCommit(int) { KeepFiles(); }
