#pragma once

// What is left of a frame goes to the work that waits beside it (engine/BesideFrame.h).
namespace SpareTime {
bool IsWanted();
// A step at least, so that it comes to an end on the slowest phone, too. False once nothing waits any more.
bool Spend(double milliseconds);
}  // namespace SpareTime
