#include "player/RankingData.h"

#include "engine/Json.h"
#include "engine/Utf8.h"
#include "services/ranking/KVRaninSDK.h"

namespace {
template <class Map>
Map Bounded(const Map& levels) {
  constexpr std::size_t MOST = 100;
  constexpr int HIGHEST = 999;
  Map kept;
  for (const auto& [id, level] : levels)
    if (kept.size() < MOST) kept[id] = std::clamp(level, 1, HIGHEST);
  return kept;
}

std::string FirstOf(std::string_view text, int count) {
  std::string_view rest = text;
  for (; count > 0 && !rest.empty(); --count) NextCharacter(rest);
  return std::string(text.substr(0, text.size() - rest.size()));
}

std::optional<ProfileData> ReadProfile(const Korvo::KVRankingInfo& info) {
  constexpr std::size_t LONGEST = 1 << 16;
  if (info.user_id.empty() || info.extends_info.size() > LONGEST) return {};
  std::optional<ProfileData> profile = FromJson<ProfileData>(info.extends_info);
  if (!profile) return {};
  profile->ID = info.user_id;                  // whatever he says of himself
  profile->Name = FirstOf(profile->Name, 64);  // PlayerName::Tidy shows less
  profile->VipLevel = std::clamp(profile->VipLevel, -1, 99);
  profile->TopWave = std::clamp(profile->TopWave, 0, 999'99);
  profile->Star = std::clamp(profile->Star, 0, 9999);
  profile->Heroes = Bounded(profile->Heroes);
  profile->Towers = Bounded(profile->Towers);
  profile->Skills.resize(std::min<std::size_t>(profile->Skills.size(), 100));
  return profile;
}
}  // namespace

std::string RankingData::GetProgressText() const { return fmt::format("{}-{}", GetLevelId(), GetWave()); }

bool RankingData::IsBetterThan(const RankingData& other) const {
  return std::pair(Info.TopWave, Info.Star) > std::pair(other.Info.TopWave, other.Info.Star);
}

std::vector<RankingData> ToRanking(std::span<const Korvo::KVRankingInfo> infos) {
  constexpr std::size_t MOST = 101;  // the game asks for those from 0 to 100
  std::vector<RankingData> rows;
  for (const Korvo::KVRankingInfo& info : infos.first(std::min(infos.size(), MOST)))
    if (std::optional<ProfileData> profile = ReadProfile(info)) rows.push_back({.Info = std::move(*profile)});
  std::stable_sort(rows.begin(), rows.end(),
                   [](const RankingData& a, const RankingData& b) { return a.IsBetterThan(b); });
  for (std::size_t i = 0; i < rows.size(); ++i) rows[i].Rank = static_cast<int>(i) + 1;
  return rows;
}
