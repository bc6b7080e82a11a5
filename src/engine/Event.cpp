#include "engine/Event.h"

#include <deque>
#include <exception>
#include <unordered_map>

#include "engine/Log.h"

namespace detail {
namespace {
struct Entry {
  Life::Token owner;
  HandlerTable::Call call;
  bool once = false;
};
// A deque, since handlers are added while one of them runs: entries never move.
struct Chain {
  std::deque<Entry> entries;
  int running = 0;
  bool hasOnce = false;  // somebody wanted to hear only one, at some time
  bool hasEnded = false;
};
}  // namespace

struct HandlerTable::Impl {
  std::unordered_map<int, Chain> chains;  // nodes stay where they are
};

HandlerTable::HandlerTable() : _impl(new Impl) {}
HandlerTable::~HandlerTable() { delete _impl; }

void HandlerTable::Add(int id, const Life& owner, Call call) {
  Chain& chain = _impl->chains[id];
  if (!chain.running) std::erase_if(chain.entries, [](const Entry& e) { return !e.owner.Alive(); });
  chain.entries.push_back({owner.Now(), std::move(call)});
}

void HandlerTable::AddOnce(int id, const Life& owner, Call call, std::string_view name) {
  Chain& chain = _impl->chains[id];
  const auto isSame = [&](const Entry& e) {
    return e.once && e.owner == owner.Now() && e.call.target_type() == call.target_type();
  };
  if (std::any_of(chain.entries.begin(), chain.entries.end(), isSame))
    return Log::Warn("already existing EventType: {0} handle: EventHandle", name);
  Add(id, owner, std::move(call));
  chain.entries.back().once = chain.hasOnce = true;
}

void HandlerTable::Run(int id, void* args, std::string_view (*name)()) {
  auto found = _impl->chains.find(id);
  if (found == _impl->chains.end()) return;
  Chain& chain = found->second;
  ++chain.running;
  const std::size_t count = chain.entries.size();
  const auto guarded = [name](const auto& work) {
    try {
      work();
    } catch (const std::exception& error) {
      Log::Error("{0}  {1}", name(), error.what());
    }
  };
  guarded([&] {
    for (std::size_t i = 0; i < count; ++i) {
      Entry& entry = chain.entries[i];
      if (!entry.owner.Alive())
        chain.hasEnded = true;
      else if (!entry.once)
        entry.call(args);
    }
  });
  for (std::size_t i = 0; chain.hasOnce && i < count; ++i) {
    Entry& entry = chain.entries[i];
    if (!entry.once || !entry.owner.Alive()) continue;
    entry.owner = {};
    chain.hasEnded = true;
    guarded([&] { entry.call(args); });
  }
  if (--chain.running == 0 && chain.hasEnded) {
    std::erase_if(chain.entries, [](const Entry& e) { return !e.owner.Alive(); });
    chain.hasEnded = false;
  }
}

void HandlerTable::Remove(int id) {
  if (const auto found = _impl->chains.find(id); found != _impl->chains.end())
    for (Entry& entry : found->second.entries) entry.owner = {};
}
void HandlerTable::Clear() {
  for (auto& [id, chain] : _impl->chains) Remove(id);
}
}  // namespace detail
