#include "battle/flow/CardChoices.h"

#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "config/Progress.h"
#include "framework/GameEvents.h"

CardChoices::CardChoices(BattleModeBase& mode) : _mode(mode) {
  GlobalEvent::AddEvent<EGameEvent::BattleExpChange>(mode.life, [this] { CheckChoice(); });
  GlobalEvent::AddEvent<EGameEvent::BattleChooseBuff>(mode.life,
                                                      [this](std::vector<int>& buffs) { OnChooseBuff(buffs); });
}

void CardChoices::Choose(int mast) {
  BattleModule::Instance().OweChoice(mast);
  if (_mode.State() <= EBattleState::Battle && !_mode.IsBetweenWaves()) OpenChoice();
}

bool CardChoices::OpenChoice() {
  const std::vector<int>& owed = BattleModule::Instance().Data()->OwedChoices;
  const bool isFull = BattleModule::Instance().IsExpFull();
  if (!isFull && owed.empty()) return false;
  _mode.SetState(EBattleState::RandBuff);
  // After a kill those that lay there before, unless an update has taken one out of the game.
  const std::vector<int>& cards = BattleModule::Instance().Data()->ListRandBuff;
  if (cards.empty() || !std::ranges::all_of(cards, [](int id) { return RandBuffConfig::Get(id); }))
    BattleModule::Instance().RefreshRandBuff(true, isFull ? 0 : owed[0]);
  _mode.OpenChoice();
  return true;
}

void CardChoices::CheckChoice() {
  if (_mode.State() != EBattleState::Battle || _mode.IsBetweenWaves()) return;
  // Nobody needs a card after the last enemy.
  const bool isOver = _mode.Wave() >= _mode.WaveMax() && _mode.IsCleared();
  if (!isOver) OpenChoice();
}

void CardChoices::OnChooseBuff(std::vector<int>& buffs) {
  const auto shield = [] { return BattleManager::Home() ? BattleManager::Home()->Shield() : 0; };
  const double before = shield();
  for (int id : std::vector(buffs)) _mode.buffs.AddBuff(id, 0, nullptr);
  BattleBuffs::DropUsed(buffs);
  BattleModule::Instance().ChooseBuff(buffs, shield() - before);
  if (_mode.State() != EBattleState::RandBuff && _mode.BattleType() != EBattleType::Dragon) return;
  _mode.SetState(EBattleState::Battle);
  if (!BattleModule::Instance().Data()->OwedChoices.empty()) CheckChoice();
}
