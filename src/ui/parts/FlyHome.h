#pragma once
#include "engine/Image.h"

// What the player got flies to where he will find it, in front of all windows. Nothing waits for it.
//
//   FlyHome(*imgIcon, HomeOfProp(reward.ID), "+250");

void FlyHome(const Image& picture, Object* home, const std::string& gain = {});  // home may be missing
Object* HomeOfProp(int prop);  // its counter or its tab; nullptr while the menu is not there
Object* HomeOfTab(int tab);
