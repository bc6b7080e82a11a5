#pragma once

// The tabs of the menu, from left to right. The event MainTab leads to them.
enum class EMainTab { Shop, Collect, Level, Talent, BaseCultivate };
