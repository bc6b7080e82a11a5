#pragma once

// For who measures: what others use between two frames of ours pushes our things out of the processor's caches.
constexpr int OTHERS_MEGABYTES = 64;  // more than any cache holds
void EmptyCaches();
