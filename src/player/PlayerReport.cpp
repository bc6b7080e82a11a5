#include "player/PlayerReport.h"

#include <limits>

#include "player/BagModule.h"
#include "player/LevelModule.h"
#include "player/PassportModule.h"
#include "player/PlayerModule.h"
#include "player/TalentModule.h"
#include "services/actions/KorvoSDK.h"
#include "services/profile/KVDUserData.h"

using Korvo::KorvoSDK;
using Korvo::KVDUserData;

namespace {
constexpr int PROPS[] = {BagModule::COIN, BagModule::DIAMOND, BagModule::NO_AD_CARD, BagModule::STAMINA};
static_assert(std::size(PROPS) == std::size(KVDUserData::RESOURCES));
}  // namespace

void PlayerReport::Init() {
  KorvoSDK::UserPlayerId(PlayerModule::Instance().ID());
  KorvoSDK::UserHasReached(LevelModule::Instance().CurrLevel() - 1);
  TellProps(PROPS);
  TellSeasons();
  TellTalents();
  AddListener<EGameEvent::PropChange>(TellProps);
  AddListener<EGameEvent::PassportChange>([] { TellSeasons(); });
  AddListener<EGameEvent::PassLevel>([] { TellSeasons(); });
  AddListener<EGameEvent::PassportUseChip>([] { TellSeasons(); });
  AddListener<EGameEvent::UpdateTalent>([] { TellTalents(); });
}

void PlayerReport::TellProps(std::span<const int> props) {
  constexpr double MOST = std::numeric_limits<int>::max();
  for (std::size_t i = 0; i < std::size(PROPS); ++i)
    if (std::ranges::count(props, PROPS[i]) > 0)
      KVDUserData::GetInstance().SetResLastCount(
          KVDUserData::RESOURCES[i], static_cast<int>(std::min(BagModule::Instance().GetPropNum(PROPS[i]), MOST)));
}

// Whether a season's second row is his, and how many steps he reached in the one where he is farthest.
void PlayerReport::TellSeasons() {
  PassportModule& seasons = PassportModule::Instance();
  bool isBought = false;
  std::ptrdiff_t most = 0;
  for (const int type : seasons.GetOpenPassportList()) {
    const std::vector<int> steps = PassportModule::GetPassportItemList(type);
    isBought |= seasons.GetPassportData(type).IsBuySenior;
    most = std::max(most, std::count_if(steps.begin(), steps.end(), PassportModule::CheckItemIsUnlock));
  }
  KorvoSDK::UserPassState(isBought);
  KorvoSDK::UserPassLevel(static_cast<int>(most));
}

void PlayerReport::TellTalents() {
  const auto& talents = TalentModule::Instance().TalentDic();
  KorvoSDK::UserSkillLevel(static_cast<int>(
      std::count_if(talents.begin(), talents.end(), [](const auto& talent) { return talent.second; })));
}

EXPORT_MODULE(PlayerReport)
