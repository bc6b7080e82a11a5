#pragma once
#include "engine/Image.h"

// What the player got flies to where he will find it, in front of all windows, and so is his home as long as something
// is on its way. Nothing waits for it.
//
//   FlyHome(*imgIcon, HomeOfProp(reward.ID), 250);

void FlyHome(const Image& picture, Object* home, int gain = 0);  // home may be missing
Object* HomeOfProp(int prop);  // its counter or its tab; nullptr while the menu is not there
Object* HomeOfTab(int tab);
