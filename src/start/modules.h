#pragma once

// Starts everything a player owns, once the tables are loaded: from then on each part hears what concerns it, and the
// red dots are right. Pays a battle that had ended when the game was killed.
void StartPlayerModules();
