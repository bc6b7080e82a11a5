#include "player/Attribute.h"

#include <gtest/gtest.h>

#include "battle/core/DamageData.h"
#include "config/Skills.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/KeepTables.h"

namespace {
class Attributes : public testing::Test {
 protected:
  Attributes() {
    AttributeConfig::SetList({{.ID = EAttr::Atk, .BonusID = EAttr::AtkBonus},
                              {.ID = EAttr::AtkSpeed, .Divide = 100},
                              {.ID = EAttr::AtkBonus, .Divide = 10000, .BonusID = EAttr::HpBonus},
                              {.ID = EAttr::HpBonus, .Divide = 10000}});
  }

 private:
  KeepTables<AttributeConfig> _keep;
};

TEST_F(Attributes, AddUpAndAreRaisedByTheirBonus) {
  Attribute set;
  EXPECT_EQ(set.GetAttr(EAttr::Atk), 0);
  set.AddAttr(std::vector{EAttr::Atk, EAttr::Atk, EAttr::AtkSpeed}, std::vector{100, 50, 87}, EAttrFrom::Self);
  EXPECT_EQ(set.GetAttrInt(EAttr::Atk), 150);
  EXPECT_FLOAT_EQ(set.GetAttr(EAttr::AtkSpeed), 0.87f);
  set.AddAttr(EAttr::AtkBonus, 2000, EAttrFrom::Merge);
  EXPECT_FLOAT_EQ(set.GetAttr(EAttr::Atk), 180);
  EXPECT_EQ(set.GetAttrInt(EAttr::Atk), 180);
  EXPECT_EQ(set.GetAttrInt(EAttr::Atk, false), 150);
  set.AddAttr(EAttr::HpBonus, 5000, EAttrFrom::Merge);  // the bonus of the bonus
  EXPECT_FLOAT_EQ(set.GetAttr(EAttr::Atk), 195);

  Attribute trained;  // many small steps, and not a point less
  trained.AddAttr(EAttr::Atk, 1000, EAttrFrom::Self);
  for (int i = 0; i < 10; ++i) trained.AddAttr(EAttr::AtkBonus, 400, EAttrFrom::Talent);
  for (int i = 0; i < 7; ++i) trained.AddAttr(EAttr::AtkBonus, 600, EAttrFrom::BaseCultivate);
  EXPECT_EQ(trained.GetAttr(EAttr::Atk), 1820);
  EXPECT_EQ(trained.GetAttrInt(EAttr::Atk), 1820);
}

TEST_F(Attributes, AreTakenOutAgain) {
  Attribute set, buff;
  buff.AddAttr(EAttr::Atk, 10, EAttrFrom::Buff, 7);
  set.AddAttr(EAttr::Atk, 10, EAttrFrom::Self);
  set.Add(buff);
  set.AddAttr(EAttr::Atk, 30, EAttrFrom::Buff, 7);
  EXPECT_EQ(set.GetAttrInt(EAttr::Atk), 50);
  set.Remove(buff);
  EXPECT_EQ(set.GetAttrInt(EAttr::Atk), 40);
  set.SetAttr(EAttr::Atk, 5, EAttrFrom::Buff);  // in place of the newest
  EXPECT_EQ(set.GetAttrInt(EAttr::Atk), 15);
  set.Remove(EAttr::Atk);
  EXPECT_TRUE(set.ListAttr().empty());

  ExpectLog("------attr type not find:305");
  set.AddAttr(EAttr::IgnoreControl, 1, EAttrFrom::Buff);
  EXPECT_EQ(set.GetAttrInt(EAttr::IgnoreControl), 0);
}

TEST_F(Attributes, AreTakenAwayAllAtOnceAndTheirOwnerHearsIt) {
  struct Owner final : AttributeOwner {
    void OnAttrChange() override { ++changes; }
    int changes = 0;
  } owner;
  owner.AddAttr(EAttr::Atk, 10, EAttrFrom::Self);
  owner.AddAttr(EAttr::AtkSpeed, 50, EAttrFrom::Self);
  owner.AddAttr(EAttr::Atk, 5, EAttrFrom::Buff);
  owner.AddAttr(EAttr::AtkBonus, 5000, EAttrFrom::Buff);
  const OrderedMap<EAttr, float> sums = owner.Attr().GetAllAttrView();
  EXPECT_EQ(*sums.Find(EAttr::Atk), 15) << "its bonus is a number of its own";
  EXPECT_EQ(*sums.Find(EAttr::AtkSpeed), .5f);
  owner.ClearAttr();
  EXPECT_EQ(owner.GetAttr(EAttr::Atk), 0);
  EXPECT_EQ(owner.changes, 5);
}

TEST_F(Attributes, OfAHitAreSharedByItsCopies) {
  DamageData hit;
  hit.Damage = 10;
  hit.TargetTypes = 1 << static_cast<int>(EEnemyType::Ground);
  DamageData copy = hit;
  copy.Damage = 0;
  copy.Attr->AddAttr(EAttr::Atk, 5, EAttrFrom::Buff);
  EXPECT_EQ(hit.Damage, 10);
  EXPECT_EQ(hit.Attr->GetAttrInt(EAttr::Atk), 5);
  EXPECT_TRUE(copy.CanHit(EEnemyType::Ground));
  EXPECT_FALSE(copy.CanHit(EEnemyType::Fly));
}
}  // namespace
