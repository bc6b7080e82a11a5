#pragma once

// On a desktop there are no ads, no store and no phone. Cards stand for them, and the device's own clock and language
// answer the rest. Call it before the game starts.
void ConnectDesktop();
