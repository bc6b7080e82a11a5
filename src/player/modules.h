#pragma once

// Starts everything a player owns, once the tables are loaded: from then on each part hears what concerns it, and the
// red dots are right.
void StartPlayerModules();
