#include "engine/Event.h"

#include <gtest/gtest.h>

#include "bench/Budget.h"

namespace {
enum class EBenchEvent { Tick };
using BenchEvents = EventBus<EBenchEvent>;

TEST(Bench, ThousandHandlersHearAnEvent) {
  BenchEvents::Clear();
  std::vector<std::unique_ptr<Life>> owners;
  int heard = 0;
  for (int i = 0; i < 1000; ++i) {
    owners.push_back(std::make_unique<Life>());
    BenchEvents::AddEvent<EBenchEvent::Tick>(*owners.back(), [&heard] { ++heard; });
  }
  const auto dispatch = [] { BenchEvents::DispatchEvent<EBenchEvent::Tick>(); };
  TimeBudget("event_1000_handlers", Milliseconds(dispatch), 0.02);
  CountBudget("event_1000_handlers_memory", Allocations(dispatch), "allocations", 0);
  EXPECT_GE(heard, 2000);
}
}  // namespace
