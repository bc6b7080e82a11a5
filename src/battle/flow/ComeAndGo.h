#pragma once

// Who comes onto the board and leaves it. Enemies come with BattleWaves and buildings with BattleBuildings; whom
// somebody in the fight calls or fires, he asks of BattleManager, which is answered here as well.
namespace ComeAndGo {
void CreateHeroes();  // the player's line-up, in rows of three
void RaiseWalls();    // that stood before a kill
void Remove(int insID);
void Clear();
void ClearShots();  // bullets, areas and boxes
}  // namespace ComeAndGo
