#pragma once

// The real content of the game, as the build made it: pictures, letters and all else that the pack holds.
void OpenContent();
// The same with all tables, texts among them.
void OpenTables();
