#pragma once

// The simple player at home, as AutoPlay is in a battle: he learns whatever he can pay, always what costs least.
void AutoLearn();
