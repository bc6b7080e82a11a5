#pragma once
#include "battle/run/BattleModule.h"

// The running level for tests that need it as no player could bring it about.
inline BattleData& EditRun() { return const_cast<BattleData&>(*BattleModule::Instance().Data()); }
