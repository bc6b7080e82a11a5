#pragma once
#include <functional>
#include <string_view>

// A budget is a gtest test in bench/ that measures something and reports it as one line:
//
//   budget NAME MEASURED UNIT <= LIMIT ok        or "over"
//
// A time over its limit is only reported, since machines differ and are busy; a count over it fails the run.
void TimeBudget(std::string_view name, double milliseconds, double limit);
void CountBudget(std::string_view name, double count, std::string_view unit, double limit);

// Processor time of one call in milliseconds.
double Once(const std::function<void()>& work);
// The same: the median of many, in the best of several rounds.
double Milliseconds(const std::function<void()>& work);
// The same, but what 99 of 100 calls stay below.
double MillisecondsOf99(const std::function<void()>& work);
// Of one call after others have used the processor, as a frame on a phone finds it: the least of several.
double ColdMilliseconds(const std::function<void()>& work);
// Allocations of one call that has run before.
double Allocations(const std::function<void()>& work);
// Draw calls of a picture of what is there now.
double DrawCalls();
