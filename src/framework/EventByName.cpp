#include "framework/EventByName.h"

#include "framework/GameEvents.h"

namespace {
template <EGameEvent id, class... A>
EventByName Describe(const std::tuple<A...>*) {
  if constexpr ((... && (std::is_integral_v<A> || std::is_enum_v<A>)))
    return {detail::EventName<id>(), sizeof...(A), [](std::span<const int> numbers) {
              [numbers]<std::size_t... i>(std::index_sequence<i...>) {
                GlobalEvent::DispatchEvent<id>(static_cast<A>(numbers[i])...);
              }(std::index_sequence_for<A...>());
            }};
  else
    return {};
}

// Their numbers begin anew at each thousand.
constexpr int THOUSANDS = 4, OF_EACH = 60;
constexpr EGameEvent Nth(int i) { return EGameEvent{i / OF_EACH * 1000 + i % OF_EACH}; }

// A number that is no event has "(EGameEvent)59" for a name.
template <int... thousand>
constexpr bool IsLastFree(std::integer_sequence<int, thousand...>) {
  return (... && (detail::EventName<Nth(thousand * OF_EACH + OF_EACH - 1)>().find('(') != std::string_view::npos));
}
static_assert(IsLastFree(std::make_integer_sequence<int, THOUSANDS>()), "OF_EACH is too small for all events");

template <int... i>
std::vector<EventByName> Describe(std::integer_sequence<int, i...>) {
  return {Describe<Nth(i)>(static_cast<const detail::EventArgs<Nth(i)>*>(nullptr))...};
}
}  // namespace

const EventByName* EventByName::Find(std::string_view name, std::size_t count) {
  static const std::vector<EventByName> ALL = Describe(std::make_integer_sequence<int, THOUSANDS * OF_EACH>());
  const auto found = std::find_if(ALL.begin(), ALL.end(), [&](const EventByName& event) {
    return event.dispatch && event.name == name && event.count == count;
  });
  return found == ALL.end() ? nullptr : &*found;
}
