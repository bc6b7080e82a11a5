#pragma once
#include "engine/Task.h"

// What the player can have for an ad while he plays, or for nothing a few times. All of it is checked, paid and given
// here, whether or not the window that asked is still there. The answers say whether he got it.
namespace BattleShop {
Reply<bool> Pennies();
Reply<bool> Road();                  // one more piece on the tray
Reply<bool> Speed();                 // the faster one, for the whole run
Reply<bool> Boost();                 // for the whole side and run: the buff in the ad's row
Reply<bool> OtherKinds();            // of towers, for those that are not locked
Reply<bool> LockedOffer(int insID);  // a building on the tray
bool IsStorageFree();
Reply<bool> StorageSlot();  // for this run, and for all later ones of its level
Reply<bool> OtherCards();
Reply<bool> AllCards();  // the battle goes on when he has them
bool AreAllCardsFree();
Reply<bool> DoubleReward();  // of a battle that is over
}  // namespace BattleShop
