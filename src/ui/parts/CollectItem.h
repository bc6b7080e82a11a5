#pragma once
#include "engine/Image.h"
#include "engine/ProgressBar.h"
#include "engine/Text.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/TowerModule.h"
#include "ui/parts/TargetTags.h"

struct UnLockCfg;

// A card of the collection: how far somebody has grown, and what is missing for his next level.
class CollectItem : public Component {
 public:
  virtual void OnClickOpen() = 0;
  virtual bool IsNear() const = 0;  // to his next level; a hero also if he lacks nothing but Coins
  Bound<Object> next;               // the frame around who should grow next

  FIELDS_OF(Component, quality, art, icon, textName, textLevel, shards, textShards, up, mask, textLockedName, textWhen,
            targetTags, next, highest)
  ACTIONS(&CollectItem::OnClickOpen)

 protected:
  struct Card {
    std::string name, icon;
    int quality = 1, level = 1;
    std::string when = {};  // it opens
    bool isUnlocked = false, canGrow = false;
    BagModule::Costs price = {};  // of the next level, its own shards first; empty at the highest
    std::vector<EEnemyType> targets = {};
    bool hasLevels = true;
  };
  void Show(const Card& card);

  bool _isReadOnly = false;

 private:
  Bound<Image> quality, art, icon;
  Bound<Text> textName, textLevel, textShards, textLockedName, textWhen;
  Bound<ProgressBar> shards;
  Bound<Object> up, mask, highest;
  Maybe<TargetTags> targetTags;
};

// Read-only ones show somebody as he was told of: nothing can be paid for him.
class HeroItem final : public CollectItem {
 public:
  void SetData(const HeroData& hero, bool isReadOnly = false);
  void OnClickOpen() override;
  void OnClickAd();
  void OnClickGoto();
  bool IsNear() const override { return CollectModule::Instance().GetHeroUpLevel(_hero, false, BagModule::COIN) > 0; }
  FIELDS_OF(CollectItem, btnAd, textAds, btnGoto)
  ACTIONS(&HeroItem::OnClickOpen, &HeroItem::OnClickAd, &HeroItem::OnClickGoto)

 private:
  const UnLockCfg* Unlock() const;  // what brings him; nullptr if there is nothing to be done about it
  int Ad() const;                   // its RewardedVideoCfg, if he comes once it was watched often enough, or 0
  bool IsGift() const;              // he comes as a reward, and the welcome gift is still to be had

  Bound<Object> btnAd, btnGoto;
  Bound<Text> textAds;
  HeroData _hero;
};

// A tower or one of the Keeper's skills.
class TowerItem final : public CollectItem {
 public:
  void SetData(const TowerData& tower, bool isReadOnly = false);
  void OnClickOpen() override;
  bool IsNear() const override { return _tower.Unlock && TowerModule::Instance().GetTowerUpLevel(_tower, false) > 0; }
  FIELDS_OF(CollectItem)

 private:
  TowerData _tower;
};
