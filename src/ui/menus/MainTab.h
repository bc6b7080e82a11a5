#pragma once

// The tabs of the menu, from left to right. The event MainTab leads to them.
enum class EMainTab { Shop, Collect, Level, Talent, BaseCultivate };

bool IsTabOpen(EMainTab tab);  // its window is there, and the player has come so far
