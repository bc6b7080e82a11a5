#include "battle/run/BuffOffers.h"

#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Skills.h"
#include "engine/Log.h"
#include "framework/Chance.h"

namespace {
constexpr std::size_t CARDS = 3;
constexpr int DEFENCE = 1;

using Pool = std::vector<std::pair<const RandBuffCfg*, int>>;  // cards with their weights; one may come twice

bool Contains(std::span<const int> list, int value) { return std::find(list.begin(), list.end(), value) != list.end(); }

// Draws a card and takes it out.
const RandBuffCfg* Take(Pool& pool) {
  std::vector<int> weights;
  for (const auto& [card, weight] : pool) weights.push_back(weight);
  auto at = pool.begin() + Util::RandByWeight(weights);
  const RandBuffCfg* card = at->first;
  pool.erase(at);
  return card;
}

// Puts cards of defence in place of the plainest others until there are enough.
void Force(std::vector<const RandBuffCfg*>& cards, Pool& defence, int mast) {
  auto isOther = [](const RandBuffCfg* card) { return card->UseType != DEFENCE; };
  while (!defence.empty() && std::ssize(cards) - std::count_if(cards.begin(), cards.end(), isOther) < mast) {
    auto plainest = std::min_element(cards.begin(), cards.end(), [&](const RandBuffCfg* a, const RandBuffCfg* b) {
      return isOther(a) && (!isOther(b) || a->Quality < b->Quality);
    });
    if (!isOther(*plainest)) return;
    *plainest = Take(defence);
  }
}
}  // namespace

bool BuffOffers::CheckBuffCondition(const BattleData& run, const RunWorld& world, int id) {
  const RandBuffCfg* card = RandBuffConfig::Get(id);
  if (!card || GetChooseBuffCount(run, id) >= card->MaxNum) return false;
  for (std::size_t i = 0; i < card->ConditionType.size(); ++i) {
    int what = i < card->Condition.size() ? card->Condition[i] : 0;
    int count = i < card->ConditionNum.size() ? card->ConditionNum[i] : 0;
    bool holds = true;
    switch (card->ConditionType[i]) {
      case 1: holds = world.CountBuildings(what) >= count; break;
      case 3: holds = world.HeroesHaveSkill(what); break;
      case 4: holds = GetChooseBuffCount(run, what) >= count; break;
      case 5: holds = (1 - world.HomeHealth()) * 10000 >= static_cast<float>(count); break;
    }
    if (!holds) return false;
  }
  return true;
}

void BuffOffers::RefreshRandBuff(BattleData& run, const RunWorld& world, bool isInit, int mast) {
  _addDefenseOdds = isInit ? 0 : _addDefenseOdds + ConstValue::Refresh_Weight;
  if (isInit) run.SureDefence = mast;
  run.ListRandBuff.clear();

  const DragonLevelCfg* dragon = run.Type == EBattleType::Dragon ? DragonLevelConfig::Get(run.Level) : nullptr;
  Pool defence, others;
  auto add = [&](const RandBuffCfg* card) {
    if (!card || !CheckBuffCondition(run, world, card->ID) || (dragon && Contains(dragon->IgnoreChoseBuff, card->ID)))
      return;
    int fresh = Contains(world.FreshCards(), card->ID) ? ConstValue::FreshRandBuffAddWeight : 0;
    (card->UseType == DEFENCE ? defence : others).emplace_back(card, card->Weight + fresh);
  };
  for (const RandBuffCfg& card : RandBuffConfig::GetList())
    if (card.AutoEquip) add(&card);
  for (int id : world.UnlockedCards()) add(RandBuffConfig::Get(id));
  if (defence.empty() && others.empty()) {
    Log::Warn("rand no buff !!!");
    return;
  }

  int odds = std::min(100, _addDefenseOdds + ConstValue::BattleRandDefenseOdds);
  Log::Info("--------rand defense odds:{0}%", odds);
  std::vector<const RandBuffCfg*> cards;
  while (cards.size() < CARDS && !(defence.empty() && others.empty())) {
    bool isDefence = others.empty() || (!defence.empty() && Random::Rules().Int(0, 100) < odds);
    cards.push_back(Take(isDefence ? defence : others));
  }
  cards.resize(CARDS, cards[0]);
  Force(cards, defence, std::max(mast, run.SureDefence));
  for (const RandBuffCfg* card : cards) run.ListRandBuff.push_back(card->ID);

  // The tutorial shows its card in the middle.
  if (const GuideCfg* step = world.GuideStep(); step && step->RandBuffId > 0) run.ListRandBuff[1] = step->RandBuffId;
}

int GetChooseBuffCount(const BattleData& run, int id) {
  return static_cast<int>(std::count(run.ListChooseBuff.begin(), run.ListChooseBuff.end(), id));
}

int GetTowerStar(const BattleData& run, int kind) {
  int stars = 0;
  for (int id : run.ListChooseBuff) {
    const RandBuffCfg* card = RandBuffConfig::Get(id);
    const BuffCfg* buff = BuffConfig::Get(id);
    if (card && buff && buff->BindType == EBindType::Tower && buff->BindID == kind) stars += card->Star;
  }
  return stars;
}

bool BringsTicket(const BuffCfg& card) {
  return card.Actor == "BuffAddProp" && !card.Args.empty() && card.Args[0] == RunProp::TICKETS;
}
