#include "player/RankingLists.h"

#include "engine/Json.h"
#include "framework/SavedValues.h"

static constexpr const char* KEY = "Ranking.CachedRankingData";

RankingLists::RankingLists() {
  if (std::string text = CloudDataStorage::GetString(KEY, ""); !text.empty())
    _reading = StepsBeside([this, text = std::move(text)] {
      _lists = FromJson<All>(text).value_or(All());
      return false;
    });
}

RankingLists::All& RankingLists::Lists() {
  _reading.Finish();
  return _lists;
}

std::shared_ptr<const RankingLists::Rows> RankingLists::Get(ELevelMode mode) {
  static const auto NOBODY = std::make_shared<const Rows>();
  const auto index = static_cast<std::size_t>(mode);
  if (const All& all = Lists(); index < all.size() && all[index]) return all[index];
  return NOBODY;
}

void RankingLists::Set(ELevelMode mode, Rows rows) {
  const auto index = static_cast<std::size_t>(mode);
  All& all = Lists();
  if (index >= all.size()) all.resize(index + 1);
  all[index] = std::make_shared<Rows>(std::move(rows));
  Start(_life, Save());
}

Task<> RankingLists::Save() {
  CloudDataStorage::SetString(KEY, co_await BesideFrame([lists = _lists] { return ToJson(lists); }));
}
