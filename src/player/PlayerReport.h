#pragma once
#include "framework/DataBase.h"

// Tells the services what the player has, for the conditions of the strategy and for analysts.
class PlayerReport final : public DataBase<PlayerReport> {
 public:
  void Init() override;

 private:
  static void TellProps(std::span<const int> props);
  static void TellSeasons();
  static void TellTalents();
};
